/*
 * Keeps the children in a doubly linked list that runs through the children themselves. Adding
 * goes through takeOut(), which refuses the object or removes it from its old group, and then
 * link(), which hangs it in here. removeObject() hands a child back without deleting it; the
 * destructor deletes those still in the list. The extents are sums over the children, kept until
 * they are invalid or a recalculation is asked for.
 */
#include "rq_core/scene3d/ComplexObject3D.h"

namespace qel {

ComplexObject3D::~ComplexObject3D()
{
    // The head moves on first, since next() can't be read from a deleted child.
    while (m_firstChild)
        delete std::exchange(m_firstChild, m_firstChild->next());
}

Extents3D const& ComplexObject3D::addUp(Extents3D& sum, bool recalculate, Extents3D const& (Object3D::*extentsOf)(bool))
{
    if (recalculate || !sum.valid) {
        sum.reset();
        for (Object3D* child = m_firstChild; child; child = child->next())
            sum += (child->*extentsOf)(recalculate);
    }
    return sum;
}

Extents3D const& ComplexObject3D::worldExtents(bool recalculate)
{
    return addUp(m_worldExtents, recalculate, &Object3D::worldExtents);
}

Extents3D const& ComplexObject3D::alignedExtents(bool recalculate)
{
    return addUp(m_alignedExtents, recalculate, &Object3D::alignedExtents);
}

bool ComplexObject3D::bisect(Plane3D const& plane, ArrayList<Figure3D*>* pieces)
{
    bool anyCut = false;
    for (Object3D* child = m_firstChild; child;) {
        Object3D* const next = child->next(); // the child may be deleted
        // There is no short circuit here, so the children after a cut one are bisected too.
        anyCut |= child->bisect(plane, pieces);
        child = next;
    }
    return anyCut;
}

String const& ComplexObject3D::describe(char const* name, bool aligned) const
{
    String& text = getToStringBuf().append(name).append(":\n");
    for (Object3D const* child = m_firstChild; child; child = child->next())
        text.append(child->toString(aligned));
    return text;
}

void ComplexObject3D::takeOut(Object3D& object)
{
    bool isFree = !object.parent() || dynamic_cast<Group3D*>(object.parent());
    // Refuses this object itself and whatever contains it, since linking either would close a
    // ring. The exception comes before the first change.
    for (ComplexObject3D const* container = this; container; container = container->parent())
        isFree &= container != &object;
    if (!isFree)
        throw Exception(ERR_INVALID_ARGUMENT, "Can not move this object to a different parent");
    if (object.parent())
        object.parent()->removeObject(object);
}

void ComplexObject3D::link(Object3D& object, Object3D* next)
{
    Object3D* const previous = next ? next->m_previous : m_lastChild;
    object.m_parent = this;
    object.m_previous = previous;
    object.m_next = next;
    (previous ? previous->m_next : m_firstChild) = &object;
    (next ? next->m_previous : m_lastChild) = &object;
    ++m_childCount;
}

void ComplexObject3D::addObject(Object3D& object)
{
    takeOut(object);
    link(object, nullptr);
}

void ComplexObject3D::insertObject(int index, Object3D& object)
{
    if (m_childCount == 1 && m_firstChild == &object)
        return;
    if (index >= m_childCount)
        return addObject(object);
    takeOut(object);
    // The index counts the children left after takeOut(): with A, B, C, moving A to 1 gives B, A,
    // C.
    Object3D* next = m_firstChild;
    for (; index > 0 && next; --index)
        next = next->next();
    link(object, next);
}

void ComplexObject3D::insertObjectAfter(Object3D& after, Object3D& object)
{
    if (after.parent() != this || &after == &object)
        throw Exception(ERR_INVALID_ARGUMENT, "ComplexObject3D::insertObjectAfter: afterObject is not a child of this object");
    takeOut(object);
    // next() is read after takeOut(), as `object` may be that very neighbour and would be linked
    // before itself.
    link(object, after.next());
}

void ComplexObject3D::removeObject(Object3D& object)
{
    if (object.parent() != this)
        throw Exception(ERR_INVALID_ARGUMENT, "Object is not a child of this node");
    (object.m_previous ? object.m_previous->m_next : m_firstChild) = object.m_next;
    (object.m_next ? object.m_next->m_previous : m_lastChild) = object.m_previous;
    object.m_parent = nullptr;
    object.m_previous = nullptr;
    object.m_next = nullptr;
    --m_childCount;
}

}
