/*
 * Draws, measures, copies and deletes shapes that hang in a list from m_firstChild to m_lastChild.
 * The group doesn't own them: its destructor only takes them out of the tree. So clones must go
 * through deleteChildren(), also when copying fails halfway.
 */
#include "rq_core/vector/VGroup.h"

#include <algorithm>

namespace qel {

VGroup::VGroup(VGroup const& other)
    : VGroup()
{
    addClones(other);
}

VGroup::~VGroup()
{
    while (m_firstChild)
        m_firstChild->removeFromTree();
}

VGroup* VGroup::clone() const
{
    auto copy = std::make_unique<VGroup>();
    copy->copyLook(*this);
    copy->addClones(*this);
    return copy.release();
}

void VGroup::addClones(VGroup const& other)
{
    try {
        for (VShape const* child = other.firstChild(); child; child = child->nextSibling())
            addChild(*child->clone());
    } catch (...) {
        // This empties the whole group, so addClones() must start with an empty one.
        deleteChildren();
        throw;
    }
}

void VGroup::getBoundingRect(GDIRECTtag& rectangle) const
{
    constexpr GDIRECTtag NONE = {0, 0, 0, 0};
    rectangle = NONE;
    for (VShape const* child = m_firstChild; child; child = child->nextSibling()) {
        GDIRECTtag part;
        child->getBoundingRect(part);
        // The first rectangle that isn't all 0 replaces the start value, which would otherwise
        // stretch the result to the point 0, 0.
        if (rectangle == NONE)
            rectangle = part;
        else if (part != NONE)
            rectangle = {std::min(rectangle.left, part.left), std::min(rectangle.top, part.top), std::max(rectangle.right, part.right),
                std::max(rectangle.bottom, part.bottom)};
    }
}

void VGroup::render(UQSimpleVect& out, UQText& text) const
{
    for (VShape const* child = m_firstChild; child; child = child->nextSibling())
        child->render(out, text);
}

void VGroup::addChild(VShape& child)
{
    child.checkParent(*this);
    child.removeFromTree();
    // m_lastChild must be read after the removal, as the child may have been the last one of this
    // very group.
    child.addToTree(this, m_lastChild);
}

void VGroup::deleteChildren()
{
    // Each shape leaves the tree when it dies, the deepest first.
    while (VShape* shape = m_lastChild) {
        while (VShape* const child = shape->lastChild())
            shape = child;
        delete shape;
    }
}

}
