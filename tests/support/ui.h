// A canvas on a screen of 200 x 100 pixels, and images on it.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/ui/canvas.h"
#include "stage/ui/image.h"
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
        rect.setAnchorMin({});
        rect.setAnchorMax({});
        rect.setPivot({});
        rect.setAnchoredPosition(place.min());
        rect.setSizeDelta(place.size());
        return image;
    }

    stage::Ref<stage::Canvas> canvas;
};
using UiTest = UiOn<AppTest>;
