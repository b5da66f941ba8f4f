#pragma once

#include "rq_core/iface/SharedEnums.h"

// The two halves of an align point.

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
