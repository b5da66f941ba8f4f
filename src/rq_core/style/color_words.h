#pragma once

#include <algorithm>

// Colours as words, 0x00BBGGRR, channel by channel.

namespace qel {

inline unsigned int channelOf(unsigned int color, int shift)
{
    return color >> shift & 0xFF;
}

/// The colour whose channels are `channel(shift)`, at most 255 each.
template<typename Channel>
unsigned int makeColor(Channel channel)
{
    unsigned int color = 0;
    for (int shift : {0, 8, 16})
        color |= std::min(static_cast<unsigned int>(channel(shift)), 255u) << shift;
    return color;
}

}
