// Scripts of which a scene has one: the latest to wake is the one, and an earlier one goes.
#pragma once
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace voxel {

template <class T> class OnlyInstance : public stage::Script {
public:
    // None before one has woken, and once it is gone.
    static const stage::Ref<T>& instance() { return state(); }
    // The same for those who cannot do without: a miss is logged.
    static const stage::Ref<T>& Instance() {
        if (!instance()) {
            const std::string name = stage::typeName(typeid(T));
            stage::logError("Attempting to access {0} before it has been created.", name.substr(name.rfind(':') + 1));
        }
        return instance();
    }

    // A subclass that overrides it calls it as well.
    void onWake() override {
        const stage::Ref<T> earlier = state();
        state() = static_cast<T*>(this);
        if (earlier && earlier != state()) stage::destroy(stage::Ref<stage::Component>(earlier));
    }

private:
    static stage::Ref<T>& state() {
        struct State {
            stage::Ref<T> registered;
        };
        return stage::ofApp<State>().registered;
    }
};

} // namespace voxel
