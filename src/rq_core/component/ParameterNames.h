#pragma once

// The numbers of the parameters that components read: VMROPT_ are options of the host, VMRPARAM_ belong to the framework and to single
// components.

#define NAME(id, name) constexpr unsigned int name = id;
#include "rq_core/component/names/Parameters.inc"
