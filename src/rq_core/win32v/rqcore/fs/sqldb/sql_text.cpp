/*
 * Adds column and table names to SQL text in a form that SQLite reads as a single identifier. Both
 * entry points end in appendName(), which copies a name that can stand on its own and quotes
 * anything else; the table variant first splits off a schema.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/sql_text.h"

#include "rq_core/util/CharTypes.h"

#include <string_view>

#include <sqlite3.h>

namespace qel {

namespace {

bool isNameCharacter(char c)
{
    return isLetterOrDigit(c) || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}

/// The length of the quoted name at the start of the text, or 0. A quote inside a name is doubled.
std::size_t quotedLength(std::string_view text, char quote)
{
    // For "a""b" the search stops at index 2, sees the doubled quote at 3, goes on from 4 and ends
    // at 5, so the length is 6.
    std::size_t end = text.find(quote, 1);
    while (end != text.npos && text.substr(end + 1, 1) == std::string_view(&quote, 1))
        end = text.find(quote, end + 2);
    return end == text.npos ? 0 : end + 1;
}

/// The length of the name at the start of the text, or 0.
std::size_t nameLength(std::string_view text)
{
    if (text.empty() || isDigit(text[0]))
        return 0;
    if (text[0] == '"' || text[0] == '`')
        return quotedLength(text, text[0]);
    // Without a closing bracket find() gives npos, and adding 1 wraps it to 0, which means no
    // name.
    if (text[0] == '[')
        return text.find(']') + 1;
    std::size_t length = 0;
    while (length < text.size() && isNameCharacter(text[length]))
        ++length;
    return length;
}

bool isName(std::string_view text)
{
    return !text.empty() && nameLength(text) == text.size();
}

bool isKeyword(std::string_view text)
{
    return sqlite3_keyword_check(text.data(), static_cast<int>(text.size()));
}

std::string_view textOf(String const& name)
{
    return {name.value(), static_cast<std::size_t>(name.length())};
}

void appendName(String& sql, std::string_view text)
{
    // A bare keyword would be read as syntax, so it gets quotes although its characters are fine.
    if (isName(text) && !isKeyword(text)) {
        sql.append(text.data(), static_cast<int>(text.size()));
        return;
    }
    sql.append('"');
    for (char const c : text) {
        sql.append(c);
        if (c == '"')
            sql.append(c);
    }
    sql.append('"');
}

}

void appendColumnName(String& sql, String const& name)
{
    appendName(sql, textOf(name));
}

void appendTableName(String& sql, String const& name)
{
    std::string_view text = textOf(name);
    std::size_t const schema = nameLength(text);
    // "main.fonts" gives 4 here, so "main." is copied and "fonts" goes on alone. In "a.b c" the
    // rest is no name, so the whole text is quoted as one.
    if (schema > 0 && text.substr(schema, 1) == "." && isName(text.substr(schema + 1))) {
        sql.append(text.data(), static_cast<int>(schema + 1));
        text.remove_prefix(schema + 1);
    }
    appendName(sql, text);
}

}
