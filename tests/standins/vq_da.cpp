/*
 * Defines a set of functions through the macro from callSum.h, without any logic of its own.
 */
#include "callSum.h"

// The parentheses keep the parameter list together as one macro argument. The names after it must
// repeat the parameters in their order; a function without parameters has nothing there.
SIBLING_FUNCTION(DAInitEx, (short a, unsigned int b), a, b)
SIBLING_FUNCTION(DADeInit, ())
SIBLING_FUNCTION(DAOpenDocument, (unsigned long long* a, unsigned int b, void* c, unsigned int d), a, b, c, d)
SIBLING_FUNCTION(DACloseDocument, (unsigned long long a), a)
SIBLING_FUNCTION(DAGetOption, (unsigned long long a, unsigned int b, void* c, unsigned int* d), a, b, c, d)
SIBLING_FUNCTION(DASetOption, (unsigned long long a, unsigned int b, void* c, unsigned int d), a, b, c, d)
SIBLING_FUNCTION(DASetFileSpecOption, (unsigned long long a, unsigned int b, unsigned int c, void* d), a, b, c, d)
SIBLING_FUNCTION(DAGetFileId, (unsigned long long a, unsigned int* b), a, b)
SIBLING_FUNCTION(DAGetErrorString, (unsigned int a, void* b, unsigned int c), a, b, c)
SIBLING_FUNCTION(DAGetFormatInfo, (unsigned int a, int b, void* c), a, b, c)
SIBLING_FUNCTION(DASetLogListener, (unsigned long long a, void* b), a, b)
