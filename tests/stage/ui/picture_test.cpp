// What reaches the screen.
#include "stage/graphics/image_codec.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/image.h"
#include "stage/ui/mask.h"
#include "stage/ui/soft_mask.h"
#include "stage/ui/start.h"
#include "support/picture.h"

using namespace stage;

namespace {

class UiPicture : public PictureTest {
protected:
    UiPicture() {
        startUi(app);
        platform.screen.resize({640, 480});
        canvas = newObject("canvas")->add<Canvas>(); canvas->object()->add<CanvasScaler>()->scaleFactor = 10;
    }
    Ref<Image> image(const Rect& place, const Color& color, const Ref<SceneObject>& parent) {
        const auto image = newObject("image", parent)->add<Image>();
        RectTransform& rect = image->rect();
        rect.setAnchorMin({});
        rect.setAnchorMax({});
        rect.setPivot({});
        rect.setAnchoredPosition(place.min());
        rect.setSizeDelta(place.size());
        image->setColor(color);
        return image;
    }
    Ref<Canvas> canvas;
};

TEST_F(UiPicture, shows) {
    image({4, 4, 20, 20}, {1, 0, 0, 1}, canvas->object());
    image({14, 14, 20, 20}, {0, 1, 0, 0.5f}, canvas->object());
    const auto mask = image({30, 20, 20, 20}, {0, 0, 1, 1}, canvas->object());
    mask->object()->add<Mask>();
    image({10, 10, 20, 20}, {1, 1, 0, 1}, mask->object());
    image({-10, -10, 20, 20}, {1, 1, 1, 1}, mask->object())->setMaskable(false);
    const auto clip = image({50, 4, 10, 10}, {0, 0, 0, 1}, canvas->object());
    clip->object()->add<RectMask>();
    image({5, 5, 20, 20}, {1, 0, 1, 1}, clip->object());
    const auto soft = image({30, 2, 16, 16}, {0, 0, 0, 1}, canvas->object());
    auto texture = makeAsset<Texture>(2, 2);
    texture->setPixels(std::vector<Color>{{1, 1, 1, 0}, {1, 1, 1, 0.5f}, {1, 1, 1, 1}, {1, 1, 1, 0.5f}});
    texture->filter = Filter::point;
    texture->apply();
    soft->setSprite(makeAsset<Sprite>(texture));
    soft->object()->add<SoftMask>();
    soft->setEnabled(false);
    image({-4, 4, 30, 30}, {1, 1, 0, 1}, soft->object());
    step(2);
    writeFile("/tmp/ui.png", toPng(*captureScreen()));
}

} // namespace
