#pragma once

#include "rq_core/util/Exception.h"

namespace qel {

/// What the streams throw. When the system refused something, the context tells why, as in "No space left on device".
class IOException : public Exception {
public:
    IOException(unsigned int code, char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(code, message, cause, file, line)
    {
    }
    IOException(
        unsigned int code, String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(code, message, cause, file, line)
    {
    }
    IOException(IOException const&) = default;
    ~IOException() override;

    Throwable* clone() override { return new IOException(*this); }
};

/// The data ended too early.
class EOFException : public IOException {
public:
    EOFException(char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : IOException(ERR_END_OF_FILE, message, cause, file, line)
    {
    }
    EOFException(String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : IOException(ERR_END_OF_FILE, message, cause, file, line)
    {
    }
    EOFException(EOFException const&) = default;
    ~EOFException() override;

    Throwable* clone() override { return new EOFException(*this); }
};

/// Throws an IOException for a system call that failed with the error number `error`.
[[noreturn]] void throwSystemFailure(int error, unsigned int code, char const* message);

}
