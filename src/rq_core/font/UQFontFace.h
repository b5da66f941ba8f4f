#pragma once

namespace qel {

class UQFontFaceBlue;
class UQFontFaceGray;
class UQFontFaceWhite;

/// The base of FontFace and UQFontFaceWhite, the two interfaces of a font face. Questions are answered by 1 for yes and 0 for no.
class UQFontFace {
public:
    /// How the face was found for the last request that was new to the font map. So ask right after the first provideFontStrike() of a
    /// request.
    enum FontDiscoveryType : unsigned int {
        NOT_CHOSEN = 0,
        EXACT_NAME = 2,
        NAME_IN_OTHER_STYLE = 3,
        CHARACTER_SET = 4,
        CHARACTER_SET_IN_OTHER_STYLE = 5,
        UNIQUE_FONT_ID = 6,
        FONT_STACK = 7,
        ALIAS_IN_FONT_STACK = 8,
        FIRST_FACE = 9,
        LAST_RESORT = 10,
        ALIAS = 11,
        SUBSTITUTE = 12,
        DEFAULT_FACE = 13,
    };
    /// A number that callers may keep with a face.
    enum FontType : unsigned int { };

    /// What only TrueType fonts have: their tables, and how to embed them. Null for a face without it.
    virtual UQFontFaceWhite* getWhiteInterface() = 0;
    // In this library these two are always null.
    virtual UQFontFaceBlue* getBlueInterface() = 0;
    virtual UQFontFaceGray* getGrayInterface() = 0;
    virtual unsigned short hasWhiteInterface() = 0;
    virtual unsigned short hasBlueInterface() = 0;
    virtual unsigned short hasGrayInterface() = 0;

    /// The face's next name, as the bytes that the font has; for TrueType these are UTF-16, big-endian. `length` becomes their number. Null
    /// behind the last name.
    virtual unsigned char const* nextFontName(unsigned short& length) = 0;
    /// The next name is the first one again, of those for another record of the table cmap. Does nothing before the first nextFontName().
    virtual void resetNameIter(unsigned short cmapIndex) = 0;
    /// The next name is the first one again.
    virtual void resetNameIter() = 0;

protected:
    ~UQFontFace() = default;
};

}
