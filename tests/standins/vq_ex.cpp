#include "callSum.h"

// Names three functions for SIBLING_FUNCTION; the nine parameters of the first are passed on in
// their order.
SIBLING_FUNCTION(EXOpenExport,
    (unsigned long long a, unsigned int b, unsigned int c, void* d, unsigned int e, unsigned long long f, void* g, unsigned long long h,
        unsigned long long* i),
    a, b, c, d, e, f, g, h, i)
SIBLING_FUNCTION(EXRunExport, (unsigned long long a), a)
SIBLING_FUNCTION(EXCloseExport, (unsigned long long a), a)
