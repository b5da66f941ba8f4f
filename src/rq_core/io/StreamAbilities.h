#pragma once

#include "rq_core/io/Stream.h"

namespace qel {

/// What a stream, which stays the caller's, can do besides closing. What it can't is null.
struct StreamAbilities {
    explicit StreamAbilities(Stream& all)
        : stream(&all)
        , input(dynamic_cast<InputStream*>(&all))
        , output(dynamic_cast<OutputStream*>(&all))
        , seekable(dynamic_cast<SeekableStream*>(&all))
        , info(dynamic_cast<StreamInfo*>(&all))
    {
    }

    Stream* stream;
    InputStream* input;
    OutputStream* output;
    SeekableStream* seekable;
    StreamInfo* info;
};

}
