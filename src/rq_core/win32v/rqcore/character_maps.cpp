/*
 * Converts 16-bit character codes of one set into codes of the first requested target set that has
 * the character. Win32VCreateMap() finds or makes a shared conversion, Win32VMapCharRtn() maps
 * codes with it, and Win32VReleaseMap() gives it back. PageMapper works out 256 codes at a time by
 * matching the sets' tables through their Unicode characters, and finished pages stay with the
 * conversion. A state keeps two pages at hand, so lookups in them need no lock.
 * Win32VCharMapInit() and Win32VCharMapDeInit() free the conversions, after which older states
 * must not be used.
 */
#include "rq_core/win32v/rqcore/character_maps.h"

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/memory.h"
#include "rq_core/win32v/rqcore/unicode_maps.h"

#include <algorithm>
#include <atomic>
#include <iterator>

/// A conversion. All callers with equal requests share it.
struct CharMap {
    // Goes up in takeMap() and down in Win32VReleaseMap(). At 0 the map still stays in the list
    // for the next equal request; freeMaps() doesn't look at the count.
    unsigned short useCount;
    unsigned short unmappable; ///< the process's own character when the conversion was made
    CharMapRequest request;
    CharMapPage* pages;
    CharMap* next;
};

namespace {

// Guards the list of maps, their pages and the use counts. `s_unmappable` is used without it.
constexpr char const* LOCK = "Data.CharMap";

constexpr unsigned int FLAG_SORTED = 1;

constexpr unsigned int CODES = 256; ///< of a map, and of a page
// The low byte of a page code is 0, so 0xFFFF can't be one.
constexpr unsigned short NO_PAGE = 0xFFFF;
constexpr unsigned short NO_TARGET = 0xFFFF;

// The upper half of an id is its family. In a family with pages, the low byte of a map's id is the
// high byte of its codes: map 0x0F050024 has the codes from 0x2400 to 0x24FF.
constexpr unsigned int FAMILY = 0xFFFF0000;
constexpr unsigned int CODE_PAGE = 0x10000000;
constexpr unsigned int MACINTOSH = 0x80000000;
/// The bytes of its codes have 7 bits.
constexpr unsigned int SEVEN_BIT_FAMILY = 0x0F050000;

constinit CharMap* s_maps = nullptr;
// Atomic, since it is set and read without the lock. A map remembers the value it was made with,
// so a change affects later requests and leaves existing maps as they are.
constinit std::atomic<unsigned short> s_unmappable = 0;

/// Runs `body` under the lock, which is left after a bail-out, too.
template<typename Body>
void runLocked(Body&& body)
{
    // The code of a bail-out is dropped here. So a caller sets its result to the failure value
    // first, and `body` overwrites it on success.
    qel::lockedCall(SPCreateCriticalSection(LOCK), body);
}

template<typename Item>
void freeList(Item*& first)
{
    // The head moves on before its item is freed, so the list doesn't point to freed memory and
    // ends up null.
    while (Item* const item = first) {
        first = item->next;
        SYSNativeFree(item);
    }
}

void freeMaps()
{
    // Pages go first: once a map is freed, nothing leads to its pages any more.
    for (CharMap* map = s_maps; map; map = map->next)
        freeList(map->pages);
    freeList(s_maps);
}

bool isUnicode(unsigned int id)
{
    return (id & FAMILY) == CHARSET_UNICODE;
}

/// Whether `placeholder`, an id for an unknown set, may stand for this set.
bool mayBe(unsigned int placeholder, unsigned int id)
{
    switch (placeholder) {
    case CHARSET_UNKNOWN_CODE_PAGE:
    case CHARSET_UNKNOWN:
        return id & CODE_PAGE;
    case CHARSET_UNKNOWN_MACINTOSH:
        return id & MACINTOSH;
    default:
        return false;
    }
}

bool isSameSet(unsigned int source, unsigned int target)
{
    return source == target || (source == CHARSET_UNICODE && target == CHARSET_OLD_UNICODE);
}

/// Whether a target takes the source's codes as they are.
bool sharesCodes(unsigned int source, unsigned int target)
{
    unsigned int const plainTarget = target & ~CHARSET_AS_UNICODE;
    if (isSameSet(source, plainTarget))
        return true;
    // Within a family, a single page and the whole set agree on codes. Two different single pages
    // don't: the same byte means another character in each.
    if (((source ^ target) & FAMILY) == 0)
        return !(source & target & CHARSET_ONE_PAGE);
    // An unknown set on either side passes for the other one, but only if the target has one page.
    // takeCodes() then keeps just the low byte.
    return (target & CHARSET_ONE_PAGE) && (mayBe(source, target) || mayBe(plainTarget, source));
}

/// Whether a target's characters are spread over all maps of its family.
bool hasPages(unsigned int source, unsigned int target)
{
    constexpr unsigned int ALWAYS = 0x0F000000;
    if (isUnicode(source))
        return !(target & CHARSET_ONE_PAGE);
    // For other sources the id must say so itself: all bits of ALWAYS, whatever CHARSET_ONE_PAGE
    // says, or the code page bit without CHARSET_ONE_PAGE. Other targets are looked up in the one
    // map that their id names.
    return (target & ALWAYS) == ALWAYS || (target & (CODE_PAGE | CHARSET_ONE_PAGE)) == CODE_PAGE;
}

/// The first target that has the character, or NO_TARGET.
CharMapResult findTarget(CharMapRequest const& request, unsigned short character)
{
    for (unsigned short i = 0; i < request.targetCount; ++i) {
        unsigned int const target = request.targets[i];
        if (isUnicode(target))
            return {i, character};
        // A target whose map can't be had is passed over, and the next one gets its chance.
        CharMapPair const* const pairs = qel::sortedUnicodeMap(target);
        if (!pairs)
            continue;
        CharMapPair const* const pair = std::lower_bound(
            pairs, pairs + CODES, character, [](CharMapPair const& p, unsigned short wanted) { return p.character < wanted; });
        if (pair != pairs + CODES && pair->character == character)
            return {i, target & CHARSET_AS_UNICODE ? character : pair->code};
    }
    return {NO_TARGET, 0};
}

/// Finds out what becomes of the codes of one page. The first target that has a character keeps it.
class PageMapper {
public:
    /// `replacement` is for characters that no target has.
    PageMapper(CharMapRequest const&, CharMapResult replacement, unsigned int pageCode);

