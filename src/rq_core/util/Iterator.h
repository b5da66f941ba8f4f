#pragma once

namespace qel {

template<typename T>
class Iterator {
public:
    virtual ~Iterator() = default;
    virtual bool hasNext() = 0;
    virtual T next() = 0;
    /// Back to the first element.
    virtual void reset() = 0;
};

}
