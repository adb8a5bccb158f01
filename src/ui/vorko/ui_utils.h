// From the engine's entities to what shows them.
#pragma once
#include "bindings/host_api/string_vector.h"
#include "bindings/vorko_ui/classes.h"
#include "stage/core/event.h"
#include "stage/graphics/camera.h"
#include "stage/ui/layout_group.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

// On an element that tells the engine of something.
class EngineListener : public stage::Component {};

struct UIUtils {
    static bool IsEmpty(const engine::cGameEntity& entity) { return !entity; }
    // None for an entity that is no element, and for an element that is not there.
    static VorkoUIManager::Object getObject(const engine::cGameEntity& entity);
    template <class T> static stage::Ref<T> getComponent(const engine::cGameEntity& entity) {
        const auto object = getObject(entity);
        return object ? object->component<T>() : nullptr;
    }
    static stage::Ref<stage::Camera> getCamera(const engine::cGameEntity& entity);

    // The action may call the engine: it runs in its next late update, with the values of the event. It ends with the
    // listeners of its object.
    template <class... Values, class Action>
    static void SafeAddListener(stage::Event<Values...>& event, stage::SceneObject& object, Action action) {
        struct Listener final : EngineListener {
            std::function<void(Values...)> action; // none in copies, which the engine does not know
            const void* event = nullptr;
            void raised(Values... values) {
                VorkoUIManager::postMainThreadAction([action = action, values...] { action(values...); }, true,
                                                     {event});
            }
        };
        const auto listener = object.add<Listener>();
        listener->action = std::move(action);
        listener->event = &event;
        event.add({listener, &Listener::raised});
    }
    static void RemoveListeners(const stage::SceneObject& object);

    // Top, right, bottom and left, cut to whole numbers.
    static stage::LayoutPadding ToRectOffset(const stage::Vector4& edges);
    static std::vector<stage::OptText> ToStringArray(const engine::sStringVectorBinding& texts);
};

} // namespace ui
