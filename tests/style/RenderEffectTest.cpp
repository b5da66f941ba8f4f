/*
 * Sets the adjustments of an effect that is identified by a number. Setters clamp their argument
 * or treat it as clearing the adjustment, and isNull tells whether one is in force. Equality looks
 * at the stored values as well, so it can differ between two effects that are both null.
 */
#include "rq_core/style/RenderEffect.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

TEST(RenderEffect, KeepsAdjustmentsInTheirRange)
{
    RenderEffect effect(7);
    EXPECT_TRUE(effect.isNull());
    EXPECT_EQ(effect.hashCode(), 7);

    // Brightness and contrast stay within -100 to 100, and bilevel ends at 1000.
    effect.brightness(250);
    effect.contrast(-250);
    effect.bilevel(5000);
    EXPECT_EQ(effect.brightness().value(), 100);
    EXPECT_EQ(effect.contrast().value(), -100);
    EXPECT_EQ(effect.bilevel().value(), 1000u);

    effect.reset();
    // Zero is a real threshold for bilevel, whereas a soft edge of 0 removes the edge.
    effect.bilevel(0);
    EXPECT_FALSE(effect.isNull());
    effect.reset();
    effect.softEdge(3);
    effect.softEdge(0);
    EXPECT_TRUE(effect.isNull());
    // From black to white is plain grayscale, so it is stored as that and no duotone colours
    // remain.
    effect.duotone(0, 0xFFFFFF);
    EXPECT_TRUE(effect.isGrayscale() && !effect.duotoneFirst().isSet() && !effect.duotoneSecond().isSet());
    EXPECT_FALSE(effect.isNull());
    EXPECT_EQ(textOf(RenderEffect(0xFFFFFFFF).toString()), "RenderEffect[4294967295]");
}

TEST(RenderEffect, ComparesAndCopies)
{
    RenderEffect effect(7);
    effect.brightness(50);
    effect.duotone(0xFF, 0xFF00);
    RenderEffect const copy(effect);
    EXPECT_TRUE(copy.equals(effect));
    EXPECT_EQ(copy.hashCode(), effect.hashCode());
    effect = *&effect;
    EXPECT_TRUE(copy.equals(effect));
    EXPECT_FALSE(effect.equals(RenderEffect(7)));

    RenderEffect cleared(7);
    cleared.brightness(50);
    cleared.brightness(0);
    EXPECT_TRUE(cleared.isNull());
    EXPECT_FALSE(cleared.equals(RenderEffect(7))); // the old value still counts
    // Copying takes what is in force, so the leftover brightness is gone.
    EXPECT_TRUE(RenderEffect(cleared).equals(static_cast<Object const&>(RenderEffect(7))));
    EXPECT_FALSE(RenderEffect(7).equals(RenderEffect(8)));
}
