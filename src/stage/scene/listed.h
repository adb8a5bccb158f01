// Components that know which others of their class are on.
#pragma once
#include "stage/scene/component.h"
#include <algorithm>
#include <vector>

namespace stage {

template <class Self> class Listed : public Component {
public:
    // Those that are on, in the order in which they were made: hiding one and showing it again changes nothing.
    static const std::vector<Self*>& all() { return listed; }

protected:
    void turnedOn() override {
        listed.insert(std::ranges::upper_bound(listed, m_number, {}, &Listed::m_number), static_cast<Self*>(this));
    }
    void turnedOff() override { std::erase(listed, this); }

private:
    static inline std::vector<Self*> listed;
    static inline std::uint64_t last = 0;

    const std::uint64_t m_number = ++last;
};

} // namespace stage
