/*
 * Links shapes into a tree of groups and gives them their look and texts. addToTree() and
 * removeFromTree() change the parent, the neighbours and the ends of the parent's child list
 * together, and tie an own style to the group, so that style lookup follows the tree. style() and
 * diagram() climb from parent to parent. Style and texts are owned, while parent and siblings are
 * plain pointers, which is why the destructor has to unlink the shape.
 */
#include "rq_core/vector/VShape.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/StaticOrder.h"
#include "rq_core/vector/VGroup.h"

#include <algorithm>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_STYLES)]] LastingObject<BasicStyle> s_style(true);

/// `text` may be the one that is replaced.
void replaceText(std::unique_ptr<unsigned short[]>& own, unsigned short const* text)
{
    int const length = WString::lengthOf(text);
    auto copy = std::make_unique<unsigned short[]>(static_cast<std::size_t>(length) + 1);
    std::copy_n(text, length, copy.get());
    // Frees the old buffer, so it must come after the copying: `text` may point into it.
    // make_unique has zeroed the array, and the extra element ends the text.
    own = std::move(copy);
}

}

constinit BasicStyle const& VShape::s_defaultStyle = s_style.object;

VShape::VShape(Pen const* pen, Brush const* brush)
{
    if (pen)
        editStyle().setPen(*pen);
    if (brush)
        editStyle().setBrush(*brush);
}

VShape::VShape(VShape const& other)
    : VShape(nullptr, nullptr)
{
    copyLook(other);
}

VShape::~VShape()
{
    removeFromTree();
}

void VShape::copyLook(VShape const& other)
{
    // What `other` lacks stays as it is here. A style that it merely inherits isn't taken over.
    if (other.m_objectName)
        setObjectName(other.objectName());
    if (other.m_hoverText)
        setHoverText(other.hoverText());
    if (other.m_ownStyle)
        editStyle().copy(*other.m_ownStyle, false);
}

VPoint const& VShape::handleAt(int) const
{
    throw Exception(ERR_INVALID_ARGUMENT, "Shape has no handles");
}

VPoint& VShape::handleAt(int)
{
    throw Exception(ERR_INVALID_ARGUMENT, "Shape has no handles");
}

VPoint& VShape::cxnPointAt(int)
{
    throw Exception(ERR_INVALID_ARGUMENT, "Shape has no connection points");
}

VPoint const& VShape::cxnPointAt(int) const
{
    throw Exception(ERR_INVALID_ARGUMENT, "Shape has no connection points");
}

VDiagram* VShape::diagram()
{
    return m_parent ? m_parent->diagram() : nullptr;
}

VDiagram const* VShape::diagram() const
{
    return m_parent ? m_parent->diagram() : nullptr;
}

Style const* VShape::style() const
{
    if (m_ownStyle)
        return m_ownStyle.get();
    return m_parent ? m_parent->style() : &s_defaultStyle;
}

BasicStyle& VShape::editStyle()
{
    if (!m_ownStyle) {
        m_ownStyle = std::make_unique<BasicStyle>(false);
        // Ties the new style to the group, for the pen or brush that it lacks. addToTree() and
        // removeFromTree() renew this link.
        m_ownStyle->setInheritFrom(m_parent, false);
    }
    return *m_ownStyle;
}

void VShape::setObjectName(char const* name)
{
    setObjectName(WString(name).value());
}

void VShape::setObjectName(unsigned short const* name)
{
    replaceText(m_objectName, name);
}

void VShape::setHoverText(char const* text)
{
    setHoverText(WString(text).value());
}

void VShape::setHoverText(unsigned short const* text)
{
    replaceText(m_hoverText, text);
}

void VShape::checkParent(VGroup const& parent) const
{
    for (VShape const* shape = &parent; shape; shape = shape->m_parent)
        if (shape == this)
            throw Exception(ERR_INVALID_ARGUMENT, "VShape may not be below itself");
}

void VShape::addToTree(VGroup* parent, VShape* prevSibling)
{
    if (!parent)
        throw Exception(ERR_INVALID_ARGUMENT, "parent may not be NULL");
    // All checks come before the first change, so a throw leaves the tree as it was.
    if (prevSibling && prevSibling->m_parent != parent)
        throw Exception(ERR_INVALID_ARGUMENT, "prevSibling must be a child of parent");
    if (m_parent)
        throw Exception(ERR_INVALID_ARGUMENT, "VShape is already in the tree");
    checkParent(*parent);

    m_parent = parent;
    m_prevSibling = prevSibling;
    // Between A and B, A's next link now names this shape, and its old value B becomes
    // m_nextSibling; then B's back link is set. Without a neighbour, the parent's first or last
    // child is set instead.
    m_nextSibling = std::exchange(prevSibling ? prevSibling->m_nextSibling : parent->m_firstChild, this);
    (m_nextSibling ? m_nextSibling->m_prevSibling : parent->m_lastChild) = this;
    if (m_ownStyle)
        m_ownStyle->setInheritFrom(parent, false);
}

void VShape::removeFromTree()
{
    // Lets the destructor call this for a shape outside a tree.
    if (!m_parent)
        return;
    (m_prevSibling ? m_prevSibling->m_nextSibling : m_parent->m_firstChild) = m_nextSibling;
    (m_nextSibling ? m_nextSibling->m_prevSibling : m_parent->m_lastChild) = m_prevSibling;
    m_parent = nullptr;
    m_prevSibling = nullptr;
    m_nextSibling = nullptr;
    if (m_ownStyle)
        m_ownStyle->setInheritFrom(nullptr, false);
}

}
