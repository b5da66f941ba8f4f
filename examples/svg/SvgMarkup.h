#pragma once

#include <charconv>
#include <string>
#include <string_view>
#include <type_traits>

/// Puts SVG together from parts.
class SvgMarkup {
protected:
    /// The parts, texts and numbers, with blanks between them.
    template<typename... Parts>
    static std::string text(Parts const&... parts)
    {
        std::string out;
        ((add(out, parts), out += ' '), ...);
        out.pop_back();
        return out;
    }
    template<typename Value>
    static std::string attribute(char const* name, Value const& value)
    {
        return name + ("='" + text(value)) + "'";
    }

private:
    template<typename Part>
    static void add(std::string& out, Part const& part)
    {
        if constexpr (std::is_convertible_v<Part, std::string_view>) {
            out += part;
        } else if constexpr (std::is_floating_point_v<Part>) {
            char digits[32]; // streams would write them as the program's language does
            out.append(digits, std::to_chars(digits, digits + sizeof digits, part, std::chars_format::general, 6).ptr);
        } else {
            out += std::to_string(part);
        }
    }
};
