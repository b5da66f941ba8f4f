#pragma once

#include "rq_core/util/ArrayList.h"

#include <algorithm>
#include <cstddef>
#include <memory_resource>
#include <vector>

namespace qel {

/// Goes through a list of listeners that may change on the way. Listeners that are removed before their turn are skipped, those that are
/// added come last, and no other is left out.
///
///     for (ListenerWalk walk(m_listeners); Log* const log = walk.next();)
///         log->logInfo(text);
template<typename T>
class ListenerWalk {
public:
    explicit ListenerWalk(ArrayList<T*> const& listeners)
        : m_listeners(listeners)
        , m_known(listeners.begin(), listeners.end(), &m_memory)
    {
    }
    ListenerWalk(ListenerWalk const&) = delete;
    ListenerWalk& operator=(ListenerWalk const&) = delete;

    /// Null at the end.
    T* next()
    {
        for (;;) {
            if (m_next == m_known.size())
                addNewListeners();
            if (m_next == m_known.size())
                return nullptr;
            std::size_t const i = m_next++;
            if (isStillThere(i))
                return m_known[i];
            m_known[i] = nullptr; // if this listener is added again, it counts as new
        }
    }

private:
    bool isStillThere(std::size_t i) const
    {
        T* const listener = m_known[i];
        int const place = static_cast<int>(i); // where it stands unless the list has changed
        return (place < m_listeners.size() && m_listeners[place] == listener) || m_listeners.indexOf(listener) >= 0;
    }

    void addNewListeners()
    {
        auto const changed = std::mismatch(m_listeners.begin(), m_listeners.end(), m_known.begin(), m_known.end()).first;
        for (auto listener = changed; listener != m_listeners.end(); ++listener) {
            if (std::find(m_known.begin(), m_known.end(), *listener) == m_known.end())
                m_known.push_back(*listener);
        }
    }

    ArrayList<T*> const& m_listeners;
    // Room for some listeners here, so that they can also be told that memory has run out.
    alignas(T*) std::byte m_room[24 * sizeof(T*)];
    std::pmr::monotonic_buffer_resource m_memory{m_room, sizeof m_room};
    /// The listeners from the beginning, and behind them those that were added since.
    std::pmr::vector<T*> m_known;
    std::size_t m_next = 0;
};

}
