#pragma once

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/util/String.h"

namespace qel {

/// What every exception of the library carries: a code, a message, the place where it was thrown, lines of context that catching code
/// added, and a copy of the exception that caused it.
class Throwable : public Object2 {
public:
    /// Writes the text for `code` into `buffer` (`size` characters at most) and returns non-zero when there is one.
    using LoadErrorMessageProc = unsigned int (*)(unsigned int code, char* buffer, unsigned int size);

    Throwable(Throwable const& other);
    Throwable& operator=(Throwable const&) = delete;
    ~Throwable() override;

    String const& toString() const override;
    /// A new copy of the exception's own class, owned by the caller.
    virtual Throwable* clone() = 0;

    unsigned int code() const { return m_code; }
    String const& message() const { return m_message; }
    /// The source file of the throw site; empty when unknown.
    String const& file() const { return m_file; }
    unsigned int line() const { return m_line; }
    /// Lines added by catching code, newest first.
    String const& context() const { return m_context; }
    /// Null when nothing else caused this. It isn't part of toString(), but has a toString() of its own.
    Throwable const* cause() const { return m_cause; }

    void setMessage(char const* message);
    void addContext(char const* line);
    /// Removes `prefix` from the beginning of file(). "/" and "\" are the same here.
    void stripFilenamePrefix(char const* prefix);

    /// Tells where to find the text for a code when an exception is thrown without a message. The host calls this once, before other
    /// threads throw; null removes it.
    static void setLoadErrorMessageProc(LoadErrorMessageProc proc) { s_loadErrorMessage = proc; }
    /// Appends the host's text for `code`; false when there is none.
    static bool getErrorMessage(unsigned int code, String& out);

protected:
    /// The cause stays with the caller.
    Throwable(unsigned int code, char const* message, Throwable const* cause, char const* file, unsigned int line);
    Throwable(unsigned int code, String const& message, Throwable const* cause, char const* file, unsigned int line);

private:
    static LoadErrorMessageProc s_loadErrorMessage;

    unsigned int m_code;
    String m_message;
    String m_file;
    String m_context;
    unsigned int m_line;
    Throwable* m_cause;
};

/// What the classes of the library throw. ErrorCodes.h has the codes; for `errno` there is UnixSystemException.
///
///     try {
///         throw Exception(ERR_NOT_FOUND, "There is no such font");
///     } catch (Exception const& e) {
///         std::printf("%u: %s\n", e.code(), e.message().value());
///     }
///
/// It doesn't derive from std::exception, and the standard library throws its own, such as std::bad_alloc.
class Exception : public Throwable {
public:
    Exception(unsigned int code, char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Throwable(code, message, cause, file, line)
    {
    }
    Exception(unsigned int code, String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Throwable(code, message, cause, file, line)
    {
    }
    Exception(Exception const&) = default;
    ~Exception() override;

    Throwable* clone() override { return new Exception(*this); }
};

class IllegalArgumentException : public Exception {
public:
    IllegalArgumentException(char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_INVALID_ARGUMENT, message, cause, file, line)
    {
    }
    IllegalArgumentException(String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_INVALID_ARGUMENT, message, cause, file, line)
    {
    }
    IllegalArgumentException(IllegalArgumentException const&) = default;
    ~IllegalArgumentException() override;

    Throwable* clone() override { return new IllegalArgumentException(*this); }
};

class IllegalStateException : public Exception {
public:
    IllegalStateException(char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_ILLEGAL_STATE, message, cause, file, line)
    {
    }
    IllegalStateException(String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_ILLEGAL_STATE, message, cause, file, line)
    {
    }
    IllegalStateException(IllegalStateException const&) = default;
    ~IllegalStateException() override;

    Throwable* clone() override { return new IllegalStateException(*this); }
};

class UnknownException : public Exception {
public:
    UnknownException(char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_FAILED, message, cause, file, line)
    {
    }
    UnknownException(String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_FAILED, message, cause, file, line)
    {
    }
    UnknownException(UnknownException const&) = default;
    ~UnknownException() override;

    Throwable* clone() override { return new UnknownException(*this); }
};

}
