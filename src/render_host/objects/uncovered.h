// Shows things of the engine that the player does not see by themselves, as they are out of his sight or merged into
// scenery: for pictures that are not his. When it ends, all is as it was.
#pragma once
#include "render_host/objects/rendering_object.h"

namespace render_host {

class Uncovered {
public:
    // Ids may be there twice, or stand for nothing.
    explicit Uncovered(const std::vector<int>& ids);
    ~Uncovered();
    Uncovered(const Uncovered&) = delete;

private:
    struct Former {
        stage::Ref<stage::Renderer> renderer;
        bool enabled;
        stage::ShadowCasting casting;
    };
    std::vector<Former> m_former;
};

} // namespace render_host
