// Scripts that take a bake on, a step a frame. Whatever ends one, be it a step that throws or the end of its game, the
// bake is finished.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "graphics/path_tracing/scene_manager.h"

namespace PathTracing {

template <class Base> class BakingTickerOf : public Base {
public:
    std::shared_ptr<SceneManager> manager;
    stage::Routine<> TickFunc;

    void FrameTick() {
        const bool fine = stage::guard("a step of a bake", [this] { TickFunc.step(); });
        if (!fine || TickFunc.done()) stage::destroy(this->object());
    }
    void onDestroy() override {
        TickFunc = {}; // puts back what the bake has not finished
        if (manager) std::exchange(manager, nullptr)->FinishBake();
        Base::onDestroy();
    }
};

// On the app's frames.
class BakingTicker : public BakingTickerOf<stage::Script> {
public:
    void onLateUpdate() override { FrameTick(); }
};

// On those of the engine.
class LowPolyBakingTicker : public BakingTickerOf<foundation::SandboxBehaviour> {
public:
    void SandboxUpdate() override { FrameTick(); }
};

} // namespace PathTracing
