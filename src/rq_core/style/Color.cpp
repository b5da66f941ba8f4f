/*
 * Converts colours between words and hue, saturation and lightness, and prints them for style
 * sheets. Printing and comparison go through the virtual getRGB(), so they work alike for both
 * kinds of colour. In both directions of the conversion, lightness is the mean of the lowest and
 * the highest channel.
 */
#include "rq_core/style/Color.h"

#include "rq_core/style/color_words.h"
#include "rq_core/util/String.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>

namespace qel {

namespace {

/// One channel of a colour. `low` and `high` are its lowest and highest channel, `place` is where this channel stands on the circle of
/// hues.
unsigned int channel(float low, float high, float place)
{
    constexpr float SIXTH = 1 / 6.0f;
    constexpr float TWO_THIRDS = 2 / 3.0f;
    // One turn is enough for a hue within 0 to 360, since getRGB() shifts the place by a third at
    // most.
    if (place < 0)
        place += 1;
    else if (place > 1)
        place -= 1;

    float value = low;
    if (place < SIXTH)
        value = (high - low) * 6 * place + low;
    else if (place < 0.5f)
        value = high;
    else if (place < TWO_THIRDS)
        value = (TWO_THIRDS - place) * ((high - low) * 6) + low;
    // A value of 0.5 gives 127. The mask keeps one that is out of range from spilling into the
    // neighbouring channels.
    return static_cast<unsigned int>(truncateTo<int>(value * 255)) & 0xFF;
}

}

bool Color::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* color = dynamic_cast<Color const*>(&other);
    return color && equals(*color);
}

String const& Color::toString() const
{
    unsigned int const rgb = getRGB();
    unsigned int const red = channelOf(rgb, 0), green = channelOf(rgb, 8), blue = channelOf(rgb, 16);
    String& text = getToStringBuf();
    if (m_alpha != 0) {
        text.append("rgba(").appendInteger(red).append(",").appendInteger(green).append(",").appendInteger(blue).append(",");
        return text.appendDouble(static_cast<float>(255 - m_alpha) / 255, 3).append(")");
    }
    text.append("#");
    if (red % 17 == 0 && green % 17 == 0 && blue % 17 == 0) // two equal digits each
        return text.appendInteger(red / 17 << 8 | green / 17 << 4 | blue / 17, 3, 16);
    // The word has red in its lowest byte, but the text starts with red: 0xEFCDAB becomes #ABCDEF.
    return text.appendInteger(red << 16 | green << 8 | blue, 6, 16);
}

unsigned int HSLColor::getRGB() const
{
    constexpr float THIRD = 1 / 3.0f;
    float const high = m_lightness < 0.5f ? m_lightness * (1 + m_saturation) : m_lightness + m_saturation - m_saturation * m_lightness;
    // With a saturation of 0 both equal the lightness, which gives a grey whatever the hue.
    float const low = 2 * m_lightness - high;
    float const place = m_hue / 360;
    return channel(low, high, place + THIRD) | channel(low, high, place) << 8 | channel(low, high, place - THIRD) << 16;
}

void HSLColor::setRGB(unsigned int rgb)
{
    float const red = static_cast<float>(channelOf(rgb, 0)) / 255;
    float const green = static_cast<float>(channelOf(rgb, 8)) / 255;
    float const blue = static_cast<float>(channelOf(rgb, 16)) / 255;
    auto const [min, max] = std::minmax({red, green, blue});
    m_lightness = (min + max) * 0.5f;
    m_hue = 0;
    m_saturation = 0;
    // A grey has no hue, and its range of 0 would be a divisor below.
    if (min == max)
        return;

    float const range = max - min;
    // For red 255, green 0 and blue 128 the first term is about -30, and the full turn makes it
    // 330.
    if (max == red)
        m_hue = (green - blue) * 60 / range + (green < blue ? 360.0f : 0.0f);
    else if (max == green)
        m_hue = (blue - red) * 60 / range + 120;
    else
        m_hue = (red - green) * 60 / range + 240;
    m_saturation = range / (m_lightness <= 0.5f ? 2 * m_lightness : 2 - 2 * m_lightness);
}

}
