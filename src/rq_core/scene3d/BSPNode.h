#pragma once

#include "rq_core/util/ArrayList.h"

#include <memory>

namespace qel {

class Figure3D;

/// Finds the order in which figures must be drawn, for FigureSet3D::bspSort(). A node is a part of space with the figures in it. A plane
/// divides it: what lies behind the plane is drawn first, what lies in front of it last. Each side is divided in turn, until the order
/// within it doesn't matter.
///
/// All planes are taken to face the viewer; for a figure that shows its back the plane is reversed.
class BSPNode {
public:
    BSPNode() = default;
    BSPNode(BSPNode const&) = delete;
    BSPNode& operator=(BSPNode const&) = delete;
    ~BSPNode();

    void add(Figure3D& figure) { m_figures.add(&figure); }
    /// Divides the node; a second call does nothing. Figures that cross a plane are cut, and their pieces take their place in the scene.
    void buildTree();
    /// How many figures toArray() gives.
    int figureCount() const;
    /// Writes the figures in drawing order, but nothing from `end` on, and returns where the last one ends.
    Figure3D** toArray(Figure3D** out, Figure3D** end) const;
    Figure3D** toArray(Figure3D** out, int count) const { return toArray(out, out + count); }

private:
    class Builder;

    /// In drawing order.
    template<typename Visit>
    void forEachFigure(Visit visit) const;

    ArrayList<Figure3D*> m_figures; ///< Empty once the node is divided.
    Figure3D* m_splitter = nullptr; ///< The figure whose plane divides the node. Null where the plane runs through a gap between figures.
    // Both are null until the node is divided.
    std::unique_ptr<BSPNode> m_back;
    std::unique_ptr<BSPNode> m_front;
};

}
