/*
 * Keeps colours and their transparencies in two arrays of equal length that grow together, and
 * translates a document's colour words through them. Each change to either array ends in
 * objectChanged(), which also throws away the HSL colours made so far. Those are made on demand by
 * a const method, under one lock for all palettes. The setters don't take that lock, so a palette
 * must not be changed while other threads read it.
 */
#include "rq_core/style/Palette.h"

#include "rq_core/util/Exception.h"

#include <algorithm>
#include <mutex>

namespace qel {

namespace {

constexpr int FIRST_CAPACITY = 32;

// The high byte of a document's colour word tells what the rest means.
constexpr unsigned int KIND = 0xFF000000;
constexpr unsigned int PALETTE_INDEX = 0x01000000;
constexpr unsigned int PLAIN_RGB = 0x02000000;

/// Guards the HSL colours of all palettes, which threads may ask for at the same time.
constinit std::mutex s_hslMutex;

}

Palette& Palette::operator=(Palette const& other)
{
    if (this == &other)
        return *this;
    // This makes the room and sets the transparencies to 0, so the real ones have to be copied
    // after it and the change reported again.
    setPalette(other.m_colors.get(), other.m_count);
    std::copy_n(other.m_alphas.get(), m_count, m_alphas.get());
    objectChanged();
    return *this;
}

Palette::~Palette() = default;

bool Palette::equals(Palette const& other) const
{
    // The first comparison covers the counts too, so the second can use m_count for both arrays.
    return std::equal(m_colors.get(), m_colors.get() + m_count, other.m_colors.get(), other.m_colors.get() + other.m_count)
        && std::equal(m_alphas.get(), m_alphas.get() + m_count, other.m_alphas.get());
}

bool Palette::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* palette = dynamic_cast<Palette const*>(&other);
    return palette && equals(*palette);
}

unsigned int Palette::calculateHashCode() const
{
    auto hash = static_cast<unsigned int>(m_count);
    // Colour 0x0000FF with alpha 0x80 enters the hash as 0x800000FF. The 1u keeps the shift
    // unsigned, as such an alpha would reach the sign bit of an int.
    for (int i = 0; i < m_count; ++i)
        hash = combinedHash(hash, 1u * m_alphas[i] << 24 ^ m_colors[i]);
    return hash;
}

void Palette::objectChanged()
{
    deleteArrayListContents(m_hslColors);
    StyleProperty::objectChanged();
}

void Palette::setPalette(unsigned int const* colors, int count)
{
    count = std::max(count, 0);
    if (count > m_capacity)
        grow(count);
    std::copy_n(colors, count, m_colors.get());
    std::fill_n(m_alphas.get(), count, 0);
    m_count = count;
    objectChanged();
}

void Palette::addColor(unsigned int color, unsigned char alpha)
{
    // The first colour makes room for 32, later ones double it: after setPalette() with 5 colours
    // the next one makes room for 10.
    if (m_count == m_capacity)
        grow(m_count == 0 ? FIRST_CAPACITY : 2 * m_count);
    m_colors[m_count] = color;
    m_alphas[m_count] = alpha;
    ++m_count;
    objectChanged();
}

void Palette::addColors(unsigned int const* colors, int count)
{
    for (int i = 0; i < count; ++i)
        addColor(colors[i]);
}

void Palette::setAlpha(int i, unsigned char alpha)
{
    m_alphas[checked(i)] = alpha;
    objectChanged();
}

unsigned int Palette::resolveColor(unsigned int color) const
{
    // 0x01000002 gives the third colour, 0x02FF0000 gives 0xFF0000.
    unsigned int const rest = color & ~KIND;
    switch (color & KIND) {
    case PALETTE_INDEX:
        return rest < static_cast<unsigned int>(m_count) ? m_colors[rest] : 0;
    case PLAIN_RGB:
        return rest;
    default:
        return color;
    }
}

HSLColor const& Palette::hslColor(int i) const
{
    checked(i);
    std::lock_guard const guard(s_hslMutex);
    // Nulls fill the list up to i: asking an empty list for colour 5 makes six entries, of which
    // five stay null.
    while (m_hslColors.size() <= i)
        m_hslColors.add(nullptr);
    if (!m_hslColors[i])
        m_hslColors[i] = new HSLColor(m_colors[i], m_alphas[i]);
    return *m_hslColors[i];
}

int Palette::checked(int i) const
{
    if (i < 0 || i >= m_count)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid palette index");
    return i;
}

void Palette::grow(int capacity)
{
    // The capacity must not be below m_count. Both arrays are allocated before a member changes,
    // so a failed allocation leaves the palette as it was.
    auto const size = static_cast<std::size_t>(capacity);
    auto colors = std::make_unique<unsigned int[]>(size);
    auto alphas = std::make_unique<unsigned char[]>(size);
    std::copy_n(m_colors.get(), m_count, colors.get());
    std::copy_n(m_alphas.get(), m_count, alphas.get());
    m_colors = std::move(colors);
    m_alphas = std::move(alphas);
    m_capacity = capacity;
}

}
