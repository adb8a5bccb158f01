// For tests that do anything at any time. The same seed gives the same play.
#pragma once
#include <cstddef>
#include <iterator>
#include <random>

struct RandomPlay {
    explicit RandomPlay(unsigned seed = 0) : random(seed) {}

    int below(std::size_t end) { return int(random() % end); }
    template <class List> const auto& pick(const List& list) { return list[std::size_t(below(std::size(list)))]; }
    template <class T> T pick(std::initializer_list<T> list) { return list.begin()[below(list.size())]; }

    std::mt19937 random;
};
