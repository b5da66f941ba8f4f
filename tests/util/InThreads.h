#pragma once

#include <functional>
#include <thread>
#include <vector>

/// Runs `action` in so many threads at once.
template<typename Action>
void inThreads(int count, Action action)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i)
        threads.emplace_back(std::ref(action));
    for (std::thread& thread : threads)
        thread.join();
}
