#include "rq_core/style/CoreFontStack.h"

#include "rq_core/style/CoreFontStackData.h"
#include "rq_core/util/CharTypes.h"

namespace qel {

namespace {

using Table = HashMap<WString, unsigned short const**>;

/// Finds each row by its first name.
void fill(Table& table, unsigned short const** const* rows)
{
    for (; *rows; ++rows)
        table.put(**rows, *rows);
}

unsigned short const** find(Table const& table, WString const& name)
{
    return table.containsKey(name) ? table.get(name) : nullptr;
}

WString lowerCased(unsigned short const* name)
{
    WString result(name);
    for (unsigned short* unit = result.value(); *unit; ++unit)
        *unit = lowerCase(*unit);
    return result;
}

}

CoreFontStack::CoreFontStack()
{
    fill(m_stacks, CFS_STACKS);
    fill(m_aliases, CFS_ALIASMAP);
}

CoreFontStack::~CoreFontStack() = default;

unsigned short const** CoreFontStack::getStack(unsigned short const* name) const
{
    WString const family = lowerCased(name);
    if (unsigned short const** const stack = find(m_stacks, family))
        return stack;
    unsigned short const** const alias = find(m_aliases, family);
    return alias ? find(m_stacks, alias[1]) : nullptr;
}

unsigned short const** CoreFontStack::getPSName(unsigned short const* name) const
{
    unsigned short const** const alias = find(m_aliases, lowerCased(name));
    return alias ? alias + 1 : nullptr;
}

bool CoreFontStack::addStack(unsigned short const*, unsigned short const**)
{
    return true;
}

}
