// What an editor has chosen. Each thing has a soft line round itself, also where several overlap. The editor's tools
// fill it in, `SelectionOutlineFeature` draws it.
#pragma once
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/camera.h"

namespace graphics {

struct EditingSoftOutline {
    bool m_outlineEnabled = true;
    std::map<int, render_host::Object> m_drawObjs;           // by the engine's ids
    std::map<int, render_host::Object> m_drawInstancingObjs; // each in place of one of a group, which needs not be seen
    stage::Ref<stage::Camera> m_renderCamera;                // shows outlines, as the main camera does
};

// That of the running app.
EditingSoftOutline& editingSoftOutline();

} // namespace graphics
