// From the engine's entities to what shows them.
#pragma once
#include "bindings/vorko_ui/classes.h"
#include "stage/graphics/camera.h"
#include "stage/ui/layout_group.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

struct UIUtils {
    static bool IsEmpty(const engine::cGameEntity& entity) { return !entity; }
    // None for an entity that is no element, and for an element that is not there.
    static VorkoUIManager::Object getObject(const engine::cGameEntity& entity);
    template <class T> static stage::Ref<T> getComponent(const engine::cGameEntity& entity) {
        const auto object = getObject(entity);
        return object ? object->component<T>() : nullptr;
    }
    static stage::Ref<stage::Camera> getCamera(const engine::cGameEntity& entity);

    // Top, right, bottom and left, cut to whole numbers.
    static stage::LayoutPadding ToRectOffset(const stage::Vector4& edges);
};

} // namespace ui
