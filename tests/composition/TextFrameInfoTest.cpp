/*
 * Checks how a frame description (rectangle, flags, rotation and insets) becomes a text object
 * with a format, an angle and heights. The tests build a TextFrameInfo from such descriptions and
 * read its getters, and the first one also reads the call that the text service recorded. The
 * service must hold the item's content before a frame is made, which the fixture's constructor
 * sees to.
 */
#include "rq_core/composition/TextFrameInfo.h"

#include "composition/formatOf.h"
#include "standins/TestText.h"

#include <gtest/gtest.h>

namespace {

constexpr unsigned int ITEM = 7;

class TextFrameInfoTest : public testing::Test {
protected:
    // Sixteen characters, 128 wide at 8 each: in a width of 80 they wrap into "Hello wide" and
    // "world", 32 high, and unwrapped they are 16 high.
    TextFrameInfoTest() { engine.changeItems[ITEM] = u"Hello wide world"; }

    TestText engine;
};

}

TEST_F(TextFrameInfoTest, SetsTheTextAsTheFlagsSay)
{
    struct {
        unsigned int flags;
        char const* options;
        char const* format;
        bool heightFollowsText;
        int textHeight;
    } const cases[] = {
        {0, "0x40", "80x20", false, 32},
        {0x2, "0x40", "80x-", true, 32},
        {0x4, "0x42", "80x20", false, 16},
        {0x8, "0x44", "80x20", false, 32},
        {0xA, "0x44", "80x20", false, 32}, // fixed wins
        {0x8000, "0x20040", "80x20", false, 32},
        {0x10000, "0x40040", "80x20", false, 32},
        {0x20000, "0x840", "80x20", false, 32},
        {0x20004, "0x42", "80x20", false, 16},
        {0x80000, "0x1000040", "80x20", false, 32},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.flags);
        // The insets of 9 must have no effect in these rows: the format stays 80 wide, the
        // rectangle's own width.
        qel::TextFrameInfo const frame(engine, ITEM, {.rectangle = {10, 20, 90, 40}, .flags = c.flags, .insets = {9, 9, 9, 9}}, 1, 1, 0, 0);
        EXPECT_EQ(engine.calls.back(), std::string("createTextFrame 7 ") + c.options + " 1 1");
        EXPECT_EQ(formatOf(*frame.text()), c.format);
        EXPECT_EQ(frame.heightFollowsText(), c.heightFollowsText);
        EXPECT_EQ(frame.textHeight(), c.textHeight);
        EXPECT_EQ(frame.frameHeight(), 20);
    }
}

TEST_F(TextFrameInfoTest, LeavesRoomForInsets)
{
    struct {
        GDIRECTtag rectangle;
        GDIRECTtag insets;
        char const* format;
        // Includes the insets above and below: in the first row 32 for two lines plus 10 and 5,
        // while the format is 100 - 20 by 50 - 15.
        int textHeight;
        bool isTurned;
    } const cases[] = {
        {{0, 0, 100, 50}, {10, 10, 10, 5}, "80x35", 32 + 15, false},
        {{0, 0, 100, 50}, {60, 10, 60, 5}, "0x35", 16 + 15, false}, // nothing is left, so it is no limit
        {{0, 0, 100, 50}, {0, 40, 0, 40}, "100x0", 32 + 80, false},
        {{100, 0, 0, 50}, {0, 0, 0, 0}, "100x50", 32, true}, // the document wants it so
        {{INT_MIN, 0, INT_MIN + 1, 50}, {-1, 0, INT_MAX, 0}, "0x50", 16, false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.format);
        qel::TextFrameInfo const frame(
            engine, ITEM, {.rectangle = c.rectangle, .flags = SOFRAMEINFO_HAS_INSETS, .insets = c.insets}, 1, 1, 0, 0);
        EXPECT_EQ(formatOf(*frame.text()), c.format);
        EXPECT_EQ(frame.textHeight(), c.textHeight);
        // Half a turn is about 3.14 in either direction, so the sign doesn't matter here.
        EXPECT_EQ(std::abs(frame.text()->extraRotation()) > 3, c.isTurned);
    }
}

TEST_F(TextFrameInfoTest, TurnsWithItsFrame)
{
    struct {
        // Tenths of a degree, reduced to less than a full turn: INT_MIN is -214748364.8 degrees,
        // which leaves -84.8 after 596523 turns.
        int rotation;
        int yDir;
        double degrees;
    } const cases[] = {
        {900, 1, 90},
        {900, -1, 90},
        {-900, 1, -90},
        {INT_MIN, 1, -84.8},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.rotation);
        qel::TextFrameInfo const frame(
            engine, ITEM, {.rectangle = {0, 0, 4000, 2000}, .rotation = c.rotation, .centerX = 2000, .centerY = 1000}, 1, c.yDir, 0, 0);
        EXPECT_NEAR(frame.text()->extraRotation() * 180 / qel::Math::PI, c.degrees, 0.05);
        EXPECT_NEAR(frame.text()->formatWidth().value(), 4000, 1);
        EXPECT_NEAR(frame.frameHeight(), 2000, 1);
        EXPECT_EQ(frame.textHeight(), 16);
    }
}

TEST_F(TextFrameInfoTest, MayHaveNoText)
{
    qel::TextFrameInfo const none(engine, 0xFFFFFFFF, {.rectangle = {0, 0, 100, 50}, .flags = 0x2}, 1, 1, 0, 0);
    EXPECT_EQ(none.text(), nullptr);
    EXPECT_EQ(none.frameHeight(), 0);
    EXPECT_FALSE(none.heightFollowsText());

    // The service has no such item, so a text object exists but its frame is null; the height
    // doesn't follow the text despite the flag.
    qel::TextFrameInfo const unknown(engine, ITEM + 1, {.rectangle = {0, 0, 100, 50}, .flags = 0x2}, 1, 1, 0, 0);
    EXPECT_TRUE(unknown.text()->getIsFrameNull());
    EXPECT_FALSE(unknown.heightFollowsText());

    // Extreme values must not wrap around: the rectangle's width exceeds an int, and the top inset
    // alone brings the height to INT_MAX.
    SOFRAMEINFOtag const endless = {
        .rectangle = {INT_MIN, INT_MIN, INT_MAX, INT_MAX}, .flags = SOFRAMEINFO_HAS_INSETS, .rotation = 450, .insets = {0, INT_MAX, 0, 0}};
    EXPECT_EQ(qel::TextFrameInfo(engine, ITEM + 1, endless, 1, 1, 0, 0).textHeight(), INT_MAX);
}
