// A flat view of 4 x 4 pixels, from -1 to 1.
#pragma once
#include "support/flat_shader.h"
#include "support/picture.h"

// Renders into a target of 4 x 4 pixels through an orthographic camera and reads the colours back.
// flat() places an object and then replaces its material by the flat one. shown() steps a frame
// before it reads, while pixels() gives what the target already holds and leaves it active, which
// the destructor undoes.
class SmallPicture : public PictureTest {
protected:
    SmallPicture() {
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->clear = stage::CameraClear::color;
        camera->background = {0, 0, 0, 0};
        camera->target = stage::makeAsset<stage::RenderTarget>(4, 4, 24);
        camera->object()->setPosition({0, 0, -5});
    }
    ~SmallPicture() override { stage::RenderTarget::setActive(nullptr); }

    stage::Ref<stage::MeshRenderer> flat(const stage::Vector3& position, const stage::Color& color,
                                         std::string_view mesh = "Box") {
        const auto renderer = place(mesh, position, color);
        renderer->setSharedMaterial(flatMaterial(color));
        return renderer;
    }

    std::vector<stage::Color> pixels() {
        stage::Texture read(4, 4);
        stage::RenderTarget::setActive(camera->target);
        read.readPixels({0, 0, 4, 4});
        return read.pixels();
    }
    // In the middle, after a frame.
    stage::Color shown() {
        step();
        // 5 = 1 * 4 + 1, one of the four pixels around the centre.
        return pixels()[5];
    }
};
