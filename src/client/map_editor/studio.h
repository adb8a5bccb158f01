// Takes pictures of pieces, for the buttons that offer them.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/graphics/renderer.h"
#include "stage/ui/sprite.h"

namespace client {

class Studio {
public:
    Studio();
    ~Studio();
    Studio(const Studio&) = delete;

    // As large as it is, it fills the picture; round it one sees through.
    stage::Asset<stage::Sprite> picture(const stage::Asset<stage::Mesh>& mesh,
                                        const std::vector<stage::Asset<stage::Material>>& materials) const;

private:
    const stage::Ref<stage::SceneObject> m_room;
    stage::Ref<stage::Camera> m_camera;
    stage::Ref<stage::MeshRenderer> m_shown;
};

} // namespace client
