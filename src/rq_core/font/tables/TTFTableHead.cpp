/*
 * Creates the table unread; update() loads the fields, clears the checksum adjustment and
 * rebuilds.
 */
#include "rq_core/font/tables/TTFTableHead.h"

TTFTableHead* TTFTableHead::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return new TTFTableHead(font, entry);
}

unsigned int TTFTableHead::update()
{
    InitialRead();
    checkSumAdjustment = 0;
    return rebuild();
}