    // Call it once for each object: `m_missing` isn't set back. `results` has room for 256
    // entries.
    void run(CharMapResult* results);

private:
    bool isLeftOut(CharMapPair const&) const;
    void take(unsigned int low, unsigned int index, unsigned int code);
    void takeCodes(unsigned int index);
    void takeCharacters(unsigned int index);
    void takeCommon(unsigned int index);
    void takeCommon(unsigned int index, unsigned int mapId, unsigned int codeMask);
    void takePlainQuotes();

    CharMapRequest const& m_request;
    CharMapResult const m_replacement;
    unsigned int const m_source;
    unsigned int const m_pageCode;
    /// Sorted by character; a copy, since other maps are loaded meanwhile.
    CharMapPair m_characters[CODES];
    bool m_areCharactersKnown;
    CharMapResult* m_results = nullptr;
    unsigned int m_missing = CODES;
};

PageMapper::PageMapper(CharMapRequest const& request, CharMapResult replacement, unsigned int pageCode)
    : m_request(request)
    , m_replacement(replacement)
    , m_source(request.source)
    , m_pageCode(pageCode)
{
    if (isUnicode(m_source)) {
        // Unicode needs no table, as each code is its own character: on page 0x2000, low byte 0x18
        // is paired with 0x2018. Counting upwards also gives the sorted order that takeCommon()
        // needs.
        for (unsigned int low = 0; low < CODES; ++low)
            m_characters[low] = {static_cast<unsigned short>(pageCode | low), static_cast<unsigned short>(low)};
        m_areCharactersKnown = true;
        return;
    }
    // The page's high byte picks the map: page 0x0300 adds 3 to the id.
    CharMapPair const* const characters = qel::sortedUnicodeMap(m_source | pageCode >> 8);
    m_areCharactersKnown = characters;
    if (characters)
        std::copy_n(characters, CODES, m_characters);
}

void PageMapper::run(CharMapResult* results)
{
    m_results = results;
    std::fill_n(results, CODES, CharMapResult{NO_TARGET, 0});
    // The order of the targets is their priority, because take() doesn't replace a result. The
    // loop ends early when no code is left without one.
    for (unsigned int i = 0; i < m_request.targetCount && m_missing > 0; ++i) {
        unsigned int const target = m_request.targets[i];
        bool const hasSameCodes = sharesCodes(m_source, target);
        // Equal codes are passed on without a look at the characters, so this works even if the
        // source's map is not known. With CHARSET_AS_UNICODE the result is the character itself,
        // which does need that map.
        if (hasSameCodes && !(target & CHARSET_AS_UNICODE)) {
            takeCodes(i);
        } else if (hasSameCodes || isUnicode(target)) {
            if (m_areCharactersKnown)
                takeCharacters(i);
        } else if (m_areCharactersKnown) {
            takeCommon(i);
        } else {
            break; // The source has no such page.
        }
    }
    if (m_pageCode == 0 && m_areCharactersKnown)
        takePlainQuotes();
    // This must come last: it fills what is still open, and anything taken later would be ignored.
    for (unsigned int low = 0; low < CODES; ++low)
        take(low, m_replacement.target, m_replacement.code);
}

/// A map has the character 0 for the codes that it leaves out. Only code 0 really means this character.
bool PageMapper::isLeftOut(CharMapPair const& pair) const
{
    return pair.character == 0 && (m_pageCode | pair.code) != 0;
}

void PageMapper::take(unsigned int low, unsigned int index, unsigned int code)
{
    if (m_results[low].target != NO_TARGET)
        return;
    m_results[low] = {static_cast<unsigned short>(index), static_cast<unsigned short>(code)};
    --m_missing;
}

void PageMapper::takeCodes(unsigned int index)
{
    unsigned int const target = m_request.targets[index];
    unsigned int high = 0;
    // A single page going into its whole family gets its high byte from the source's id: with 0x03
    // as the low byte of the id, code 0x41 becomes 0x0341.
    if (!(target & CHARSET_ONE_PAGE))
        high = isSameSet(m_source, target) ? m_pageCode : (m_source & 0xFF) << 8;
    for (unsigned int low = 0; low < CODES; ++low)
        take(low, index, high | low);
}

void PageMapper::takeCharacters(unsigned int index)
{
    for (CharMapPair const& pair : m_characters) {
        if (!isLeftOut(pair))
            take(pair.code, index, pair.character);
    }
}

void PageMapper::takeCommon(unsigned int index)
{
    unsigned int const target = m_request.targets[index];
    if (!hasPages(m_source, target)) {
        takeCommon(index, target, 0xFF);
        return;
    }
    // For the family with 7 bits, the top bit of both bytes is cleared: map 0xA4 with code 0xA1
    // gives 0xA4A1, which becomes 0x2421.
    unsigned int const codeMask = (target & FAMILY) == SEVEN_BIT_FAMILY ? 0x7F7F : 0xFFFF;
    unsigned int id = qel::nextUnicodeMap(target & FAMILY);
    // Ends at id 0, at another family, or when nothing is missing. The limit of 256 maps, as many
    // as a high byte can tell apart, ends it in any case.
    for (unsigned int pages = 0; pages < CODES && id != 0 && ((id ^ target) & FAMILY) == 0 && m_missing > 0; ++pages) {
        takeCommon(index, id, codeMask);
        id = qel::nextUnicodeMap(id + 1);
    }
}

void PageMapper::takeCommon(unsigned int index, unsigned int mapId, unsigned int codeMask)
{
    CharMapPair const* candidate = qel::sortedUnicodeMap(mapId);
    if (!candidate)
        return;
    bool const asUnicode = m_request.targets[index] & CHARSET_AS_UNICODE;
    CharMapPair const* const end = candidate + CODES;
    // Both lists are sorted by character, so `candidate` only moves forward and one pass is
    // enough. It stays in place after a match: two source codes with the same character both find
    // it.
    for (CharMapPair const& pair : m_characters) {
        candidate = std::find_if(candidate, end, [&pair](CharMapPair const& c) { return c.character >= pair.character; });
        if (candidate == end)
            return;
        if (candidate->character == pair.character && !isLeftOut(pair))
            take(pair.code, index, asUnicode ? pair.character : ((mapId & 0xFF) << 8 | candidate->code) & codeMask);
    }
}

/// Typographic quotes become plain ones where no target has them.
void PageMapper::takePlainQuotes()
{
    constexpr unsigned int WITH_QUOTES = 0x70000; // any of these bits
    if (m_source != CHARSET_MACINTOSH_ROMAN && !(m_source & WITH_QUOTES))
        return;
    for (CharMapPair const& pair : m_characters) {
        bool const isSingle = pair.character == 0x2018 || pair.character == 0x2019;
        if (!isSingle && pair.character != 0x201C && pair.character != 0x201D)
            continue;
        // Searches the targets from the first one again. take() then changes only codes that are
        // still open, so a real typographic quote in some target wins.
        CharMapResult const plain = findTarget(m_request, isSingle ? '\'' : '"');
        if (plain.target != NO_TARGET)
            take(pair.code, plain.target, plain.code);
    }
}

bool isEqual(CharMapRequest const& a, CharMapRequest const& b)
{
    // The counts are compared first, so std::equal() stays within both lists. Entries behind
    // `targetCount` don't matter.
    return a.targetCount == b.targetCount && a.source == b.source && a.tag == b.tag && a.unmappable == b.unmappable
        && std::equal(a.targets, a.targets + a.targetCount, b.targets);
}

/// What stands for characters that no target has.
CharMapResult replacementOf(CharMap const& map)
{
    // The request's own character comes before the process's, and a space is the second choice. If
    // no target has either, the process's character goes out unconverted as a code of the first
    // target.
    unsigned short const wanted = map.request.unmappable ? map.request.unmappable : map.unmappable;
    for (unsigned short const character : {wanted, static_cast<unsigned short>(' ')}) {
        CharMapResult const result = findTarget(map.request, character);
        if (result.target != NO_TARGET)
            return result;
    }
    return {0, map.unmappable};
}

CharMap* takeMap(CharMapRequest const& request)
{
    // Read once, so that the search and a new map use the same value even if another thread
    // changes it meanwhile.
    unsigned short const unmappable = s_unmappable;
    CharMap* map = s_maps;
    while (map && !(map->unmappable == unmappable && isEqual(map->request, request)))
        map = map->next;
    if (!map) {
        map = static_cast<CharMap*>(SYSNativeAlloc(sizeof(CharMap)));
        if (!map)
            return nullptr;
        *map = {0, unmappable, request, nullptr, s_maps};
        s_maps = map;
    }
    ++map->useCount;
    return map;
}

/// Maps a code and makes its page. Null when the page can't be kept.
CharMapPage* makePage(CharMap& map, unsigned int code, CharMapResult& result)
{
    unsigned int const pageCode = code & 0xFF00;
    // If a map fails to load on the way, characters may look missing that a target really has.
    // Such a page serves this one code and isn't kept, so the next call tries again.
    unsigned int const failures = qel::unicodeMapFailures();
    result = replacementOf(map); // It stays if the host bails out.
    CharMapResult results[CODES];
    PageMapper(map.request, result, pageCode).run(results);
    result = results[code & 0xFF];
    if (qel::unicodeMapFailures() != failures)
        return nullptr;

    auto* const page = static_cast<CharMapPage*>(SYSNativeAlloc(sizeof(CharMapPage)));
    if (!page)
        return nullptr;
    page->block = SYSNativeHandle(page);
    page->useCount = 0;
    page->page = static_cast<unsigned short>(pageCode);
    std::copy_n(results, CODES, page->results);
    page->next = map.pages;
    // Linked only when it is complete, since other states find it in this list and its results
    // don't change afterwards.
    map.pages = page;
    return page;
}

void release(unsigned short& useCount)
{
    // Stops at 0, where an unsigned short would wrap to 65535.
    if (useCount > 0)
        --useCount;
}

CharMapPage const* pageAtHand(CharMapState const& state, unsigned int pageCode)
{
    for (std::size_t i = 0; i < std::size(state.pages); ++i) {
        if (state.pageCodes[i] == pageCode)
            return state.pages[i];
    }
    return nullptr;
}

void keepAtHand(CharMapState& state, CharMapPage& page)
{
    // The first page used keeps place 0 until the state is released, and later ones take turns in
    // place 1. After 0x0041, 0x2018 and 0x0391, the pages at hand are 0x0000 and 0x0300.
    std::size_t const place = state.pageCodes[0] == NO_PAGE ? 0 : 1;
    if (state.pageCodes[place] != NO_PAGE)
        release(state.pages[place]->useCount);
    ++page.useCount;
    state.pages[place] = &page;
    state.pageCodes[place] = page.page;
}

/// Maps a code whose page is not at hand.
void mapCode(CharMapState& state, unsigned int code, CharMapResult& result)
{
    CharMapPage* page = state.map->pages;
    while (page && page->page != (code & 0xFF00))
        page = page->next;
    if (!page)
        page = makePage(*state.map, code, result);
    // Without a page, `result` already has the answer from makePage().
    if (!page)
        return;
    keepAtHand(state, *page);
    result = page->results[code & 0xFF];
}

/// Symbol sets whose names are those of fonts: Webdings and the like.
bool isSymbolFont(unsigned int id)
{
    return id >= 0x201C0100 && id <= 0x20230100;
}

}

