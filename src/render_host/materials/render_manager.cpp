/*
 * Keeps a set of the renderers that have a mesh, and a frame rate averaged over short spans. The
 * set tells its items apart by renderer alone; the mesh is only carried along.
 */
#include "render_host/materials/render_manager.h"
#include "stage/device/platform.h"

namespace render_host {

void RenderManager::RegisterRenderer(const stage::Ref<stage::Renderer>& renderer) {
    if (const auto mesh = GetRenderMesh(renderer)) m_allRenderers.insert({renderer, mesh});
}

void RenderManager::UnregisterRenderer(const stage::Ref<stage::Renderer>& renderer) {
    // An empty mesh will do, as hash and equality look only at the renderer.
    m_allRenderers.erase({renderer, {}});
    if (renderer) unregistered(renderer->object());
}

void RenderManager::UpdateRenderMesh(const stage::Ref<stage::SceneObject>& object) {
    RegisterRenderer(object->component<stage::Renderer>());
}

// Gives none for renderers that are neither skinned nor mesh renderers, which keeps those out of
// the set.
stage::Asset<stage::Mesh> RenderManager::GetRenderMesh(const stage::Ref<stage::Renderer>& renderer) {
    if (const auto skinned = renderer.as<stage::SkinnedRenderer>()) return skinned->sharedMesh();
    const auto holder =
        renderer.as<stage::MeshRenderer>() ? renderer->object()->component<stage::MeshHolder>() : nullptr;
    return holder ? holder->sharedMesh() : nullptr;
}

// Without this, the first frame would count all the time on the clock before it.
void RenderManager::onStart() { m_lastTime = stage::platform().clock.realTime(); }

void RenderManager::onUpdate() {
    constexpr double m_sampleIntervalTime = 0.1;
    const double now = stage::platform().clock.realTime();
    m_curTime += now - m_lastTime;
    m_lastTime = now;
    ++m_frameCount;
    // `FPS` keeps its value until enough time has gathered. Six frames of 0.017 s make 0.102 s,
    // hence about 58.8.
    if (m_curTime < m_sampleIntervalTime) return;
    FPS = float(m_frameCount / m_curTime);
    m_curTime = m_frameCount = 0;
}

void RenderManager::OnFinalize() {
    m_allRenderers.clear();
    m_terrainObjs.clear();
}

} // namespace render_host
