/*
 * Checks how a substitute font is chosen: a match algorithm turns the differences between two
 * fonts into one float, and FontSub::findBestMatch uses such distances to pick a candidate from a
 * list. The distance helpers build two equal fonts, set one value in both and return the result,
 * so a table row shows what that value alone contributes. The order of the arguments matters,
 * since the wanted font and the candidate are treated differently. The last test compares whole
 * candidates, one of which lacks its data.
 */
#include "rq_core/win32v/rqcore/fs/FontSub.h"

#include <gtest/gtest.h>

#include <climits>
#include <limits>

using namespace qel;

namespace {

// The largest float, so a font that can't be compared loses to one with a real distance.
constexpr float INCOMPARABLE = std::numeric_limits<float>::max();

/// A font of which everything is known.
struct KnownFont : QELDBINFOSETtag {
    KnownFont()
        : QELDBINFOSETtag{&metricRow, &panoseRow, &postRow, {}}
    {
    }
    // The base class points to the rows inside this object, so a copy would point to the rows of
    // the original.
    KnownFont(KnownFont const&) = delete;

    METRICTBLSETtag metricRow{};
    PANOSETBLtag panoseRow{{}, 2, 2, 5, 3, 2, 2, 2, 2, 2, 2};
    POSTTBLtag postRow{};
};

/// The distance of two fonts that differ only in this value.
template<typename Algorithm>
float distance(int METRICTBLSETtag::* value, int wanted, int candidate)
{
    KnownFont a;
    KnownFont b;
    a.metricRow.*value = wanted;
    b.metricRow.*value = candidate;
    return Algorithm().computeMatchValue(&a, &b);
}

float distance(int PANOSETBLtag::* digit, int wanted, int candidate)
{
    KnownFont a;
    KnownFont b;
    a.panoseRow.*digit = wanted;
    b.panoseRow.*digit = candidate;
    return AppearanceMatchAlg().computeMatchValue(&a, &b);
}

}

TEST(FontSub, ComparesWhatAReaderSees)
{
    // A wanted family kind of 0 fits candidate 2 at no cost, but wanted 2 against candidate 0
    // costs 10000. Weight is lopsided, too: 3000 one way and 300 the other. A proportion out of
    // range, such as 10 or INT_MAX, must still give a plain 1000.
    struct {
        int PANOSETBLtag::* digit;
        int wanted, candidate;
        float distance;
    } const digits[] = {
        {&PANOSETBLtag::familyKind, 0, 2, 0},
        {&PANOSETBLtag::familyKind, 3, 2, 10000},
        {&PANOSETBLtag::familyKind, 2, 0, 10000},
        {&PANOSETBLtag::serifStyle, 2, 10, 0},
        {&PANOSETBLtag::serifStyle, 2, 11, 100},
        {&PANOSETBLtag::serifStyle, 0, 2, 100},
        {&PANOSETBLtag::weight, 0, 8, 3000},
        {&PANOSETBLtag::weight, 8, 0, 300},
        {&PANOSETBLtag::weight, 1, 5, 0},
        {&PANOSETBLtag::proportion, 7, 3, -220},
        {&PANOSETBLtag::proportion, 8, 7, 280},
        {&PANOSETBLtag::proportion, 9, 3, 10000},
        {&PANOSETBLtag::proportion, 0, 9, 10000},
        {&PANOSETBLtag::proportion, 1, 3, 1000},
        {&PANOSETBLtag::proportion, 3, 10, 1000}, // no such width
        {&PANOSETBLtag::proportion, INT_MAX, 3, 1000},
        {&PANOSETBLtag::letterform, 8, 9, 5000},
        {&PANOSETBLtag::letterform, 9, 15, 0},
        {&PANOSETBLtag::contrast, 2, 9, 0},
    };
    for (auto const& c : digits)
        EXPECT_EQ(distance(c.digit, c.wanted, c.candidate), c.distance) << c.wanted << ' ' << c.candidate;

    // A slightly smaller x-height is free: 470 for 500 costs 0, but 450 costs 50 * 10 = 500. A
    // larger one isn't: 530 costs 30 * 10 = 300. The extreme row is 4294967295 * 10, so the
    // difference must be taken in a type wider than int. For the family class the high byte
    // decides: 3 goes with 5 but not with 8.
    struct {
        int METRICTBLSETtag::* value;
        int wanted, candidate;
        float distance;
    } const metrics[] = {
        {&METRICTBLSETtag::xHeight, 500, 470, 0},
        {&METRICTBLSETtag::xHeight, 500, 450, 500},
        {&METRICTBLSETtag::xHeight, 500, 530, 300},
        {&METRICTBLSETtag::xHeight, INT_MIN, INT_MAX, 42949672950.0F},
        {&METRICTBLSETtag::familyClass, 0x000, 0x8FF, 0},
        {&METRICTBLSETtag::familyClass, 0x000, 0x900, 10000},
        {&METRICTBLSETtag::familyClass, 0x300, 0x500, 0},
        {&METRICTBLSETtag::familyClass, 0x300, 0x800, 10000},
        {&METRICTBLSETtag::familyClass, 0x300, 0x000, 10000},
    };
    for (auto const& c : metrics)
        EXPECT_EQ(distance<AppearanceMatchAlg>(c.value, c.wanted, c.candidate), c.distance) << c.wanted << ' ' << c.candidate;
}

