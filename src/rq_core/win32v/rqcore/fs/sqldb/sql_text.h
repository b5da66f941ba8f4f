#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// By SQL_OPERATOR.
inline constexpr char const* SqlOperatorNames[] = {"=", ">", ">=", "<", "<=", "!="};
/// By DB_DATATYPE.
inline constexpr char const* DbDataTypeNames[] = {"TEXT", "NUMERIC", "INTEGER", "REAL", "BLOB"};

/// Appends the name of a table or a column. Whatever it holds, it stays one name: a plain or quoted one, also behind that of a schema,
/// stands as it is, and any other is quoted.
void appendName(String& sql, String const& name);

}
