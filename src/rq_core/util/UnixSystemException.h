#pragma once

#include "rq_core/util/Exception.h"

namespace qel {

/// A call into the operating system failed. Its code is made from `errno`: save that before anything else runs. The message tells what was
/// tried, the context why the system refused, as in "No space left on device"; toString() has both.
class UnixSystemException : public Exception {
public:
    // There is a constructor for plain text because of `UnixSystemException(errno, "...")`: making a String first could change `errno`.
    UnixSystemException(
        int error, char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0);
    UnixSystemException(
        int error, String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0);
    UnixSystemException(UnixSystemException const&) = default;
    ~UnixSystemException() override;

    Throwable* clone() override { return new UnixSystemException(*this); }

    /// For calls that return their error number instead of setting `errno`: throws unless it is 0.
    static void check(int error, char const* message)
    {
        if (error != 0)
            throw UnixSystemException(error, message);
    }

    /// The exception code for an error number; 18 (unknown) for most.
    static unsigned int translateErrno(int error);
};

}
