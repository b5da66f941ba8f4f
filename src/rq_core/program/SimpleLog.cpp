#include "rq_core/program/SimpleLog.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/StaticOrder.h"
#include "rq_core/win32v/rqcore/bail_out.h"

#include <mutex>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<String> s_lineEnd("\n");

/// Begins all lines of a description but the first.
constexpr char NEXT_LINE[] = "\n     ";

}

constinit String const& SimpleLog::LOG_LINEEND = s_lineEnd.object;

SimpleLog::~SimpleLog() = default;

template<typename Unit>
void SimpleLog::write(tagUQLOGLEVEL level, Unit const* text)
{
    // A bail-out must not leave the log locked. So the text is measured before, and after a crash of the writer the lock is left first.
    auto const length = static_cast<unsigned int>(AbstractString<Unit>::lengthOf(text));
    std::unique_lock lock(m_mutex);
    // Without threads and without a point nobody takes a crash: it ends the process, as it does elsewhere.
    if (!modelHasThreads() && bailOutPointCount() == 0)
        return writeMessage(level, text, length);
    unsigned int const crash = protectedCall([&] { writeMessage(level, text, length); });
    lock.unlock();
    if (crash != 0) {
        Win32VBailOut(crash);
        throw Exception(crash, "A log crashed"); // Nobody has set a point.
    }
}

template void SimpleLog::write(tagUQLOGLEVEL, char const*);
template void SimpleLog::write(tagUQLOGLEVEL, unsigned short const*);

void SimpleLog::logError(Exception& exception)
{
    logError(describe(exception).value());
}

String SimpleLog::describe(Exception const& exception)
{
    String text(exception.message());
    if (exception.context().length() > 0)
        text.append(NEXT_LINE).append(exception.context());
    if (exception.file().length() > 0)
        text.append(NEXT_LINE).append("Reported in: ").append(exception.file()).append(", line ").appendInteger(exception.line());
    return text;
}

String SimpleLog::text() const
{
    std::lock_guard const lock(m_mutex);
    return m_text;
}

String SimpleLog::takeText()
{
    std::lock_guard const lock(m_mutex);
    return std::move(m_text);
}

void SimpleLog::writeMessage(tagUQLOGLEVEL, char const* text, unsigned int length)
{
    // A length that is negative as an int appends nothing.
    m_text.append(text, static_cast<int>(length)).append('\n');
}

void SimpleLog::writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length)
{
    String bytes; // not m_buffer: the other writer may use that, or log something itself
    bytes.appendUTF8(text, static_cast<int>(length));
    writeMessage(level, bytes.value(), static_cast<unsigned int>(bytes.length()));
}

}
