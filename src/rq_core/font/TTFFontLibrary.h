#pragma once

#include "rq_core/font/TTFFont.h"

#include <set>

/// Makes each font once and owns it. Fonts of one source share its file, which goes with the last of them. Fonts in memory carry the id
/// that they were asked for with: the same bytes under another id are another font, so documents don't share their used characters.
class TTFFontLibrary {
public:
    static TTFFontLibrary* New() { return new TTFFontLibrary; }

    // These give null for what is no font.

    TTFFont* getFont(unsigned char const* path, unsigned int index);
    TTFFont* getFont(std::string const& path, unsigned int index)
    {
        return getFont(reinterpret_cast<unsigned char const*>(path.c_str()), index);
    }
    /// Takes the block, which was made with array new, in every case; the font's m_memory says where it lives. An id of 0xFFFFFFFF stands
    /// for none.
    TTFFont* getFont(HVMEM__* data, unsigned int size, unsigned int id, unsigned int index, MEMFONTINFOtag* info);
    /// A font of this library comes back as it is, also when it was subset: for another subset copy the font into another library. One of
    /// another library gets an object of its own here; a character map that it came with must still be there.
    TTFFont* addFontCopy(TTFFont const*, unsigned int id, unsigned int index);

    bool hasFontWithHash(TTFFont const*) const;
    bool hasFontWithUniqueID(unsigned int id) const { return m_uniqueIDs.count(id) > 0; }
    TTFFont* getFontWithUniqueID(unsigned int id) const;
    /// Any font with an id.
    TTFFont* getFontWithUniqueID() const;

    /// Forgets the id and deletes the font, which may be null. Returns 0 when the id was known.
    unsigned int removeFontWithUniqueId(unsigned int id, HVMEM__* data, unsigned int size, unsigned int index, TTFFont* font);
    unsigned int removeFontWithUniqueId(unsigned int id);

private:
    TTFFontLibrary() = default;
    template<typename Condition>
    TTFFont* firstFont(Condition condition) const;
    TTFFont* findFont(std::string const& fileKey, unsigned int index) const;
    /// `file` is null when the library has it.
    TTFFont* addFont(std::string const& fileKey, std::unique_ptr<TTFFile> file, unsigned int index, MEMFONTINFOtag* info);
    void removeFont(TTFFont const*);

    // By their sources; the fonts use the files.
    std::map<std::string, std::unique_ptr<TTFFile>> m_files;
    std::map<std::string, std::unique_ptr<TTFFont>> m_fonts;
    std::set<unsigned int> m_uniqueIDs;
};
