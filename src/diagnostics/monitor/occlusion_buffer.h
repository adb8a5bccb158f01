// The engine's own picture of what hides what, refreshed in each frame: the nearer, the brighter.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/image.h"

namespace diagnostics {

class OcclusionBuffer : public stage::Script {
public:
    stage::Ref<stage::RawImage> image;

    void onEnable() override;
    void onUpdate() override;

private:
    void makeRoom();

    int _width = 360, _height = 180;
    stage::Asset<stage::Texture> _rawTexture;
    std::vector<float> _data; // what the engine fills in; 0 where nothing is
    std::vector<stage::ByteColor> _colors;

    DESCRIBE(OcclusionBuffer, image)
};

} // namespace diagnostics
