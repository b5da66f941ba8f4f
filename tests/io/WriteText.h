#pragma once

#include "rq_core/io/Stream.h"

#include <string>

/// Writes all bytes of `text` at once.
inline void writeText(qel::OutputStream& stream, std::string const& text)
{
    stream.write(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
}
