#include "rq_core/util/VLPath.h"

#include <string_view>

namespace qel {

int VLPGetRootLength(unsigned short* path)
{
    if (path[0] == '\\' && path[1] != '\\')
        return 1;
    int end = 0;
    for (std::string_view const prefix : {R"(\\?\UNC\)", R"(\\?\)", R"(\\)"}) {
        // Unit by unit: a short path is not read past its end.
        if (std::equal(prefix.begin(), prefix.end(), path)) {
            end = static_cast<int>(prefix.size());
            break;
        }
    }
    while (path[end] && path[end] != '\\')
        ++end;
    return end + 1;
}

}
