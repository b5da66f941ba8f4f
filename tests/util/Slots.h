#pragma once

#include <cstddef>
#include <cstring>

/// The place of a virtual operation in its class's table, from 0 on: what libraries compiled against the headers call by number.
/// An overload is named by a cast: slotOf(static_cast<void (A::*)(int)>(&A::set)).
template<typename Operation>
std::size_t slotOf(Operation operation)
{
    static_assert(sizeof(Operation) == 2 * sizeof(std::ptrdiff_t), "a pointer to a member function");
    std::size_t word; // for a virtual operation its offset in the table; on some processors plus 1
    std::memcpy(&word, &operation, sizeof word);
    return word / sizeof(void*);
}
