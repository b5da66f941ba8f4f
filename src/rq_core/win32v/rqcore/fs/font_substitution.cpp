#include "rq_core/win32v/rqcore/fs/font_substitution.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/fs/FSDbInfoCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontMetricsCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontNameCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontPanoseCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontPostCache.h"
#include "rq_core/win32v/rqcore/fs/FontQuestions.h"
#include "rq_core/win32v/rqcore/fs/FontSub.h"
#include "rq_core/win32v/rqcore/fs/sqldb/dbFactory.h"

#include <iterator>
#include <new>

using qel::ArrayList;

namespace {

constexpr char const* LOCK = "Core.FS";

/// All answers that are kept. The keys are face names with the wanted style.
struct Caches {
    qel::FSFontNameCache fontNmCache;      ///< the id of the wanted font in the database, by key
    qel::FSFontNameCache fontNotInDBCache; ///< fonts that the database lacks, by face name alone
    qel::FSFontMetricsCache metricsCache;  ///< the rows of the wanted font, by key
    qel::FSFontPanoseCache panoseCache;
    qel::FSFontPostCache postCache;
    qel::FSDbInfoCache dbInfoCache;               ///< the installed fonts to choose from, by character set
    qel::FSDbInfoCache fsRestsInfo{false, false}; ///< the font that was chosen, by key and character set
};

// Take the lock before you use these.
constinit Caches* s_caches = nullptr;
constinit qel::SqlDatabase* dbConn = nullptr;
constinit bool gbNoDatabase = false;

void forgetAll()
{
    if (std::unique_ptr<qel::SqlDatabase> const database{std::exchange(dbConn, nullptr)})
        database->close();
    delete std::exchange(s_caches, nullptr);
}

void fsInitCaches()
{
    if (s_caches)
        return;
    s_caches = new Caches;
    // They use tables of the runtime, so they must go before it stops.
    CPPUtilRegisterDeinitFunction(forgetAll);
}

/// Opens the database the first time. Null when that has failed.
qel::SqlDatabase* fsGetDatabase()
{
    if (dbConn || gbNoDatabase)
        return dbConn;
    std::unique_ptr<qel::SqlDatabase> database(qel::dbFactory().createObj(qel::dbFactory::SQLITE));
    gbNoDatabase = !database || !database->validDatabase();
    if (!gbNoDatabase)
        dbConn = database.release();
    return dbConn;
}

/// What a request says about the face.
struct Wanted {
    explicit Wanted(GDIFONTINFOtag const& request);

