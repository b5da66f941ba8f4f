#include "rq_core/scene3d/BSPNode.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/CornerTable.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Pieces3D.h"
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <deque>
#include <ranges>
#include <unordered_map>
#include <vector>

namespace qel {

namespace {

/// Replaces a line that crosses a plane by two that meet on it. False when the line only touches the plane.
bool cutLine(Figure3D& line, Plane3D const& plane, ArrayList<Figure3D*>& pieces)
{
    Vertex3D& start = line.vertexAt(0);
    Vertex3D& end = line.vertexAt(1);
    Point3D crossing;
    if (Point3D::intersectionPoint(start.world, end.world, plane.p0->world, plane.p1->world, plane.p2->world, crossing)
        != Point3D::CROSSING_BETWEEN)
        return false;
    pieces.insureCapacity(pieces.size() + 2);
    Vertex3D& middle = *line.scene().factory().vertexList().addVertex(crossing);
    Pieces3D const parts(line);
    pieces.add(parts.addLine(middle, end));
    pieces.add(parts.addLine(start, middle));
    parts.finish();
    return true;
}

/// Replaces a figure that crosses a plane by pieces that don't. False when the figure can't be cut.
bool cutFigure(Figure3D& figure, Plane3D const& plane, ArrayList<Figure3D*>& pieces)
{
    if (dynamic_cast<Line3D*>(&figure))
        return cutLine(figure, plane, pieces);
    if (figure.bisect(plane, &pieces))
        return true; // It was a triangle, as most pieces are.
    ArrayList<Triangle3D*> triangles;
    ArrayList<Figure3D*> lines;
    if (auto* const polygon = dynamic_cast<Polygon3D*>(&figure))
        polygon->decompose(triangles, lines);
    else if (!figure.decompose(&triangles))
        return false;
    for (Triangle3D* triangle : triangles) {
        if (!triangle->bisect(plane, &pieces))
            pieces.add(triangle);
    }
    for (Figure3D* line : lines) {
        if (!cutLine(*line, plane, pieces))
            pieces.add(line);
    }
    return true;
}

}

/// Divides the nodes of a tree. It does so in a loop: the tree may be as deep as it has figures, too deep for recursion. Figures have
/// numbers here, their places in m_figures; new pieces get the next ones.
class BSPNode::Builder {
public:
    void build(BSPNode& root);

private:
    /// A node that still has to be divided.
    struct Part {
        BSPNode* node;
        std::vector<int> figures;
    };
    enum Kind {
        FINISHED,      ///< The order of the figures doesn't matter.
        AT_GAP,        ///< A plane through a gap has figures on both sides and cuts none.
        OUTER_FIGURES, ///< Some figures have all others on one side of their planes.
        AT_FIGURE,     ///< The plane of a figure has others on both sides.
        CUT,           ///< The plane of a figure cuts some others and has the rest on one side.
    };
    /// When an outer figure is drawn: before or after all others. Those that aren't outer figures come between.
    enum Turn : char { BETWEEN, FIRST, LAST };
    struct PlaneHash {
        std::size_t operator()(std::array<float, 4> const& plane) const
        {
            return Object::hashdata(reinterpret_cast<unsigned char const*>(plane.data()), sizeof plane);
        }
    };

    int addPiece(Figure3D& piece, int whole);
    int numberPlane(FlatFigure const& figure);
    std::vector<int> largestFigures(std::vector<int> const& figures) const;
    void findAxes(std::vector<int> const& figures, float sceneSize);
    bool findGap();
    std::vector<int> candidates(std::vector<int> const& figures) const;
    void findDivision(std::vector<int> const& figures);
    void setTurns(std::vector<int> const& figures, int outer, Turn turn);
    void takeOuterFigures(Part const& part);
    int mainSide(Figure3D const& figure, Plane3D const& plane) const;
    void split(Part const& part);

    /// After so many planes a search ends, if one of them cuts less than a quarter of the figures. To try more takes seconds in large
    /// scenes and finds hardly better ones.
    static constexpr int ENOUGH_PLANES = 100;
    static constexpr int NONE = -1;

