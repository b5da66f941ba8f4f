/*
 * Lets callers that know only plain functions and result codes work on a C++ stream. Each RIOA_
 * function finds the adapter through the record in its first argument and forwards to a method,
 * which checks that the stream has the needed interface and then calls it inside guarded(). The
 * 32-bit seek and tell go through the 64-bit ones, so range checks and position logic exist once.
 * The open flag guards close() alone.
 */
#include "rq_core/io/RedirectedIOAdapter.h"

#include "rq_core/io/File.h"
#include "rq_core/win32v/rqcore/SystemPath.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>
#include <cxxabi.h>
#include <utility>

namespace qel {

namespace {

// Callers pass these as the numbers 0, 1 and 2, so the order must stay.
enum Whence : unsigned short {
    FROM_START,
    FROM_CURRENT,
    FROM_END,
};

enum Info : unsigned int {
    INFO_NAME = 3,
    INFO_PATH = 6,
    INFO_LONG_PATH = 27,
};

constexpr std::size_t NAME_SIZE = 257;
constexpr int LONGEST_PATH = 255;

/// Runs `action` and returns its code, or FAILED when it throws. When a thread is cancelled, the compiler binds the exception to a null
/// reference: the sanitiser must not complain.
template<typename Action>
[[gnu::no_sanitize("null")]] int guarded(Action action)
{
    // The order of the handlers matters: catch (...) would also take the forced unwinding, and
    // glibc aborts the process when that isn't rethrown.
    try {
        return action();
    } catch (abi::__forced_unwind const&) {
        throw; // the thread is being cancelled
    } catch (...) {
        return RedirectedIOAdapter::FAILED;
    }
}

RedirectedIOAdapter& adapterOf(void* record)
{
    return *static_cast<RedirectedIOCallbacks*>(record)->adapter;
}

}

// The record keeps `this`, so it is good only while the adapter lives. The slots that aren't named
// here, notOffered and reserved, become null.
RedirectedIOAdapter::RedirectedIOAdapter(Stream& stream)
    : m_wrapped(stream)
    , m_callbacks{
          .close = RIOA_Close,
          .read = RIOA_Read,
          .write = RIOA_Write,
          .seek = RIOA_Seek,
          .tell = RIOA_Tell,
          .getInfo = RIOA_GetInfo,
          .seek64 = RIOA_Seek64,
          .tell64 = RIOA_Tell64,
          .adapter = this,
      }
{
}

RedirectedIOAdapter::~RedirectedIOAdapter() = default;

int RedirectedIOAdapter::close()
{
    // The flag falls before the stream is closed, so a close that throws returns FAILED once and
    // isn't tried again: the next call returns OK.
    if (!std::exchange(m_isOpen, false))
        return OK;
    return guarded([&] {
        m_wrapped.stream->close();
        return OK;
    });
}

int RedirectedIOAdapter::read(unsigned char* buffer, unsigned int count, unsigned int* done)
{
    *done = 0;
    if (!m_wrapped.input)
        return FAILED;
    return guarded([&] {
        // The stream takes an int, so a count of 3000000000 asks for 2147483647 bytes at most.
        // Callers must go by `done`, as fewer bytes than requested still give OK.
        int const part = m_wrapped.input->read(buffer, static_cast<int>(std::min<unsigned int>(count, INT_MAX)));
        // Some streams return 0 at their end.
        if (part < 0 || (part == 0 && count > 0))
            return END_OF_DATA;
        *done = static_cast<unsigned int>(part);
        return OK;
    });
}

int RedirectedIOAdapter::write(unsigned char* data, unsigned int count, unsigned int* done)
{
    if (!m_wrapped.output)
        return OK;
    return guarded([&] {
        // Blocks above 1 GiB go out in several writes. When a later one throws, the earlier ones
        // have reached the stream already, though `done` stays as it was.
        writeFully(*m_wrapped.output, data, count);
        *done = count;
        return OK;
    });
}

// The record has no entry for this, so only code that holds the adapter itself can flush.
int RedirectedIOAdapter::flush()
{
    if (!m_wrapped.output)
        return OK;
    return guarded([&] {
        m_wrapped.output->flush();
        return OK;
    });
}

int RedirectedIOAdapter::seek64(unsigned short whence, long offset)
{
    if (!m_wrapped.seekable)
        return FAILED;
    return guarded([&] {
        SeekableStream& stream = *m_wrapped.seekable;
        // Needed for every `whence`, since the target is compared with it below. It is negative
        // when the stream's unsigned position doesn't fit a long.
        long const position = static_cast<long>(stream.tell());
        long base = 0;
        if (whence == FROM_CURRENT)
            base = position;
        else if (whence == FROM_END)
            base = static_cast<long>(stream.length());
        else if (whence != FROM_START)
            return position < 0 ? FAILED : OK;

        long target;
        // Nothing has moved yet when this fails. At position 5, an offset of -6 from there gives
        // -1 and FAILED, and the position stays 5. A target beyond the end is left to the stream
        // to judge.
        if (__builtin_add_overflow(base, offset, &target) || target < 0)
            return FAILED;
        if (target != position)
            stream.seekFromStart(static_cast<unsigned long>(target));
        return OK;
    });
}

int RedirectedIOAdapter::tell(unsigned int* position)
{
    long place;
    int const result = tell64(&place);
    if (result != OK)
        return result;
    // 4294967295 still fits; 4294967296 fails and leaves `position` alone.
    if (place < 0 || place > UINT_MAX)
        return FAILED;
    *position = static_cast<unsigned int>(place);
    return OK;
}

int RedirectedIOAdapter::tell64(long* position)
{
    if (!m_wrapped.seekable)
        return FAILED;
    return guarded([&] {
        *position = static_cast<long>(m_wrapped.seekable->tell());
        return OK;
    });
}

int RedirectedIOAdapter::getInfo(unsigned int what, void* info)
{
    // What `info` must point to depends on `what`: characters for 3 and 6, a RedirectedIOPath for
    // 27, an unsigned int for 14. The other questions don't touch it.
    switch (what) {
    case INFO_NAME:
    case INFO_PATH:
    case INFO_LONG_PATH:
        return guarded([&] { return getFileInfo(what, info); });
    // Callers also ask these questions and expect these answers, whatever the stream.
    case 4:
        return NO_SUCH_INFO;
    case 14:
        *static_cast<unsigned int*>(info) = 15;
        return OK;
    case 15:
    case 20:
        return FAILED;
    case 24:
        return OK;
    default:
        return UNKNOWN_INFO;
    }
}

int RedirectedIOAdapter::getFileInfo(unsigned int what, void* info)
{
    File const* const file = m_wrapped.info ? m_wrapped.info->file() : nullptr;
    if (!file)
        return FAILED;
    String const& path = file->toString();
    if (what == INFO_NAME) {
        // A name of more than 256 bytes is cut to fit with its final zero, and the result is still
        // OK.
        std::snprintf(static_cast<char*>(info), NAME_SIZE, "%s", fileNameIn(path.value()));
        return OK;
    }
    // Counts the final zero too, which the memcpy below takes along.
    unsigned int const size = static_cast<unsigned int>(path.length()) + 1;
    char* buffer = static_cast<char*>(info);
    if (what == INFO_LONG_PATH) {
        auto* const longPath = static_cast<RedirectedIOPath*>(info);
        // Callers can ask twice: for a path of 300 bytes and a size of 256, `size` becomes 301,
        // and a second call with that much room succeeds.
        if (longPath->size < size) {
            longPath->size = size;
            return BUFFER_TOO_SMALL;
        }
        buffer = longPath->buffer;
    } else if (path.length() > LONGEST_PATH) {
        return BUFFER_TOO_SMALL;
    }
    std::memcpy(buffer, path.value(), size);
    return OK;
}

}

using qel::adapterOf;

int RIOA_Close(void* record)
{
    return adapterOf(record).close();
}

int RIOA_Read(void* record, unsigned char* buffer, unsigned int count, unsigned int* done)
{
    return adapterOf(record).read(buffer, count, done);
}

int RIOA_Write(void* record, unsigned char* data, unsigned int count, unsigned int* done)
{
    return adapterOf(record).write(data, count, done);
}

// The int widens to long with its sign, so steps backwards stay negative.
int RIOA_Seek(void* record, unsigned short whence, int offset)
{
    return adapterOf(record).seek(whence, offset);
}

int RIOA_Seek64(void* record, unsigned short whence, long offset)
{
    return adapterOf(record).seek64(whence, offset);
}

int RIOA_Tell(void* record, unsigned int* position)
{
    return adapterOf(record).tell(position);
}

int RIOA_Tell64(void* record, long* position)
{
    return adapterOf(record).tell64(position);
}

int RIOA_GetInfo(void* record, unsigned int what, void* info)
{
    return adapterOf(record).getInfo(what, info);
}
