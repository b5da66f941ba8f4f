#pragma once

#include <cstdint>

// Handles name the objects of the runtime and of the output solutions. The types are never defined: they only keep one kind of handle
// from passing for another. Functions that take any kind take void*.

struct HVBITMAP__;
struct HVBRUSH__;
struct HVDC__; ///< device context
struct HVFONT__;
struct HVHASH__;
struct HVLIBRARY__;
struct HVMEM__;    ///< memory block: the pointer is the block's own address
struct HVOUTPUT__; ///< output solution
struct HVPEN__;
struct HVREGION__;
struct HVSEARCH__; ///< directory search
struct HVSET__;
struct HVTHREAD__;
struct HVVECTOR__;

namespace qel {

/// The pointer that carries the handle with this number.
template<typename Handle>
Handle* toHandle(unsigned int number)
{
    return reinterpret_cast<Handle*>(std::uintptr_t{number});
}

/// The number that the pointer carries.
inline unsigned int handleNumber(void const* handle)
{
    return static_cast<unsigned int>(reinterpret_cast<std::uintptr_t>(handle));
}

}
