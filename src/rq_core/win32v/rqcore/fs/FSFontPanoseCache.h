#pragma once

#include "rq_core/win32v/rqcore/fs/FSRowCache.h"
#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

class FSFontPanoseCache : public FSRowCache<PANOSETBLtag, fsFreeFontPanoseTblSets> {
public:
    FSFontPanoseCache()
        : FSRowCache("Core.FSPANOSECACHE")
    {
    }
};

}
