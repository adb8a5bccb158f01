// The base of all widgets of the sandbox UI: what shows one UI entity of the engine on one scene object. The engine
// asks for a full update, or names the properties that have changed (property_handlers.h). A widget class overrides
// `onInit`, `onUpdate` and `handlers`; those with marks also the two hooks around the handlers.
#pragma once
#include "bindings/convert.h"
#include "bindings/sandbox_ui/classes.h"
#include "stage/ui/canvas.h"
#include "stage/ui/graphic.h"
#include "stage/ui/sprite.h"
#include "ui/sandbox/property_handlers.h"
#include <bitset>

namespace ui {

using Object = stage::Ref<stage::SceneObject>;

// A picture as the engine describes it.
struct UiImageInfo {
    int textureId = -1;
    stage::Vector4 border; // pixels that are never stretched: left, bottom, right, top
    stage::Rect rect;      // in the texture, from its upper left corner; without size: all of it
};

class UiBase : public stage::Referable {
public:
    enum eIncUpdateFlagType { AnchorAndPivot, RectTransformChanged, order, flagCount };

    void create(int platformId, const Object& object, const engine::cGameEntity& entity);
    // Its object leaves it.
    virtual void onDestory() {}

    const Object& gameObject() const { return m_gameObject; }
    const engine::cGameEntity& bindingObject() const { return m_bindingObject; }
    int platformId() const { return m_platformId; }
    // What the objects of its children are put below.
    virtual Object rootObject() const { return m_gameObject; }
    // Whether the entity is still there, and whether the engine finds it.
    bool hasBinding() const { return bool(m_bindingObject); }
    bool isBindingValid() const;
    stage::Vector2 getScreenPosition() const;

    // Reads all from the engine. Does nothing while the runtime has updates switched off.
    void update();
    // Only these. False when its class does not know one of them.
    bool update(std::span<const int> properties);

    void updateParent();
    // Objects that belong to a joystick or a button come before its children.
    void updateSibilingIndex(int order);
    // Whether fingers reach it, as the engine says.
    virtual void updateRaycastTarget();
    // Tells the engine where on the screen it lies.
    void updateUiGlobalRect();
    // A texture that it shows has arrived or changed.
    virtual void updateImage() {}
    // What stands in the world hides it, unless its canvas lies on top of all.
    void updateMaterialDepthTest();
    // Whether others wear it, too: values are for a copy.
    static bool isShared(const stage::Asset<stage::Material>& material);

    // The material that the engine may replace, and the one that takes its values: those of the graphic.
    stage::Asset<stage::Material> uiMaterial() const;
    virtual void setUiMaterial(const stage::Asset<stage::Material>& material);
    virtual stage::Asset<stage::Material> getUiMaterialForRendering() const;

protected:
    virtual void onInit() {}
    virtual void onUpdate() { updateUiTransform(); }
    virtual void onPreIncUpdate() {}  // clears the marks
    virtual void onPostIncUpdate() {} // does what they say
    virtual void onParentChanged() {}
    virtual const PropertyHandlers& handlers() const;

    // Place, size, turn and scale.
    void updateUiTransform();
    // None without a texture of that id.
    static stage::Asset<stage::Sprite> getSprite(const UiImageInfo& info);
    // Pictures fade with the widget; they are never stronger than their own colour.
    stage::Color faded(const engine::sColor& color) const;

    Object m_gameObject;
    stage::Ref<stage::RectTransform> m_rectTransform;
    stage::Ref<stage::Graphic> m_graphic; // set by those that have one
    engine::cGameEntity m_bindingObject;
    engine::sUiBaseComponent m_uiBaseComponent;
    engine::sUiWidgetComponent m_uiWidgetComponent; // none for the roots

private:
    // Null for a property that its class does not know. The engine is asked once for each class and property.
    const PropertyHandlers::Handler* getMethod(int property) const;
    void finishUpdate();
    void runtimeScaleChanged();
    void anchorsPivotChanged();
    void offsetMinMaxChanged();
    void takeAbsolutePlace(stage::Vector2 place);
    void updateUiTransformInEditor();
    void angleChanged();
    void updateOverrideSorting();

    engine::sGuid m_guid{};
    int m_platformId = 0;
    std::bitset<flagCount> m_IncUpdateFlag;
    stage::Ref<stage::Canvas> m_canvas; // its own, while it has one
};

// Only holds others together.
class UiEmptyNode : public UiBase {};

} // namespace ui
