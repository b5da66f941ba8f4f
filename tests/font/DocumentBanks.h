/*
 * Holds the font banks of a test, starting with none, and frees the fonts, the banks and the list
 * in this order.
 */
#pragma once

#include "rq_core/font/DUFontStuff.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/memory.h"

/// A back end's banks, which it frees with their fonts.
struct DocumentBanks : VMRDUFONTBANKSINFOtag {
    DocumentBanks()
        : VMRDUFONTBANKSINFOtag{}
    {
    }
    DocumentBanks(DocumentBanks const&) = delete;
    ~DocumentBanks()
    {
        for (unsigned int i = 0; i < count; ++i) {
            // A bank with `shared` set uses the tables of another bank; freeing them here too
            // would destroy them twice.
            if (!banks[i]->shared)
                freeFonts(*banks[i]);
            SYSNativeFree(banks[i]);
        }
        SYSNativeFree(banks);
    }

private:
    static void freeFonts(VMRDUFONTBANKtag const& bank)
    {
        SPHashResetIterator(bank.fontsByCharset);
        for (void* fonts; SPHashNext(bank.fontsByCharset, nullptr, &fonts) == 0;)
            SPHashDestroy(static_cast<HVHASH__*>(fonts));
        SPHashDestroy(bank.fontsByCharset);
        SPHashDestroy(bank.fontNames);
    }
};
