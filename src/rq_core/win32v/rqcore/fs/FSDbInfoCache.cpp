#include "rq_core/win32v/rqcore/fs/FSDbInfoCache.h"

#include "rq_core/util/WString.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/fs/font_database.h"
#include "rq_core/win32v/rqcore/hash_tables.h"

#include <new>

namespace qel {

namespace {

constexpr char const* LOCK = "Core.FSDBINFO";

/// The character set stands first and always has eight digits, so that no two pairs give the same text.
WString join(unsigned short const* key, int charset)
{
    WString text;
    text.appendInteger(static_cast<unsigned int>(charset), 8, 16).append(key);
    return text;
}

}

FSDbInfoCache::FSDbInfoCache(bool ownsValues, bool valuesAreLists)
    : m_byKey(LOCK, 9999)
    , m_byCharset(SPHashCreate(SPKEY_LONG))
    , m_ownsValues(ownsValues)
    , m_valuesAreLists(valuesAreLists)
    , m_lock(SPCreateCriticalSection(LOCK))
{
    if (!m_byCharset)
        throw std::bad_alloc();
}

FSDbInfoCache::~FSDbInfoCache()
{
    void* value;
    SPHashResetIterator(m_byCharset);
    while (m_ownsValues && SPHashNext(m_byCharset, nullptr, &value) == 0) {
        if (m_valuesAreLists)
            fsFreeFontQelDbInfoSets(static_cast<ArrayList<QELDBINFOSETtag*>*>(value));
        else
            fsFreeFontQelDbInfoSet(static_cast<QELDBINFOSETtag*>(value));
    }
    SPHashDestroy(m_byCharset);
}

bool FSDbInfoCache::checkCache(int charset, void** value) const
{
    return SPHashGetByLong(m_byCharset, charset, value) == 0;
}

bool FSDbInfoCache::checkCache(unsigned short const* key, int charset, void** value) const
{
    void* found;
    if (!m_byKey.get(join(key, charset).value(), &found))
        return false;
    if (value)
        *value = found;
    return true;
}

int FSDbInfoCache::addByCharset(int charset, void* value)
{
    int result = 1;
    lockedCall(m_lock, [&] {
        if (value && !checkCache(charset, nullptr))
            result = SPHashAddReferenceByLong(m_byCharset, charset, value) == 0 ? 0 : 1;
    });
    return result;
}

int FSDbInfoCache::addByStringCharset(unsigned short const* key, int charset, void* value)
{
    int const result = value ? m_byKey.add(join(key, charset).value(), value) : 1;
    addByCharset(charset, value);
    return result;
}

}
