#pragma once

#include "rq_core/win32v/rqcore/fs/FSRowCache.h"
#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

class FSFontPostCache : public FSRowCache<POSTTBLtag, fsFreeFontPostTblSets> {
public:
    FSFontPostCache()
        : FSRowCache("Core.FSPOSTCACHE")
    {
    }
};

}
