// The newest frame rates, oldest first.
#pragma once
#include <vector>

namespace diagnostics {

class FPSQueue {
public:
    explicit FPSQueue(int capacity);

    void Enqueue(float value); // a full queue drops it
    void Dequeue();            // forgets the oldest
    void fillWithZeros();

    int Count() const { return (m_endIndex + Length() - m_startIndex) % Length(); }
    int Length() const { return int(m_data.size()); } // one more than its capacity
    bool IsEmpty() const { return m_startIndex == m_endIndex; }
    bool IsFull() const { return next(m_endIndex) == m_startIndex; }

    // What graphs are drawn from: after the last place comes its value once more. The same list each time.
    const std::vector<float>& GetArray();
    // Of an empty queue, the largest number and its negative.
    void GetMinMaxFPS(float& min, float& max) const;
    // Over all places, the free one included.
    float GetAverageFPS() const;

private:
    int next(int index) const { return (index + 1) % Length(); }

    std::vector<float> m_data, m_returnArray;
    int m_startIndex = 0, m_endIndex = 0;
};

} // namespace diagnostics
