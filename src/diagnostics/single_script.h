// Base of tools that draw without a window: `class FrameStatsGUI : public SingleScript<FrameStatsGUI>`, on an object of
// the name that the class has as `objectName`.
#pragma once
#include "stage/scene/app.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace diagnostics {

template <class T> class SingleScript : public stage::Script {
public:
    // Made when it is first asked for, and stays when scenes change; none once the app quits.
    static stage::Ref<T> Instance() {
        Single& single = stage::ofApp<Single>();
        if (single._isQuit || stage::App::closing()) return {};
        if (!single._instance) {
            const auto object = stage::newObject(T::objectName);
            object->staysLoaded = true;
            single._instance = object->template add<T>();
        }
        return single._instance;
    }

    void onQuit() override { stage::ofApp<Single>() = {._instance = {}, ._isQuit = true}; }

private:
    struct Single {
        stage::Ref<T> _instance;
        bool _isQuit = false;
    };
};

} // namespace diagnostics
