/*
 * Shows the shape of a brush as an object in the scene. Each shape is made when it is first needed
 * and then kept in m_shapeObjects by its type; Show switches between them, and SetSize scales the
 * current one, which must exist by then.
 */
#include "terrain/editing/brush_shape_renderer.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"

namespace terrain {
namespace {

// Indexed by eBrushShape, so the order must match that of its values.
constexpr const char* m_primitiveType[] = {"Models/Primitive_Sphere", "Models/Primitive_Box",
                                           "Models/Primitive_Cylinder"};

stage::Ref<stage::SceneObject> shape(eBrushShape type, const char* material,
                                     const stage::Ref<stage::SceneObject>& parent) {
    const auto object = stage::newObject("shape", parent);
    object->add<stage::MeshHolder>()->setSharedMesh(stage::loadAsset<stage::Mesh>(m_primitiveType[int(type)]));
    const auto renderer = object->add<stage::MeshRenderer>();
    renderer->setShadowCasting(stage::ShadowCasting::off);
    // Each shape gets its own copy of the material. If none is loaded, the renderer stays without
    // one.
    if (const auto look = stage::loadAsset<stage::Material>(material)) renderer->setSharedMaterial(look->copy());
    return object;
}

} // namespace

void BrushShapeRenderer::createBrushShape() {
    if (!isKnown()) return;
    Object& current = m_shapeObjects[int(m_shapeType)];
    if (!current) {
        current = shape(m_shapeType, "Materials/BrushShapeRim", object());
        // Making a shape does not show it yet; that is left to Show.
        current->setActive(false);
    }
    // A child of the cube, so it is switched and scaled along with it.
    if (m_shapeType == eBrushShape::kCube && !m_cubeOutline)
        m_cubeOutline = shape(eBrushShape::kCube, "Materials/CubeWireframe", current);
}

void BrushShapeRenderer::Show(const Object&) {
    createBrushShape();
    for (int i = 0; i < int(eBrushShape::kNumber); ++i)
        if (m_shapeObjects[i]) m_shapeObjects[i]->setActive(i == int(m_shapeType));
}

void BrushShapeRenderer::SetSize(float size, float height) {
    if (!isKnown() || !m_shapeObjects[int(m_shapeType)]) return;
    // Only the cube uses the height. Size 10 and height 4 give a sphere 10 high, a cube 4 and, for
    // the remaining shape, a scale of 5.
    const float high = m_shapeType == eBrushShape::kSphere ? size
                       : m_shapeType == eBrushShape::kCube ? height
                                                           : size * 0.5f;
    m_shapeObjects[int(m_shapeType)]->setLocalScale({size, high, size});
}

} // namespace terrain
