#pragma once

#include "rq_core/vector/VShape.h"

namespace qel {

/// Shapes that are drawn one after the other, and the style that they share:
///
///     VGroup group;
///     VLine line(0, 0, 100, 50, nullptr); // VLine.h
///     group.addChild(line);
///     group.editStyle().setPen(red); // for all that have no pen of their own
///     group.render(out, text);
class VGroup : public VShape {
public:
    VGroup()
        : VShape(nullptr, nullptr)
    {
    }
    /// Clones the children, and leaves out style and texts. For the clones see deleteChildren().
    VGroup(VGroup const& other);
    /// The children are in no tree afterwards.
    ~VGroup() override;

    /// Before you delete the clone call its deleteChildren().
    VGroup* clone() const override;
    /// Around the rectangles of the children; those that are all 0 don't count.
    void getBoundingRect(GDIRECTtag& rectangle) const override;
    void render(UQSimpleVect& out, UQText& text) const override;
    VShape const* firstChild() const override { return m_firstChild; }
    VShape const* lastChild() const override { return m_lastChild; }
    VShape* firstChild() override { return m_firstChild; }
    VShape* lastChild() override { return m_lastChild; }

    /// Adds the child as the last one, and takes it out of the group that it was in. It still belongs to the caller.
    void addChild(VShape& child);
    /// Deletes the whole tree below, for groups whose children have no other owner: clones, and drawings that were recorded.
    void deleteChildren();

protected:
    /// Adds clones of all children, or none when one fails.
    void addClones(VGroup const& other);

private:
    friend class VShape;

    VShape* m_firstChild = nullptr;
    VShape* m_lastChild = nullptr;
};

}
