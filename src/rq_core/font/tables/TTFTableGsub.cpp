/*
 * Creates the table and reads it before the caller gets it.
 */
#include "rq_core/font/tables/TTFTableGsub.h"

TTFTableGsub* TTFTableGsub::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableGsub> table(new TTFTableGsub(font, entry));
    table->InitialRead();
    return table.release();
}
