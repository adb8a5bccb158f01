// The pages that games lay out themselves. Each element of the engine is an object of the UI toolkit, known by the
// engine's number for it; what its components look like, the bindings say (binding.h).
#pragma once
#include "bindings/scene/classes.h"
#include "engine_api/records.h"
#include "settings/main_thread_actions.h"
#include "stage/graphics/material.h"
#include "stage/scene/scene_object.h"
#include <unordered_map>

namespace engine {
class sMaterialParamSet;
} // namespace engine

namespace ui {

class VorkoUIBinding;

// Finds one class of component on an object; null when it has none.
using FindComponent = stage::Component* (*)(const stage::SceneObject&);

class VorkoUIManager : public settings::MainThreadManager<VorkoUIManager>, foundation::SignletonInitOnLoadAttribute {
public:
    using Object = stage::Ref<stage::SceneObject>;

    // An element that is there already keeps its object and its components, and takes over all values again.
    void createVorkoUI(int id, int parentId, const engine::cGameEntity& entity);
    // Once its children are there. An unknown id is an error.
    void postCreateVorkoUI(int id, const engine::cGameEntity& entity);
    void removeVorkoUI(int id);
    void setVorkoUIActive(int id, bool active);
    // Below an unknown parent it is not drawn.
    void setVorkoUIParent(int id, int parentId, int siblingIndex);
    void setVorkoUIExternalParent(int id, int renderObjectId);
    void updateMaterialParamSetForVorkoUI(int id, const engine::sMaterialParamSet& set);
    // An element's own one, for its values to be set. None without a graphic or such a shader.
    stage::Asset<stage::Material> getMaterial(int id, std::string_view shader);

    // None for an unknown id.
    static Object getObject(int id);
    template <class T> static stage::Ref<T> getComponent(int id) {
        const Object object = getObject(id);
        return object ? object->component<T>() : nullptr;
    }

    // Posts a change of the element's component of that class, if it has one by then. The property is any address that
    // stands for it alone.
    static void setProperty(int id, const void* property, FindComponent find,
                            std::function<void(stage::Component&)> setter);
    template <class T> static void getComponent(int id, std::function<void(T&)> action) {
        setProperty(id, nullptr, findComponent<T>,
                    [action = std::move(action)](stage::Component& component) { action(static_cast<T&>(component)); });
    }
    template <class T> static stage::Component* findComponent(const stage::SceneObject& object) {
        return object.component<T>().get();
    }

private:
    const Object& getHiddenRoot();
    void processWorldSpaceUI(stage::SceneObject& object);

    struct Element {
        Object object;
        engine::cGameEntity entity;
    };
    std::unordered_map<int, Element> m_vorkoUIObjects;
    Object m_hiddenRoot;
    // Of all graphics in the world that have no values of their own.
    stage::Asset<stage::Material> m_passThroughEffectMat;
};

} // namespace ui