unsigned int Win32VCharMapInit(CharMapHost const* host)
{
    unsigned int result = qel::ERR_FAILED;
    runLocked([&] {
        // A second start begins with an empty list, so no conversion made with the earlier host's
        // maps remains.
        freeMaps();
        result = qel::startUnicodeMaps(*host);
    });
    return result;
}

unsigned int Win32VCharMapDeInit()
{
    runLocked([] {
        freeMaps();
        qel::endUnicodeMaps();
    });
    return 0;
}

void Win32VCMSetGlobalUnMappableChar(unsigned short character)
{
    s_unmappable = character;
}

unsigned short Win32VCMGetGlobalUnMappableChar()
{
    return s_unmappable;
}

unsigned int Win32VCMLoadUnicodeMap(unsigned int id, void const** map, unsigned int flags)
{
    *map = nullptr;
    runLocked([&] {
        if (flags & FLAG_SORTED)
            *map = qel::sortedUnicodeMap(id);
        else
            *map = qel::unicodeMap(id);
    });
    return *map ? 0 : qel::ERR_FAILED;
}

unsigned int Win32VCMUncompressMap(unsigned short* values, unsigned char const* program)
{
    bool isDone = false;
    runLocked([&] { isDone = qel::expandUnicodeMap(values, program); });
    // Outside runLocked(), which would catch this bail-out itself. It returns if the caller has
    // set no point, and then the result is 0. Unlike in the functions around it, 1 means success
    // here.
    if (!isDone)
        Win32VBailOut(qel::ERR_FAILED);
    return isDone;
}

