#include "rq_core/style/Font.h"

#include "rq_core/style/Style.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/EnumText.h"
#include "rq_core/util/StaticOrder.h"
#include "rq_core/util/Truncate.h"

#include <cmath>
#include <iterator>
#include <tuple>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_FONT_SIZE)]] LastingObject<Length> s_size(10.0f, UQLINEARUNITS_PT);

template<typename Value>
struct Attribute {
    bool (Font::*isSet)() const;
    bool (Font::*isInherited)() const;
    Value (Font::*get)() const;
    void (Font::*set)(Value);
    void (Font::*reset)();
};

constexpr std::tuple ATTRIBUTES{
    Attribute<WString const&>{&Font::isNameSet, &Font::isNameInherited, &Font::name, &Font::setName, &Font::resetName},
    Attribute<Length const&>{&Font::isSizeSet, &Font::isSizeInherited, &Font::size, &Font::setSize, &Font::resetSize},
    Attribute<int>{&Font::isIdSet, &Font::isIdInherited, &Font::id, &Font::setId, &Font::resetId},
    Attribute<UQFontStyletag>{&Font::isStyleSet, &Font::isStyleInherited, &Font::style, &Font::setStyle, &Font::resetStyle},
    Attribute<UQFontWeighttag>{&Font::isWeightSet, &Font::isWeightInherited, &Font::weight, &Font::setWeight, &Font::resetWeight},
    Attribute<int>{&Font::isEscapementSet, &Font::isEscapementInherited, &Font::escapement, &Font::setEscapement, &Font::resetEscapement},
    Attribute<int>{
        &Font::isOrientationSet, &Font::isOrientationInherited, &Font::orientation, &Font::setOrientation, &Font::resetOrientation},
    Attribute<unsigned int>{&Font::isTextDecorationSet, &Font::isTextDecorationInherited, &Font::textDecoration,
        &Font::setTextDecorationFlags, &Font::resetTextDecoration},
    Attribute<UQTextTransformtag>{&Font::isTextTransformSet, &Font::isTextTransformInherited, &Font::textTransform, &Font::setTextTransform,
        &Font::resetTextTransform},
    Attribute<UQVertAligntag>{
        &Font::isVertAlignSet, &Font::isVertAlignInherited, &Font::vertAlign, &Font::setVertAlign, &Font::resetVertAlign},
};

template<typename Action>
void forEachAttribute(Action action)
{
    std::apply([&](auto const&... attributes) { (action(attributes), ...); }, ATTRIBUTES);
}

/// Names that differ only in the case of ASCII letters have the same hash.
unsigned int hashOf(WString const& name)
{
    unsigned int hash = 0;
    for (int i = 0; i < name.length(); ++i)
        hash ^= 1u * upperCase(name.value()[i]) << i % 3 * 8;
    return hash;
}

/// Whether the decoration is alone in its word.
bool standsAlone(UQTextDecorationtag decoration)
{
    return decoration == UQTEXTDECORATION_NONE || decoration == UQTEXTDECORATION_UNDERLINE;
}

unsigned int wordOf(UQTextDecorationtag decoration)
{
    return 1u << (decoration & 31);
}

}

constinit Length const& Font::s_defaultSize = s_size.object;

Font& Font::operator=(Font const& other)
{
    if (this == &other)
        return *this;
    forEachAttribute([&](auto const& attribute) {
        if ((other.*attribute.isSet)())
            (this->*attribute.set)((other.*attribute.get)());
        else
            (this->*attribute.reset)();
    });
    // The native object comes last, since every setter drops it.
    removeSysData();
    if (Lockable* const object = other.sysData())
        setSysData(*object);
    return *this;
}

Font::~Font() = default;

bool Font::equals(Font const& other) const
{
    return size().equals(other.size()) && id() == other.id() && style() == other.style() && weight() == other.weight()
        && escapement() == other.escapement() && orientation() == other.orientation() && textDecoration() == other.textDecoration()
        && textTransform() == other.textTransform() && name().equalsIgnoreCase(other.name()) && vertAlign() == other.vertAlign();
}

