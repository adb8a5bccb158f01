// Basic shapes: all objects of a shape share its mesh, so their sizes are their scales.
#include "bindings/convert.h"
#include "bindings/scene/classes.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"
#include <cstring>

namespace render_host {
namespace {

using engine::ePrimitiveShape;
using Mesh = stage::Asset<stage::Mesh>;

// Two half balls of a tenth of the height, drawn apart. The rings at their edges close what lies between.
Mesh CreateCapsuleMesh() {
    // 24 columns of 15 degrees go once round, and 13 rings at steps of 7.5 degrees reach from 0 to
    // 90. Changing either count means changing its angle below.
    constexpr int columns = 24, rings = 13; // of each half
    // 0.05 and 0.45 add up to 0.5, so the capsule is 1 high and its scale is its size.
    constexpr float radius = 0.05f, straight = 0.45f;
    std::vector<stage::Vector3> positions;
    std::vector<stage::Vector2> uv;
    for (int ring = 0; ring < 2 * rings; ++ring) {
        const bool upper = ring < rings;
        // The lower half repeats the angle of the edge: rings 12 and 13 both lie at 90 degrees,
        // one at height 0.45 and one at -0.45, and the strip between them is the straight side.
        // Ring 25 ends at 180.
        const float latitude = 7.5f * stage::degree * float(upper ? ring : ring - 1);
        // One point more than there are columns: the last lies where the first does, but with u at
        // 0 instead of 1, so the texture does not run backwards across the seam.
        for (int column = 0; column <= columns; ++column) {
            const float longitude = 15 * stage::degree * float(column);
            const stage::Vector3 point{std::sin(longitude) * std::sin(latitude), std::cos(latitude),
                                       std::sin(latitude) * std::cos(longitude)};
            positions.push_back(point * radius + stage::Vector3::up * (upper ? straight : -straight));
            // The height runs from -0.5 to 0.5, so v runs from 0 at the bottom to 1 at the top.
            uv.push_back({1 - float(column) / columns, positions.back().y + 0.5f});
        }
    }
    std::vector<std::uint32_t> triangles;
    // The last ring has none below it, so 26 rings give 25 strips.
    for (std::uint32_t ring = 0; ring + 1 < 2 * rings; ++ring)
        for (std::uint32_t column = 0; column < columns; ++column) {
            // Each ring holds 25 points. Ring 1, column 2 is point 27, with 52 below it, and its
            // square becomes the triangles 27, 52, 53 and 28, 27, 53.
            const std::uint32_t here = ring * (columns + 1) + column, below = here + columns + 1;
            triangles.insert(triangles.end(), {here, below, below + 1, here + 1, here, below + 1});
        }

    const Mesh mesh = stage::makeAsset<stage::Mesh>();
    mesh->name = "Capsule";
    mesh->setPositions(positions);
    mesh->setUv(0, uv);
    mesh->setTriangles(triangles);
    // Normals need the triangles, and tangents need normals and texture coordinates, so this order
    // must stay.
    stage::recalculateNormals(*mesh);
    stage::recalculateTangents(*mesh);
    return mesh;
}

Mesh packaged(const char* name) { return stage::loadAsset<stage::Mesh>(std::string("Models/Primitive_") + name); }

struct PrimitiveMeshes {
    using enum ePrimitiveShape;
    // Must stand before the map: members are initialised in the order of their declaration, and
    // the map uses it twice.
    const Mesh sphere = packaged("Sphere");
    const std::map<ePrimitiveShape, Mesh> m_primitiveMeshes{
        {kShapeBox, packaged("Box")},           {kShapeSphere, sphere},
        {kShapeCylinder, packaged("Cylinder")}, {kShapeCone, packaged("Cone")},
        {kShapeWedge, packaged("Wedge")},       {kShapeCornerWedge, packaged("CornerWedge")},
        {kShapeCapsule, CreateCapsuleMesh()},   {kShapeEllipsoid, sphere},
    };
};

// Null for a shape that is not in the map; callers have to reckon with it.
Mesh meshOf(ePrimitiveShape shape) {
    const auto& all = stage::ofApp<PrimitiveMeshes>().m_primitiveMeshes;
    const auto found = all.find(shape);
    return found == all.end() ? nullptr : found->second;
}

} // namespace

void sMirelRenderApi::createMatAndMesh() { stage::ofApp<PrimitiveMeshes>(); }

void sMirelRenderApi::createBasicPrimitive(engine::sGuid guid, int id, ePrimitiveShape shape, engine::sVector3 pos,
                                           engine::sQuaternion rot, engine::sVector3 size) {
    requireFreeId(id);
    // Looked up before any object is made, so an error here leaves nothing behind in the scene.
    const engine::sGuid found = engine::findObject(guid).guid(); // an error without the entity

    const Object object = stage::newObject("Primitive");
    const auto holder = object->add<stage::MeshHolder>();
    const auto renderer = object->add<stage::MeshRenderer>();
    const auto block = object->add<MaterialBlockComponent>();
    holder->setSharedMesh(meshOf(shape));
    RenderManager::Instance()->RegisterRenderer(renderer);

    // The colour goes into the component's block first, and that block is then set on the
    // renderer, so both start out alike.
    block->materialPropertyBlock.set("_MainColor", stage::Color::white);
    block->matParamSet.m_materialType = engine::eMaterialType::kPlastic;
    if (shape == ePrimitiveShape::kShapeCapsule)
        block->matParamSet.scaleType = MaterialBlockComponent::PrimitiveScaleType::capsule;
    renderer->setSharedMaterial(MaterialManager::Instance().defaultMaterial());
    renderer->setBlock(block->materialPropertyBlock);

    object->setPlacement(engine::convert(pos), engine::convert(rot));
    object->setLocalScale(engine::convert(size));
    // Ties the object to its entity. updatePrimitiveShape relies on this component to note the new
    // shape.
    const auto mark = object->add<SandboxObjectManager>();
    mark->objectGuid = found;
    mark->Shape = shape;
    addRenderObject({.sandboxId = id, .gameObject = object});
}

void sMirelRenderApi::updatePrimitiveShape(int objId, ePrimitiveShape shape) {
    const Object object = tryGetRenderGameObject(objId);
    const Mesh mesh = meshOf(shape);
    // An unknown shape leaves both the mesh and the noted shape as they were.
    if (!object || !mesh) return;
    if (const auto holder = object->component<stage::MeshHolder>()) holder->setSharedMesh(mesh);
    object->component<SandboxObjectManager>()->Shape = shape;
}

void sMirelRenderApi::updatePrimitiveSize(int objId, engine::sVector3 size) {
    const Object object = tryGetRenderGameObject(objId);
    // An unchanged size ends here, which spares updating each shown object.
    if (!object || object->localScale() == engine::convert(size)) return;
    object->setLocalScale(engine::convert(size));
    for (const Object& shown : getLodMeshObjectsWithSelf(object)) updateObjectScale(shown);
}

// What the engine asks of a shape's mesh. Its memory stays as it was when there is none.

void sMirelRenderApi::getMeshInfoFromPrimitive(ePrimitiveShape shape, int* vertexCount, int* indexCount) {
    // Gives the counts by which a caller can size the memory for getMeshDataFromPrimitive. The
    // capsule, for one, is built with 650 points and 3600 indices. Only the first sub mesh counts,
    // as it does there.
    if (const Mesh mesh = meshOf(shape)) {
        *vertexCount = mesh->vertexCount();
        *indexCount = mesh->subMesh(0).indexCount;
    }
}

void sMirelRenderApi::getMeshDataFromPrimitive(ePrimitiveShape shape, void* vertices, void* normals, void* uvs,
                                               int* indices) {
    const Mesh mesh = meshOf(shape);
    if (!mesh) return;
    // Copies raw bytes without knowing how much room there is: each target must hold the whole
    // list, in the mesh's own element layout.
    const auto copy = [](const auto& values, void* to) {
        std::memcpy(to, values.data(), values.size() * sizeof(values[0]));
    };
    copy(mesh->positions(), vertices);
    copy(mesh->normals(), normals);
    copy(mesh->uv(0), uvs);
    copy(mesh->indices(0), indices);
}

} // namespace render_host
