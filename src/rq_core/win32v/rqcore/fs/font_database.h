#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/font_substitution.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"

// The database of font metrics, "qel_font_metrics.db", has the measures of many fonts, also of those that aren't installed. These are its
// tables and their columns. `fk` and `pk` are the id of a font:
//
//     font_names_tbl     fontName, fk       a face name; the styles of a family share it
//     qel_charsets_tbl   fk, charset        a character set that the font serves
//     metric_tbl         pk and 32 more     METRICTBLSETtag
//     panose_tbl         2 keys, 10 more    PANOSETBLtag; one of the keys is `fk`
//     post_tbl           2 keys, 9 more     POSTTBLtag; one of the keys is `fk`
//
// To be compared with others, a font needs a row in each of them.

/// A row of metric_tbl: the fields of the font's table OS/2
struct METRICTBLSETtag {
    int id;
    int averageWidth;
    int weightClass;
    int widthClass;
    int embedding;
    int subscriptWidth;
    int subscriptHeight;
    int subscriptX;
    int subscriptY;
    int superscriptWidth;
    int superscriptHeight;
    int superscriptX;
    int superscriptY;
    int strikeoutSize;
    int strikeoutPosition;
    int familyClass; ///< bits 8 to 11 are the kind of font, such as 8 for a sans serif
    std::unique_ptr<qel::String> unicodeRanges[4];
    std::unique_ptr<qel::String> vendor;
    int selection; ///< 1 italic, 0x20 bold, 0x40 regular
    int firstCharacter;
    int lastCharacter;
    int typoAscender;
    int typoDescender;
    int typoLineGap;
    int winAscent;
    int winDescent;
    int codePages[2];
    int xHeight;
    int capHeight;
};
static_assert(sizeof(METRICTBLSETtag) == 152);

/// A row of panose_tbl: ten numbers that say how a font looks. 0 stands for any look, 1 for one that has no number.
struct PANOSETBLtag {
    int keys[2];
    int familyKind;
    int serifStyle;
    int weight;
    int proportion;
    int contrast;
    int strokeVariation;
    int armStyle;
    int letterform;
    int midline;
    int xHeight;
};
static_assert(sizeof(PANOSETBLtag) == 48);

/// A row of post_tbl.
struct POSTTBLtag {
    int keys[2];
    int version;
    int italicAngle;
    int underlinePosition;
    int underlineThickness;
    int isFixedPitch;
    int memory[4];
};
static_assert(sizeof(POSTTBLtag) == 44);

/// All rows of a font. `panose` and `post` may be null.
struct QELDBINFOSETtag {
    METRICTBLSETtag* metrics;
    PANOSETBLtag* panose;
    POSTTBLtag* post;
    AVAILABLEFONTtag font;
};
static_assert(sizeof(QELDBINFOSETtag) == 192);

// These ask the database. The command must be empty. They return the rows, which are yours and are also put into `rows`; null when there
// are none or the question has failed. `code` tells which: see SqlDatabase::execCmd().

/// Finds the ids of the fonts with a face name. Only the low byte of each unit counts, up to the first that is 0.
qel::DbRecSet* fsFontInDB(
    qel::SqliteSelectCmd*, unsigned short const* faceName, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsMetricsByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsPanoseByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsPostByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
/// Finds the ids of the fonts that serve a character set.
qel::DbRecSet* fsFontsOfCharset(qel::SqliteSelectCmd*, int charset, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
/// Finds the face names of these fonts, with the ids. Without any ids the question fails.
qel::DbRecSet* fsFontNameAndFkByKey(
    qel::SqliteSelectCmd*, qel::ArrayList<int> const* ids, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);

// These read the current row and all that follow into a new list, which is yours and owns the records. Null for null. They throw
// FS_UNEXPECTED_COLUMNS, as an int, when the columns are others than above. Call skipRow() afterwards to see whether the rows ended or a
// read failed.

qel::ArrayList<int>* fsProcessOneIntRows(qel::DbRecSet*);
qel::ArrayList<METRICTBLSETtag*>* fsProcessMetricTblRows(qel::DbRecSet*);
qel::ArrayList<PANOSETBLtag*>* fsProcessPanoseTblRows(qel::DbRecSet*);
qel::ArrayList<POSTTBLtag*>* fsProcessPostTblRows(qel::DbRecSet*);

// These read the current row into `font->metrics`, `font->panose` or `font->post`, which must be there. They throw 15, as an int, when that
// or the row is null.

void fsProcessMetricTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);
void fsProcessPanoseTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);
void fsProcessPostTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);

/// Reads all that the database has of the installed fonts for a character set. The list is yours; null when there are none. `available` is
/// a table of the installed fonts, an AVAILABLEFONTtag by face name; for null every font counts as installed. Throws what FontQuestions
/// throws.
qel::ArrayList<QELDBINFOSETtag*>* fsProcessQelDbInfoSetCharSet(int charset, qel::SqlDatabase*, HVHASH__* available);

// These delete the records, too.

void fsFreeFontMetricTblSets(qel::ArrayList<METRICTBLSETtag*>*);
void fsFreeFontPanoseTblSets(qel::ArrayList<PANOSETBLtag*>*);
void fsFreeFontPostTblSets(qel::ArrayList<POSTTBLtag*>*);
void fsFreeFontQelDbInfoSet(QELDBINFOSETtag*);
void fsFreeFontQelDbInfoSets(qel::ArrayList<QELDBINFOSETtag*>*);