bool Font::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* font = dynamic_cast<Font const*>(&other);
    return font && equals(*font);
}

String const& Font::toString() const
{
    constexpr char const* STYLES[] = {"", "; style=Normal", "; style=Italic", "; style=Oblique"};
    constexpr char const* DECORATIONS[]
        = {"", "None", "Underline", "WordUnderline", "DotUnderline", "DoubleUnderline", "Overline", "Linethrough", "Blink"};

    String& text = getToStringBuf();
    if (isSizeSet())
        text.append(size().toString()).append(" ");
    text.append("'").append(name().toString()).append("'");
    if (auto const i = static_cast<unsigned int>(style()); i < std::size(STYLES))
        text.append(STYLES[i]);
    if (isWeightSet())
        text.append("; weight=").appendInteger(int{weight()});
    if (isEscapementSet())
        text.append("; escapement=").appendInteger(escapement());
    if (isOrientationSet())
        text.append("; orientation=").appendInteger(orientation());
    if (unsigned int const i = textDecoration(); i > 0 && i < std::size(DECORATIONS))
        text.append("; decoration=").append(DECORATIONS[i]);
    if (isTextTransformSet())
        text.append("; textTransform=") << textTransform();
    return text;
}

unsigned int Font::calculateHashCode() const
{
    return combinedHash(hashOf(name()), size().hashCode(), id(), style(), weight(), escapement(), orientation(), textDecoration(),
        textTransform(), vertAlign());
}

bool Font::isTextDecorationFlagSet(UQTextDecorationtag decoration) const
{
    return isTextDecorationFlagSet(m_textDecoration.value(), decoration);
}

bool Font::isTextDecorationFlagSet(unsigned int word, UQTextDecorationtag decoration)
{
    return standsAlone(decoration) ? word == wordOf(decoration) : (word & wordOf(decoration)) != 0;
}

int Font::absSize() const
{
    return truncateTo<int>(std::fabs(size().getValueAsUnits(UQLINEARUNITS_PT, 96) * 20));
}

void Font::setName(char const* name)
{
    if (name)
        setName(WString(name));
    else
        resetName();
}

void Font::setName(WString const& name)
{
    if (m_name.equals(name))
        return;
    m_name = name;
    objectChanged();
}

void Font::setName(unsigned short const* name)
{
    if (name)
        setName(WString(name));
    else
        resetName();
}

void Font::setTextDecoration(UQTextDecorationtag decoration, unsigned int on)
{
    unsigned int word = m_textDecoration.value();
    if (m_textDecoration.isSet() && isTextDecorationFlagSet(word, decoration) == (on != 0))
        return;
    if (standsAlone(decoration) || word == wordOf(UQTEXTDECORATION_NONE))
        word = 0;
    if (on)
        word |= wordOf(decoration);
    else
        word &= ~wordOf(decoration);
    m_textDecoration.set(word);
    objectChanged();
}

void Font::resetName()
{
    m_name.setLength(0);
    objectChanged();
}

void Font::reset()
{
    forEachAttribute([this](auto const& attribute) { (this->*attribute.reset)(); });
}

Style const* Font::inheritFromStyle() const
{
    return m_parent ? m_parent->style() : nullptr;
}

void Font::setInheritFrom(StyledObject const* parent, bool dropOwn)
{
    m_parent = parent;
    if (parent && dropOwn) {
        forEachAttribute([&, &font = parentFont()](auto const& attribute) {
            if ((font.*attribute.isSet)())
                (this->*attribute.reset)();
        });
    }
    objectChanged();
}

void Font::copy(Font const& source, bool withInherited)
{
    forEachAttribute([&](auto const& attribute) {
        if ((source.*attribute.isSet)() && (withInherited || !(source.*attribute.isInherited)()))
            (this->*attribute.set)((source.*attribute.get)());
    });
}

Font const& Font::parentFont() const
{
    return m_parent->style()->font();
}

}
