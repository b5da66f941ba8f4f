#include "rq_core/win32v/rqcore/fs/font_database.h"

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/fs/FontQuestions.h"
#include "rq_core/win32v/rqcore/hash_tables.h"

#include <iterator>
#include <vector>

using qel::ArrayList;
using qel::DbRecSet;
using qel::NewText;
using qel::SqlDatabase;
using qel::SqliteSelectCmd;
using qel::String;

namespace {

/// SQLite refuses deeply nested conditions, and for it "a OR b OR c" is nested twice. So long lists are divided by brackets.
constexpr int LONGEST_CHAIN = 500;

DbRecSet* run(SqliteSelectCmd* command, SqlDatabase* database, DbRecSet** rows, int* code)
{
    return *rows = database->execCmd(command, code);
}

/// The rows of a table whose `key` is this id.
DbRecSet* askByKey(SqliteSelectCmd* command, char const* table, char const* key, int id, SqlDatabase* database, DbRecSet** rows, int* code)
{
    command->selectAll();
    command->addTblName(NewText(table));
    command->addWhereVal(NewText(key), qel::SQL_EQUAL, id);
    return run(command, database, rows, code);
}

void read(DbRecSet& row, unsigned int column, int& value)
{
    row.getDataAtRowIndex(column, &value);
}

void read(DbRecSet& row, unsigned int column, std::unique_ptr<String>& value)
{
    String* text = nullptr;
    row.getDataAtRowIndex(column, &text);
    value.reset(text);
}

template<typename... Fields>
void readColumns(DbRecSet& row, Fields&... fields)
{
    std::unique_ptr<ArrayList<qel::DB_DATATYPE>> const types(row.getRowSignature());
    if (!types || types->size() != sizeof...(fields))
        throw static_cast<int>(FS_UNEXPECTED_COLUMNS);
    unsigned int column = 0;
    (read(row, column++, fields), ...);
}

void readRow(DbRecSet& row, METRICTBLSETtag& r)
{
    readColumns(row, r.id, r.averageWidth, r.weightClass, r.widthClass, r.embedding, r.subscriptWidth, r.subscriptHeight, r.subscriptX,
        r.subscriptY, r.superscriptWidth, r.superscriptHeight, r.superscriptX, r.superscriptY, r.strikeoutSize, r.strikeoutPosition,
        r.familyClass, r.unicodeRanges[0], r.unicodeRanges[1], r.unicodeRanges[2], r.unicodeRanges[3], r.vendor, r.selection,
        r.firstCharacter, r.lastCharacter, r.typoAscender, r.typoDescender, r.typoLineGap, r.winAscent, r.winDescent, r.codePages[0],
        r.codePages[1], r.xHeight, r.capHeight);
}

void readRow(DbRecSet& row, PANOSETBLtag& r)
{
    readColumns(row, r.keys[0], r.keys[1], r.familyKind, r.serifStyle, r.weight, r.proportion, r.contrast, r.strokeVariation, r.armStyle,
        r.letterform, r.midline, r.xHeight);
}

void readRow(DbRecSet& row, POSTTBLtag& r)
{
    readColumns(row, r.keys[0], r.keys[1], r.version, r.italicAngle, r.underlinePosition, r.underlineThickness, r.isFixedPitch, r.memory[0],
        r.memory[1], r.memory[2], r.memory[3]);
}

template<typename Record>
ArrayList<Record*>* readRows(DbRecSet* rows)
{
    if (!rows)
        return nullptr;
    auto records = std::make_unique<qel::OwningList<Record>>();
    do {
        auto record = std::make_unique<Record>();
        readRow(*rows, *record);
        addOwned(*records, std::move(record));
    } while (rows->skipRow() == qel::DB_ROW);
    return records.release();
}

template<typename Record>
void fill(Record* record, DbRecSet* row)
{
    if (!record || !row)
        throw static_cast<int>(qel::ERR_INVALID_ARGUMENT);
    readRow(*row, *record);
}

template<typename Record>
void freeList(ArrayList<Record*>* records)
{
    if (records)
        deleteArrayListContents(*records);
    delete records;
}

struct InstalledFont {
    int id;
    AVAILABLEFONTtag font;
};

/// False when the font is not installed.
bool findInstalled(HVHASH__* available, qel::WString const& faceName, AVAILABLEFONTtag& font)
{
    if (available) {
        AVAILABLEFONTtag const* found = nullptr;
        SPHashGetByString(available, faceName.value(), &found);
        if (found)
            font = *found;
        return found;
    }
    font = {};
    SPStringConcatFixedLen(font.faceName, faceName.value(), std::size(font.faceName));
    return true;
}

std::vector<InstalledFont> readInstalledFonts(DbRecSet& rows, HVHASH__* available)
{
    std::unique_ptr<ArrayList<qel::DB_DATATYPE>> const types(rows.getRowSignature());
    if (types->size() != 2 || types->get(0) != qel::DB_TEXT || types->get(1) != qel::DB_INTEGER)
        throw static_cast<int>(FS_UNEXPECTED_COLUMNS);
    std::vector<InstalledFont> fonts;
    do {
        InstalledFont font;
        rows.getDataAtRowIndex(1, &font.id);
        qel::WString* name = nullptr;
        rows.getDataAtRowIndex(0, &name);
        std::unique_ptr<qel::WString> const owner(name);
        if (font.id != -1 && findInstalled(available, *name, font.font))
            fonts.push_back(font);
    } while (rows.skipRow() == qel::DB_ROW);
    return fonts;
}

using FontOwner = std::unique_ptr<QELDBINFOSETtag, decltype(&fsFreeFontQelDbInfoSet)>;
using FontListOwner = std::unique_ptr<ArrayList<QELDBINFOSETtag*>, decltype(&fsFreeFontQelDbInfoSets)>;

/// Asks the same question for one font after the other.
class FontRows {
public:
    FontRows(qel::FontQuestions& questions, qel::FontQuestions::Question<int> question)
        : m_questions(questions)
        , m_question(question)
    {
    }