TEST(FontSub, ComparesMetrics)
{
    EXPECT_EQ(distance<DefaultMatchAlg>(&METRICTBLSETtag::winAscent, 800, 900), 100);
    // The difference is 2^32 - 1, too large for an int. As a float it rounds to 2^32.
    EXPECT_EQ(distance<DefaultMatchAlg>(&METRICTBLSETtag::averageWidth, INT_MIN, INT_MAX), 4294967295.0F);
    // A difference of 65536 gives 1/65536 with this algorithm, and typoAscender counts a fifth of
    // that.
    EXPECT_EQ(distance<HeightWidthMatchAlg>(&METRICTBLSETtag::winDescent, 0, 1 << 16), 0x1p-16F);
    EXPECT_EQ(distance<HeightWidthMatchAlg>(&METRICTBLSETtag::typoAscender, 0, 1 << 16), 0x1p-16F * 0.2F);
    EXPECT_EQ(distance<HeightWidthMatchAlg>(&METRICTBLSETtag::selection, 0x20, 1), 1);
    EXPECT_EQ(distance<HeightWidthMatchAlg>(&METRICTBLSETtag::selection, 0, 0x40), 0);
}

TEST(FontSub, FindsTheClosestFont)
{
    KnownFont wanted;
    KnownFont bolder;
    KnownFont alike;
    KnownFont narrower;
    KnownFont unknown;
    bolder.panoseRow.weight = 8;
    narrower.panoseRow.proportion = 8;
    // Without its three rows this font can't be compared, yet it is still returned when it is the
    // sole candidate.
    unknown.metrics = nullptr;
    unknown.panose = nullptr;
    unknown.post = nullptr;
    // A row without a method uses the appearance. The last four expect bolder, although alike
    // equals the wanted font in every value and comes later in the list: the weight digit doesn't
    // sway those methods.
    struct {
        std::vector<QELDBINFOSETtag*> candidates;
        QELDBINFOSETtag* best;
        SUBSTITUTION_METHOD method = SUBSTITUTION_APPEARANCE;
    } const cases[] = {
        {{}, nullptr},
        {{&unknown}, &unknown},
        {{&unknown, &bolder}, &bolder},
        {{&bolder, &bolder, &alike}, &alike},
        {{&narrower, &alike}, &alike}, // though the distance of the first is negative
        {{&bolder, &narrower}, &narrower},
        {{&unknown, &bolder, &alike}, &bolder, SUBSTITUTION_PANOSE},
        {{&unknown, &bolder, &alike}, &bolder, SUBSTITUTION_POST},
        {{&unknown, &bolder, &alike}, &bolder, SUBSTITUTION_HEIGHT_WIDTH},
        {{&unknown, &bolder, &alike}, &bolder, SUBSTITUTION_METHOD{}},
    };
    // One object serves all cases, so nothing may carry over from one call to the next.
    FontSub fontSub;
    for (auto const& c : cases) {
        ArrayList<QELDBINFOSETtag*> candidates;
        for (QELDBINFOSETtag* candidate : c.candidates)
            candidates.add(candidate);
        EXPECT_EQ(fontSub.findBestMatch(&candidates, &wanted, c.method), c.best) << &c - cases;
    }
    EXPECT_EQ(fontSub.findBestMatch(nullptr, &wanted, SUBSTITUTION_APPEARANCE), nullptr);
    EXPECT_EQ(AppearanceMatchAlg().computeMatchValue(&wanted, &unknown), INCOMPARABLE);
}
