#include "util/CPPUtil.h"

// Without a way to start the runtime there is no lock to take, and without one to end it nothing to be called then.

void CPPUtilEnterCriticalSection() { }

void CPPUtilLeaveCriticalSection() { }

void CPPUtilRegisterDeinitFunction(void (*)()) { }
