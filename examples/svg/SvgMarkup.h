#pragma once

#include <locale>
#include <sstream>
#include <string>

/// Puts SVG together from parts.
class SvgMarkup {
protected:
    /// The parts with blanks between them. Numbers are written as SVG wants them, whatever the program's language is.
    template<typename... Parts>
    static std::string text(Parts const&... parts)
    {
        std::ostringstream out;
        out.imbue(std::locale::classic());
        char const* blank = "";
        ((out << blank << parts, blank = " "), ...);
        return out.str();
    }
    template<typename Value>
    static std::string attribute(char const* name, Value const& value)
    {
        return name + ("='" + text(value)) + "'";
    }
};
