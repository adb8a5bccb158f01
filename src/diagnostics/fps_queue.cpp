#include "diagnostics/fps_queue.h"
#include <algorithm>
#include <limits>
#include <numeric>

namespace diagnostics {

FPSQueue::FPSQueue(int capacity) : m_data(capacity + 1), m_returnArray(capacity + 1) {}

void FPSQueue::Enqueue(float value) {
    if (IsFull()) return;
    m_data[m_endIndex] = value;
    m_endIndex = next(m_endIndex);
}

void FPSQueue::Dequeue() {
    if (!IsEmpty()) m_startIndex = next(m_startIndex);
}

void FPSQueue::fillWithZeros() {
    while (!IsEmpty()) Dequeue();
    while (!IsFull()) Enqueue(0);
}

const std::vector<float>& FPSQueue::GetArray() {
    auto to = m_returnArray.begin();
    for (int i = m_startIndex; i != m_endIndex; i = next(i)) *to++ = m_data[i];
    if (Length() > 1) m_returnArray.back() = m_returnArray[Length() - 2];
    return m_returnArray;
}

void FPSQueue::GetMinMaxFPS(float& min, float& max) const {
    min = std::numeric_limits<float>::max();
    max = -min;
    for (int i = m_startIndex; i != m_endIndex; i = next(i)) {
        min = std::min(min, m_data[i]);
        max = std::max(max, m_data[i]);
    }
}

float FPSQueue::GetAverageFPS() const { return std::accumulate(m_data.begin(), m_data.end(), 0.0f) / float(Length()); }

} // namespace diagnostics
