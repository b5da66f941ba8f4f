#pragma once

#include "rq_core/font/UQFontFace.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/util/WString.h"

namespace qel {

/// One typeface as requests get it: a font with one of its encodings. The font map that made a face owns it. This class has no font and
/// answers 0 or null; FontFaceTTF is what requests get. One thread at a time uses a face.
///
/// Widths and heights are in the unit of `size`: at a size of 240 an em is 240. The sign doesn't count. A font that lacks a table that is
/// needed throws the number 25.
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

    /// Always 1 below 256.
    virtual unsigned short hasCharacter(unsigned short) { return 0; }
    virtual FontDiscoveryType getFontDiscoveryType() { return m_discoveryType; }
    virtual void setFontDiscoveryType(FontDiscoveryType type) { m_discoveryType = type; }
    /// The name that the face was found by. Never null.
    virtual unsigned short const* getFontDiscoveryName() { return m_discoveryName.value(); }
    virtual void setFontDiscoveryName(unsigned short const* name) { m_discoveryName.setValue(name); }

    virtual unsigned short hasFilePath() { return 0; }
    virtual unsigned short isEmbeddable() { return 0; }
    virtual unsigned short isInstallable() { return 0; }
    virtual unsigned short isPreviewAndPrintable() { return 0; }
    virtual unsigned short isEditable() { return 0; }
    /// 0 for every face.
    virtual unsigned short isSystemInstalled() { return 0; }
    virtual unsigned short isMetricComplete() { return 0; }
    /// Whether the font has Unicode, be it through another face.
    virtual unsigned short isUnicode() { return 0; }
    /// Whether a table had to be made up.
    virtual unsigned short getFontTableMissing() { return 0; }
    /// Null for a font in memory.
    virtual unsigned char const* filePathname() { return nullptr; }
    virtual unsigned int getFontId() { return 0; }
    virtual FontType getFontType() { return {}; }
    /// The name of the font among all that are loaded: its source and its place in it.
    virtual unsigned char const* getHash() { return nullptr; }
    virtual unsigned short isSymbolEncoding() { return 0; }
    /// Whether the font has symbols and nothing else.
    virtual unsigned short isSymbolFont() { return 0; }
    virtual unsigned short isBold() { return 0; }
    virtual unsigned short isItalic() { return 0; }

    /// 1 when they were filled.
    virtual unsigned short getTextMetrics(GDITEXTMETRICtag*, short /*size*/) { return 0; }
    /// The widths of all characters from `first` to `last`. 0 when there are none, or the font's file can't be opened.
    virtual unsigned short getCharWidths(unsigned short /*first*/, unsigned short /*last*/, short* /*widths*/, short /*size*/) { return 0; }
    /// The same for `first` up to `last`, which the caller has checked.
    virtual unsigned short getFontCharWidths(unsigned short /*first*/, unsigned short /*last*/, short* /*widths*/, short /*size*/)
    {
        return 0;
    }
    /// The exact width and a half: cut, it is rounded.
    virtual float getFontCharWidth(unsigned short /*character*/, short /*size*/) { return 0; }
    /// The request that the face was made for.
    virtual void getFontInfo(GDIFONTINFOtag*) { }
    GDIFONTINFOtag fontInfo()
    {
        GDIFONTINFOtag info{};
        getFontInfo(&info);
        return info;
    }
    virtual void setFontType(FontType) { }
    /// The sum of the characters' widths. While the font's file can't be opened, each is as wide as the average.
    virtual int getTextWidth(unsigned short const* /*text*/, int /*count*/, short /*size*/) { return 0; }
    virtual char const* getFamilyName() const { return nullptr; }

    // Two texts for whoever uses the face. The faces of a TrueType font share the first.
    virtual WString* outputSinkString() { return &m_outputSinkString; }
    virtual String* stringReference() { return &m_stringReference; }

private:
    FontDiscoveryType m_discoveryType = NOT_CHOSEN;
    WString m_outputSinkString;
    String m_stringReference;
    WString m_discoveryName;
};

}
