#pragma once

#include "rq_core/iface/SharedEnums.h"

// An align point is a horizontal and a vertical alignment in one number. These give the two.

namespace qel {

inline UQHorizAligntag horizontalOf(UQAlignPointtag point)
{
    return static_cast<UQHorizAligntag>(point & 0x3);
}

inline UQVertAligntag verticalOf(UQAlignPointtag point)
{
    return static_cast<UQVertAligntag>(point & 0x70000);
}

}
