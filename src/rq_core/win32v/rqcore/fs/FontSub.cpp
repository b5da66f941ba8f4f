#include "rq_core/win32v/rqcore/fs/FontSub.h"

#include "rq_core/win32v/rqcore/critical_sections.h"

#include <array>
#include <cstdlib>
#include <limits>

namespace qel {

namespace {

constexpr float INCOMPARABLE = std::numeric_limits<float>::max();

/// 64 bits, since a database may hold any `int`, and these are added up.
using Wide = long long;

float difference(Wide a, Wide b)
{
    return static_cast<float>(std::llabs(a - b));
}

/// What the first two classes compare. The order counts, since adding floats in another one gives other sums.
std::array<Wide, 12> measuresOf(METRICTBLSETtag const& m)
{
    return {Wide{m.winAscent} + m.winDescent, Wide{m.typoAscender} + m.typoDescender, m.strikeoutPosition, m.strikeoutSize, m.subscriptX,
        m.subscriptWidth, m.subscriptY, m.subscriptHeight, m.superscriptX, m.superscriptWidth, m.superscriptY, m.superscriptHeight};
}

bool isSameStyle(int a, int b)
{
    constexpr int REGULAR = 0x40;
    return a == b || (a == 0 && b == REGULAR) || (a == REGULAR && b == 0);
}

// The terms of AppearanceMatchAlg

float familyDistance(int wantedClass, int candidateClass)
{
    int const wanted = wantedClass >> 8 & 15;
    int const candidate = candidateClass >> 8 & 15;
    if (wanted == candidate)
        return 0;
    if (candidate == 0)
        return 10000;
    if (wanted == 0)
        return candidate > 8 ? 10000 : 0;
    return wanted >= 8 || candidate >= 8 ? 10000 : 0;
}

float xHeightDistance(Wide wanted, Wide candidate)
{
    if (wanted < candidate)
        return static_cast<float>((candidate - wanted) * 10);
    return wanted - candidate <= 40 ? 0 : static_cast<float>((wanted - candidate) * 10);
}

bool isOtherKind(int wanted, int candidate)
{
    constexpr int LATIN_TEXT = 2;
    return wanted != candidate && !(wanted <= LATIN_TEXT && candidate == LATIN_TEXT);
}

float serifDistance(int wanted, int candidate)
{
    enum Group { ANY, SANS, SERIFED };
    auto const groupOf = [](int style) { return style == 0 || style == 1 ? ANY : style >= 11 && style <= 15 ? SANS : SERIFED; };
    return groupOf(wanted) == groupOf(candidate) ? 0 : 100;
}

float weightDistance(int wanted, int candidate)
{
    auto const weightOf = [](int digit) -> Wide { return digit <= 1 ? 5 : digit; };
    Wide const heavier = weightOf(candidate) - weightOf(wanted);
    return static_cast<float>(heavier > 0 ? heavier * 1000 : -heavier * 100);
}

float proportionDistance(int wanted, int candidate)
{
    constexpr int MONOSPACED = 9;
    constexpr float WIDTHS[] = {0, 0, 60, 80, 100, 200, 40, 300, 20};
    if (wanted == candidate)
        return 0;
    if (wanted == MONOSPACED || candidate == MONOSPACED)
        return 10000;
    auto const hasWidth = [](int digit) { return digit > 1 && digit < MONOSPACED; };
    return hasWidth(wanted) && hasWidth(candidate) ? WIDTHS[candidate] - WIDTHS[wanted] : 1000;
}

float slantDistance(int wanted, int candidate)
{
    constexpr int LAST_UPRIGHT = 8;
    return (wanted > LAST_UPRIGHT) == (candidate > LAST_UPRIGHT) ? 0 : 5000;
}

}

float DefaultMatchAlg::computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate)
{
    if (!wanted->metrics || !candidate->metrics)
        return INCOMPARABLE;
    auto const a = measuresOf(*wanted->metrics);
    auto const b = measuresOf(*candidate->metrics);
    float distance = difference(wanted->metrics->averageWidth, candidate->metrics->averageWidth);
    for (std::size_t i = 0; i < a.size(); ++i)
        distance += difference(a[i], b[i]);
    return distance;
}

