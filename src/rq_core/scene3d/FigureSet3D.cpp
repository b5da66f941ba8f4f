/*
 * Gathers a scene's figures into one array, sorts them from back to front and draws them scaled
 * into a rectangle. Taking a figure out leaves a null slot, so loops run to m_slots and skip
 * nulls, while m_count tells how many figures remain. zsort() reorders the array by depth, whereas
 * bspSort() feeds a BSPNode tree and takes a new array back from it. render() draws in array order
 * and doesn't sort, so sort first. The boxes are cached, and taking a figure out doesn't reset
 * them.
 */
#include "rq_core/scene3d/FigureSet3D.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/scene3d/BSPNode.h"
#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Figure3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <new>
#include <unordered_set>

namespace qel {

FigureSet3D::FigureSet3D(Scene3D& scene)
    : m_scene(&scene)
{
    ArrayList<Figure3D*> listed;
    scene.root().collect(listed);
    if (listed.size() == 0)
        return;
    m_slots = listed.size();
    m_figures = std::make_unique<Figure3D*[]>(static_cast<std::size_t>(m_slots));
    std::unordered_set<Figure3D*> seen(static_cast<std::size_t>(m_slots));
    for (Figure3D* figure : listed) {
        // A figure listed twice keeps its first place only. m_slots still counts the repeats: A,
        // B, A gives m_count 2 and m_slots 3, with null in the last slot.
        if (figure && seen.insert(figure).second)
            m_figures[m_count++] = figure;
    }
}

// Serves both boxes. The member pointer calls virtually, so a Label3D answers with the box of its
// text. `recalculate` is passed on, and with false a figure may answer from its own cache even
// while the sum is built anew.
Extents3D const& FigureSet3D::addUp(Extents3D& sum, bool recalculate, Extents3D const& (Figure3D::*extentsOf)(bool)) const
{
    if (recalculate || !sum.valid) {
        sum.reset();
        for (int i = 0; i < m_slots; ++i) {
            if (m_figures[i])
                sum += (m_figures[i]->*extentsOf)(recalculate);
        }
    }
    return sum;
}

Extents3D const& FigureSet3D::worldExtents(bool recalculate) const
{
    return addUp(m_worldExtents, recalculate, &Figure3D::worldExtents);
}

Extents3D const& FigureSet3D::alignedExtents(bool recalculate) const
{
    return addUp(m_alignedExtents, recalculate, &Figure3D::alignedExtents);
}

void FigureSet3D::compact()
{
    if (m_count >= m_slots)
        return;
    Figure3D** const begin = m_figures.get();
    Figure3D** const end = begin + m_slots;
    Figure3D** const newEnd = std::remove(begin, end, nullptr);
    // std::remove() keeps the order but leaves unspecified values behind the new end, so the tail
    // has to be cleared. m_slots stays as it was.
    std::fill(newEnd, end, nullptr);
    if (newEnd - begin != m_count)
        throw Exception(ERR_FAILED, "List inconsistency in FigureSet3D::compact()");
}

void FigureSet3D::zsort()
{
    // mergeSort() dereferences each entry from 0 to m_count - 1, so there must be no gaps among
    // them.
    compact();
    if (m_count < 2)
        return;
    // Room for the larger half: of 5 figures the left half has 3, and 5 / 2 + 1 = 3.
    auto const scratch = std::make_unique<Figure3D*[]>(static_cast<std::size_t>(m_count / 2 + 1));
    mergeSort(m_figures.get(), scratch.get(), 0, m_count - 1);
}

void FigureSet3D::mergeSort(Figure3D** figures, Figure3D** scratch, int first, int last)
{
    if (first >= last)
        return;
    int const middle = (first + last) / 2;
    mergeSort(figures, scratch, first, middle);
    mergeSort(figures, scratch, middle + 1, last);

    // Figures that overlap in depth keep their order. std::stable_sort() can't do that: a long figure may overlap two others, of which one
    // lies behind the other, so "equal" isn't transitive.
    auto const liesBehind = [](Figure3D* right, Figure3D* left) {
        Extents3D const& r = right->alignedExtents(false);
        Extents3D const& l = left->alignedExtents(false);
        // A larger z lies farther off. Figures that only touch are ordered too, if at least one
        // has depth: with the right one at 5 to 8 and the left one at 2 to 5, the right one goes
        // first. Two flat ones, both at 5, keep their order.
        return r.min.z > l.max.z || (r.min.z == l.max.z && (l.max.z > l.min.z || r.max.z > r.min.z));
    };
    Figure3D** left = scratch;
    // Only the left half is copied out. `out` can't overtake `right`, as the gap between them is
    // the number of left figures still waiting. What remains of the right half at the end is
    // already in place.
    Figure3D** const leftEnd = std::copy(figures + first, figures + middle + 1, scratch);
    Figure3D** right = figures + middle + 1;
    Figure3D** const rightEnd = figures + last + 1;
    Figure3D** out = figures + first;
    while (left < leftEnd && right < rightEnd)
        *out++ = liesBehind(*right, *left) ? *right++ : *left++;
    std::copy(left, leftEnd, out);
}

void FigureSet3D::bspSort()
{
    try {
        BSPNode tree;
        for (FigureIterator iterator(*this); iterator.hasNext();) {
            Figure3D& figure = *iterator.next();
            if (figure.vertexCount() == 0)
                continue; // nothing to draw, and nothing to sort it by
            // The group may have been turned since the plane was made.
            if (figure.plane())
                figure.plane()->calculateWorldNormal();
            tree.add(figure);
        }
        tree.buildTree();
        int const count = tree.figureCount();
        // The new array is filled before the old one is given up, so that dropLostFigures() still
        // has the old one to work on if anything up to here throws.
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
    // The array may hold pointers to figures that were deleted while cutting, so they are only
    // compared as addresses and never dereferenced. std::less orders unrelated pointers reliably,
    // which the plain operator doesn't promise.
    Figure3D** const begin = m_figures.get();
    Figure3D** end = begin + m_slots;
    try {
        ArrayList<Figure3D*> present;
        m_scene->root().collect(present);
        std::sort(present.begin(), present.end(), std::less<>());
        end = std::remove_if(
            begin, end, [&](Figure3D* figure) { return !std::binary_search(present.begin(), present.end(), figure, std::less<>()); });
    } catch (std::bad_alloc const&) {
        // Without memory for the list nobody can tell which pointers still hold, so the set gives
        // up all of them.
        end = begin;
    }
    std::fill(end, begin + m_slots, nullptr);
    m_count = static_cast<int>(end - begin);
}

void FigureSet3D::render(GDIRECTtag const& rect, UQVect& vect, UQText& text)
{
    if (m_count == 0)
        return;
    Extents3D const box = alignedExtents(false);
    Point3D const size = box.max - box.min;
    // The factor 1LL widens the subtraction, so edges that are far apart don't overflow.
    auto const width = static_cast<float>(1LL * rect.right - rect.left);
    auto const height = static_cast<float>(1LL * rect.bottom - rect.top);
    // An axis without extent fits at any scale.
    constexpr float ANY = std::numeric_limits<float>::infinity();
    // The tighter axis decides. A box of 200 x 100 in a rectangle of 400 x 400 gives 2 and 4, so
    // the scale is 2, and the 200 units left over in height are split into 100 above and below.
    float scale = std::min(size.x > 0 ? width / size.x : ANY, size.y > 0 ? height / size.y : ANY);
    if (scale == ANY)
        scale = 1;

    TransformStack stack;
    // The order of the pushes matters: this shift counts in units of the rectangle, the last one
    // in units of the view, and the scale lies between them.
    stack.pushTranslationTransform(
        rect.left + truncateTo<int>(width - size.x * scale) / 2, rect.top + truncateTo<int>(height - size.y * scale) / 2);
    if (scale != 1)
        stack.pushScaleTransform({0, 0}, scale, scale);
    stack.pushTranslationTransform(-box.min.x, -box.min.y);
    for (int i = 0; i < m_slots; ++i) {
        if (m_figures[i])
            m_figures[i]->render(&stack, vect, text);
    }
    if (drawExtentsBox)
        renderExtentsBox(box, &stack, vect);
}

// Takes the box in units of the view, because `stack` maps its corners just as it maps the
// figures.
void FigureSet3D::renderExtentsBox(Extents3D const& box, TransformStack const* stack, UQVect& vect)
{
    Pen pen(0x0000FF);
    pen.setStyle(UQPENSTYLE_DASH);
    vect.rect(truncateTo<int>(box.min.x), truncateTo<int>(box.min.y), truncateTo<int>(box.max.x), truncateTo<int>(box.max.y), &pen, nullptr,
        stack);
}

String const& FigureSet3D::toString(bool aligned) const
{
    Extents3D const& box = aligned ? alignedExtents(false) : worldExtents(false);
    String& text = getToStringBuf();
    text.append("FigureSet3D\nExtentsMin=");
    box.min.toString(text);
    text.append("\nExtentsMax=");
    box.max.toString(text);
    text.append("\nExtentsSize=(");
    (box.max - box.min).toString(text);
    text.append("\nVisible figures:\n");
    for (int i = 0; i < m_slots; ++i) {
        if (m_figures[i])
            text.append(m_figures[i]->toString(aligned));
    }
    return text.append("\n");
}

int FigureIterator::findFrom(int i) const
{
    while (i < m_set->m_slots && !m_set->m_figures[i])
        ++i;
    return i < m_set->m_slots ? i : NONE;
}

Figure3D* FigureIterator::next()
{
    if (!hasNext())
        throw Exception(ERR_FAILED, "FigureIterator::next(): No next entry in set");
    // The following figure was looked up in advance, so remove() can empty the current slot
    // without disturbing the walk. Both positions are indexes, so don't compact or sort the set
    // meanwhile.
    m_current = m_next;
    m_next = findFrom(m_current + 1);
    return m_set->m_figures[m_current];
}

void FigureIterator::remove()
{
    // Before the first next(), or when called twice for one figure, this does nothing, so m_count
    // drops once per figure.
    if (m_current == NONE || !m_set->m_figures[m_current])
        return;
    m_set->m_figures[m_current] = nullptr;
    --m_set->m_count;
}

}
