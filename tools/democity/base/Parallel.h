#pragma once

#include <atomic>
#include <cstddef>
#include <thread>
#include <vector>

namespace democity {

// Calls work(0) to work(count - 1) on a few threads. What one call does must not depend on the others, so that the
// result is always the same.
template <class Work>
void InParallel(size_t count, const Work &work) {
    constexpr size_t THREADS = 4;
    std::atomic<size_t> next = 0;
    std::vector<std::thread> threads;
    for(size_t i = 0; i < THREADS; i++)
        threads.emplace_back([&] {
            for(size_t k = next++; k < count; k = next++)
                work(k);
        });
    for(std::thread &thread : threads)
        thread.join();
}

} // namespace democity
