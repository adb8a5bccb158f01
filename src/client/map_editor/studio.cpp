/*
 * Photographs meshes in a small scene of its own, with a lamp, a camera and one object that wears
 * whatever is to be shown. The constructor sets this up once; `picture` swaps mesh and materials,
 * fits the camera, draws, and copies the result.
 */
#include "client/map_editor/studio.h"
#include "stage/graphics/light.h"
#include "stage/scene/layers.h"
#include "stage/scene/scene_object.h"

namespace client {

using namespace stage;

Studio::Studio() : m_room(newObject("Studio")) {
    constexpr int side = 128;
    const auto add = [this](const char* name) {
        const auto object = newObject(name, m_room);
        object->layer = layerNumber("SnapShot");
        return object;
    };
    const auto lamp = add("Lamp")->add<Light>();
    lamp->type = LightType::directional;
    lamp->object()->setRotation(Quaternion::euler(50, 195, 0));
    m_camera = add("Camera")->add<Camera>();
    m_camera->setEnabled(false);
    m_camera->object()->setRotation(Quaternion::euler(28, 145, 0));
    m_camera->clear = CameraClear::color;
    m_camera->background = Color::clear;
    // One bit, that of the layer which `add` gives to the objects here: layer 5 would make 32.
    // Objects in other layers stay out of the picture.
    m_camera->cullingMask = 1u << m_camera->object()->layer;
    m_camera->orthographic = true;
    m_camera->target = makeAsset<RenderTarget>(side, side, 24);
    const auto piece = add("Piece");
    piece->add<MeshHolder>();
    m_shown = piece->add<MeshRenderer>();
}
Studio::~Studio() {
    m_room->setActive(false); // it goes with the end of the frame
    destroy(m_room);
}

Asset<Sprite> Studio::picture(const Asset<Mesh>& mesh, const std::vector<Asset<Material>>& materials) const {
    m_shown->object()->component<MeshHolder>()->setSharedMesh(mesh);
    m_shown->setSharedMaterials(materials);
    const Bounds& bounds = mesh->bounds();
    const auto eye = m_camera->object();
    // Half the diagonal is the radius of a ball round the piece, so it fits from any direction:
    // about 0.87 for a cube of side 1.
    m_camera->orthographicSize = length(bounds.size()) / 2;
    eye->setPosition(bounds.center - eye->forward() * 20);
    m_camera->render();
    // A copy, as the next picture is drawn over the same target.
    return makeAsset<Sprite>(copyOf(m_camera->target));
}

} // namespace client
