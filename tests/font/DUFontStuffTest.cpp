/*
 * Checks which font bank a device context gets, and what banks share. The helper asks for a bank,
 * expects no error and leaves the bank in the list that it inherits, whose destructor frees it.
 * One test works below an output solution, the other with a device context that has no parent.
 * Both declare the runtime before the banks, so that it ends after them.
 */
#include "rq_core/font/DUFontStuff.h"

#include "font/DocumentBanks.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <memory>

using qel::DUFontStuff;

namespace {

HVDC__* createDC(void* parent)
{
    return static_cast<HVDC__*>(Win32VCreateHandle(parent, HANDLE_DC));
}

struct Banks : DocumentBanks {
    VMRDUFONTBANKtag* bankOf(HVDC__* dc, DUFS_CONTEXTINFO const& context, short copyCallerWords = 0)
    {
        // Starts at 1, so that the 0 expected below must come from the call.
        unsigned int error = 1;
        VMRDUFONTBANKtag* const bank = DUFontStuff::DUCreateEmbeddedFontBankEx(&context, this, dc, copyCallerWords, &error);
        EXPECT_EQ(error, 0u);
        return bank;
    }
};

}

TEST(DUFontStuff, SharesTheFontsOfAnOutputSolution)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    auto const solution = std::make_unique<OutputSolution>();
    solution->info.id = 5;
    void* const output = Win32VCreateHandle(nullptr, HANDLE_OUTPUT);
    Win32VSetHandleUserData(output, 0, solution.get());
    qel::CharMapUtils::setDefaultCharset(CHARSETID{}, 0x14E40500);
    Banks banks;
    HVDC__* const dc = createDC(output);
    VMRDUFONTBANKtag* const first = banks.bankOf(dc, {7, 5, 11, 12}, 1);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(first->useCount, 1u);
    EXPECT_EQ(first->word36, 1);
    EXPECT_EQ(first->callerWordA, 11);
    EXPECT_EQ(first->callerWordB, 12u);
    EXPECT_EQ(first->fontCount, 1u);
    HVHASH__* fonts = nullptr;
    AVAILABLEFONTtag const* font = nullptr;
    EXPECT_EQ(SPHashGetByLong(first->fontsByCharset, 0x14E40100, &fonts), 0u);
    EXPECT_EQ(SPHashGetByString(fonts, units(u"Arial"), &font), 0u);
    EXPECT_EQ(font->id, 0x14E40500u);
    EXPECT_EQ(textOf(font->faceName), u"Arial");
    EXPECT_EQ(SPHashContainsStringKey(first->fontNames, units(u"Arial")), 1);

    EXPECT_EQ(banks.bankOf(dc, {7, 5}), first);
    EXPECT_EQ(first->useCount, 2u);
    // Another device context of this output gets a bank of its own, which borrows the tables of
    // the first and counts as a use of it.
    VMRDUFONTBANKtag* const second = banks.bankOf(createDC(output), {7, 5, 11, 12});
    EXPECT_EQ(second->shared, first);
    EXPECT_EQ(second->fontsByCharset, first->fontsByCharset);
    EXPECT_EQ(second->fontCount, 1u);
    EXPECT_EQ(second->callerWordA, 0);
    EXPECT_EQ(first->useCount, 3u);

    // A bank that has lost its device context goes to the next one of the same context.
    second->dc = nullptr;
    HVDC__* const next = createDC(output);
    // Context 8 must not take the bank that context 7 left behind, though it asks first.
    EXPECT_NE(banks.bankOf(createDC(output), {8, 5}), second);
    EXPECT_EQ(banks.bankOf(next, {7, 5}), second);
    EXPECT_EQ(second->dc, next);
    // Each call has a new device context, so none finds a bank again: the first, the second, that
    // of context 8 and these 30 make 33.
    for (int i = 0; i < 30; ++i)
        banks.bankOf(createDC(output), {9, 5});
    EXPECT_EQ(banks.count, 33u);
    EXPECT_EQ(banks.capacity, 40u);
    // The default charset isn't part of the runtime object, so later tests in this process would
    // still see it.
    qel::CharMapUtils::setDefaultCharset(CHARSETID{}, 0);
}

TEST(DUFontStuff, FindsTheBankOfAContextWithoutOutputSolution)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    Banks banks;
    HVDC__* const dc = createDC(nullptr);
    VMRDUFONTBANKtag* const bank = banks.bankOf(dc, {7, 5});
    EXPECT_EQ(bank->outputId, 5u);
    DUFS_CONTEXTINFO const context{7, 5};
    EXPECT_EQ(DUFontStuff::DUCreateEmbeddedFontBankEx(&context, &banks, dc, 0, nullptr), bank);
    // Without a list there is no place for a bank, and the result is null.
    EXPECT_EQ(DUFontStuff::DUCreateEmbeddedFontBankEx(&context, nullptr, dc, 0, nullptr), nullptr);
}
