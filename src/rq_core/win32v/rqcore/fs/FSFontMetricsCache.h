#pragma once

#include "rq_core/win32v/rqcore/fs/FSRowCache.h"
#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

class FSFontMetricsCache : public FSRowCache<METRICTBLSETtag, fsFreeFontMetricTblSets> {
public:
    FSFontMetricsCache()
        : FSRowCache("Core.FSMETRICCACHE")
    {
    }
};

}
