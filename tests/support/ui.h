// A canvas on a screen of 200 x 100 pixels, and images on it.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/ui/canvas.h"
#include "stage/ui/image.h"
#include "stage/ui/start.h"
#include "support/app.h"

class UiTest : public AppTest {
protected:
    UiTest() {
        stage::startUi(app);
        platform.screen.resize({200, 100});
        step();
        canvas = stage::newObject("canvas")->add<stage::Canvas>();
    }

    // At a distance from the lower left corner of the parent.
    static stage::Ref<stage::Image> image(std::string name, const stage::Rect& place,
                                          const stage::Ref<stage::SceneObject>& parent) {
        const auto image = stage::newObject(std::move(name), parent)->add<stage::Image>();
        stage::RectTransform& rect = image->rect();
        rect.setAnchorMin({});
        rect.setAnchorMax({});
        rect.setPivot({});
        rect.setAnchoredPosition(place.min());
        rect.setSizeDelta(place.size());
        return image;
    }
    stage::Ref<stage::Image> image(std::string name, const stage::Rect& place) const {
        return image(std::move(name), place, canvas->object());
    }
    static stage::Ref<stage::Image> image(std::string name, const stage::Rect& place,
                                          const stage::Ref<stage::Image>& parent) {
        return image(std::move(name), place, parent->object());
    }

    stage::Ref<stage::Canvas> canvas;
};
