// Gives TestRecords.h a large number of records and no FLAW.
#define RECORDS 300
#include "TestRecords.h"
