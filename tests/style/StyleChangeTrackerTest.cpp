/*
 * Feeds styles to a tracker that tells which of seven attributes differ from those of the style
 * before. The flags are worked out when a style is set and stay until the next call that sets or
 * clears one, so they can be asked repeatedly and in any order. Inherited values count like the
 * style's own.
 */
#include "rq_core/style/StyleChangeTracker.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

/// The tracked attributes that are new, in the order in which they are compared.
std::string changes(StyleChangeTracker& tracker)
{
    std::string text;
    text += tracker.fontChanged() ? "font " : "";
    text += tracker.charsetChanged() ? "charset " : "";
    text += tracker.textBrushChanged() ? "textBrush " : "";
    text += tracker.backgroundBrushChanged() ? "backgroundBrush " : "";
    text += tracker.textPenChanged() ? "textPen " : "";
    text += tracker.penChanged() ? "pen " : "";
    text += tracker.brushChanged() ? "brush " : "";
    return text;
}

}

TEST(StyleChangeTracker, TellsWhatIsNew)
{
    StyleChangeTracker tracker;
    EXPECT_EQ(changes(tracker), "");
    // Before a style is set there is a default one, so style() can be followed without a check.
    EXPECT_EQ(textOf(tracker.style()->font().name()), u"Arial");

    BasicStyle parent(false), style(false);
    style.setInheritFrom(&parent, false);
    parent.setTextBrush(Brush(0xFF));
    parent.setPen(Pen()); // one that draws nothing is new too
    tracker.setStyle(style);
    EXPECT_EQ(changes(tracker), "textBrush pen ");
    EXPECT_EQ(tracker.style(), &style);

    parent.setCharset(2);
    EXPECT_EQ(changes(tracker), "textBrush pen "); // until the next style comes
    // The same object is passed again, yet the charset is new: the tracker must compare with
    // values it kept, since looking back through the old pointer would show the changed parent.
    tracker.setStyle(style);
    EXPECT_EQ(changes(tracker), "charset ");
    tracker.setStyle(style);
    EXPECT_EQ(changes(tracker), "");

    tracker.clearStyle();
    // After clearing, everything counts as changed, so a caller sets it all up again.
    EXPECT_EQ(changes(tracker), "font charset textBrush backgroundBrush textPen pen brush ");
    EXPECT_EQ(textOf(tracker.style()->font().name()), u"Arial");
    parent.resetPen();
    // Charset and text brush are not new here, so the comparison still runs against the values
    // from before clearStyle; just the pen was reset meanwhile.
    tracker.setStyle(style);
    EXPECT_EQ(changes(tracker), "pen ");
}

TEST(StyleChangeTracker, SeesBoldComeAndGo)
{
    BasicStyle bold(false), plain(false);
    bold.editFont().setWeight(UQFONTWEIGHT_BOLD);
    StyleChangeTracker tracker;
    // The plain style sets no weight, so losing bold must be noticed from the value in force;
    // setting plain a second time is no change.
    struct {
        BasicStyle const& style;
        bool isNew;
    } const steps[] = {{bold, true}, {plain, true}, {plain, false}, {bold, true}};
    for (auto const& step : steps) {
        tracker.setStyle(step.style);
        EXPECT_EQ(tracker.fontChanged(), step.isNew);
    }
}

TEST(StyleChangeTracker, ComparesWhatMayBeMissing)
{
    LineEndStyle const head, sameHead;
    // Two separate objects with the same value are equal, so it is not the pointers that count.
    EXPECT_TRUE(StyleChangeTracker::equal(&head, &sameHead));
    EXPECT_FALSE(StyleChangeTracker::equal(&head, nullptr));
    EXPECT_TRUE(StyleChangeTracker::equal(units(u"ab"), WString("ab").value()));
    EXPECT_FALSE(StyleChangeTracker::equal(units(u"ab"), units(u"abc")));
    // Missing text is not the same as empty text.
    EXPECT_FALSE(StyleChangeTracker::equal(nullptr, units(u"")));
}
