#include "rq_core/scene3d/BSPNode.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/FigureSet3D.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/scene3d/Triangle3D.h"

#include <algorithm>
#include <array>
#include <climits>
#include <functional>
#include <limits>
#include <new>
#include <unordered_map>
#include <vector>

#ifdef __OPTIMIZE__
#pragma GCC optimize("O3") // several figures at once are compared with a plane
#endif

namespace qel {

namespace {

/// The sides of a plane on which a figure has corners, as a set.
enum Sides : int {
    SIDE_FRONT = 1,
    SIDE_BACK = 2,
    SIDE_BOTH = SIDE_FRONT | SIDE_BACK,
};

int sideOf(Point3D const& point, Point3D const& normal, float d)
{
    int const relation = relationAt(Point3D::dotProduct(normal, point) - d);
    return relation == RELATION_IN_FRONT ? SIDE_FRONT : relation == RELATION_BEHIND ? SIDE_BACK : 0;
}

/// The plane of a figure, seen from where the viewer stands.
Plane3D facingPlane(Figure3D const& figure)
{
    Plane3D const& plane = *figure.plane();
    return plane.normal.aligned.z < 0 ? plane.turnedRound() : plane;
}

/// Some kinds of figures lie in front of every plane, whatever their vertices say.
bool isAlwaysInFront(Figure3D& figure)
{
    auto const setRelations = [&](int relation) {
        for (int i = 0, count = figure.vertexCount(); i < count; ++i)
            figure.vertexAt(i).relation = relation;
    };
    setRelations(RELATION_BEHIND);
    bool const isInFront = figure.vertexRelationship() == RELATION_IN_FRONT;
    setRelations(RELATION_UNKNOWN);
    return isInFront;
}

/// What is asked of a figure again and again.
struct FlatFigure {
    static constexpr int CORNERS = 4; ///< More are rare.

    explicit FlatFigure(Figure3D& source);

    Figure3D* figure;
    int fixedSides = 0; ///< those on which it is for every plane
    Point3D corners[CORNERS];
    std::vector<Point3D> moreCorners;
    bool hasPlane; ///< by which others can be divided
    Point3D normal;
    float d = 0;
    int planeNumber = 0; ///< Flat figures in the same plane have the same.
};

FlatFigure::FlatFigure(Figure3D& source)
    : figure(&source)
{
    int const count = source.vertexCount();
    hasPlane = count > 2 && source.plane();
    if (hasPlane) {
        Plane3D const plane = facingPlane(source);
        normal = plane.normal.world;
        d = plane.d;
    }
    // What isn't a number lies on no side.
    constexpr float NOWHERE = std::numeric_limits<float>::quiet_NaN();
    std::fill_n(corners, CORNERS, Point3D{NOWHERE, NOWHERE, NOWHERE});
    if (isAlwaysInFront(source)) {
        fixedSides = SIDE_FRONT;
        return;
    }
    for (int i = 0; i < std::min(count, CORNERS); ++i)
        corners[i] = source.vertexAt(i).world;
    for (int i = CORNERS; i < count; ++i)
        moreCorners.push_back(source.vertexAt(i).world);
}

/// The figures of a node, laid out so that several are compared with a plane at once.
class CornerTable {
public:
    struct Counts {
        int inFront = 0;
        int behind = 0;
        int spanning = 0;
    };

    void clear();
    void add(FlatFigure const& figure);
    /// Finds the sides of all figures but one. Stops early when more than `limit` are on both sides.
    Counts compare(FlatFigure const& plane, int exception, int limit);
    /// As the last comparison found them.
    int sides(int i) const { return m_sides[i]; }

private:
    void findSides(Point3D const& normal, float d, int begin, int end);

