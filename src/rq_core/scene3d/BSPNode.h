#pragma once

#include "rq_core/util/ArrayList.h"

#include <memory>

namespace qel {

class Figure3D;

/// A part of space and the figures in it. The plane of one of them divides it, and each half in turn, until nothing can be covered wrongly
/// any more. So the tree gives the order in which to draw. Planes face the viewer: those of figures that he sees from behind count as
/// turned round.
class BSPNode {
public:
    BSPNode() = default;
    BSPNode(BSPNode const&) = delete;
    BSPNode& operator=(BSPNode const&) = delete;
    ~BSPNode();

    void add(Figure3D& figure) { m_figures.add(&figure); }
    /// Divides the node, once. Figures that cross a plane are cut; their pieces take their place in the scene.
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

    ArrayList<Figure3D*> m_figures; ///< Once the node is divided there are none.
    Figure3D* m_splitter = nullptr; ///< Drawn between what lies behind its plane and what lies in front.
    // Either both or none.
    std::unique_ptr<BSPNode> m_back;
    std::unique_ptr<BSPNode> m_front;
};

}
