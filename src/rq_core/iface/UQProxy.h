#pragma once

namespace qel {

/// Stands in for an interface whose object may not be there yet: it passes every call on to a target, which it is given or finds when the
/// first call needs it. Calls without a target do nothing. The target is not owned. One thread at a time.
template<typename T>
class UQProxy {
public:
    // A copy would forget what a derived class adds. Who wants a proxy for a proxy passes it as a T&.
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
