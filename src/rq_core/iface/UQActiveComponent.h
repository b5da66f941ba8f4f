#pragma once

/// The one component that drives a pipeline publishes this: each call does one step of the work. A step returns 0 while there is more to
/// do, ERR_END_OF_OUTPUT at the end, or the code of an error.
class UQActiveComponent {
public:
    virtual unsigned int executeFirst() = 0;
    virtual unsigned int executeNext() = 0;
    /// Called when the file that is read has gone.
    virtual unsigned int abortFileHandle() = 0;

protected:
    ~UQActiveComponent() = default;
};
