#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// An SQL_OPERATOR is an index here.
inline constexpr char const* SqlOperatorNames[] = {"=", ">", ">=", "<", "<=", "!="};
/// A DB_DATATYPE is an index here, unless it is DB_UNSET.
inline constexpr char const* DbDataTypeNames[] = {"TEXT", "NUMERIC", "INTEGER", "REAL", "BLOB"};

/// Appends the name of a table or a column. A name that is quoted already, or needs no quotes, is appended as it is, also one with a
/// schema, such as "main.fonts". Others are quoted.
void appendName(String& sql, String const& name);

}
