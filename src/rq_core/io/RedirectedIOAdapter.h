#pragma once

#include "rq_core/io/StreamAbilities.h"

#include <cstddef>

namespace qel {

class RedirectedIOAdapter;

/// What plain functions call to use a stream. The first argument is always the address of this record.
struct RedirectedIOCallbacks {
    int (*close)(void*);
    int (*read)(void*, unsigned char*, unsigned int, unsigned int*);
    int (*write)(void*, unsigned char*, unsigned int, unsigned int*);
    int (*seek)(void*, unsigned short, int);
    int (*tell)(void*, unsigned int*);
    int (*getInfo)(void*, unsigned int, void*);
    void* notOffered;
    int (*seek64)(void*, unsigned short, long);
    int (*tell64)(void*, long*);
    void* reserved[3];
    RedirectedIOAdapter* adapter;
};
static_assert(sizeof(RedirectedIOCallbacks) == 104);
static_assert(offsetof(RedirectedIOCallbacks, seek64) == 56);
static_assert(offsetof(RedirectedIOCallbacks, adapter) == 96);

/// Where RedirectedIOAdapter::getInfo() writes a path of any length.
struct RedirectedIOPath {
    /// The size of the buffer. When it is too small, getInfo() puts the size here that it needs.
    unsigned int size;
    char* buffer;
};
static_assert(sizeof(RedirectedIOPath) == 16 && offsetof(RedirectedIOPath, buffer) == 8);

/// Lets libraries with plain functions use any stream: pass them callbacks(), and keep the adapter as long as they use it. The stream stays
/// the caller's; only close() closes it.
///
/// Exceptions of the stream become the code FAILED, unless the thread is being cancelled. Results are only written when a call succeeds,
/// but for that of read().
class RedirectedIOAdapter {
public:
    enum : int {
        OK = 0,
        FAILED = -1,
        UNKNOWN_INFO = -7,
        END_OF_DATA = -9,
        NO_SUCH_INFO = -10,
        BUFFER_TOO_SMALL = -19,
    };

    explicit RedirectedIOAdapter(Stream& stream);
    RedirectedIOAdapter(RedirectedIOAdapter const&) = delete;
    RedirectedIOAdapter& operator=(RedirectedIOAdapter const&) = delete;
    virtual ~RedirectedIOAdapter();

    /// The record for the plain functions. It belongs to the adapter.
    RedirectedIOCallbacks* callbacks() { return &m_callbacks; }

    /// Closes the stream, at the first call only. Other calls still reach the stream after that.
    int close();
    /// `done` becomes 0 when it fails.
    int read(unsigned char* buffer, unsigned int count, unsigned int* done);
    /// Returns OK, but leaves `done` alone, when the stream is no output stream.
    int write(unsigned char* data, unsigned int count, unsigned int* done);
    int flush();
    /// `whence` is 0 for the start, 1 for the current position and 2 for the end. Other values do nothing.
    int seek(unsigned short whence, int offset) { return seek64(whence, offset); }
    int seek64(unsigned short whence, long offset);
    /// Fails beyond 4 GiB.
    int tell(unsigned int* position);
    int tell64(long* position);
    /// Tells about the file behind the stream, in the bytes that the system takes. `what` is 3 for its name, with room for 257 bytes; 6 for
    /// its path, if that has at most 255 bytes, with the same room; 27 for a path of any length, written to a RedirectedIOPath.
    int getInfo(unsigned int what, void* info);

private:
    int getFileInfo(unsigned int what, void* info);

    StreamAbilities m_wrapped;
    bool m_isOpen = true;
    RedirectedIOCallbacks m_callbacks;
};

}

// What stands in the record.
extern "C" {

int RIOA_Close(void* record);
int RIOA_Read(void* record, unsigned char* buffer, unsigned int count, unsigned int* done);
int RIOA_Write(void* record, unsigned char* data, unsigned int count, unsigned int* done);
int RIOA_Seek(void* record, unsigned short whence, int offset);
int RIOA_Seek64(void* record, unsigned short whence, long offset);
int RIOA_Tell(void* record, unsigned int* position);
int RIOA_Tell64(void* record, long* position);
int RIOA_GetInfo(void* record, unsigned int what, void* info);
}
