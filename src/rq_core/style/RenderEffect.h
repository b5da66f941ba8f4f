#pragma once

#include "rq_core/style/StyleProperty.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

/// What a document asks for when one of its pictures is drawn: brighter, grey, with soft edges. These are only the settings; the output
/// that draws the picture has to apply them. A setting that was cleared keeps its last value, which counts when effects are compared.
class RenderEffect : public StyleProperty {
public:
    explicit RenderEffect(unsigned int identifier);
    RenderEffect(RenderEffect const& other)
        : RenderEffect(other.m_identifier)
    {
        *this = other;
    }
    /// Takes over the settings of `other`. Those that aren't set there get their defaults.
    RenderEffect& operator=(RenderEffect const& other);

    bool equals(RenderEffect const& other) const;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    unsigned int calculateHashCode() const override;

    unsigned int identifier() const { return m_identifier; }
    /// Never set by this library. isNull() doesn't look at it.
    SettableValue<unsigned char> const& byteSetting() const { return m_byteSetting; }
    SettableValue<int> const& brightness() const { return m_brightness; }
    SettableValue<int> const& contrast() const { return m_contrast; }
    bool isGrayscale() const { return m_grayscale; }
    SettableValue<unsigned int> const& bilevel() const { return m_bilevel; }
    SettableValue<unsigned int> const& duotoneFirst() const { return m_duotoneFirst; }
    SettableValue<unsigned int> const& duotoneSecond() const { return m_duotoneSecond; }
    SettableValue<unsigned int> const& softEdge() const { return m_softEdge; }

    /// Whether the picture is drawn as it is.
    bool isNull() const;
    /// Back to the defaults; the identifier stays.
    void reset();
    /// -100 to 100, like the contrast; 0 clears it.
    void brightness(int value);
    void contrast(int value);
    void grayscale();
    /// Black and white, parted at a lightness of 0 to 1000.
    void bilevel(unsigned int threshold);
    /// Makes the picture grey, with `first` in place of black and `second` in place of white. With the defaults, black and white, it stays
    /// grey.
    void duotone(unsigned int first, unsigned int second);
    /// 0 clears it.
    void softEdge(unsigned int radius);

private:
    unsigned int m_identifier;
    SettableValue<unsigned char> m_byteSetting;
    SettableValue<int> m_brightness;
    SettableValue<int> m_contrast;
    bool m_grayscale;
    SettableValue<unsigned int> m_bilevel;
    SettableValue<unsigned int> m_duotoneFirst;
    SettableValue<unsigned int> m_duotoneSecond;
    SettableValue<unsigned int> m_softEdge;
};

}
