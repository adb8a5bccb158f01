// What an editor has chosen. Each thing has a soft line round itself, also where several overlap.
// `SelectionOutlineFeature` draws it.
#pragma once
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/camera.h"

namespace graphics {

struct EditingSoftOutlineManager {
    bool m_outlineEnabled = true;
    std::set<int> m_drawObjs;                                // the engine's ids, also of what is yet to come
    std::map<int, render_host::Object> m_drawInstancingObjs; // each in place of one of a group, which needs not be seen
    stage::Ref<stage::Camera> m_renderCamera;                // shows outlines, as the main camera does

    void Clear() {
        m_drawObjs.clear();
        m_drawInstancingObjs.clear();
    }
};

// That of the running app. Whatever ends takes its outline along.
EditingSoftOutlineManager& editingSoftOutline();

} // namespace graphics
