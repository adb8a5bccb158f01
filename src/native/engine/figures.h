// What the engine counts while it runs, for the developer's tools. All else is measured when they ask for it.
#pragma once
#include "engine_api/records/profiling.h"
#include "native/engine/object.h"

namespace standin {

// What our side has told the engine, on any thread.
void countCall(const Call& call);
void countTraffic(double secondsOfStep);
void forgetTraffic(); // the next game begins at 0
struct Speed {
    int up = 0, down = 0;  // bytes in the last second
    std::int64_t both = 0; // bytes since the game began
    int roundTrip = 0;     // milliseconds
};
Speed speed();

// All that the tools show in numbers, as it is now.
ProfilerDataAll figures();
// While a recording runs, it gathers them.
void recordStep();
void recordAnew(); // with the next game, what has been recorded of the last one goes
void forgetRecordings();

// The records that a test has put there, one behind the other; else the usual ones. They live until they are asked for
// again.
template <class T> void handOut(Member member, std::vector<T>& kept, std::vector<T> usual, T** first, int* count) {
    const Value given = ask(nullptr, member, {}, Note::no);
    if (const auto bytes = std::get_if<Bytes>(&given.content())) {
        usual.resize(bytes->size() / sizeof(T));
        if (!usual.empty()) std::memcpy(usual.data(), bytes->data(), usual.size() * sizeof(T));
    }
    kept = std::move(usual);
    *first = kept.data();
    *count = int(kept.size());
}

} // namespace standin
