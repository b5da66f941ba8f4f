/*
 * Finds or creates the font bank of a device context in an array that the back end owns. A search
 * either returns a bank that fits, with its use count raised, or leaves behind the last bank of
 * the same output solution. A new bank borrows that one's hash tables, or gets tables of its own
 * with one first font in them. It joins the array only when all this has worked.
 */
#include "rq_core/font/DUFontStuff.h"

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"
#include "rq_core/win32v/rqcore/character_maps.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/memory.h"
#include "rq_core/win32v/rqcore/output_solutions.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qel {

namespace {

constexpr unsigned int NO_FIRST_FONT = 2819;
constexpr unsigned int NO_OUTPUT = 0xFFFFFFFF;
constexpr unsigned int GROWTH = 20;

// The fields change only after the reallocation has worked, so a failure leaves count and capacity
// true. When 20 of 20 places are taken, the next capacity is 40.
bool makeRoom(VMRDUFONTBANKSINFOtag& banks)
{
    if (banks.count < banks.capacity)
        return true;
    unsigned int const capacity = banks.capacity + GROWTH;
    void* const block = SYSNativeReAlloc(banks.banks, capacity * static_cast<unsigned int>(sizeof(VMRDUFONTBANKtag*)));
    if (!block)
        return false;
    banks.banks = static_cast<VMRDUFONTBANKtag**>(block);
    banks.capacity = capacity;
    return true;
}

// Copies the handles, not the tables, so both banks refer to the same two. The font count is a
// copy and doesn't follow later changes.
void shareFonts(VMRDUFONTBANKtag& bank, VMRDUFONTBANKtag& owner)
{
    bank.fontsByCharset = owner.fontsByCharset;
    bank.fontNames = owner.fontNames;
    bank.fontCount = owner.fontCount;
    bank.word88 = owner.word88;
    bank.shared = &owner;
    ++owner.useCount;
}

// The font goes into a table of its own, filed under its character set without the
// CHARSET_AS_UNICODE bit. A failure can leave the name behind in fontNames, so the caller must
// then drop both of the bank's tables.
bool addFont(VMRDUFONTBANKtag& bank, AVAILABLEFONTtag const& font)
{
    constexpr unsigned short NUMBER = 0;
    HVHASH__* const fonts = SPHashCreate(SPKEY_WIDE);
    if (SPHashAddByString(fonts, font.faceName, &font, sizeof font, nullptr) != 0
        || SPHashAddByString(bank.fontNames, font.faceName, &NUMBER, sizeof NUMBER, nullptr) != 0
        || SPHashAddReferenceByLong(bank.fontsByCharset, static_cast<int>(font.id & ~CHARSET_AS_UNICODE), fonts) != 0) {
        SPHashDestroy(fonts);
        return false;
    }
    ++bank.fontCount;
    return true;
}

}

VMRDUFONTBANKtag* DUFontStuff::DUCreateEmbeddedFontBankEx(
    DUFS_CONTEXTINFO const* context, VMRDUFONTBANKSINFOtag* banks, HVDC__* dc, short copyCallerWords, unsigned int* error)
{
    unsigned int ignored;
    unsigned int& result = error ? *error : ignored;
    result = 0;
    if (!banks)
        return nullptr;
    VMRDUFONTBANKtag* owner = nullptr;
    for (unsigned int i = 0; i < banks->count; ++i) {
        VMRDUFONTBANKtag* const bank = banks->banks[i];
        if (bank->outputId != context->outputId)
            continue;
        // With the same device context the context id isn't compared; it counts only for a bank
        // that has no device context.
        if (bank->dc == dc || (!bank->dc && bank->contextId == context->id)) {
            bank->dc = dc;
            ++bank->useCount;
            return bank;
        }
        owner = bank;
    }

    auto* const bank = makeRoom(*banks) ? static_cast<VMRDUFONTBANKtag*>(SYSNativeAlloc(sizeof(VMRDUFONTBANKtag))) : nullptr;
    if (!bank) {
        result = ERR_OUT_OF_MEMORY;
        return nullptr;
    }
    *bank = {.dc = dc, .contextId = context->id, .outputId = context->outputId, .useCount = 1, .word36 = 1};
    if (copyCallerWords) {
        bank->callerWordA = context->callerWordA;
        bank->callerWordB = context->callerWordB;
    }
    if (owner)
        shareFonts(*bank, *owner);
    else
        result = initEmbeddedFontBankNP(bank);
    // Sharing can't fail. After a failed initEmbeddedFontBankNP() the tables are already
    // destroyed, so only the block is left to free.
    if (result != 0) {
        SYSNativeFree(bank);
        return nullptr;
    }
    return banks->banks[banks->count++] = bank;
}

unsigned int DUFontStuff::initEmbeddedFontBankNP(VMRDUFONTBANKtag* bank)
{
    // If the device context belongs to no output solution, the number stays that of the caller.
    unsigned int const outputId = Win32VGetOutputSolutionID(static_cast<HVOUTPUT__*>(Win32VGetHandleParentByType(bank->dc, HANDLE_OUTPUT)));
    if (outputId != NO_OUTPUT)
        bank->outputId = outputId;
    bank->fontCount = 0;
    bank->shared = nullptr;
    bank->fontsByCharset = SPHashCreate(SPKEY_LONG);
    bank->fontNames = SPHashCreate(SPKEY_WIDE);
    AVAILABLEFONTtag font{CharMapUtils::getUnknownCharSet(CHARSET_UNKNOWN), {}};
    // The record starts as zeros, so a zero follows the five letters.
    std::copy_n(utf16<"Arial">, 5, font.faceName);
    if (addFont(*bank, font))
        return 0;
    SPHashDestroy(std::exchange(bank->fontsByCharset, nullptr));
    SPHashDestroy(std::exchange(bank->fontNames, nullptr));
    return NO_FIRST_FONT;
}

}
