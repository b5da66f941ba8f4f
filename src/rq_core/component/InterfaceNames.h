#pragma once

// The numbers of the interfaces between components. Each stands for a class: FI_UQDOCUMENT for UQDocument. names/Interfaces.inc lists their
// headers; those that are not in this library belong to others that work with it.

#define NAME(id, name, header) constexpr unsigned int name = id;
#include "rq_core/component/names/Interfaces.inc"
