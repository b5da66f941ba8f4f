#pragma once

namespace qel {

class VShape;

/// A point of a shape. Points that are attached to each other move together:
///
///     VPoint corner(box, 100, 50); // `box` and `line` are shapes of your own
///     VPoint end(line, 100, 50);
///     end.attach(corner);
///     corner.set(120, 60); // moves `end`, too, and calls onPointMove() of both shapes
///
/// In onPointMove() shapes may move, detach and delete points. One thread at a time.
class VPoint {
public:
    VPoint() = default;
    VPoint(int x, int y)
        : m_x(x)
        , m_y(y)
    {
    }
    /// The owner must outlive the point.
    explicit VPoint(VShape& owner)
        : VPoint(owner, 0, 0)
    {
    }
    VPoint(VShape& owner, int x, int y)
        : m_x(x)
        , m_y(y)
        , m_owner(&owner)
    {
    }
    /// At the same place and attached to the same points, but without an owner.
    VPoint(VPoint const& other);
    VPoint& operator=(VPoint const&) = delete;
    ~VPoint() { detach(); }

    int x() const { return m_x; }
    int y() const { return m_y; }
    void set(int x, int y);

    /// Attaches this point to `other` and to all that `other` is attached to. It leaves the points that it was attached to before. Nothing
    /// moves yet.
    void attach(VPoint& other);
    void detach();
    /// Called by set(): moves this point and those behind it in the ring up to `origin`, which has moved already.
    void onAttachedPointMove(VPoint& origin, int x, int y);

private:
    /// Moves this point alone. Returns the one behind it, or null when there is none or its owner has moved them all further.
    VPoint* move(int x, int y);

    int m_x = 0;
    int m_y = 0;
    VPoint* m_next = nullptr; ///< Attached points form a ring.
    VShape* m_owner = nullptr;
};

}
