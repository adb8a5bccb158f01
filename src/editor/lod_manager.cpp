/*
 * Passes the level of detail of selected meshes to their control components in the engine, on
 * every fifteenth frame and while there is a main camera. Objects without a group of levels or
 * such a component are passed over.
 */
#include "editor/lod_manager.h"
#include "bindings/render/classes.h"
#include "bindings/scene/find_object.h"
#include "render_host/objects/lod.h"
#include "render_host/objects/rendering_object.h"

namespace editor {

void LodManager::SandboxUpdate() {
    if (++m_tickCounter < m_tickInterval) return;
    m_tickCounter = 0;
    if (!stage::Camera::main()) return;
    // Walks a copy, so the selection may change while the engine is being told.
    for (const int id : std::set(render_host::SelectedRenderObjIds())) {
        const auto* const shown = render_host::tryGetRenderObject(id);
        if (!shown || shown->renderingClass != render_host::eRenderingClass::kLodMesh || !shown->gameObject) continue;
        const auto group = shown->gameObject->component<stage::LodGroup>();
        const auto entity = engine::findObject(shown->sandboxGuid);
        const auto control = entity ? entity._sLODControlComponent() : engine::sLODControlComponent();
        if (group && control) control.setCurrentLOD(render_host::LodUtil::getCurrentLOD(*group));
    }
}

} // namespace editor