    qel::WString faceName;
    qel::WString key;
    int charset;
    int style; ///< as METRICTBLSETtag::selection has it
};

constexpr int ITALIC = 1;
constexpr int BOLD = 0x20;

Wanted::Wanted(GDIFONTINFOtag const& request)
    : faceName(request.faceName, 0, static_cast<int>(std::size(request.faceName)))
    , key(faceName)
    , charset(static_cast<int>(request.charset))
{
    constexpr unsigned int ANY_STYLE = 0xFFFFFFFF;
    bool const isBold = request.weight >= 600;
    bool const isItalic = request.style != ANY_STYLE && request.style & 1;
    style = (isBold ? BOLD : 0) | (isItalic ? ITALIC : 0);
    key.appendInteger(request.style);
    if (isBold)
        key.append(u'\x1');
}

/// Whether a font has the wanted style. Very light and very heavy fonts never have.
bool fits(METRICTBLSETtag const& font, int style)
{
    return font.weightClass >= 300 && font.weightClass <= 700 && (font.selection & (BOLD | ITALIC)) == style;
}

void report(QELDBINFOSETtag const& found, FONTMATCHtag* match)
{
    constexpr unsigned short FROM_DATABASE = 99;
    if (match)
        *match = {FROM_DATABASE, &found.font, found.font.id};
}

/// The id of the wanted font in the database. If none of the fonts with its name has the right style, the result is the last of them.
int findId(Wanted const& wanted, qel::FontQuestions& questions)
{
    int* known;
    if (s_caches->fontNmCache.checkCache(wanted.key.value(), &known))
        return *known;
    auto const ids = questions.askForAll(fsFontInDB, wanted.faceName.value(), fsProcessOneIntRows);
    if (!ids) {
        s_caches->fontNotInDBCache.addStringName(wanted.faceName.value(), 0);
        throw static_cast<int>(FS_UNKNOWN_FACE);
    }
    for (int const id : *ids) {
        auto metrics = questions.askForAll(fsMetricsByKey, id, fsProcessMetricTblRows);
        if (!metrics || !fits(*metrics->get(0), wanted.style))
            continue;
        s_caches->fontNmCache.addStringName(wanted.key.value(), id);
        // Keep the row, too: rowOf() needs it next.
        if (s_caches->metricsCache.addRefByString(wanted.key.value(), metrics.get()) == 0)
            metrics.release();
        return id;
    }
    return ids->size() > 0 ? ids->last() : 0;
}

/// The row of a font in one table of the database, or null. It comes out of the cache if it is there.
template<typename Cache, typename Record>
Record* rowOf(Cache& cache, Wanted const& wanted, int id, qel::FontQuestions& questions, qel::FontQuestions::Question<int> question,
    ArrayList<Record*>* (*read)(qel::DbRecSet*))
{
    ArrayList<Record*>* kept;
    if (cache.checkCache(wanted.key.value(), &kept))
        return kept->get(0);
    auto rows = questions.askForAll(question, id, read);
    if (!rows)
        return nullptr;
    if (cache.addRefByString(wanted.key.value(), rows.get()) != 0)
        throw std::bad_alloc();
    return rows.release()->get(0);
}

ArrayList<QELDBINFOSETtag*> const* candidatesFor(int charset, qel::SqlDatabase* database, HVHASH__* available)
{
    void* kept;
    if (s_caches->dbInfoCache.checkCache(charset, &kept))
        return static_cast<ArrayList<QELDBINFOSETtag*>*>(kept);
    ArrayList<QELDBINFOSETtag*>* const candidates = fsProcessQelDbInfoSetCharSet(charset, database, available);
    if (!candidates)
        throw static_cast<int>(FS_NO_CANDIDATE);
    if (s_caches->dbInfoCache.addByCharset(charset, candidates) != 0) {
        fsFreeFontQelDbInfoSets(candidates);
        throw std::bad_alloc();
    }
    return candidates;
}

unsigned int findSubstitute(GDIFONTINFOtag const& request, HVHASH__* available, FONTMATCHtag* match)
{
    fsInitCaches();
    qel::SqlDatabase* const database = fsGetDatabase();
    if (!database)
        return FS_NO_DATABASE;
    Wanted const wanted(request);
    void* known;
    if (s_caches->fsRestsInfo.checkCache(wanted.key.value(), wanted.charset, &known)) {
        report(*static_cast<QELDBINFOSETtag*>(known), match);
        return FS_FOUND;
    }
    if (s_caches->fontNotInDBCache.checkCache(wanted.faceName.value(), nullptr))
        return FS_UNKNOWN_FACE;

    qel::FontQuestions questions(database);
    int const id = findId(wanted, questions);
    QELDBINFOSETtag font{};
    font.metrics = rowOf(s_caches->metricsCache, wanted, id, questions, fsMetricsByKey, fsProcessMetricTblRows);
    if (!font.metrics)
        return FS_UNKNOWN_FACE;
    font.panose = rowOf(s_caches->panoseCache, wanted, id, questions, fsPanoseByKey, fsProcessPanoseTblRows);
    font.post = rowOf(s_caches->postCache, wanted, id, questions, fsPostByKey, fsProcessPostTblRows);

    QELDBINFOSETtag* const best
        = qel::FontSub().findBestMatch(candidatesFor(wanted.charset, database, available), &font, qel::SUBSTITUTION_APPEARANCE);
    // Without `match` the result only tells whether the database has the wanted font in the wanted style.
    if (!match)
        return s_caches->fontNmCache.checkCache(wanted.key.value(), nullptr) ? FS_FOUND : FS_UNKNOWN_FACE;
    s_caches->fsRestsInfo.addByStringCharset(wanted.key.value(), wanted.charset, best);
    report(*best, match);
    return FS_FOUND;
}

/// Calls findSubstitute() and returns what it throws as an FSResult.
unsigned int findOrFail(GDIFONTINFOtag const& request, HVHASH__* available, FONTMATCHtag* match)
{
    try {
        return findSubstitute(request, available, match);
    } catch (int code) {
        return static_cast<unsigned int>(code);
    } catch (...) {
        return FS_OUT_OF_MEMORY;
    }
}

}

unsigned int Win32VFSFindFontSub(GDIFONTINFOtag const* request, HVHASH__* available, FONTMATCHtag* match)
{
    if (!available)
        return FS_NO_DATABASE;
    qel::NoCancellation const noCancellation;
    qel::SectionGuard const lock(SPCreateCriticalSection(LOCK));
    unsigned int result = FS_OUT_OF_MEMORY;
    if (qel::protectedCall([&] { result = findOrFail(*request, available, match); }) == 0)
        return result;
    // The fault may have left SQLite in the middle of its work, with its lock taken. Even closing the database might wait for that forever.
    gbNoDatabase = true;
    dbConn = nullptr;
    return FS_OUT_OF_MEMORY;
}

unsigned int Win32VFSCleanup()
{
    qel::NoCancellation const noCancellation;
    qel::lockedCall(SPCreateCriticalSection(LOCK), forgetAll);
    return 0;
}
