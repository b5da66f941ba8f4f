#include "rq_core/util/KeptText.h"

#include <cstdint>
#include <iterator>
#include <mutex>

namespace qel {

namespace {

/// Each has a line of the processor's cache for itself.
struct alignas(64) Lock {
    std::mutex mutex;
};
constinit Lock s_locks[64]{};

/// Chosen by the address, so that threads with objects of their own seldom meet.
std::mutex& mutexFor(KeptText const* text)
{
    return s_locks[reinterpret_cast<std::uintptr_t>(text) / sizeof(KeptText) % std::size(s_locks)].mutex;
}

}

String const& KeptText::keep(String&& text) const
{
    std::lock_guard const guard(mutexFor(this));
    if (!m_text.equals(text))
        m_text = std::move(text);
    return m_text;
}

String const* KeptText::find() const
{
    std::lock_guard const guard(mutexFor(this));
    return m_text.length() > 0 ? &m_text : nullptr;
}

}