unsigned int Win32VCreateMap(CharMapState* state, CharMapRequest const* request)
{
    *state = {{NO_PAGE, NO_PAGE}, {}, nullptr};
    // A larger count would make isEqual() and PageMapper read past the end of `targets`. The state
    // was reset before, so even after a failure it can be passed to Win32VMapCharRtn() and
    // Win32VReleaseMap().
    if (request->targetCount > std::size(request->targets))
        return qel::ERR_FAILED;
    runLocked([&] { state->map = takeMap(*request); });
    return state->map ? 0 : qel::ERR_FAILED;
}

void Win32VMapCharRtn(CharMapState* state, unsigned int character, CharMapResult* result)
{
    CharMap const* const map = state->map;
    if (!map) {
        *result = {0, s_unmappable};
        return;
    }
    unsigned int const source = map->request.source;
    auto code = static_cast<unsigned short>(character);
    if (source == CHARSET_OTHER_SYMBOLS) {
        *result = {0, code};
        return;
    }
    // Symbol sets may come with their bytes moved to 0xF000 to 0xF0FF: 0xF041 is looked up as
    // 0x41.
    if (code >> 8 == 0xF0 && qel::isSymbolCharset(source))
        code &= 0xFF;

    // The pages used last don't change any more, so most characters need no lock.
    if (CharMapPage const* const page = pageAtHand(*state, code & 0xFF00)) {
        *result = page->results[code & 0xFF];
        return;
    }
    *result = {0, map->unmappable};
    // Changes the state's pages, which the lookup above reads without the lock. So two threads
    // must not use one state at the same time.
    runLocked([&] { mapCode(*state, code, *result); });
}

