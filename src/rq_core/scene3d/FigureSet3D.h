#pragma once

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/util/Object.h"

#include <memory>

struct GDIRECTtag;

namespace qel {

class Figure3D;
class Scene3D;
class TransformStack;
class UQText;
class UQVect;

/// The figures of a scene, to be projected, sorted and drawn; Scene3D.h shows how. The scene must outlive the set, and no figure may be
/// deleted before the set is drawn.
///
/// A projection removes what it can't see, so each view needs a new set.
class FigureSet3D : public Object2 {
public:
    /// All figures that are in the scene now, in its order.
    explicit FigureSet3D(Scene3D& scene);
    FigureSet3D(FigureSet3D const&) = delete;
    FigureSet3D& operator=(FigureSet3D const&) = delete;

    /// Draws the figures in the middle of the rectangle, as large as they fit into it.
    virtual void render(GDIRECTtag const& rect, UQVect& vect, UQText& text);
    virtual String const& toString(bool aligned) const;
    String const& toString() const override { return toString(false); }

    // The boxes around all figures, in the world and in the view. Figures compute theirs once: pass true after any was moved, also to a new
    // set.

    Extents3D const& worldExtents(bool recalculate) const;
    Extents3D const& alignedExtents(bool recalculate) const;
    /// Call it when aligned points have moved: alignedExtents() will compute its box anew.
    void forgetAlignedExtents() { m_alignedExtents.reset(); }

    /// Closes the gaps that removed figures left.
    void compact();
    /// Draws the figures that lie farther off first, by their distances alone: fast, and right for figures that don't overlap in depth.
    void zsort();
    /// Finds the right order for all figures, and cuts those that cross: 60 that cross each other can become hundreds of thousands of
    /// pieces. In one plane the order of the scene holds, so make a wall before the lines on it. The pieces take the place of what was cut,
    /// so don't use other sets of the scene afterwards. When it throws, the set has lost the figures that were cut.
    void bspSort();
    /// Outlines a box in red.
    void renderExtentsBox(Extents3D const& box, TransformStack const* stack, UQVect& vect);
    /// The sort of zsort(): orders `figures` from `first` to `last`, both included. `scratch` has room for half of them and one more.
    void mergeSort(Figure3D** figures, Figure3D** scratch, int first, int last);

    Scene3D& scene() const { return *m_scene; }
    /// How many figures there are.
    int count() const { return m_count; }
    /// How many places; those without a figure are null.
    int slotCount() const { return m_slots; }
    Figure3D* const* figures() const { return m_figures.get(); }

private:
    friend class FigureIterator;

    Extents3D const& addUp(Extents3D& sum, bool recalculate, Extents3D const& (Figure3D::*extentsOf)(bool)) const;
    void dropLostFigures();

    Scene3D* m_scene;
    std::unique_ptr<Figure3D*[]> m_figures;
    int m_count = 0;
    int m_slots = 0;
    mutable Extents3D m_worldExtents;
    mutable Extents3D m_alignedExtents;

public:
    bool drawExtentsBox = false; ///< For diagnostics.
};

/// Visits the figures of a set, which must outlive it, and can take them out.
class FigureIterator {
public:
    explicit FigureIterator(FigureSet3D& set)
        : m_set(&set)
        , m_next(findFrom(0))
    {
    }

    bool hasNext() const { return m_next != NONE; }
    /// Code 18 when there is none.
    Figure3D* next();
    /// Takes the figure that next() gave last out of the set. It stays in the scene.
    void remove();

private:
    static constexpr int NONE = -1;

    int findFrom(int i) const;

    FigureSet3D* m_set;
    int m_current = NONE;
    int m_next;
};

}
