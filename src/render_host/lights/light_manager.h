// The engine's lights that shine now, by the ids of their objects.
#pragma once
#include "foundation/singleton.h"
#include "stage/graphics/light.h"

namespace render_host {

class LightManager : public foundation::BehaviourSingleton<LightManager> {
public:
    // A taken id is an error.
    void RegisterLight(int id, const stage::Ref<stage::Light>& light) {
        if (!m_lights.emplace(id, light).second)
            throw stage::KeyTaken(stage::format("there is a light {0} already", id));
    }
    void UnRegisterLight(int id) { m_lights.erase(id); }
    const std::map<int, stage::Ref<stage::Light>>& Lights() const { return m_lights; }

private:
    std::map<int, stage::Ref<stage::Light>> m_lights;
};

} // namespace render_host