unsigned int Win32VReleaseMap(CharMapState* state)
{
    runLocked([state] {
        for (std::size_t i = 0; i < std::size(state->pages); ++i) {
            if (state->pageCodes[i] == NO_PAGE)
                continue;
            // The page itself stays with its map, for other states and later requests.
            release(state->pages[i]->useCount);
            state->pageCodes[i] = NO_PAGE;
        }
        if (state->map)
            release(state->map->useCount);
    });
    return 0;
}

unsigned int Win32VMapDUCharSetToWin(unsigned int id, unsigned int fallback, unsigned int mode)
{
    enum WindowsCharSet : unsigned int {
        ANSI = 0,
        DEFAULT = 1,
        SYMBOL = 2,
        UNICODE = 3,
        SHIFT_JIS = 128,
        HANGUL = 129,
        SIMPLIFIED_CHINESE = 134,
        TRADITIONAL_CHINESE = 136,
        OEM = 255,
    };
    // Sets of symbol fonts, named as in CharMapUtils.cpp
    constexpr unsigned int ICONIC_SYMBOLS_A = 0x200C0100, ICONIC_SYMBOLS_B = 0x200D0100;
    constexpr unsigned int MATH_A = 0x200F0100, MATH_B = 0x20100100, MATH_EXTENDED_A = 0x20110100, MATH_EXTENDED_B = 0x20120100;
    if (mode != 1 && mode != 3)
        return fallback;
    // Only mode 1 looks at this flag. CHARSET_JAPANESE with it gives 3 in mode 1, but 128 in mode
    // 3, where the flag is just removed.
    if (mode == 1 && (id & CHARSET_AS_UNICODE))
        return UNICODE;
    switch (unsigned int const plainId = id & ~CHARSET_AS_UNICODE) {
    case 0:
        return DEFAULT;
    case CHARSET_DOS:
        return OEM;
    case CHARSET_JAPANESE:
        return SHIFT_JIS;
    case CHARSET_SIMPLIFIED_CHINESE:
        return SIMPLIFIED_CHINESE;
    case CHARSET_KOREAN:
        return HANGUL;
    case CHARSET_TRADITIONAL_CHINESE:
        return TRADITIONAL_CHINESE;
    case CHARSET_UNICODE:
        return UNICODE;
    case CHARSET_WESTERN:
        // The Western set doesn't rule out a symbol font, so a fallback of 2 is kept. Any other
        // becomes 0, for example 128.
        return fallback == SYMBOL ? SYMBOL : ANSI;
    case CHARSET_SYMBOL:
    case ICONIC_SYMBOLS_A:
    case ICONIC_SYMBOLS_B:
    case MATH_A:
    case MATH_B:
    case MATH_EXTENDED_A:
    case MATH_EXTENDED_B:
        return SYMBOL;
    default:
        return isSymbolFont(plainId) ? SYMBOL : fallback;
    }
}

bool qel::isSymbolCharset(unsigned int id)
{
    constexpr unsigned int LINE_DRAWING = 0x20030100, DINGBATS = 0x20040100;
    // Decides which sets lose the high byte 0xF0 in Win32VMapCharRtn(). The list differs from the
    // one in Win32VMapDUCharSetToWin(): 0x200F0100 is SYMBOL there, but not a symbol set here.
    return id == CHARSET_SYMBOL || id == LINE_DRAWING || id == DINGBATS || isSymbolFont(id);
}
