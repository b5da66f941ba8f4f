#pragma once

#include "rq_core/util/Array.h"

#include <span>

namespace qel {

/// The elements of a list of a ComponentInfo, which may be null.
template<typename Declaration>
std::span<Declaration const* const> all(Array<Declaration const*> const* list)
{
    return list ? std::span(list->begin(), list->end()) : std::span<Declaration const* const>();
}

}