    std::vector<float> m_coordinates[3 * FlatFigure::CORNERS]; ///< the first x of all figures, the first y, ...
    std::vector<int> m_fixedSides;
    std::vector<int> m_sides;
    std::vector<std::pair<int, FlatFigure const*>> m_withMoreCorners;
};

void CornerTable::clear()
{
    for (auto& column : m_coordinates)
        column.clear();
    m_fixedSides.clear();
    m_withMoreCorners.clear();
}

void CornerTable::add(FlatFigure const& figure)
{
    if (!figure.moreCorners.empty())
        m_withMoreCorners.emplace_back(static_cast<int>(m_fixedSides.size()), &figure);
    auto* column = m_coordinates;
    for (auto const& [x, y, z] : figure.corners) {
        (column++)->push_back(x);
        (column++)->push_back(y);
        (column++)->push_back(z);
    }
    m_fixedSides.push_back(figure.fixedSides);
}

void CornerTable::findSides(Point3D const& normal, float d, int begin, int end)
{
    auto const [nx, ny, nz] = normal;
    float const* columns[3 * FlatFigure::CORNERS];
    std::transform(std::begin(m_coordinates), std::end(m_coordinates), columns, [](auto const& column) { return column.data(); });
    int const* const fixedSides = m_fixedSides.data();
    int* const sides = m_sides.data();
    for (int i = begin; i < end; ++i) {
        float lowest = 0;
        float highest = 0;
        for (int c = 0; c < 3 * FlatFigure::CORNERS; c += 3) {
            float const distance = nx * columns[c][i] + ny * columns[c + 1][i] + nz * columns[c + 2][i] - d;
            lowest = distance < lowest ? distance : lowest;
            highest = distance > highest ? distance : highest;
        }
        sides[i] = fixedSides[i] | (highest > PLANE_TOLERANCE ? SIDE_FRONT : 0) | (lowest < -PLANE_TOLERANCE ? SIDE_BACK : 0);
    }
}

CornerTable::Counts CornerTable::compare(FlatFigure const& plane, int exception, int limit)
{
    int const count = static_cast<int>(m_fixedSides.size());
    m_sides.resize(m_fixedSides.size());
    Counts counts;
    auto polygon = m_withMoreCorners.begin();
    // Most planes are given up after a few figures.
    for (int begin = 0, block = 16; begin < count && counts.spanning <= limit; begin += block, block *= 2) {
        int const end = std::min(begin + block, count);
        findSides(plane.normal, plane.d, begin, end);
        for (; polygon != m_withMoreCorners.end() && polygon->first < end; ++polygon) {
            for (Point3D const& corner : polygon->second->moreCorners)
                m_sides[polygon->first] |= sideOf(corner, plane.normal, plane.d);
        }
        if (exception >= begin && exception < end)
            m_sides[exception] = 0;
        int const* const sides = m_sides.data();
        for (int i = begin; i < end; ++i) {
            counts.inFront += sides[i] == SIDE_FRONT;
            counts.behind += sides[i] == SIDE_BACK;
            counts.spanning += sides[i] == SIDE_BOTH;
        }
    }
    return counts;
}

/// Puts two lines that meet on a plane in the place of one that crosses it. False when it only touches the plane.
bool cutLine(Line3D& line, Plane3D const& plane, ArrayList<Figure3D*>& pieces)
{
    Vertex3D& start = line.vertexAt(0);
    Vertex3D& end = line.vertexAt(1);
    Point3D crossing;
    if (Point3D::intersectionPoint(start.world, end.world, plane.p0->world, plane.p1->world, plane.p2->world, crossing)
        != Point3D::CROSSING_BETWEEN)
        return false;
    pieces.insureCapacity(2);
    Factory3D& factory = line.scene().factory();
    Vertex3D& middle = *factory.vertexList().addVertex(crossing);
    ComplexObject3D& parent = *line.parent();
    for (Line3D* piece : {factory.createLine(middle, end, line.style()), factory.createLine(start, middle, line.style())}) {
        piece->copyAttributesFrom(line);
        parent.insertObjectAfter(line, *piece);
        pieces.add(piece);
    }
    parent.removeObject(line);
    delete &line;
    return true;
}

/// Puts pieces, each on one side of a plane, in the place of a figure that crosses it. False when the figure can't be cut.
bool cutFigure(Figure3D& figure, Plane3D const& plane, ArrayList<Figure3D*>& pieces)
{
    if (auto* const line = dynamic_cast<Line3D*>(&figure))
        return cutLine(*line, plane, pieces);
    ArrayList<Triangle3D*> triangles;
    if (!figure.decompose(&triangles))
        return false;
    for (Triangle3D* triangle : triangles) {
        if (!triangle->bisect(plane, &pieces))
            pieces.add(triangle);
    }
    return true;
}

}

/// Divides the nodes of a tree one after another: it may be as deep as it has figures. These have numbers here; pieces get new ones.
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
        FINISHED,      ///< Nothing can be covered wrongly.
        OUTER_FIGURES, ///< Some figures have all others on one side.
        AT_FIGURE,     ///< The plane of a figure parts the others.
        CUT,           ///< So it does, but only because it cuts some.
    };
    /// When an outer figure is drawn.
    enum Turn : char { BETWEEN, FIRST, LAST };
    struct PlaneHash {
        std::size_t operator()(std::array<float, 4> const& plane) const
        {
            return Object::hashdata(reinterpret_cast<unsigned char const*>(plane.data()), sizeof plane);
        }
    };

    int addFigure(Figure3D& figure);
    int numberPlane(FlatFigure const& figure);
    void findDivision(std::vector<int> const& figures);
    void setTurns(std::vector<int> const& figures, int outer, Turn turn);
    void takeOuterFigures(Part const& part);
    void split(Part const& part);

    std::vector<FlatFigure> m_figures;
    std::unordered_map<std::array<float, 4>, int, PlaneHash> m_planeNumbers;
    std::vector<int> m_triedFor; ///< for each plane the last division that tried it
    std::vector<Part> m_pending;

    // The division at hand.
    int m_number = 0;
    Kind m_kind;
    int m_splitter; ///< its place in the node
    std::vector<Turn> m_turns;
    CornerTable m_corners;
};

