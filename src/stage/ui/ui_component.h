// The base of everything that works on a rectangle: canvases, graphics, controls, layouts.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"
#include "stage/ui/rect_transform.h"

namespace stage {

class Canvas;
class Graphic;
class LayoutPart;
struct CanvasState;

class UiComponent : public Script {
public:
    // Hooks
    virtual void onRectChanged() {}   // another size or pivot
    virtual void onCanvasChanged() {} // another scale factor
    virtual void onGroupChanged() {}  // a canvas group at or above it
    // When the root canvas looks at everything below it (canvas_picture.h): what holds from this object on, what holds
    // from its children on, and what it draws.
    virtual void enterObject(CanvasState& /*state*/) {}
    virtual void enterChildren(CanvasState& /*state*/) {}
    virtual Graphic* drawn() { return nullptr; }
    // What it says or does in layouts.
    virtual LayoutPart* layoutPart() { return nullptr; }
    // Whether a pointer reaches what lies below the object.
    virtual bool admits(Vector2 /*screenPoint*/, const Camera* /*camera*/) const { return true; }

    // Every UI component brings one along, in templates too.
    RectTransform& rect() const { return *m_rect; }
    // The nearest one that is on, at or above the object.
    Ref<Canvas> canvas() const;

    void onAdded() override; // whoever overrides it calls this first

protected:
    void turnedOn() override;
    void turnedOff() override;
    void leaving() override;

private:
    friend class RectTransform;
    Ref<RectTransform> m_rect;
    bool m_hearsOfRect = true;
};

} // namespace stage
