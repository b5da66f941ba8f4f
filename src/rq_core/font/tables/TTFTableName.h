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

/// The names of a font. They are loaded one by one, when they are asked for, and belong to the table for as long as it lives.
/// Subsetting doesn't change them.
class TTFTableName : public TTFTableGeneric {
public:
    enum NameID : unsigned short { FAMILY = 1, SUBFAMILY = 2, UNIQUE_ID = 3, FULL_NAME = 4, POSTSCRIPT_NAME = 6 };

    static TTFTableName* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it.
    static TTFTableName* New(TTFFont*, qel::WString& faceName);

    // These give null when there is no such name, and while the font's file can't be opened.

    /// The bytes as the font has them.
    unsigned char const* GetName(
        unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language);
    /// The English name in UTF-16, big-endian; without one, the first of any kind.
    unsigned char const* GetNameDB(unsigned short nameID, unsigned short& length);
    /// The English name, cut to 8 bits a character.
    char const* GetNameSB(unsigned short nameID);
    /// With `anyKind` 0 only an English one in UTF-16. PushNameRecord() moves the records.
    NAMENameRecord* FindNameRecord(unsigned short nameID, short anyKind);
    /// What printers call the font when it is one of the 14 that each has.
    static char const* GetStandard14Name(TTFFont*);

    void EnsureLoaded(NAMENameRecord*);
    /// Adds a record, for lookups only: it isn't written. Its string moves into the table.
    void PushNameRecord(NAMENameRecord&);

    unsigned short format = 0;
    unsigned short count = 0; ///< as read
    unsigned short stringOffset = 0;
    bool m_isUtf16 = false; ///< what the last GetNameDB() found
    std::vector<NAMENameRecord> m_records;

protected:
    using TTFTableGeneric::TTFTableGeneric;
    void InitialRead();
    void Init(qel::WString const& faceName);

private:
    unsigned char const* stringOf(NAMENameRecord*, unsigned short& length);
};
