#pragma once

#include "rq_core/style/BasicStyle.h"

struct GDIRECTtag;

namespace qel {

class UQSimpleVect;
class UQText;

/// A shape with a style, but outside of trees. Nothing in this library derives from it yet.
class Figure {
public:
    Figure() = default;
    /// Leaves out the style.
    Figure(Figure const&) { }
    Figure& operator=(Figure const&) = delete;
    virtual ~Figure() = default;

    virtual Figure* clone() const = 0;
    virtual void getBoundingRect(GDIRECTtag& rectangle) const = 0;
    virtual void getTextRect(GDIRECTtag& rectangle) const = 0;
    virtual void render(UQSimpleVect& out, UQText& text) const = 0;
    /// Null until editStyle() makes one.
    virtual Style const* style() const { return m_ownStyle.get(); }

    BasicStyle& editStyle()
    {
        if (!m_ownStyle)
            m_ownStyle = std::make_unique<BasicStyle>(false);
        return *m_ownStyle;
    }

private:
    std::unique_ptr<BasicStyle> m_ownStyle;
};

}
