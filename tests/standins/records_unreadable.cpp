#include <sys/mman.h>

// The system refuses to read the name.
#define RECORDS 4
#define FLAW s_record.identifier.name = static_cast<unsigned short*>(mmap(nullptr, 4096, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0))
#include "TestRecords.h"
