#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/font_substitution.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"

// The database of font metrics, "qel_font_metrics.db", knows many more fonts than are installed:
//
//     font_names_tbl     fontName, fk       a face name of font `fk`; the styles of a family share theirs
//     qel_charsets_tbl   fk, charset        a character set that the font serves
//     metric_tbl         pk and 32 more     METRICTBLSETtag
//     panose_tbl         2 keys, 10 more    PANOSETBLtag; one key is `fk`
//     post_tbl           2 keys, 9 more     POSTTBLtag; the same keys

/// A row of metric_tbl: what the font's OS/2 table says.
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
    int familyClass; ///< bits 8 to 11 say what kind of face it is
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

/// A row of panose_tbl: how the face looks, in ten digits. 0 is any, 1 does not fit.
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

/// All that is known of a font. Only metrics are always there.
struct QELDBINFOSETtag {
    METRICTBLSETtag* metrics;
    PANOSETBLtag* panose;
    POSTTBLtag* post;
    AVAILABLEFONTtag font;
};
static_assert(sizeof(QELDBINFOSETtag) == 192);

// Questions. Each needs an empty command. The rows belong to the caller; null when there are none. `code` tells a failure from that: see
// SqlDatabase::execCmd().

/// The ids of the fonts with a face name. Only the low bytes of the name count, up to the first that is 0.
qel::DbRecSet* fsFontInDB(
    qel::SqliteSelectCmd*, unsigned short const* faceName, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsMetricsByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsPanoseByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
qel::DbRecSet* fsPostByKey(qel::SqliteSelectCmd*, int id, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
/// The ids of the fonts that serve a character set.
qel::DbRecSet* fsFontsOfCharset(qel::SqliteSelectCmd*, int charset, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);
/// The face names of these fonts, with their ids. Without ids the command has no condition and does not run.
qel::DbRecSet* fsFontNameAndFkByKey(
    qel::SqliteSelectCmd*, qel::ArrayList<int> const* ids, qel::SqlDatabase*, qel::DbRecSet** rows, int* code = nullptr);

// Answers: this row and all that follow, as a new list that owns its records. Null for null. Columns that are not those above throw
// FS_UNEXPECTED_COLUMNS, as an int. What ended the rows can still be asked of them with skipRow().

qel::ArrayList<int>* fsProcessOneIntRows(qel::DbRecSet*);
qel::ArrayList<METRICTBLSETtag*>* fsProcessMetricTblRows(qel::DbRecSet*);
qel::ArrayList<PANOSETBLtag*>* fsProcessPanoseTblRows(qel::DbRecSet*);
qel::ArrayList<POSTTBLtag*>* fsProcessPostTblRows(qel::DbRecSet*);

// These fill the record that `font` points to already, from this row only. They throw 15 when there is no such record or no row.

void fsProcessMetricTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);
void fsProcessPanoseTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);
void fsProcessPostTblRows(QELDBINFOSETtag* font, qel::DbRecSet*);

/// The fonts of a character set that are installed: a new list, or null when there is none. `available` holds an AVAILABLEFONTtag by face
/// name; without it every font counts as installed. Throws when a question fails, see FontQuestions: a part of the fonts must not pass for
/// all.
qel::ArrayList<QELDBINFOSETtag*>* fsProcessQelDbInfoSetCharSet(int charset, qel::SqlDatabase*, HVHASH__* available);

// These take the records with them.

void fsFreeFontMetricTblSets(qel::ArrayList<METRICTBLSETtag*>*);
void fsFreeFontPanoseTblSets(qel::ArrayList<PANOSETBLtag*>*);
void fsFreeFontPostTblSets(qel::ArrayList<POSTTBLtag*>*);
void fsFreeFontQelDbInfoSet(QELDBINFOSETtag*);
void fsFreeFontQelDbInfoSets(qel::ArrayList<QELDBINFOSETtag*>*);
