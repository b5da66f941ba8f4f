#pragma once

#include <string>
#include <string_view>

namespace qel {

/// The text with a blank before each `second` that follows a `first`.
inline std::string separated(std::string_view text, char first, char second)
{
    std::string result;
    for (char const c : text) {
        if (c == second && result.ends_with(first))
            result += ' ';
        result += c;
    }
    return result;
}

/// The text as a comment of CSS or C++ can hold it: "*/" would end the comment, so it becomes "* /".
inline std::string commentText(std::string_view text)
{
    return separated(text, '*', '/');
}

}