int BSPNode::Builder::addFigure(Figure3D& figure)
{
    FlatFigure& flat = m_figures.emplace_back(figure);
    flat.planeNumber = numberPlane(flat);
    return static_cast<int>(m_figures.size()) - 1;
}

int BSPNode::Builder::numberPlane(FlatFigure const& flat)
{
    auto const isOff = [&](Point3D const& corner) { return sideOf(corner, flat.normal, flat.d) != 0; };
    int const number = static_cast<int>(m_triedFor.size());
    // Only flat figures say the same about all others. An added 0 makes 0 of -0.
    if (!std::any_of(std::begin(flat.corners), std::end(flat.corners), isOff)
        && !std::any_of(flat.moreCorners.begin(), flat.moreCorners.end(), isOff)) {
        auto const [x, y, z] = flat.normal;
        auto const [known, isNew] = m_planeNumbers.try_emplace({x + 0.0f, y + 0.0f, z + 0.0f, flat.d + 0.0f}, number);
        if (!isNew)
            return known->second;
    }
    m_triedFor.push_back(0);
    return number;
}

void BSPNode::Builder::findDivision(std::vector<int> const& figures)
{
    int const count = static_cast<int>(figures.size());
    m_kind = FINISHED;
    if (count < 2)
        return;
    ++m_number;
    m_turns.assign(figures.size(), BETWEEN);
    m_corners.clear();
    for (int figure : figures)
        m_corners.add(m_figures[figure]);

    int fewestSpanning = count;
    int fewestCut = count;
    int bestBalance = 0;
    bool hasOuterFigures = false;
    for (int i = 0; i < count; ++i) {
        FlatFigure const& figure = m_figures[figures[i]];
        // The first one in a plane is as good as all others.
        if (!figure.hasPlane || std::exchange(m_triedFor[figure.planeNumber], m_number) == m_number)
            continue;
        auto const [inFront, behind, spanning] = m_corners.compare(figure, i, fewestSpanning);
        if (inFront > 0 && behind > 0) {
            // 1000 for equal halves.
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
    // Rather than cut: cuts can be seen where the output smooths edges, and rows of bars would end up in a million pieces.
    if (hasOuterFigures && (m_kind != AT_FIGURE || fewestSpanning > 0))
        m_kind = OUTER_FIGURES;
}

/// Whatever lies in the plane of an outer figure goes with it.
void BSPNode::Builder::setTurns(std::vector<int> const& figures, int outer, Turn turn)
{
    for (int i = 0; i < static_cast<int>(figures.size()); ++i) {
        if (i == outer || (m_corners.sides(i) == 0 && m_figures[figures[i]].figure->vertexCount() > 0))
            m_turns[i] = std::max(m_turns[i], turn);
    }
}

void BSPNode::Builder::build(BSPNode& root)
{
    Part all{&root, {}};
    for (Figure3D* figure : root.m_figures)
        all.figures.push_back(addFigure(*figure));
    root.m_figures.clear();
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

/// Makes finished leaves of the outer figures and leaves a node between them.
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

void BSPNode::Builder::split(Part const& part)
{
    FlatFigure const splitter = m_figures[part.figures[m_splitter]];
    Plane3D const plane = facingPlane(*splitter.figure);
    part.node->m_splitter = splitter.figure;
    part.node->m_back = std::make_unique<BSPNode>();
    part.node->m_front = std::make_unique<BSPNode>();
    Part back{part.node->m_back.get(), {}};
    Part front{part.node->m_front.get(), {}};
    m_corners.compare(splitter, m_splitter, INT_MAX);
    for (int i = 0; i < static_cast<int>(part.figures.size()); ++i) {
        if (i == m_splitter)
            continue;
        // What lies in the plane keeps its turn: the lines on a wall are drawn after it.
        auto const partFor = [&](int relation) -> std::vector<int>& {
            return (relation == RELATION_BEHIND || (relation == RELATION_ON_PLANE && i < m_splitter) ? back : front).figures;
        };
        int const number = part.figures[i];
        Figure3D& figure = *m_figures[number].figure;
        int const sides = m_corners.sides(i);
        ArrayList<Figure3D*> pieces;
        if (figure.vertexCount() <= 0) {
            if (m_kind == AT_FIGURE)
                throw Exception(ERR_FAILED, "Unexpected relationship in BSPNode::assignFigure");
            back.figures.push_back(number);
        } else if (sides != SIDE_BOTH) {
            partFor(relationOfFigure(sides & SIDE_FRONT, sides & SIDE_BACK)).push_back(number);
        } else if (cutFigure(figure, plane, pieces)) {
            for (Figure3D* piece : pieces)
                partFor(piece->relationshipTo(plane)).push_back(addFigure(*piece));
        } else {
            back.figures.push_back(number);
        }
    }
    m_pending.push_back(std::move(front));
    m_pending.push_back(std::move(back));
}

BSPNode::~BSPNode()
{
    // A tree may be too deep for recursion. So the front parts join the chain of back parts, which then goes one by one.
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
    std::vector<BSPNode const*> pending; // whose back part is being visited
    for (BSPNode const* node = this;; node = pending.back()->m_front.get(), pending.pop_back()) {
        for (; node->m_back; node = node->m_back.get())
            pending.push_back(node);
        for (Figure3D* figure : node->m_figures)
            visit(figure);
        if (pending.empty())
            return;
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

void FigureSet3D::bspSort()
{
    try {
        BSPNode tree;
        for (FigureIterator iterator(*this); iterator.hasNext();) {
            Figure3D& figure = *iterator.next();
            // The group may have been turned since the plane was made.
            if (figure.plane())
                figure.plane()->calculateWorldNormal();
            tree.add(figure);
        }
        tree.buildTree();
        int const count = tree.figureCount();
        auto figures = std::make_unique<Figure3D*[]>(static_cast<std::size_t>(count));
        tree.toArray(figures.get(), count);
        m_figures = std::move(figures);
        m_count = m_slots = count;
    } catch (...) {
        dropLostFigures();
        throw;
    }
}

/// Forgets the figures that are no longer in the scene.
void FigureSet3D::dropLostFigures()
{
    Figure3D** const begin = m_figures.get();
    Figure3D** end = begin + m_slots;
    try {
        ArrayList<Figure3D*> present;
        m_scene->root().collect(present);
        std::sort(present.begin(), present.end(), std::less<>());
        end = std::remove_if(
            begin, end, [&](Figure3D* figure) { return !std::binary_search(present.begin(), present.end(), figure, std::less<>()); });
    } catch (std::bad_alloc const&) {
        end = begin;
    }
    std::fill(end, begin + m_slots, nullptr);
    m_count = static_cast<int>(end - begin);
}

}
