#pragma once

#include "rq_core/iface/FontRecords.h"

/// What a back end says of the document that it draws.
struct DUFS_CONTEXTINFO {
    unsigned long long id;
    unsigned int outputId; ///< the number of the output solution
    unsigned short callerWordA;
    unsigned long long callerWordB;
};
static_assert(offsetof(DUFS_CONTEXTINFO, callerWordA) == 12 && offsetof(DUFS_CONTEXTINFO, callerWordB) == 16);

/// The fonts that a document embeds, for one device context. The back end owns it.
struct VMRDUFONTBANKtag {
    HVDC__* dc; ///< null when a new device context of the same document may take this bank over
    unsigned long long contextId;
    unsigned int outputId;
    unsigned short callerWordA;
    unsigned long long callerWordB;
    unsigned int useCount; ///< counts the banks that share these fonts, too
    unsigned short word36; ///< 1 at first
    unsigned int word40;
    unsigned long long word48;
    unsigned int fontCount;
    HVHASH__* fontsByCharset; ///< by character set a table of AVAILABLEFONTtag by face name, whose `id` is the character set
    HVHASH__* fontNames;      ///< a 16-bit number by face name
    VMRDUFONTBANKtag* shared; ///< the bank that these fonts come from; null for its own
    unsigned long long word88;
};
static_assert(offsetof(VMRDUFONTBANKtag, callerWordB) == 24 && offsetof(VMRDUFONTBANKtag, word40) == 40
    && offsetof(VMRDUFONTBANKtag, fontCount) == 56 && offsetof(VMRDUFONTBANKtag, shared) == 80 && sizeof(VMRDUFONTBANKtag) == 96);

/// All banks of a back end. The array and the banks are blocks of SYSNativeAlloc().
struct VMRDUFONTBANKSINFOtag {
    unsigned int count;
    unsigned int capacity;
    VMRDUFONTBANKtag** banks;
};
static_assert(sizeof(VMRDUFONTBANKSINFOtag) == 16);

namespace qel {

/// Gives back ends a place for the fonts that documents embed: a font bank for each device context. One thread at a time may use the banks
/// of a back end.
class DUFontStuff {
public:
    virtual ~DUFontStuff() = default;

    /// The bank of a device context; its use count grows by 1. A new bank shares the fonts of an earlier one for the same output solution,
    /// or begins with "Arial". Null for null `banks`, and when it fails: then `error`, unless that is null, becomes 30 (no memory) or 2819
    /// (no first font), else 0.
    static VMRDUFONTBANKtag* DUCreateEmbeddedFontBankEx(
        DUFS_CONTEXTINFO const*, VMRDUFONTBANKSINFOtag* banks, HVDC__*, short copyCallerWords, unsigned int* error);
    /// Gives a new bank fonts of its own, at first "Arial". Returns 0, or 2819 when that fails.
    static unsigned int initEmbeddedFontBankNP(VMRDUFONTBANKtag*);
};

}
