#pragma once

#include "rq_core/font/TTFFont.h"

#include <set>

/// Loads fonts and owns them. A font that is asked for again is the same object. Fonts in memory have ids: the same bytes with another id
/// are another font, so that each document marks its own characters.
class TTFFontLibrary {
public:
    static TTFFontLibrary* New() { return new TTFFontLibrary; }

    // These return null for what is no font. TTFFont::New() explains `index`.

    TTFFont* getFont(unsigned char const* path, unsigned int index);
    TTFFont* getFont(std::string const& path, unsigned int index)
    {
        return getFont(reinterpret_cast<unsigned char const*>(path.c_str()), index);
    }
    /// Takes the block, which must come from `new[]`, even if the result is null. The block that the font uses is its m_memory. An id of
    /// 0xFFFFFFFF stands for none.
    TTFFont* getFont(HVMEM__* data, unsigned int size, unsigned int id, unsigned int index, MEMFONTINFOtag* info);
    /// Loads a font of another library here, too. A character map that it came with must still be there. For a font of this library the
    /// result is that font itself, even if it was cut down to some characters.
    TTFFont* addFontCopy(TTFFont const*, unsigned int id, unsigned int index);

    bool hasFontWithHash(TTFFont const*) const;
    bool hasFontWithUniqueID(unsigned int id) const { return m_uniqueIDs.count(id) > 0; }
    TTFFont* getFontWithUniqueID(unsigned int id) const;
    /// Any font that has an id.
    TTFFont* getFontWithUniqueID() const;

    /// Forgets the id, and deletes the font when neither `data` nor `font` is null. Returns 0 when the id was known, else 1.
    unsigned int removeFontWithUniqueId(unsigned int id, HVMEM__* data, unsigned int size, unsigned int index, TTFFont* font);
    /// Deletes the font with this id, if there is one, and returns 0.
    unsigned int removeFontWithUniqueId(unsigned int id);

private:
    TTFFontLibrary() = default;
    template<typename Condition>
    TTFFont* firstFont(Condition condition) const;
    TTFFont* findFont(std::string const& fileKey, unsigned int index) const;
    /// `file` is null when the library has it already.
    TTFFont* addFont(std::string const& fileKey, std::unique_ptr<TTFFile> file, unsigned int index, MEMFONTINFOtag* info);
    void removeFont(TTFFont const*);

    // By TTFFile::GetHash(), fonts also by their index. The fonts use the files, so these are declared first and go last.
    std::map<std::string, std::unique_ptr<TTFFile>> m_files;
    std::map<std::string, std::unique_ptr<TTFFont>> m_fonts;
    std::set<unsigned int> m_uniqueIDs;
};
