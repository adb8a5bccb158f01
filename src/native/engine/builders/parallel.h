// Work of many parts that do not need each other, on all processors: what games paint and shape when they begin.
#pragma once
#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace standin {

template <class Part> void inParallel(unsigned count, Part part) {
    std::atomic<unsigned> next = 0;
    const auto work = [&] {
        for (unsigned i; (i = next++) < count;) part(i);
    };
    std::vector<std::jthread> helpers;
    for (unsigned i = std::min(count, std::thread::hardware_concurrency()); i > 1; --i) helpers.emplace_back(work);
    work();
}

} // namespace standin
