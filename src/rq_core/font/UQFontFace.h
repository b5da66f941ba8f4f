#pragma once

namespace qel {

class UQFontFaceBlue;
class UQFontFaceGray;
class UQFontFaceWhite;

/// What all views of a font face have in common. Questions with yes or no are answered by 1 or 0.
class UQFontFace {
public:
    /// How a face was found for the request that it last answered.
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
    /// A number for the users of a face.
    enum FontType : unsigned int {};

    /// The view of a TrueType font, or null.
    virtual UQFontFaceWhite* getWhiteInterface() = 0;
    // No face of this library has these two.
    virtual UQFontFaceBlue* getBlueInterface() = 0;
    virtual UQFontFaceGray* getGrayInterface() = 0;
    virtual unsigned short hasWhiteInterface() = 0;
    virtual unsigned short hasBlueInterface() = 0;
    virtual unsigned short hasGrayInterface() = 0;

    /// The bytes of the face's next name as the font has them, and how many; null at the end. For TrueType it is UTF-16, big-endian.
    virtual unsigned char const* nextFontName(unsigned short& length) = 0;
    /// Starts again with the names that belong to another record of the table cmap.
    virtual void resetNameIter(unsigned short cmapIndex) = 0;
    virtual void resetNameIter() = 0;

protected:
    ~UQFontFace() = default;
};

}
