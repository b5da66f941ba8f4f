#pragma once

#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/util/WString.h"

#include <memory>

struct NAMENameRecord {
    unsigned short platformID;
    unsigned short encodingID;
    unsigned short languageID;
    unsigned short nameID;
    unsigned short length;                   ///< in bytes
    unsigned short offset;                   ///< in the table's strings
    std::unique_ptr<unsigned char[]> string; ///< null until EnsureLoaded(), then with two zero bytes behind it
};

/// The names of a font. Each is read when it is first asked for; the text belongs to the table. Names stay as they are when a font is cut
/// down to some characters.
class TTFTableName : public TTFTableGeneric {
public:
    enum NameID : unsigned short { FAMILY = 1, SUBFAMILY = 2, UNIQUE_ID = 3, FULL_NAME = 4, POSTSCRIPT_NAME = 6 };

    static TTFTableName* New(TTFFont*, TABLEDIRECTORY);
    /// Makes the table for a font that lacks it.
    static TTFTableName* New(TTFFont*, qel::WString& faceName);

    // These return null when there is no such name, and while the font's file can't be opened. `length` becomes the number of bytes.

    /// The bytes as the font has them.
    unsigned char const* GetName(
        unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language);
    /// The English name in UTF-16, big-endian. If there is none, the first name in any language and encoding: see m_isUtf16.
    unsigned char const* GetNameDB(unsigned short nameID, unsigned short& length);
    /// The English name with 8 bits a character, and "?" for letters beyond Latin-1.
    char const* GetNameSB(unsigned short nameID);
    /// For `anyKind` 0 only an English name in UTF-16. The pointer holds until the next PushNameRecord() or GetNameSB().
    NAMENameRecord* FindNameRecord(unsigned short nameID, short anyKind);
    /// The name in PDF files, if the font is one of the 14 that all PDF readers have, such as Arial; else null.
    static char const* GetStandard14Name(TTFFont*);

    void EnsureLoaded(NAMENameRecord*);
    /// Adds a name that the functions above find. It isn't written. The string of the record moves into the table.
    void PushNameRecord(NAMENameRecord&);

    unsigned short format = 0;
    unsigned short count = 0; ///< the number of names in the file
    unsigned short stringOffset = 0;
    bool m_isUtf16 = false; ///< whether the last GetNameDB() has found an English name in UTF-16
    std::vector<NAMENameRecord> m_records;

protected:
    using TTFTableGeneric::TTFTableGeneric;
    void InitialRead();
    void Init(qel::WString const& faceName);

private:
    unsigned char const* stringOf(NAMENameRecord*, unsigned short& length);
};
