#pragma once

#include "rq_core/io/Stream.h"

namespace qel {

/// What a stream, which stays the caller's, can do besides closing. What it can't is null.
struct StreamAbilities {
    explicit StreamAbilities(Stream& all);

    Stream* stream;
    InputStream* input;
    OutputStream* output;
    SeekableStream* seekable;
    StreamInfo* info;
};

}
