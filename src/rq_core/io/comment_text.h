#pragma once

#include <string>
#include <string_view>

namespace qel {

/// The text as a comment of CSS or C++ can hold it: "*/" would end the comment, so it becomes "* /".
inline std::string commentText(std::string_view text)
{
    std::string result(text);
    for (std::size_t end = 0; (end = result.find("*/", end)) != std::string::npos;)
        result.insert(++end, 1, ' ');
    return result;
}

}
