#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// An SQL_OPERATOR is an index here.
inline constexpr char const* SqlOperatorNames[] = {"=", ">", ">=", "<", "<=", "!="};
/// A DB_DATATYPE is an index here, unless it is DB_UNSET.
inline constexpr char const* DbDataTypeNames[] = {"TEXT", "NUMERIC", "INTEGER", "REAL", "BLOB"};

/// Appends the name of a column. A name that is quoted already, or needs no quotes, is appended as it is. Others are quoted.
void appendColumnName(String& sql, String const& name);
/// Does the same for a table, whose name may have a schema, such as "main.fonts".
void appendTableName(String& sql, String const& name);

}
