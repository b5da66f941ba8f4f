#pragma once

namespace qel {

/// Stands in for an object that may not be there yet. It passes every call on to a target, which it is given or fetches at the first call.
/// Without a target, calls do nothing, and those that return a reference throw code 18. The target is not owned. For one thread at a time.
template<typename T>
class UQProxy {
public:
    // No copies: they would lose what a derived class adds. For a proxy of a proxy pass it as a T&.
    UQProxy(UQProxy const&) = delete;
    UQProxy& operator=(UQProxy const&) = delete;
    virtual ~UQProxy() = default;
    /// Null when there is none yet: then the next call asks again.
    virtual T* fetchTarget() = 0;

protected:
    explicit UQProxy(T* target)
        : m_target(target)
    {
    }

    bool hasTarget() { return m_target || (m_target = fetchTarget()); }

    T* m_target;
};

}
