// Components that move by themselves: each frame steps them between the late updates and drawing, see start.h.
#pragma once
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"

namespace stage {

// `Self` has an operation `step(float seconds)`. It may have `fetch()`, called while the one before it is stepped: it
// asks for memory that will be needed then.
template <class Self, class Base = Component> class Stepped : public Base {
public:
    // Those that are on, in the order in which they were switched on.
    static const std::vector<Ref<Self>>& all() { return list(); }
    static void stepAll(float seconds) {
        const std::vector<Ref<Self>> round = list();
        for (std::size_t i = 0; i < round.size(); ++i) {
            if constexpr (requires(const Self& next) { next.fetch(); })
                if (i + 1 < round.size())
                    if (const Self* const next = round[i + 1].get()) next->fetch();
            const Ref<Self>& each = round[i];
            if (!each || !each->on()) continue;
            Self& self = *each; // which can be named after it has destroyed itself, too
            guard([&] { return nameOfHook(self, "step"); }, [&] { self.step(seconds); });
        }
    }

protected:
    void turnedOn() override {
        Base::turnedOn();
        list().push_back(static_cast<Self*>(this));
    }
    void turnedOff() override {
        std::erase(list(), Ref(static_cast<Self*>(this)));
        Base::turnedOff();
    }

private:
    struct List {
        std::vector<Ref<Self>> on;
    };
    static std::vector<Ref<Self>>& list() { return ofApp<List>().on; }
};

} // namespace stage