float HeightWidthMatchAlg::computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate)
{
    constexpr float SCALE = 0x1p-32F; // metrics never weigh as much as the style
    if (!wanted->metrics || !candidate->metrics)
        return INCOMPARABLE;
    auto const a = measuresOf(*wanted->metrics);
    auto const b = measuresOf(*candidate->metrics);
    float distance = difference(a[0], b[0]) * SCALE;
    for (std::size_t i = 1; i < a.size(); ++i)
        distance += difference(a[i], b[i]) * SCALE * 0.2F;
    return isSameStyle(wanted->metrics->selection, candidate->metrics->selection) ? distance : distance + 1;
}

float PanoseMatchAlg::computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate)
{
    return wanted->panose && candidate->panose ? 0 : INCOMPARABLE;
}

float PostMatchAlg::computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate)
{
    return wanted->post && candidate->post ? 0 : INCOMPARABLE;
}

float AppearanceMatchAlg::computeMatchValue(QELDBINFOSETtag const* wanted, QELDBINFOSETtag const* candidate)
{
    for (QELDBINFOSETtag const* font : {wanted, candidate}) {
        if (!font->metrics || !font->panose || !font->post)
            return INCOMPARABLE;
    }
    PANOSETBLtag const& a = *wanted->panose;
    PANOSETBLtag const& b = *candidate->panose;
    float const distance = familyDistance(wanted->metrics->familyClass, candidate->metrics->familyClass)
        + xHeightDistance(wanted->metrics->xHeight, candidate->metrics->xHeight);
    // The other PANOSE numbers mean different things for text, script and symbol fonts: compare them within one kind only.
    if (isOtherKind(a.familyKind, b.familyKind))
        return distance + 10000;
    return distance + serifDistance(a.serifStyle, b.serifStyle) + weightDistance(a.weight, b.weight)
        + proportionDistance(a.proportion, b.proportion) + slantDistance(a.letterform, b.letterform);
}

QELDBINFOSETtag* FontSub::findBestMatch(
    ArrayList<QELDBINFOSETtag*> const* candidates, QELDBINFOSETtag const* wanted, SUBSTITUTION_METHOD method)
{
    if (!candidates || !wanted)
        return nullptr;
    FontSubAlg* const algorithm = getMatchMethod(method);
    QELDBINFOSETtag* best = nullptr;
    float bestDistance = 0;
    for (QELDBINFOSETtag* candidate : *candidates) {
        float const distance = algorithm->computeMatchValue(wanted, candidate);
        if (distance == 0)
            return candidate;
        if (!best || distance < bestDistance) {
            best = candidate;
            bestDistance = distance;
        }
    }
    return best;
}

FontSubAlg* FontSub::allocMatchMethod(SUBSTITUTION_METHOD method)
{
    switch (method) {
    case SUBSTITUTION_HEIGHT_WIDTH:
        return new HeightWidthMatchAlg;
    case SUBSTITUTION_PANOSE:
        return new PanoseMatchAlg;
    case SUBSTITUTION_POST:
        return new PostMatchAlg;
    case SUBSTITUTION_APPEARANCE:
        return new AppearanceMatchAlg;
    default:
        return new DefaultMatchAlg;
    }
}

FontSubAlg* FontSub::getMatchMethod(SUBSTITUTION_METHOD method)
{
    SectionGuard const lock(SPCreateCriticalSection("Core.FONTSUB"));
    bool const isKnown = method >= SUBSTITUTION_HEIGHT_WIDTH && method <= SUBSTITUTION_APPEARANCE;
    std::unique_ptr<FontSubAlg>& algorithm = m_methods[isKnown ? method : 0];
    if (!algorithm)
        algorithm.reset(allocMatchMethod(method));
    return algorithm.get();
}

}
