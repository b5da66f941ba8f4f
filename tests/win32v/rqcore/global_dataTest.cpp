/*
 * Checks the numbered slots of the global block: where each lies, what may be written, and how
 * much is copied. Depending on the slot, SYSGetGlobalData gives the place of a value or the value
 * itself. The block is shared by the whole process, so the fixture resets it after each test.
 */
#define slots // as Qt does
#include "rq_core/win32v/rqcore/global_data.h"
#undef slots

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace {

void* get(unsigned int slot)
{
    // Starts as its own address, so a null result proves that the call wrote null and didn't just
    // leave the variable alone.
    void* word = &word;
    SYSGetGlobalData(slot, &word);
    return word;
}

class GlobalData : public testing::Test {
protected:
    ~GlobalData() override { SYSResetGlobalData(); }

    char m_object = 0;
    void* m_word = &m_object;
};

}

TEST_F(GlobalData, HandsOutEverySlotAtItsPlace)
{
    struct {
        unsigned int slot;
        std::ptrdiff_t place;
    } const cases[] = {{1, 0}, {2, 4}, {3, 24}, {4, 32}, {5, 40}, {6, 48}, {7, 524344}, {8, 524352}, {9, 524360}, {11, 524392},
        {13, 524456}, {14, 8}, {17, 524976}, {18, 524984}, {19, 524992}, {24, 16}, {25, 524368}, {26, 525032}, {29, 525072}, {30, 525076}};
    // Places are measured in bytes from slot 0, which is the start of the block.
    for (auto const& c : cases)
        EXPECT_EQ(static_cast<char*>(get(c.slot)) - static_cast<char*>(get(0)), c.place) << "slot " << c.slot;
    for (unsigned int const slot : {12u, 15u, 16u, 27u, 28u, 31u, 0xFFFFFFFFu})
        EXPECT_EQ(get(slot), nullptr) << "slot " << slot;
    EXPECT_EQ(gWin32VCommonHandlePool, get(6));
    EXPECT_EQ(static_cast<void*>(gWin32VPoolCritSect), get(8));
}

TEST_F(GlobalData, StoresWords)
{
    for (unsigned int const slot : {3u, 4u, 5u, 7u, 8u, 9u, 17u, 18u, 19u, 24u, 25u}) {
        SYSSetGlobalData(slot, &m_word);
        EXPECT_EQ(*static_cast<void**>(get(slot)), m_word) << "slot " << slot;
    }
    for (unsigned int const slot : {20u, 21u, 22u, 23u}) {
        // These slots are set through an address like those above, but reading gives the stored
        // word itself.
        SYSSetGlobalData(slot, &m_word);
        EXPECT_EQ(get(slot), m_word) << "slot " << slot;
    }
    // Slot 10 takes the word directly, not its address.
    SYSSetGlobalData(10, m_word);
    EXPECT_EQ(get(10), m_word);
}

TEST_F(GlobalData, KeepsWhatBelongsToTheRuntime)
{
    // As large as the block, so a slot that did copy would stay within the source, and its ones
    // would show among the zeros.
    std::vector<unsigned char> const ones(sizeof(GlobalBlock), 0xFF);
    for (unsigned int const slot : {2u, 12u, 15u, 16u, 27u, 28u, 30u, 31u})
        SYSSetGlobalData(slot, ones.data());
    std::vector<unsigned char> const zeros(sizeof(GlobalBlock));
    EXPECT_EQ(std::memcmp(get(0), zeros.data(), zeros.size()), 0);
}

TEST_F(GlobalData, CutsTextThatIsTooLong)
{
    std::u16string const text(300, u'x');
    SYSSetGlobalData(11, text.c_str());
    SYSSetGlobalData(13, text.c_str());
    SYSSetGlobalData(11, text.c_str());
    // Slot 11 has 64 bytes up to slot 13, which is 31 characters and the terminator. Slot 13 has
    // 520 bytes up to slot 17, so 259 fit. Writing 11 again must not spill into 13.
    EXPECT_EQ(static_cast<char16_t*>(get(11)), text.substr(0, 31));
    EXPECT_EQ(static_cast<char16_t*>(get(13)), text.substr(0, 259));
    EXPECT_EQ(*static_cast<void**>(get(17)), nullptr);
}

TEST_F(GlobalData, TakesAnImageBack)
{
    SYSSetGlobalData(20, &m_word);
    unsigned short const threadModel = THREADMODEL_PTHREADS;
    SYSSetGlobalData(29, &threadModel);
    auto const* const block = static_cast<unsigned char*>(get(0));
    std::vector<unsigned char> const image(block, block + sizeof(GlobalBlock));

    SYSResetGlobalData();
    EXPECT_EQ(get(20), nullptr);
    EXPECT_EQ(gGlobalBlock.threadModel, 0);
    // Writing slot 0 replaces the whole block, which brings back both values that the reset
    // cleared.
    SYSSetGlobalData(0, image.data());
    EXPECT_EQ(get(20), m_word);
    EXPECT_EQ(gGlobalBlock.threadModel, THREADMODEL_PTHREADS);
}
