#pragma once

namespace qel {

class String;
class WString;

/// Turns a font family into what a style sheet says about it.
class CSSFontStack {
public:
    virtual ~CSSFontStack() = default;

    /// Appends the value of `font-family`: the preferred name or names, if any, then the family and what may stand in for it. Names may
    /// come from anywhere: what would end the value or the sheet is escaped. Always true.
    static bool fontFamilyToFontStack(WString const& family, WString const& preferredName, String& out);
};

}
