// A stay in a state, or a play: answers that arrive later count only within it.
#pragma once
#include <memory>

namespace app {

class Period {
public:
    void begin() { m_current = std::make_shared<bool>(); }
    void end() { m_current = nullptr; }

    // Comes to nothing once the period is over.
    template <class Action> auto within(Action action) const {
        return [period = std::weak_ptr(m_current), action = std::move(action)](const auto&... answer) {
            if (!period.expired()) action(answer...);
        };
    }

private:
    std::shared_ptr<const bool> m_current;
};

} // namespace app
