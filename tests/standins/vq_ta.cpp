#include "callSum.h"

// As in an older edition, TACloseText() is missing.

SIBLING_FUNCTION(TAOpenText, (unsigned long long a, unsigned long long* b), a, b)
SIBLING_FUNCTION(TAReadFirst, (unsigned long long a, unsigned char* b, unsigned int c, unsigned int* d), a, b, c, d)
SIBLING_FUNCTION(TAReadNext, (unsigned long long a, unsigned char* b, unsigned int c, unsigned int* d), a, b, c, d)
