#pragma once

/// What the one component that drives a pipeline publishes: each call is one step of the work. Steps return 0 while there is more to do,
/// 452 at the end, or what went wrong. Never delete through it.
class UQActiveComponent {
public:
    virtual unsigned int executeFirst() = 0;
    virtual unsigned int executeNext() = 0;
    /// The file that is read has gone.
    virtual unsigned int abortFileHandle() = 0;

protected:
    ~UQActiveComponent() = default;
};
