// For pictures of some objects alone: as long as it lives, they stand on a layer of their own, where all lights shine
// and one camera looks. It also sees those that the game's cameras do not, as they are out of sight or merged, and all
// in their finest level of detail.
#pragma once
#include "render_host/objects/uncovered.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/light.h"
#include "stage/graphics/lod_group.h"

namespace render_host {

class Studio {
public:
    // The ground is clear. Objects may be named twice, and some may be gone by now.
    Studio(std::string cameraName, const std::vector<Object>& objects);
    ~Studio();
    Studio(const Studio&) = delete;

    const stage::Ref<stage::Camera> camera;
    void lookLike(const stage::Camera& other) const; // but for what it sees
    // As cameras leave it: colours are multiplied with their opacity.
    stage::Asset<stage::RenderTarget> picture(int width, int height) const;
    // For the engine and for files, which have them in full.
    stage::Asset<stage::Texture> print(int width, int height) const;

private:
    struct Former {
        Object object;
        int layer;
        stage::Ref<stage::LodGroup> group; // its own, or the one that it is a level of
        std::vector<stage::LodLevel> levels;
    };

    const Uncovered m_uncovered;
    std::vector<Former> m_former;
    std::vector<std::pair<stage::Ref<stage::Light>, std::uint32_t>> m_masks;
};

} // namespace render_host
