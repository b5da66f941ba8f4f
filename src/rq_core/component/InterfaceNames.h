#pragma once

// The numbers of the interfaces between components. Each stands for a class, in the header that names/Interfaces.inc gives.
// Headers that are not here belong to other libraries of the family.

#define NAME(id, name, header) constexpr unsigned int name = id;
#include "rq_core/component/names/Interfaces.inc"
