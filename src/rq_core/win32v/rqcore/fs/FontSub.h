#pragma once

#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

/// A way to measure how much two fonts differ.
class FontSubAlg {
public:
    virtual ~FontSubAlg() = default;
    /// The smaller the result, the more the fonts are alike; the largest float stands for fonts that can't be compared.
    virtual float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) = 0;
};

/// Adds up the differences of all metrics.
class DefaultMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Fonts in the right style come first, and among these the ones with similar metrics.
class HeightWidthMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// In spite of its name this doesn't compare PANOSE numbers: all fonts that have them are equally good.
class PanoseMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// In spite of its name this doesn't compare the values of the table post: all fonts that have it are equally good.
class PostMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Compares what a reader sees: serifs, weight, width, slant and the height of small letters. The result may be negative for a narrower
/// font.
class AppearanceMatchAlg : public FontSubAlg {
public:
    float computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate) override;
};

/// Other numbers stand for DefaultMatchAlg.
enum SUBSTITUTION_METHOD : int {
    SUBSTITUTION_HEIGHT_WIDTH = 1,
    SUBSTITUTION_PANOSE = 2,
    SUBSTITUTION_POST = 3,
    SUBSTITUTION_APPEARANCE = 4,
};

/// Finds the font that is most like another one.
class FontSub {
public:
    /// The best candidate; of equally good ones the first. Null when there are no candidates.
    QELDBINFOSETtag* findBestMatch(ArrayList<QELDBINFOSETtag*> const* candidates, QELDBINFOSETtag const* wanted, SUBSTITUTION_METHOD);
    /// Makes a new object, which is yours.
    FontSubAlg* allocMatchMethod(SUBSTITUTION_METHOD);
    /// The result belongs to this object.
    FontSubAlg* getMatchMethod(SUBSTITUTION_METHOD);

private:
    std::unique_ptr<FontSubAlg> m_methods[5]; ///< by method; DefaultMatchAlg is the first
};

}
