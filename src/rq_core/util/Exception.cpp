/*
 * Builds, copies and prints exceptions. Each exception owns a copy of its cause, which in turn
 * owns a copy of its own, so copying and deleting run down the whole chain. An exception without a
 * message asks the host's callback, which all exceptions share, at the time it is constructed.
 */
#include "rq_core/util/Exception.h"

#include <algorithm>

namespace qel {

// Set at compile time, so an exception thrown while other statics are being initialized already
// finds null here.
constinit Throwable::LoadErrorMessageProc Throwable::s_loadErrorMessage = nullptr;

namespace {

/// The path without the "../" and "..\" groups in front.
char const* withoutParentFolders(char const* file)
{
    // Each test runs only if the one before it held, so a short path is not read past its end.
    // "../../src/a.cpp" becomes "src/a.cpp".
    while (file && file[0] == '.' && file[1] == '.' && (file[2] == '/' || file[2] == '\\'))
        file += 3;
    return file;
}

}

Throwable::Throwable(unsigned int code, char const* message, Throwable const* cause, char const* file, unsigned int line)
    : m_code(code)
    , m_message(message)
    , m_file(withoutParentFolders(file))
    , m_line(line)
    , m_cause(nullptr)
{
    // The cause is cloned last: if fetching the text throws, there is no copy yet that nobody
    // would delete.
    if (m_message.length() == 0)
        getErrorMessage(code, m_message);
    // clone() only reads.
    if (cause)
        m_cause = const_cast<Throwable*>(cause)->clone();
}

Throwable::Throwable(unsigned int code, String const& message, Throwable const* cause, char const* file, unsigned int line)
    : Throwable(code, message.value(), cause, file, line)
{
}

Throwable::Throwable(Throwable const& other)
    : AbstractObject()
    , Object()
    , Object2(other)
    , m_code(other.m_code)
    , m_message(other.m_message)
    , m_file(other.m_file)
    , m_context(other.m_context)
    , m_line(other.m_line)
    , m_cause(other.m_cause ? other.m_cause->clone() : nullptr)
{
}

Throwable::~Throwable()
{
    delete m_cause;
}

String const& Throwable::toString() const
{
    String& text = getToStringBuf();
    text.append("Exception");
    if (m_code != 0)
        text.append(" (error ").appendInteger(m_code).append(")");
    if (m_message.length() > 0)
        text.append("\n\t").append(m_message);
    if (m_file.length() > 0)
        text.append("\n\tAt line ").appendInteger(m_line).append(" of ").append(m_file);
    if (m_context.length() > 0)
        text.append("\n").append(m_context);
    return text;
}

void Throwable::setMessage(char const* message)
{
    m_message = message;
}

void Throwable::addContext(char const* line)
{
    if (m_context.length() == 0) {
        m_context = line;
        return;
    }
    // The new line goes in front: adding "A" and then "B" gives "B", a line break and "A".
    String context(line);
    context.append("\n").append(m_context);
    m_context = std::move(context);
}

void Throwable::stripFilenamePrefix(char const* prefix)
{
    // The prefix takes on the kind of slash that the file name uses: for "src\a.cpp" the prefix
    // "src/" is compared as "src\".
    bool const backslashes = std::strchr(m_file.value(), '\\');
    String folder(prefix);
    std::replace(folder.value(), folder.value() + folder.length(), backslashes ? '/' : '\\', backslashes ? '\\' : '/');
    if (std::strncmp(m_file.value(), folder.value(), static_cast<std::size_t>(folder.length())) == 0)
        m_file.setValue(m_file.value(), folder.length());
}

bool Throwable::getErrorMessage(unsigned int code, String& out)
{
    if (!s_loadErrorMessage)
        return false;
    // The initializer zeroes the whole array, so a short text ends properly even if the host
    // writes no terminator.
    char text[2048] = "";
    if (s_loadErrorMessage(code, text, sizeof text - 1) == 0)
        return false;
    text[sizeof text - 1] = 0;
    out.append(text);
    return true;
}

// Defined here so that the type information of these classes is in this library only: what one library throws, another can catch.
Exception::~Exception() = default;
IllegalArgumentException::~IllegalArgumentException() = default;
IllegalStateException::~IllegalStateException() = default;
UnknownException::~UnknownException() = default;

}
