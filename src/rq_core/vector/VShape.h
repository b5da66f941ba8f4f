#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/style/BasicStyle.h"

namespace qel {

class UQSimpleVect;
class UQText;
class VDiagram;
class VGroup;
class VPoint;

/// The base of all shapes of a drawing. VGroup.h shows how they are used. Groups don't own their shapes: these belong to the code that made
/// them, may live on the stack, and leave their group when they are destroyed. One thread at a time.
///
/// A shape takes the pen or the brush that it lacks from the groups around it. The outermost group, or a shape on its own, has a thin black
/// line and is white inside until you give it a pen or a brush: then it has only what you gave it. To keep a shape in a group empty, give
/// it `Brush()`.
class VShape : public Object2, public StyledObject {
public:
    /// The style keeps copies. With neither the shape has no style of its own.
    VShape(Pen const* pen, Brush const* brush);
    /// Takes over style and texts. The copy is in no tree.
    VShape(VShape const& other);
    VShape& operator=(VShape const&) = delete;
    ~VShape() override;

    /// A new copy, also of everything below it. It belongs to the caller.
    virtual VShape* clone() const = 0;
    virtual void getBoundingRect(GDIRECTtag& rectangle) const = 0;
    /// Called when a point that belongs to the shape has moved with those that it is attached to.
    virtual void onPointMove(VPoint&) { }
    virtual int handleCount() const { return 0; }
    virtual VPoint const& handleAt(int i) const;
    virtual VPoint& handleAt(int i);
    /// Where other shapes can be connected.
    virtual int cxnPointCount() const { return 0; }
    virtual VPoint& cxnPointAt(int i);
    virtual VPoint const& cxnPointAt(int i) const;
    /// `text` is for shapes of your own. Those of this library write none, so a UQTextProxy will do.
    virtual void render(UQSimpleVect& out, UQText& text) const = 0;
    /// The root of the tree, or null when that is no diagram.
    virtual VDiagram* diagram();
    virtual VDiagram const* diagram() const;
    virtual VShape const* firstChild() const { return nullptr; }
    virtual VShape const* lastChild() const { return nullptr; }
    virtual VShape* firstChild() { return nullptr; }
    virtual VShape* lastChild() { return nullptr; }
    /// The shape's own style, else that of its group, else the default.
    Style const* style() const override;
    virtual void getTextRect(GDIRECTtag& rectangle) const { getBoundingRect(rectangle); }

    /// Always false, in spite of its name. Compare the rectangles of getBoundingRect().
    bool overlaps(VShape const&) const { return false; }

    /// The shape's own style, made when it is first needed.
    BasicStyle& editStyle();

    // A text is null until it is set for the first time. 8-bit text is Latin-1.
    unsigned short const* objectName() const { return m_objectName.get(); }
    void setObjectName(char const* name);
    void setObjectName(unsigned short const* name);
    void setObjectName(std::nullptr_t) { setObjectName(""); }
    unsigned short const* hoverText() const { return m_hoverText.get(); }
    void setHoverText(char const* text);
    void setHoverText(unsigned short const* text);
    void setHoverText(std::nullptr_t) { setHoverText(""); }

    /// Null outside a tree.
    VGroup* parent() const { return m_parent; }
    VShape* prevSibling() const { return m_prevSibling; }
    VShape* nextSibling() const { return m_nextSibling; }
    /// Puts the shape behind `prevSibling`, or in front of all when that is null. It must be in no tree yet, and `parent` not below it.
    void addToTree(VGroup* parent, VShape* prevSibling);
    /// What is below the shape stays there.
    void removeFromTree();

    /// A thin black line, and white inside. It lives as long as the process, and all threads share it: whoever passes shapes on to a
    /// GdiLayer draws with copies of their pens and brushes.
    static BasicStyle const& s_defaultStyle;

protected:
    /// Takes over the style and the texts that `other` has itself; for clone(), where a copy constructor leaves them out.
    void copyLook(VShape const& other);

private:
    friend class VGroup;

    /// Throws when `parent` is this very shape or below it.
    void checkParent(VGroup const& parent) const;

    std::unique_ptr<unsigned short[]> m_objectName;
    std::unique_ptr<unsigned short[]> m_hoverText;
    VGroup* m_parent = nullptr;
    VShape* m_prevSibling = nullptr;
    VShape* m_nextSibling = nullptr;
    std::unique_ptr<BasicStyle> m_ownStyle;
    // Not used here, but sibling libraries are compiled for this layout.
    void* m_extraLink = nullptr;
    UQAlignPointtag m_extraAlign = UQALIGNPOINT_MIDDLE_CENTER;
};

}
