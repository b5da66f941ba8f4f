/*
 * Collects the settings of an effect, with a flag on most of them that tells whether they were
 * asked for. reset() puts in the defaults, and the setters limit a value to its range or clear the
 * setting when the value asks for nothing. Assignment, comparison and hash look at the flags as
 * well as the values. isNull() goes by them to tell whether there is anything to do.
 */
#include "rq_core/style/RenderEffect.h"

#include "rq_core/util/String.h"

#include <algorithm>

namespace qel {

namespace {

constexpr unsigned int BLACK = 0;
constexpr unsigned int WHITE = 0xFFFFFF;

template<typename T>
bool same(SettableValue<T> const& a, SettableValue<T> const& b)
{
    // The flag counts too: a bilevel threshold set to 500 differs from the default 500 that nobody
    // set.
    return a.isSet() == b.isSet() && a.value() == b.value();
}

/// Sets `value`, or clears the setting when that asks for nothing.
template<typename T>
void setUnless(T neutral, SettableValue<T>& setting, T value)
{
    // So brightness(0) after brightness(20) takes the setting back, and isNull() can be true
    // again.
    if (value == neutral)
        setting.clear();
    else
        setting.set(value);
}

template<typename T>
void copyIfSet(SettableValue<T>& to, SettableValue<T> const& from)
{
    if (from.isSet())
        to = from;
}

template<typename T>
unsigned int hashOf(SettableValue<T> const& setting)
{
    // An unset value hashes as 0 whatever its default. A set 0 gives the same, which is allowed,
    // since equal effects still get equal hashes. Negative values wrap: -1 becomes 0xFFFFFFFF.
    return setting.isSet() ? static_cast<unsigned int>(setting.value()) : 0;
}

}

RenderEffect::RenderEffect(unsigned int identifier)
    : m_identifier(identifier)
{
    reset();
}

RenderEffect& RenderEffect::operator=(RenderEffect const& other)
{
    // Without this check, reset() would wipe the source before it is copied.
    if (this == &other)
        return *this;
    // Settings that are unset in `other` are skipped below, so old ones would survive without
    // this.
    reset();
    m_identifier = other.m_identifier;
    copyIfSet(m_byteSetting, other.m_byteSetting);
    copyIfSet(m_brightness, other.m_brightness);
    copyIfSet(m_contrast, other.m_contrast);
    m_grayscale = other.m_grayscale;
    copyIfSet(m_bilevel, other.m_bilevel);
    copyIfSet(m_duotoneFirst, other.m_duotoneFirst);
    copyIfSet(m_duotoneSecond, other.m_duotoneSecond);
    copyIfSet(m_softEdge, other.m_softEdge);
    objectChanged();
    return *this;
}

bool RenderEffect::equals(RenderEffect const& other) const
{
    return m_identifier == other.m_identifier && same(m_byteSetting, other.m_byteSetting) && same(m_brightness, other.m_brightness)
        && same(m_contrast, other.m_contrast) && m_grayscale == other.m_grayscale && same(m_bilevel, other.m_bilevel)
        && same(m_duotoneFirst, other.m_duotoneFirst) && same(m_duotoneSecond, other.m_duotoneSecond) && same(m_softEdge, other.m_softEdge);
}

bool RenderEffect::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* effect = dynamic_cast<RenderEffect const*>(&other);
    return effect && equals(*effect);
}

String const& RenderEffect::toString() const
{
    return getToStringBuf().append("RenderEffect[").appendInteger(m_identifier).append("]");
}

unsigned int RenderEffect::calculateHashCode() const
{
    return combinedHash(hashOf(m_byteSetting), hashOf(m_brightness), hashOf(m_contrast), m_grayscale, hashOf(m_bilevel),
        hashOf(m_duotoneFirst), hashOf(m_duotoneSecond), hashOf(m_softEdge), m_identifier);
}

bool RenderEffect::isNull() const
{
    // The identifier and m_byteSetting don't count: an effect with nothing else set is still null.
    return !m_brightness.isSet() && !m_contrast.isSet() && !m_grayscale && !m_bilevel.isSet() && !m_duotoneFirst.isSet()
        && !m_duotoneSecond.isSet() && !m_softEdge.isSet();
}

void RenderEffect::reset()
{
    m_byteSetting = SettableValue<unsigned char>(127);
    m_brightness = {};
    m_contrast = {};
    m_grayscale = false;
    m_bilevel = SettableValue(500u);
    m_duotoneFirst = SettableValue(BLACK);
    m_duotoneSecond = SettableValue(WHITE);
    m_softEdge = {};
    objectChanged();
}

void RenderEffect::brightness(int value)
{
    // The limit comes first, then the test for 0: 250 is stored as 100.
    setUnless(0, m_brightness, std::clamp(value, -100, 100));
    objectChanged();
}

void RenderEffect::contrast(int value)
{
    setUnless(0, m_contrast, std::clamp(value, -100, 100));
    objectChanged();
}

void RenderEffect::grayscale()
{
    m_grayscale = true;
    objectChanged();
}

void RenderEffect::bilevel(unsigned int threshold)
{
    // There is no neutral threshold, so even 0 or 500 turns the setting on; 1500 is stored as
    // 1000.
    m_bilevel.set(std::min(threshold, 1000u));
    objectChanged();
}

void RenderEffect::duotone(unsigned int first, unsigned int second)
{
    // Two colours include grayscale, and only reset() or an assignment turns that off again. With
    // black and white both colours are cleared, and plain grayscale remains.
    m_grayscale = true;
    setUnless(BLACK, m_duotoneFirst, first);
    setUnless(WHITE, m_duotoneSecond, second);
    objectChanged();
}

void RenderEffect::softEdge(unsigned int radius)
{
    // A radius of 0 takes the soft edge away; there is no upper limit.
    setUnless(0u, m_softEdge, radius);
    objectChanged();
}

}
