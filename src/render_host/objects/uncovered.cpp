/*
 * While an `Uncovered` lives, renderers switched off by merging are on, and those that cast only
 * shadows are drawn as well. The constructor notes the state of each renderer before it changes
 * it, and the destructor puts that back.
 */
#include "render_host/objects/uncovered.h"
#include "render_host/s_mirel_render_api.h"
#include <ranges>

namespace render_host {

Uncovered::Uncovered(const std::vector<int>& ids) {
    for (const int id : ids) {
        const RenderingObject* const entry = tryGetRenderObject(id);
        if (!entry || !entry->gameObject) continue;
        for (const Object& shown : sMirelRenderApi::getLodMeshObjectsWithSelf(entry->gameObject)) {
            const auto renderer = shown->component<stage::Renderer>();
            if (!renderer) continue;
            const stage::ShadowCasting casting = renderer->shadowCasting();
            m_former.push_back({renderer, renderer->enabled(), casting});
            if (!entry->mergedInto.empty()) renderer->setEnabled(true);
            // Shadows that are merely off stay off.
            if (casting == stage::ShadowCasting::only) renderer->setShadowCasting(entry->shadowCasting);
        }
    }
}

Uncovered::~Uncovered() {
    // Backwards, so that the oldest note wins: for a merged id given twice, the first note says
    // disabled and the second enabled, and the first must be written last.
    for (const auto& [renderer, enabled, casting] : std::views::reverse(m_former)) { // an id may be there twice
        if (!renderer) continue;
        renderer->setEnabled(enabled);
        renderer->setShadowCasting(casting);
    }
}

} // namespace render_host
