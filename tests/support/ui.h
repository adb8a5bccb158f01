// A canvas on a screen of 200 x 100 pixels, and images on it.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/ui/canvas.h"
#include "stage/ui/event_system.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/image.h"
#include "stage/ui/input_module.h"
#include "stage/ui/start.h"
#include "support/app.h"

// On AppTest, or on PictureTest for what is looked at.
template <class Base> class UiOn : public Base {
protected:
    UiOn() {
        stage::startUi(this->app);
        this->platform.screen.resize({200, 100});
        this->step();
        canvas = stage::newObject("canvas")->add<stage::Canvas>();
    }

    // At a distance from the lower left corner of the parent.
    static stage::Ref<stage::Image> image(std::string name, const stage::Rect& place,
                                          const stage::Ref<stage::SceneObject>& parent) {
        const auto image = stage::newObject(std::move(name), parent)->template add<stage::Image>();
        stage::RectTransform& rect = image->rect();
        rect.setAnchor({});
        rect.setPivot({});
        rect.setAnchoredPosition(place.min());
        rect.setSizeDelta(place.size());
        return image;
    }

    stage::Ref<stage::Canvas> canvas;
};
using UiTest = UiOn<AppTest>;

// With a finger in the test's hand.
class TouchTest : public UiTest {
protected:
    TouchTest() {
        canvas->object()->add<stage::GraphicRaycaster>();
        const auto object = stage::newObject("events");
        system = object->add<stage::EventSystem>();
        object->add<stage::InputModule>();
    }

    void finger(stage::Vector2 position, stage::TouchPhase phase) {
        platform.input.touch({.position = position, .phase = phase});
        step();
        system->step();
        system->step(); // does nothing
    }
    void tap(stage::Vector2 position) {
        finger(position, stage::TouchPhase::began);
        finger(position, stage::TouchPhase::ended);
    }

    stage::Ref<stage::EventSystem> system;
};
