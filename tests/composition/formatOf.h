#pragma once

#include "rq_core/composition/TextObject.h"

#include <string>

/// "300x-" for a text that is held to a width only.
inline std::string formatOf(qel::TextObject const& text)
{
    auto const size = [](qel::SettableValue<int> const& value) { return value.isSet() ? std::to_string(value.value()) : "-"; };
    return size(text.formatWidth()) + "x" + size(text.formatHeight());
}
