#pragma once

#include "rq_core/io/PrintStream.h"

namespace qel::sanitiser {

// How the checks print what they find. Without a stream nothing is printed.

/// Returns the code, which is the check's result.
int reportFailure(PrintStream*, int code, char const* message);
/// The check goes on.
void reportWarning(PrintStream*, int code, char const* message);
void reportNote(PrintStream*, char const* text);

}
