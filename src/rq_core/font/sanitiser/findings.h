#pragma once

#include "rq_core/io/PrintStream.h"

namespace qel::sanitiser {

// The checks print their findings with these functions. For a null stream nothing is printed.

/// For findings that end the check. Returns the code.
int reportFailure(PrintStream*, int code, char const* message);
/// For findings after which the check goes on.
void reportWarning(PrintStream*, int code, char const* message);
void reportNote(PrintStream*, char const* text);

}
