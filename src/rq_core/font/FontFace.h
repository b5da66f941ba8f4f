#pragma once

#include "rq_core/font/UQFontFace.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A typeface, such as Liberation Sans Bold. You get one from a font map, which owns it; to measure texts at one size, a FontStrike is
/// easier to use. One thread at a time may use a face.
///
/// Widths and heights are in the unit of `size`: at a size of 240 an em is 240. The sign of a size doesn't count. Functions that need a
/// table which the font lacks throw the number 25, as an `unsigned int`.
///
/// This class itself has no font: most of its functions return 0 or null. FontFaceTTF overrides them.
class FontFace : public UQFontFace {
public:
    FontFace() = default;
    FontFace(FontFace const&) = delete;
    FontFace& operator=(FontFace const&) = delete;

    UQFontFaceWhite* getWhiteInterface() override { return nullptr; }
    UQFontFaceBlue* getBlueInterface() override { return nullptr; }
    UQFontFaceGray* getGrayInterface() override { return nullptr; }
    unsigned short hasWhiteInterface() override { return 0; }
    unsigned short hasBlueInterface() override { return 0; }
    unsigned short hasGrayInterface() override { return 0; }
    unsigned char const* nextFontName(unsigned short&) override { return nullptr; }
    void resetNameIter(unsigned short) override { }
    void resetNameIter() override { }
    virtual ~FontFace() = default;

    /// For characters below 256 this is 1 whether the font has them or not.
    virtual unsigned short hasCharacter(unsigned short) { return 0; }
    virtual FontDiscoveryType getFontDiscoveryType() { return m_discoveryType; }
    virtual void setFontDiscoveryType(FontDiscoveryType type) { m_discoveryType = type; }
    /// The name that a request found the face by; empty, never null, when there was none.
    virtual unsigned short const* getFontDiscoveryName() { return m_discoveryName.value(); }
    virtual void setFontDiscoveryName(unsigned short const* name) { m_discoveryName.setValue(name); }

    virtual unsigned short hasFilePath() { return 0; }

    // What the font's licence allows, as the font says.

    virtual unsigned short isEmbeddable() { return 0; }
    virtual unsigned short isInstallable() { return 0; }
    virtual unsigned short isPreviewAndPrintable() { return 0; }
    virtual unsigned short isEditable() { return 0; }

    /// In spite of its name this is 0 for installed fonts, too.
    virtual unsigned short isSystemInstalled() { return 0; }
    /// Whether the font has all tables that measuring needs.
    virtual unsigned short isMetricComplete() { return 0; }
    /// Whether the font has Unicode, if only in another of its faces.
    virtual unsigned short isUnicode() { return 0; }
    /// Whether the font lacked a table, and this library made one.
    virtual unsigned short getFontTableMissing() { return 0; }
    /// Null for a font in memory.
    virtual unsigned char const* filePathname() { return nullptr; }
    virtual unsigned int getFontId() { return 0; }
    virtual FontType getFontType() { return {}; }
    /// Where the font comes from: its path, or a digest of its bytes, and its place in a collection.
    virtual unsigned char const* getHash() { return nullptr; }
    /// Whether this face has symbols in place of letters.
    virtual unsigned short isSymbolEncoding() { return 0; }
    /// Whether the font says that it has symbols and nothing else.
    virtual unsigned short isSymbolFont() { return 0; }
    virtual unsigned short isBold() { return 0; }
    virtual unsigned short isItalic() { return 0; }

    /// The height of a line and more. Returns 1, or 0 without a font.
    virtual unsigned short getTextMetrics(GDITEXTMETRICtag*, short /*size*/) { return 0; }
    /// Writes the width of each character from `first` to `last`, and returns 1. 0 when there are none, or the font's file can't be opened.
    virtual unsigned short getCharWidths(unsigned short /*first*/, unsigned short /*last*/, short* /*widths*/, short /*size*/) { return 0; }
    /// Like getCharWidths(), but the caller has made sure that `first` isn't above `last`.
    virtual unsigned short getFontCharWidths(unsigned short /*first*/, unsigned short /*last*/, short* /*widths*/, short /*size*/)
    {
        return 0;
    }
    /// The width plus 0.5: cast it to an integer to get the rounded width.
    virtual float getFontCharWidth(unsigned short /*character*/, short /*size*/) { return 0; }
    /// The description of the face: its name, its character set and, for a document's font, the unique font id.
    virtual void getFontInfo(GDIFONTINFOtag*) { }
    GDIFONTINFOtag fontInfo()
    {
        GDIFONTINFOtag info{};
        getFontInfo(&info);
        return info;
    }
    virtual void setFontType(FontType) { }
    /// The sum of the characters' widths. While the font's file can't be opened, each character counts as one of average width.
    virtual int getTextWidth(unsigned short const* /*text*/, int /*count*/, short /*size*/) { return 0; }
    /// The English name, in 8 bits a character. Null when the font has none: then take fontInfo().faceName, in another language.
    virtual char const* getFamilyName() const { return nullptr; }

    // Two texts that callers may keep here. All faces of a TrueType font share the first one.
    virtual WString* outputSinkString() { return &m_outputSinkString; }
    virtual String* stringReference() { return &m_stringReference; }

private:
    FontDiscoveryType m_discoveryType = NOT_CHOSEN;
    WString m_outputSinkString;
    String m_stringReference;
    WString m_discoveryName;
};

}
