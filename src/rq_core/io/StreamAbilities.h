#pragma once

#include "rq_core/io/Stream.h"

namespace qel {

/// A stream through each of its interfaces; those that it doesn't have are null. It stays the caller's.
struct StreamAbilities {
    explicit StreamAbilities(Stream& all);

    Stream* stream;
    InputStream* input;
    OutputStream* output;
    SeekableStream* seekable;
    StreamInfo* info;
};

}
