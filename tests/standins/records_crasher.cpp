/*
 * Gives TestRecords.h a FLAW that raises a segmentation fault wherever it is expanded.
 */
#include <csignal>

#define RECORDS 4
#define FLAW std::raise(SIGSEGV)
#include "TestRecords.h"
