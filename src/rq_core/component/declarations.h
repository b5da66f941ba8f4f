#pragma once

#include "rq_core/util/Array.h"

#include <span>

namespace qel {

/// What a list of a ComponentInfo declares: nothing when it is null.
template<typename Declaration>
std::span<Declaration const* const> all(Array<Declaration const*> const* list)
{
    return list ? std::span(list->begin(), list->end()) : std::span<Declaration const* const>();
}

}
