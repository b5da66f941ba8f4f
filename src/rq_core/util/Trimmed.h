#pragma once

#include "rq_core/util/CharTypes.h"

namespace qel {

/// A String or WString without the white space at its ends.
template<typename Text>
Text trimmed(Text const& text)
{
    auto const* begin = text.value();
    auto const* end = begin + text.length();
    while (begin < end && isWhiteSpace(*begin))
        ++begin;
    while (begin < end && isWhiteSpace(end[-1]))
        --end;
    return Text(begin, 0, static_cast<int>(end - begin));
}

}
