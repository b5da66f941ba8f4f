#pragma once

namespace qel {

class String;
class WString;

/// Writes a font family for style sheets, with the families that can replace it: for "Arial" a list that ends in sans-serif.
class CSSFontStack {
public:
    virtual ~CSSFontStack() = default;

    /// Appends a value for the property `font-family`: the preferred name or names, if any, then the family and its replacements. A family
    /// that isn't known by exactly this name gets those of a sans-serif font; for another kind, name it as preferred: "DejaVu Sans Mono,
    /// monospace". Names may come from documents: characters that would end the value or the sheet are escaped. Returns true.
    static bool fontFamilyToFontStack(WString const& family, WString const& preferredName, String& out);
};

}
