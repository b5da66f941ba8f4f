/*
 * Names three functions for SIBLING_FUNCTION, two of them without parameters.
 */
#include "callSum.h"

SIBLING_FUNCTION(FIInit, ())
SIBLING_FUNCTION(FIIdFileEx, (unsigned int a, void* b, unsigned int c, unsigned short* d, char* e, unsigned short f), a, b, c, d, e, f)
SIBLING_FUNCTION(FIDeInit, ())
