// Gives TestRecords.h a FLAW that takes the company's name pointer away.
#define RECORDS 4
#define FLAW s_record.identifier.company = nullptr
#include "TestRecords.h"
