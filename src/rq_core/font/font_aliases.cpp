#include "rq_core/font/font_aliases.h"

#include "rq_core/win32v/rqcore/vectors.h"

#include <cstdint>

void SYSdeleteFontAliasList(HVVECTOR__* list)
{
    if (reinterpret_cast<std::uintptr_t>(list) == UINTPTR_MAX)
        return;
    for (int i = 0; HVVECTOR__* const aliases = qel::fontAliasesAt(list, i); ++i)
        SPVectorDestroy(aliases);
    SPVectorDestroy(list);
}

HVVECTOR__* qel::fontAliasesAt(HVVECTOR__* list, int index)
{
    void* const element = SPVectorElementAt(list, index);
    bool const isReference = SPVectorDataSizeAt(list, index) == 0;
    return isReference ? static_cast<HVVECTOR__*>(element) : *static_cast<HVVECTOR__**>(element);
}
