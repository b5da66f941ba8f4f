/*
 * Creates the table unread; update() loads its fields, then rebuilds it.
 */
#include "rq_core/font/tables/TTFTableHhea.h"

TTFTableHhea* TTFTableHhea::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return new TTFTableHhea(font, entry);
}

unsigned int TTFTableHhea::update()
{
    InitialRead();
    return rebuild();
}
