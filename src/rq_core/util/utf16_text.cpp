/*
 * Works on zero-terminated UTF-16 text in the caller's buffers and allocates nothing. Copying,
 * joining, searching and replacing first measure with SPStringLength(), so they walk a text more
 * than once; both comparisons share one template that differs only in its key. Only
 * SPStringConcatFixedLen() is told how large its target is.
 */
#include "rq_core/util/utf16_text.h"

#include "rq_core/util/CharTypes.h"

#include <algorithm>
#include <cstring>

namespace {

/// Compares key(unit) for each unit.
template<typename Key>
int compare(unsigned short const* a, unsigned short const* b, Key key)
{
    // The same address is equal without being read, so two null pointers are equal too.
    if (a == b)
        return 0;
    // Watching the end of `a` is enough: for "ab" and "abc" the loop stops at the zero of `a`, and
    // 0 against "c" gives -1.
    while (*a && key(*a) == key(*b)) {
        ++a;
        ++b;
    }
    return key(*a) == key(*b) ? 0 : key(*a) < key(*b) ? -1 : 1;
}

}

unsigned int SPStringLength(unsigned short const* text)
{
    unsigned int length = 0;
    while (text[length])
        ++length;
    return length;
}

unsigned short* SPStringCopy(unsigned short* to, unsigned short const* from)
{
    std::copy_n(from, SPStringLength(from) + 1, to);
    return to;
}

unsigned short* SPStringConcat(unsigned short* to, unsigned short const* more)
{
    SPStringCopy(to + SPStringLength(to), more);
    return to;
}

unsigned short* SPStringConcatFixedLen(unsigned short* to, unsigned short const* more, unsigned int size)
{
    if (size == 0)
        return to;
    unsigned short* const last = to + (size - 1);
    // Without a terminator before `last` this is `last` itself: nothing is added then, and the
    // text is cut there.
    unsigned short* const end = std::find(to, last, 0);
    // Read before anything is written: the text may be appended to itself.
    unsigned int const count = std::min(SPStringLength(more), static_cast<unsigned int>(last - end));
    unsigned short const firstLeftOut = *end ? *end : more[count];
    unsigned short* newEnd = std::copy_n(more, count, end);
    // With size 4, "ab" and a surrogate pair, only the high half would fit, so the end moves back
    // behind "b".
    if (newEnd != to && qel::isHighSurrogate(newEnd[-1]) && qel::isLowSurrogate(firstLeftOut))
        --newEnd;
    *newEnd = 0;
    return to;
}

int SPStringCompare(unsigned short const* a, unsigned short const* b)
{
    return compare(a, b, [](unsigned short unit) { return unit; });
}

int SPStringCompareIgnoreCase(unsigned short const* a, unsigned short const* b)
{
    return compare(a, b, qel::upperCase<unsigned short>);
}

unsigned short const* SPSubstringFind(unsigned short const* text, unsigned short const* pattern)
{
    unsigned short const* const end = text + SPStringLength(text);
    unsigned short const* const place = std::search(text, end, pattern, pattern + SPStringLength(pattern));
    return *pattern && place != end ? place : nullptr;
}

unsigned short* SPSubstringReplace(unsigned short* text, unsigned short const* pattern, unsigned short const* replacement)
{
    unsigned short const* const found = SPSubstringFind(text, pattern);
    if (!found)
        return nullptr;
    unsigned short* const place = text + (found - text);
    unsigned int const length = SPStringLength(replacement);
    unsigned short const* const rest = place + SPStringLength(pattern);
    // The rest moves first, with its terminator, as a longer replacement would overwrite it: with
    // "xyz" for "b" in "abcd", "cd" moves from index 2 to 4.
    std::memmove(place + length, rest, (std::size_t{SPStringLength(rest)} + 1) * sizeof *rest);
    std::copy_n(replacement, length, place);
    return text;
}

char* SPStringToBytes(char* to, unsigned short const* text)
{
    // Unit n lies at byte 2n and is read before byte n is written, so unread units survive when
    // `to` is the text.
    char* place = to;
    do
        *place = static_cast<char>(*text++);
    while (*place++);
    return to;
}

unsigned short* SPBytesToString(unsigned short* to, char const* text)
{
    unsigned short* place = to;
    do
        *place = static_cast<unsigned char>(*text++);
    while (*place++);
    return to;
}
