#pragma once

#include "rq_core/iface/FontRecords.h"

/// What a back end knows of the document whose device context it draws on.
struct DUFS_CONTEXTINFO {
    unsigned long long id;
    unsigned int outputId; ///< of the output solution
    unsigned short callerWordA;
    unsigned long long callerWordB;
};
static_assert(offsetof(DUFS_CONTEXTINFO, callerWordA) == 12 && offsetof(DUFS_CONTEXTINFO, callerWordB) == 16);

/// The fonts that a document embeds, for one device context. It belongs to the back end, as the array does.
struct VMRDUFONTBANKtag {
    HVDC__* dc; ///< null once it is free for another of the same context
    unsigned long long contextId;
    unsigned int outputId;
    unsigned short callerWordA;
    unsigned long long callerWordB;
    unsigned int useCount; ///< with the banks that share its fonts
    unsigned short word36; ///< 1 at first
    unsigned int word40;
    unsigned long long word48;
    unsigned int fontCount;
    HVHASH__* fontsByCharset; ///< by character set a table of AVAILABLEFONTtag by face name, whose `id` is the character set
    HVHASH__* fontNames;      ///< a 16-bit number by face name
    VMRDUFONTBANKtag* shared; ///< whose fonts these are
    unsigned long long word88;
};
static_assert(offsetof(VMRDUFONTBANKtag, callerWordB) == 24 && offsetof(VMRDUFONTBANKtag, word40) == 40
    && offsetof(VMRDUFONTBANKtag, fontCount) == 56 && offsetof(VMRDUFONTBANKtag, shared) == 80 && sizeof(VMRDUFONTBANKtag) == 96);

/// A back end's banks: native memory, as are the banks themselves.
struct VMRDUFONTBANKSINFOtag {
    unsigned int count;
    unsigned int capacity;
    VMRDUFONTBANKtag** banks;
};
static_assert(sizeof(VMRDUFONTBANKSINFOtag) == 16);

namespace qel {

/// Keeps the fonts that documents embed for the back ends. Each uses it one thread at a time.
class DUFontStuff {
public:
    virtual ~DUFontStuff() = default;

    /// The bank of a device context, which is used once more then. When there is none yet, it is made; all banks of one output solution
    /// share their fonts, and the first begins with "Arial". Null on failure, and without `banks`; `error` may be null, and receives 0, 30
    /// without memory, or 2819 without a first font.
    static VMRDUFONTBANKtag* DUCreateEmbeddedFontBankEx(
        DUFS_CONTEXTINFO const*, VMRDUFONTBANKSINFOtag* banks, HVDC__*, short copyCallerWords, unsigned int* error);
    /// Gives a new bank its own fonts. Returns 0 or 2819.
    static unsigned int initEmbeddedFontBankNP(VMRDUFONTBANKtag*);
};

}
