#pragma once

#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

/// How far a font is from the one that is wanted.
class FontSubAlg {
public:
    virtual ~FontSubAlg() = default;
    /// The smaller the closer; 0 is the font itself, and the largest float says that the two can't be compared.
    virtual float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) = 0;
};

/// Adds up how much the metrics differ.
class DefaultMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Goes by the style first, and by the metrics among fonts of one style.
class HeightWidthMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Only asks whether both have a PANOSE row.
class PanoseMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Only asks whether both have a post row.
class PostMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Goes by what a reader sees: serifs, weight, widths, slant and the height of small letters. The distance of a narrower font can be
/// negative.
class AppearanceMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Any other number stands for DefaultMatchAlg.
enum SUBSTITUTION_METHOD : int {
    SUBSTITUTION_HEIGHT_WIDTH = 1,
    SUBSTITUTION_PANOSE = 2,
    SUBSTITUTION_POST = 3,
    SUBSTITUTION_APPEARANCE = 4,
};

/// Finds the closest of several fonts.
class FontSub {
public:
    /// One of the candidates: the first at distance 0, else the first of the closest ones. Null only when there are none.
    QELDBINFOSETtag* findBestMatch(ArrayList<QELDBINFOSETtag*> const* candidates, QELDBINFOSETtag const* wanted, SUBSTITUTION_METHOD);
    /// A new one, owned by the caller.
    FontSubAlg* allocMatchMethod(SUBSTITUTION_METHOD);
    /// The one that this object keeps.
    FontSubAlg* getMatchMethod(SUBSTITUTION_METHOD);

private:
    std::unique_ptr<FontSubAlg> m_methods[5]; ///< the default one first
};

}
