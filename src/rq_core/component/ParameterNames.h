#pragma once

// The numbers of the parameters that components read. The host sets the options, VMROPT_...; those with VMRPARAM_ belong to the framework
// and to single components.

#define NAME(id, name) constexpr unsigned int name = id;
#include "rq_core/component/names/Parameters.inc"