    VertexList3D const* m_vertices;   ///< those of the scene
    float m_tolerance = 0;            ///< What lies closer to a plane than this is on it.
    std::deque<FlatFigure> m_figures; ///< A deque doesn't move its elements, which are large.
    std::unordered_map<std::array<float, 4>, int, PlaneHash> m_planeNumbers;
    std::vector<int> m_triedFor; ///< For each plane, by its number: the last division that tried it.
    std::vector<Part> m_pending;
    /// Gaps are looked for along these.
    std::vector<Point3D> m_axes = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    // The division at hand.
    int m_number = 0;
    Kind m_kind;
    int m_splitter; ///< the place of the dividing figure in the node, or NONE at a gap
    Vertex3D m_gapCorners[3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    /// Only its first corner lies on it. The others are for cuts, and a gap cuts nothing.
    Plane3D m_gap{m_gapCorners[0], m_gapCorners[1], m_gapCorners[2]};
    std::vector<Turn> m_turns;
    CornerTable m_corners;
};

int BSPNode::Builder::addPiece(Figure3D& piece, int whole)
{
    FlatFigure& flat = m_figures.emplace_back(piece);
    FlatFigure const& source = m_figures[whole];
    // The corners of a small piece give a less exact plane, so it keeps that of the whole figure if that is flat.
    if (source.isFlat(m_tolerance)) {
        flat.plane = source.plane;
        flat.planeNumber = source.planeNumber;
    } else {
        flat.planeNumber = numberPlane(flat);
    }
    return static_cast<int>(m_figures.size()) - 1;
}

int BSPNode::Builder::numberPlane(FlatFigure const& flat)
{
    int const number = static_cast<int>(m_triedFor.size());
    // Flat figures in one plane divide the others alike. A twisted one doesn't, since it doesn't lie in its own plane. An added 0 turns -0
    // into 0.
    if (flat.isFlat(m_tolerance)) {
        auto const [x, y, z] = flat.plane->normal.world;
        auto const [known, isNew] = m_planeNumbers.try_emplace({x + 0.0f, y + 0.0f, z + 0.0f, flat.plane->d + 0.0f}, number);
        if (!isNew)
            return known->second;
    }
    m_triedFor.push_back(0);
    return number;
}

/// The places of the ten largest figures. Those without a plane come last.
std::vector<int> BSPNode::Builder::largestFigures(std::vector<int> const& figures) const
{
    std::vector<int> largest(std::min<std::size_t>(figures.size(), 10));
    auto const largestFirst = [&](int place) {
        FlatFigure const& figure = m_figures[figures[place]];
        return std::pair(figure.plane ? -figure.size : 0, place);
    };
    std::ranges::partial_sort_copy(std::views::iota(0, static_cast<int>(figures.size())), largest, {}, largestFirst, largestFirst);
    return largest;
}

/// A chart may have been turned together with its walls. Then the gaps in it lie across their edges.
void BSPNode::Builder::findAxes(std::vector<int> const& figures, float sceneSize)
{
    for (int place : largestFigures(figures)) {
        auto const& corners = m_figures[figures[place]].corners;
        Point3D edges[] = {corners[1] - corners[0], corners[2] - corners[1]};
        // Directions of shorter edges aren't exact enough.
        bool const isLarge = std::min(edges[0].vectorLength(), edges[1].vectorLength()) > sceneSize / 10;
        for (Point3D& edge : edges)
            edge.normalize();
        if (!isLarge || std::abs(Point3D::dotProduct(edges[0], edges[1])) > 0.001f)
            continue; // not a wall
        for (Point3D const& edge : edges) {
            auto const isParallel = [&](Point3D const& axis) { return Point3D::crossProduct(axis, edge).vectorLength() < 0.00001f; };
            if (std::none_of(m_axes.begin(), m_axes.end(), isParallel))
                m_axes.push_back(edge);
        }
    }
}

/// Rows of bars, surfaces and lines in space fall apart at gaps, so that nothing has to be cut.
bool BSPNode::Builder::findGap()
{
    std::optional<Gap> const gap = m_corners.findGap(m_axes);
    if (!gap)
        return false;
    m_gap.p0->world = gap->axis * gap->position;
    m_gap.normal.world = gap->axis;
    m_gap.d = gap->position;
    if (!m_vertices->showsFront(m_gap))
        m_gap = m_gap.turnedRound();
    m_kind = AT_GAP;
    m_splitter = NONE;
    return true;
}

/// The places of the figures whose planes may divide a node, in the order in which they are tried. The search may end early in a large
/// node, so there the largest figures come first: planes of walls cut nothing, while most others cut walls. That these figures come a
/// second time does no harm, since no plane is tried twice.
std::vector<int> BSPNode::Builder::candidates(std::vector<int> const& figures) const
{
    std::vector<int> places;
    for (int i = 0; i < static_cast<int>(figures.size()); ++i) {
        if (m_figures[figures[i]].plane)
            places.push_back(i);
    }
    if (places.size() > ENOUGH_PLANES) {
        std::vector<int> const largest = largestFigures(figures);
        places.insert(places.begin(), largest.begin(), largest.end());
    }
    return places;
}

void BSPNode::Builder::findDivision(std::vector<int> const& figures)
{
    int const count = static_cast<int>(figures.size());
    m_kind = FINISHED;
    if (count < 2)
        return;
    ++m_number;
    m_turns.assign(figures.size(), BETWEEN);
    m_corners.clear(count, m_tolerance);
    bool hasPlane = false;
    for (int i : figures) {
        FlatFigure const& figure = m_figures[i];
        hasPlane |= figure.plane.has_value();
        m_corners.add(figure);
    }
    if (!hasPlane || findGap())
        return;

    int fewestSpanning = count;
    int fewestCut = count;
    int bestBalance = 0;
    bool hasOuterFigures = false;
    int tried = 0; // planes, but for those of outer figures
    for (int i : candidates(figures)) {
        if (tried >= ENOUGH_PLANES && std::min(fewestSpanning, fewestCut) < count / 4)
            break;
        FlatFigure const& figure = m_figures[figures[i]];
        // Of several figures in one plane the first is enough.
        if (std::exchange(m_triedFor[figure.planeNumber], m_number) == m_number)
            continue;
        auto const [inFront, behind, spanning] = m_corners.compare(*figure.plane, i, fewestSpanning);
        tried += spanning > 0 || (inFront > 0 && behind > 0);
        if (inFront > 0 && behind > 0) {
            // 1000 means equal halves.
            int const balance = static_cast<int>(1000LL * std::min(inFront, behind) / std::max(inFront, behind));
            if (m_kind != AT_FIGURE || spanning < fewestSpanning || (spanning == fewestSpanning && balance > bestBalance)) {
                m_kind = AT_FIGURE;
                m_splitter = i;
                fewestSpanning = spanning;
                bestBalance = balance;
            }
        } else if (spanning == 0) {
            if (inFront + behind > 0) {
                hasOuterFigures = true;
                setTurns(figures, i, behind > 0 ? LAST : FIRST);
            }
        } else if (m_kind == FINISHED || (m_kind == CUT && spanning < fewestCut)) {
            m_kind = CUT;
            m_splitter = i;
            fewestCut = spanning;
        }
    }
    // Outer figures need no cut, and each cut makes more figures to sort and to draw.
    if (hasOuterFigures && (m_kind != AT_FIGURE || fewestSpanning > 0))
        m_kind = OUTER_FIGURES;
}

/// Gives an outer figure and all that lies in its plane the same turn.
void BSPNode::Builder::setTurns(std::vector<int> const& figures, int outer, Turn turn)
{
    for (int i = 0; i < static_cast<int>(figures.size()); ++i) {
        if (i == outer || m_corners.sides(i) == 0)
            m_turns[i] = std::max(m_turns[i], turn);
    }
}

void BSPNode::Builder::build(BSPNode& root)
{
    if (root.m_figures.size() == 0)
        return;
    m_vertices = &root.m_figures.get(0)->scene().factory().vertexList();
    Extents3D box;
    for (Figure3D* figure : root.m_figures)
        box += m_figures.emplace_back(*figure).extents();
    root.m_figures.clear();
    m_tolerance = planeTolerance(box.farthest());
    Part all{&root, {}};
    for (FlatFigure& figure : m_figures) {
        figure.planeNumber = numberPlane(figure);
        all.figures.push_back(static_cast<int>(all.figures.size()));
    }
    findAxes(all.figures, box.min.distanceToPoint(box.max));
    m_pending.push_back(std::move(all));
    while (!m_pending.empty()) {
        Part const part = std::move(m_pending.back());
        m_pending.pop_back();
        findDivision(part.figures);
        if (m_kind == FINISHED) {
            for (int figure : part.figures)
                part.node->add(*m_figures[figure].figure);
        } else if (m_kind == OUTER_FIGURES) {
            takeOuterFigures(part);
        } else {
            split(part);
        }
    }
}

/// Puts the outer figures into nodes of their own, and the others into one between them that still has to be divided.
void BSPNode::Builder::takeOuterFigures(Part const& part)
{
    std::vector<int> turns[3];
    for (std::size_t i = 0; i < part.figures.size(); ++i)
        turns[m_turns[i]].push_back(part.figures[i]);
    auto const& [between, first, last] = turns;

    BSPNode* node = part.node;
    auto const divide = [&](int splitter) {
        node->m_splitter = m_figures[splitter].figure;
        node->m_back = std::make_unique<BSPNode>();
        node->m_front = std::make_unique<BSPNode>();
    };
    if (!first.empty()) {
        divide(first.back());
        for (std::size_t i = 0; i + 1 < first.size(); ++i)
            node->m_back->add(*m_figures[first[i]].figure);
        node = node->m_front.get();
    }
    if (!last.empty()) {
        divide(last.front());
        for (std::size_t i = 1; i < last.size(); ++i)
            node->m_front->add(*m_figures[last[i]].figure);
        node = node->m_back.get();
    }
    m_pending.push_back({node, between});
}

/// On which side of a plane the farthest corner of a figure lies. Figures that hardly reach through a plane aren't cut.
int BSPNode::Builder::mainSide(Figure3D const& figure, Plane3D const& plane) const
{
    float farthest = 0;
    for (int i = 0, count = figure.vertexCount(); i < count; ++i) {
        float const distance = plane.distanceOf(figure.vertexAt(i).world);
        if (std::abs(distance) > std::abs(farthest))
            farthest = distance;
    }
    return relationAt(farthest, m_tolerance);
}

void BSPNode::Builder::split(Part const& part)
{
    FlatFigure const* const splitter = m_splitter == NONE ? nullptr : &m_figures[part.figures[m_splitter]];
    Plane3D const& plane = splitter ? *splitter->plane : m_gap;
    part.node->m_splitter = splitter ? splitter->figure : nullptr;
    part.node->m_back = std::make_unique<BSPNode>();
    part.node->m_front = std::make_unique<BSPNode>();
    Part back{part.node->m_back.get(), {}};
    Part front{part.node->m_front.get(), {}};
    m_corners.compare(plane, m_splitter, INT_MAX);
    ArrayList<Figure3D*> pieces;
    for (int i = 0; i < static_cast<int>(part.figures.size()); ++i) {
        if (i == m_splitter)
            continue;
        // What lies in the plane stays before or after the splitter, as in the scene: the lines on a wall are drawn after it.
        auto const partFor = [&](int relation) -> std::vector<int>& {
            return (relation == RELATION_BEHIND || (relation == RELATION_ON_PLANE && i < m_splitter) ? back : front).figures;
        };
        int const number = part.figures[i];
        int const sides = m_corners.sides(i);
        Figure3D& figure = *m_figures[number].figure;
        pieces.clear();
        if (sides != SIDE_BOTH) {
            partFor(relationOfFigure(sides & SIDE_FRONT, sides & SIDE_BACK)).push_back(number);
        } else if (cutFigure(figure, plane, pieces)) {
            for (Figure3D* piece : pieces)
                partFor(mainSide(*piece, plane)).push_back(addPiece(*piece, number));
        } else {
            partFor(mainSide(figure, plane)).push_back(number);
        }
    }
    m_pending.push_back(std::move(front));
    m_pending.push_back(std::move(back));
}

BSPNode::~BSPNode()
{
    // The tree may be too deep for recursion. So all front nodes are hung below the last back node, and this chain is deleted one by one.
    BSPNode* last = this;
    auto const append = [&](std::unique_ptr<BSPNode>& node) {
        while (last->m_back)
            last = last->m_back.get();
        last->m_back = std::move(node);
        while (last->m_back)
            last = last->m_back.get();
    };
    append(m_front);
    while (m_back) {
        append(m_back->m_front);
        m_back = std::move(m_back->m_back);
    }
}

void BSPNode::buildTree()
{
    if (!m_back)
        Builder().build(*this);
}

template<typename Visit>
void BSPNode::forEachFigure(Visit visit) const
{
    std::vector<BSPNode const*> pending; // nodes whose back side is being visited
    for (BSPNode const* node = this;; node = pending.back()->m_front.get(), pending.pop_back()) {
        for (; node->m_back; node = node->m_back.get())
            pending.push_back(node);
        for (Figure3D* figure : node->m_figures)
            visit(figure);
        if (pending.empty())
            return;
        if (pending.back()->m_splitter)
            visit(pending.back()->m_splitter);
    }
}

int BSPNode::figureCount() const
{
    int count = 0;
    forEachFigure([&](Figure3D*) { ++count; });
    return count;
}

Figure3D** BSPNode::toArray(Figure3D** out, Figure3D** end) const
{
    forEachFigure([&](Figure3D* figure) {
        if (out < end)
            *out++ = figure;
    });
    return out;
}

}