    /// The row of a font, or null. It holds until the next call.
    DbRecSet* find(int id)
    {
        auto* const rows = dynamic_cast<qel::DbSqliteRecSet*>(m_rows.get());
        if (!rows) {
            m_rows = m_questions.ask(m_question, id);
            return m_rows.get();
        }
        qel::AliasElemSqliteInt value(id);
        return m_questions.isRow(rows->repeat(value)) ? rows : nullptr;
    }

private:
    qel::FontQuestions& m_questions;
    qel::FontQuestions::Question<int> m_question;
    std::unique_ptr<DbRecSet> m_rows;
};

/// Reads all rows of one font after the other.
class FontReader {
public:
    explicit FontReader(qel::FontQuestions& questions)
        : m_metrics(questions, fsMetricsByKey)
        , m_panose(questions, fsPanoseByKey)
        , m_post(questions, fsPostByKey)
    {
    }

    /// Null when the database lacks the metrics of the font.
    FontOwner read(InstalledFont const& installed)
    {
        FontOwner font(nullptr, fsFreeFontQelDbInfoSet);
        DbRecSet* const metrics = m_metrics.find(installed.id);
        if (!metrics)
            return font;
        font.reset(new QELDBINFOSETtag{nullptr, nullptr, nullptr, installed.font});
        font->metrics = new METRICTBLSETtag{};
        fsProcessMetricTblRows(font.get(), metrics);
        if (DbRecSet* const panose = m_panose.find(installed.id)) {
            font->panose = new PANOSETBLtag{};
            fsProcessPanoseTblRows(font.get(), panose);
        }
        if (DbRecSet* const post = m_post.find(installed.id)) {
            font->post = new POSTTBLtag{};
            fsProcessPostTblRows(font.get(), post);
        }
        return font;
    }

private:
    FontRows m_metrics;
    FontRows m_panose;
    FontRows m_post;
};

}

DbRecSet* fsFontInDB(SqliteSelectCmd* command, unsigned short const* faceName, SqlDatabase* database, DbRecSet** rows, int* code)
{
    String name;
    for (; *faceName & 0xFF; ++faceName)
        name.append(static_cast<char>(*faceName));
    command->addTblName(NewText("font_names_tbl"));
    command->addColName(NewText("fk"));
    command->addWhereVal(NewText("fontName"), qel::SQL_EQUAL, NewText(name));
    return run(command, database, rows, code);
}

DbRecSet* fsMetricsByKey(SqliteSelectCmd* command, int id, SqlDatabase* database, DbRecSet** rows, int* code)
{
    return askByKey(command, "metric_tbl", "pk", id, database, rows, code);
}

DbRecSet* fsPanoseByKey(SqliteSelectCmd* command, int id, SqlDatabase* database, DbRecSet** rows, int* code)
{
    return askByKey(command, "panose_tbl", "fk", id, database, rows, code);
}

DbRecSet* fsPostByKey(SqliteSelectCmd* command, int id, SqlDatabase* database, DbRecSet** rows, int* code)
{
    return askByKey(command, "post_tbl", "fk", id, database, rows, code);
}

