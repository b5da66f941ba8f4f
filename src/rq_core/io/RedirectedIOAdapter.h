#pragma once

#include "rq_core/io/StreamAbilities.h"

#include <cstddef>

namespace qel {

class RedirectedIOAdapter;

/// The callbacks through which libraries with plain functions use a stream. Each takes the address of this record first.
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

/// Where getInfo() puts a path of any length.
struct RedirectedIOPath {
    /// The room in the buffer. When that is too small, the room that is needed.
    unsigned int size;
    char* buffer;
};
static_assert(sizeof(RedirectedIOPath) == 16 && offsetof(RedirectedIOPath, buffer) == 8);

/// Lets plain functions use any stream, which stays the caller's and is closed only by close(). Failures come back as codes, no
/// exception gets out; only a thread that is being cancelled unwinds through. What is asked for is stored on success only.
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

    /// The record to hand out. It is good as long as the adapter.
    RedirectedIOCallbacks* callbacks() { return &m_callbacks; }

    /// Closes the stream the first time. Later calls still go there.
    int close();
    /// `done` is 0 when it fails.
    int read(unsigned char* buffer, unsigned int count, unsigned int* done);
    /// Does nothing, successfully, over a stream that can't be written to.
    int write(unsigned char* data, unsigned int count, unsigned int* done);
    int flush();
    /// From the start (0), the current position (1) or the end (2). Any other `whence` moves nothing.
    int seek(unsigned short whence, int offset) { return seek64(whence, offset); }
    int seek64(unsigned short whence, long offset);
    /// Fails beyond 4 GiB.
    int tell(unsigned int* position);
    int tell64(long* position);
    /// 3: the name of the file behind the stream, cut to 256 bytes and a terminator. 6: its path, up to 255 bytes. 27: the same of any
    /// length, through a RedirectedIOPath. All as the system takes them.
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
