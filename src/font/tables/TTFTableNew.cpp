#include "font/TTFFont.h"

// Which class each table has. A new class gets a row in TTFTable::New(), and in setCoreTable() when the font points to it.

TTFTable* TTFTable::New(TTFFont* font, TABLEDIRECTORY entry)
{
    switch (entry.tag) {
    case tableTag("EBDT"):
    case tableTag("EBLC"):
    case tableTag("EBSC"):
        return nullptr;
    default:
        return TTFTableGeneric::New(font, entry);
    }
}

void TTFFont::setCoreTable(unsigned int tag, TTFTable*)
{
    switch (tag) {
    default:
        break;
    }
}
