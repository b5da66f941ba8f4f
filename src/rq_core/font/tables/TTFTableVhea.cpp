/*
 * Reads the table at once and hands it to the caller, even when InitialRead() fails.
 */
#include "rq_core/font/tables/TTFTableVhea.h"

TTFTableVhea* TTFTableVhea::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableVhea> table(new TTFTableVhea(font, entry));
    table->InitialRead();
    return table.release();
}
