/*
 * Moves elements to where their targets appear on the screen. OnInitialize makes a canvas of its
 * own for them, which the other steps need, and setFollowTarget moves an element there and notes
 * its target. While the manager is enabled, SandboxLateUpdate goes through the noted pairs and
 * places the elements. Targets and offsets are kept apart under the element's id, so either may
 * come first.
 */
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "foundation/sandbox_behaviour.h"
#include "render_host/objects/rendering_object.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include "stage/ui/canvas_scaler.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

void VorkoUIFollowManager::OnInitialize() {
    const auto canvas = stage::newObject("FollowUICanvas");
    canvas->staysLoaded = true;
    followUICanvas = canvas->add<stage::Canvas>();
    canvas->add<stage::CanvasScaler>();
}

void VorkoUIFollowManager::setFollowTarget(int id, int renderObjectId) {
    const auto rect = VorkoUIManager::getComponent<stage::RectTransform>(id);
    // An unknown element leaves no entry behind.
    if (!rect) return;
    rect->object()->setParent(followUICanvas->object(), stage::Keep::localPlacement);
    constexpr stage::Vector2 center{0.5f, 0.5f};
    // With anchor and pivot in the middle, a local position puts the element's center on that
    // point of the canvas.
    rect->setAnchor(center);
    rect->setPivot(center);
    m_idToFollowObj[id] = renderObjectId;
}

// Drops the offset too, which unsetFollowTarget keeps for the next target.
void VorkoUIFollowManager::removeVorkoUI(int id) {
    m_idToFollowObj.erase(id);
    m_idToFollowOffset.erase(id);
}

void VorkoUIFollowManager::onEnable() {
    foundation::SandboxBehaviourManager::Instance().RegisterLateUpdate(
        {this, &VorkoUIFollowManager::SandboxLateUpdate});
}
void VorkoUIFollowManager::onDisable() {
    foundation::SandboxBehaviourManager::Instance().UnregisterLateUpdate(
        {this, &VorkoUIFollowManager::SandboxLateUpdate});
}

void VorkoUIFollowManager::SandboxLateUpdate() {
    // Weak phones draw fewer pixels, each of them larger.
    followUICanvas->object()->component<stage::CanvasScaler>()->set(&stage::CanvasScalerValues::scaleFactor,
                                                                    stage::platform().screen.scale());
    // Another object may show the thing by now. Its id may later be another's.
    std::erase_if(m_idToFollowObj, [](const auto& each) { return !render_host::tryGetRenderGameObject(each.second); });
    // Without a camera the elements stay where they were, but lost targets have been dropped
    // already.
    const auto camera = stage::Camera::main();
    if (!camera) return;
    for (const auto& [id, renderObjectId] : m_idToFollowObj) {
        // The target needs no check, since pairs without one were erased above. The element may be
        // missing; its pair then stays.
        const auto element = VorkoUIManager::getObject(id),
                   target = render_host::tryGetRenderGameObject(renderObjectId);
        if (!element) continue;
        const stage::Vector3 point = camera->worldToScreen(target->position());
        // What is behind the camera would be seen mirrored.
        constexpr stage::Vector3 outOfSight{1e6f, 1e6f, 0};
        const auto place = screenToLocal(followUICanvas->rect(), {point.x, point.y});
        if (point.z <= 0) {
            element->setLocalPosition(outOfSight);
        } else if (place) {
            // A place of 100, 50 with an offset of 0, 20 gives 100, 70; without an offset the
            // place is used as it is.
            const auto offset = m_idToFollowOffset.find(id);
            const stage::Vector2 at = offset == m_idToFollowOffset.end() ? *place : *place + offset->second;
            element->setLocalPosition({at.x, at.y, 0});
        }
    }
}

} // namespace ui
