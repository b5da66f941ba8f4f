/*
 * Binds C++ values to the placeholders of a prepared SQLite statement. bindInOrder() walks a list,
 * and each element calls the SQLite function for its type through bind(), which turns away a null
 * statement.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/AliasElement.h"

#include <sqlite3.h>

namespace qel {

namespace {

constexpr int NOTHING_TO_BIND = -1;

template<typename Bind, typename... Values>
int bind(Bind bindTo, void* statement, unsigned int index, Values... values)
{
    return statement ? bindTo(static_cast<sqlite3_stmt*>(statement), static_cast<int>(index), values...) : NOTHING_TO_BIND;
}

}

int AliasElemSqliteInt::execAliasCmd(void* statement, unsigned int index)
{
    return bind(sqlite3_bind_int, statement, index, m_value);
}

int AliasElemSqliteDbl::execAliasCmd(void* statement, unsigned int index)
{
    return bind(sqlite3_bind_double, statement, index, m_value);
}

int AliasElemSqliteNull::execAliasCmd(void* statement, unsigned int index)
{
    return bind(sqlite3_bind_null, statement, index);
}

int AliasElemSqliteTxt::execAliasCmd(void* statement, unsigned int index)
{
    if (!m_text)
        return NOTHING_TO_BIND;
    // SQLITE_TRANSIENT makes SQLite copy the text during the call, so this element may change or
    // go before the statement runs.
    return bind(sqlite3_bind_text, statement, index, m_text->value(), m_text->length(), SQLITE_TRANSIENT);
}

void AliasElemSqliteTxt::setElem(String** text)
{
    if (text)
        m_text = takeOver(text);
}

int bindInOrder(ArrayList<AliasElement*> const& values, void* statement)
{
    int code = 1;
    unsigned int index = 0;
    for (AliasElement* value : values) {
        // SQLite counts placeholders from 1, hence the increment before the call: three values go
        // to 1, 2 and 3.
        code = value->execAliasCmd(statement, ++index);
        if (code != 0)
            break;
    }
    return code;
}

}
