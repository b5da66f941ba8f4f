// Gives TestRecords.h the empty case: no records and no FLAW.
#define RECORDS 0
#include "TestRecords.h"
