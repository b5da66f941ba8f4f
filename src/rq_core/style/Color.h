#pragma once

#include "rq_core/util/Object.h"

namespace qel {

/// A colour as an object, to be printed, compared or written into a style sheet: RGBColor(255, 0, 0) is red. Everywhere else colours are
/// words, 0x00BBGGRR, with a transparency beside them: 0 is opaque, 255 invisible. Colours out of documents may be numbers in a palette:
/// Palette::resolveColor() turns them into plain ones.
class Color : public Object2 {
public:
    explicit Color(unsigned char alpha)
        : m_alpha(alpha)
    {
    }
    Color(Color const&) = default;
    Color& operator=(Color const&) = default;

    /// Compares words and transparencies, also between an RGBColor and an HSLColor.
    bool equals(Color const& other) const { return getRGB() == other.getRGB() && m_alpha == other.m_alpha; }
    bool equals(Object const& other) const override;
    /// As in style sheets: "#FFF", "#ABCDEF" or "rgba(128,0,0,0.498)".
    String const& toString() const override;

    virtual unsigned int getRGB() const = 0;
    virtual void setRGB(unsigned int rgb) = 0;

    /// The transparency.
    unsigned char alpha() const { return m_alpha; }
    void setAlpha(unsigned char alpha) { m_alpha = alpha; }

private:
    unsigned char m_alpha;
};

/// A colour that keeps its word as it is given, with the high byte.
class RGBColor : public Color {
public:
    RGBColor()
        : RGBColor(0)
    {
    }
    RGBColor(unsigned char red, unsigned char green, unsigned char blue, unsigned char alpha = 0)
        : RGBColor(red | 1u * green << 8 | 1u * blue << 16, alpha)
    {
    }
    explicit RGBColor(unsigned int rgb, unsigned char alpha = 0)
        : Color(alpha)
        , m_rgb(rgb)
    {
    }
    RGBColor(Color const& other)
        : RGBColor(other.getRGB(), other.alpha())
    {
    }
    RGBColor(RGBColor const&) = default;
    RGBColor& operator=(RGBColor const&) = default;
    RGBColor& operator=(Color const& other) { return *this = RGBColor(other); }

    unsigned int getRGB() const override { return m_rgb; }
    void setRGB(unsigned int rgb) override { m_rgb = rgb; }

private:
    unsigned int m_rgb;
};

/// A colour by hue (0 to 360 degrees), saturation and lightness (0 to 1). getRGB() cuts fractions off, so a word that was turned into an
/// HSLColor and back may be one step darker.
class HSLColor : public Color {
public:
    HSLColor()
        : HSLColor(0, 0, 0)
    {
    }
    HSLColor(float hue, float saturation, float lightness, unsigned char alpha = 0)
        : Color(alpha)
        , m_hue(hue)
        , m_saturation(saturation)
        , m_lightness(lightness)
    {
    }
    explicit HSLColor(unsigned int rgb, unsigned char alpha = 0)
        : Color(alpha)
    {
        HSLColor::setRGB(rgb);
    }
    HSLColor(Color const& other)
        : HSLColor(other.getRGB(), other.alpha())
    {
    }
    HSLColor(HSLColor const&) = default;
    HSLColor& operator=(HSLColor const&) = default;

    float hue() const { return m_hue; }
    float saturation() const { return m_saturation; }
    float lightness() const { return m_lightness; }

    unsigned int getRGB() const override;
    void setRGB(unsigned int rgb) override;

private:
    float m_hue;
    float m_saturation;
    float m_lightness;
};

}
