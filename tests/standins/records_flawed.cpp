#define RECORDS 4
#define FLAWED_RECORD 2
#include "TestRecords.h"
