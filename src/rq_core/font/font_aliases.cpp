#include "rq_core/font/font_aliases.h"

#include "rq_core/win32v/rqcore/vectors.h"

#include <cstdint>

void SYSdeleteFontAliasList(HVVECTOR__* list)
{
    if (reinterpret_cast<std::uintptr_t>(list) == UINTPTR_MAX)
        return;
    for (int i = 0; void* const element = SPVectorElementAt(list, i); ++i)
        SPVectorDestroy(*static_cast<HVVECTOR__**>(element));
    SPVectorDestroy(list);
}
