/*
 * Checks three caches of font data: metric rows by key, font numbers by name, and font records by
 * character set, with or without a key. checkCache tells whether an entry is known and can hand
 * out the stored value. For metric rows and font records, an add call answers 0 when it takes the
 * value and 1 when it refuses it, which also settles who has to free it. Two tests add more than
 * the cache keeps, to see how much it drops.
 */
#include "rq_core/win32v/rqcore/fs/FSDbInfoCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontMetricsCache.h"
#include "rq_core/win32v/rqcore/fs/FSFontNameCache.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

WString keyNumber(int i)
{
    WString key("key");
    return key.appendInteger(i);
}

}

TEST(FSFontMetricsCache, ForgetsALittleAtATime)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    FSFontMetricsCache cache;
    auto const oneRow = [] {
        auto* const rows = new ArrayList<METRICTBLSETtag*>;
        rows->add(new METRICTBLSETtag{});
        return rows;
    };
    int kept = 0;
    for (int i = 0; i < 600; ++i)
        EXPECT_EQ(cache.addRefByString(keyNumber(i).value(), oneRow()), 0);
    // The null pointer asks for the answer alone. Of 600 keys 499 are left, so 101 have gone,
    // though no addition was refused.
    for (int i = 0; i < 600; ++i)
        kept += cache.checkCache(keyNumber(i).value(), nullptr);
    EXPECT_EQ(kept, 499);

    ArrayList<METRICTBLSETtag*>* found = nullptr;
    EXPECT_TRUE(cache.checkCache(keyNumber(599).value(), &found));
    // A key that is there already keeps its list. The refused one still belongs to the caller, who
    // frees it, while found stays usable.
    ArrayList<METRICTBLSETtag*>* const refused = oneRow();
    EXPECT_EQ(cache.addRefByString(keyNumber(599).value(), refused), 1);
    fsFreeFontMetricTblSets(refused);
    EXPECT_EQ(found->size(), 1);
    // A miss clears the pointer here, whereas in FSDbInfoCache below it leaves the pointer as it
    // was.
    EXPECT_FALSE(cache.checkCache(units(u"other"), &found));
    EXPECT_EQ(found, nullptr);
}

TEST(FSFontNameCache, KeepsTheFirstNumber)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    FSFontNameCache cache;
    EXPECT_FALSE(cache.checkCache(units(u"Sans"), nullptr));
    cache.addStringName(units(u"Sans"), 7);
    cache.addStringName(units(u"Sans"), 8);
    int* number = nullptr;
    EXPECT_TRUE(cache.checkCache(units(u"Sans"), &number));
    EXPECT_EQ(*number, 7);
}

TEST(FSDbInfoCache, TellsCharacterSetsApart)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    // These records live on the stack, so a cache that holds them must not free them.
    QELDBINFOSETtag fonts[3]{};
    void* found = nullptr;
    FSDbInfoCache cache(false, false);
    EXPECT_EQ(cache.addByStringCharset(units(u"key"), 1, nullptr), 1);
    EXPECT_EQ(cache.addByStringCharset(units(u"key"), 1, &fonts[0]), 0);
    EXPECT_EQ(cache.addByStringCharset(units(u"key"), 1, &fonts[1]), 1);
    EXPECT_EQ(cache.addByStringCharset(units(u"key"), -1, &fonts[1]), 0);
    EXPECT_EQ(cache.addByStringCharset(units(u"other"), 1, &fonts[2]), 0);
    EXPECT_TRUE(cache.checkCache(units(u"key"), 1, &found));
    EXPECT_EQ(found, &fonts[0]);
    EXPECT_TRUE(cache.checkCache(units(u"key"), -1, &found));
    EXPECT_EQ(found, &fonts[1]);
    // Without a key, the first record added for the character set is found: fonts[0], not
    // fonts[2].
    EXPECT_TRUE(cache.checkCache(1, &found));
    EXPECT_EQ(found, &fonts[0]);
    EXPECT_FALSE(cache.checkCache(2, &found));
    EXPECT_FALSE(cache.checkCache(units(u"key"), 2, &found));
    EXPECT_EQ(found, &fonts[0]);

    // It stays as large as it is, though each key has a character set of its own.
    int kept = 0;
    for (int i = 0; i < 12000; ++i)
        cache.addByStringCharset(keyNumber(i).value(), i, fonts);
    for (int i = 0; i < 12000; ++i)
        kept += cache.checkCache(keyNumber(i).value(), i, nullptr);
    // 12000 different pairs went in and 9991 to 9999 of them remain, so the cache stays just below
    // 10000 and doesn't start from nothing when it is full.
    EXPECT_LE(kept, 9999);
    EXPECT_GT(kept, 9990);
}

TEST(FSDbInfoCache, FreesWhatItOwns)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    auto* const fonts = new ArrayList<QELDBINFOSETtag*>;
    fonts->add(new QELDBINFOSETtag{new METRICTBLSETtag{}, new PANOSETBLtag{}, new POSTTBLtag{}, {}});
    FSDbInfoCache lists;
    EXPECT_EQ(lists.addByCharset(1, fonts), 0);
    // The list is refused as a duplicate, so it has one owner, the first entry.
    EXPECT_EQ(lists.addByCharset(1, fonts), 1);
    FSDbInfoCache records(true, false);
    EXPECT_EQ(records.addByCharset(1, new QELDBINFOSETtag{}), 0);
}