DbRecSet* fsFontsOfCharset(SqliteSelectCmd* command, int charset, SqlDatabase* database, DbRecSet** rows, int* code)
{
    command->addTblName(NewText("qel_charsets_tbl"));
    command->addColName(NewText("fk"));
    command->addWhereVal(NewText("charset"), qel::SQL_EQUAL, charset);
    return run(command, database, rows, code);
}

DbRecSet* fsFontNameAndFkByKey(SqliteSelectCmd* command, ArrayList<int> const* ids, SqlDatabase* database, DbRecSet** rows, int* code)
{
    command->addColName(NewText("fontName"));
    command->addColName(NewText("fk"));
    command->addTblName(NewText("font_names_tbl"));
    int const count = ids ? ids->size() : 0;
    bool const isSplit = count > LONGEST_CHAIN;
    for (int i = 0; i < count; ++i) {
        if (i > 0)
            command->orClause();
        if (isSplit && i % LONGEST_CHAIN == 0)
            command->atomicCmdBegin();
        command->addWhereVal(NewText("fk"), qel::SQL_EQUAL, ids->get(i));
        if (isSplit && (i % LONGEST_CHAIN == LONGEST_CHAIN - 1 || i == count - 1))
            command->atomicCmdEnd();
    }
    return run(command, database, rows, code);
}

ArrayList<int>* fsProcessOneIntRows(DbRecSet* rows)
{
    if (!rows)
        return nullptr;
    auto values = std::make_unique<ArrayList<int>>();
    std::unique_ptr<ArrayList<qel::DB_DATATYPE>> const types(rows->getRowSignature());
    if (types->size() == 0)
        return values.release();
    if (types->get(0) != qel::DB_INTEGER)
        throw static_cast<int>(FS_UNEXPECTED_COLUMNS);
    do {
        int value = 0;
        rows->getDataAtRowIndex(0, &value);
        values->add(value);
    } while (rows->skipRow() == qel::DB_ROW);
    return values.release();
}

ArrayList<METRICTBLSETtag*>* fsProcessMetricTblRows(DbRecSet* rows)
{
    return readRows<METRICTBLSETtag>(rows);
}

ArrayList<PANOSETBLtag*>* fsProcessPanoseTblRows(DbRecSet* rows)
{
    return readRows<PANOSETBLtag>(rows);
}

ArrayList<POSTTBLtag*>* fsProcessPostTblRows(DbRecSet* rows)
{
    return readRows<POSTTBLtag>(rows);
}

void fsProcessMetricTblRows(QELDBINFOSETtag* font, DbRecSet* row)
{
    fill(font ? font->metrics : nullptr, row);
}

void fsProcessPanoseTblRows(QELDBINFOSETtag* font, DbRecSet* row)
{
    fill(font ? font->panose : nullptr, row);
}

void fsProcessPostTblRows(QELDBINFOSETtag* font, DbRecSet* row)
{
    fill(font ? font->post : nullptr, row);
}

ArrayList<QELDBINFOSETtag*>* fsProcessQelDbInfoSetCharSet(int charset, SqlDatabase* database, HVHASH__* available)
{
    qel::FontQuestions questions(database);
    auto const ids = questions.askForAll(fsFontsOfCharset, charset, fsProcessOneIntRows);
    if (!ids)
        return nullptr;
    std::unique_ptr<DbRecSet> names = questions.ask(fsFontNameAndFkByKey, ids.get());
    if (!names)
        return nullptr;
    std::vector<InstalledFont> const installed = readInstalledFonts(*names, available);
    questions.checkEnd(names.get());

    FontListOwner fonts(new ArrayList<QELDBINFOSETtag*>, fsFreeFontQelDbInfoSets);
    FontReader reader(questions);
    for (InstalledFont const& entry : installed) {
        FontOwner font = reader.read(entry);
        if (!font)
            continue;
        fonts->add(font.get());
        font.release();
    }
    return fonts->size() > 0 ? fonts.release() : nullptr;
}

void fsFreeFontMetricTblSets(ArrayList<METRICTBLSETtag*>* records)
{
    freeList(records);
}

void fsFreeFontPanoseTblSets(ArrayList<PANOSETBLtag*>* records)
{
    freeList(records);
}

void fsFreeFontPostTblSets(ArrayList<POSTTBLtag*>* records)
{
    freeList(records);
}

void fsFreeFontQelDbInfoSet(QELDBINFOSETtag* font)
{
    if (!font)
        return;
    delete font->metrics;
    delete font->panose;
    delete font->post;
    delete font;
}

void fsFreeFontQelDbInfoSets(ArrayList<QELDBINFOSETtag*>* fonts)
{
    if (!fonts)
        return;
    for (QELDBINFOSETtag* font : *fonts)
        fsFreeFontQelDbInfoSet(font);
    delete fonts;
}
