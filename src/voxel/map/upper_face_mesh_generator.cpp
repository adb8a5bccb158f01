/*
 * Builds one merged mesh with a flat quad for each building spot in a single layer of the current
 * map. The object that shows it is found or made in onStart, so generating has to come after that.
 * Each run goes through a square of cells, asks the map about each one, and replaces the earlier
 * mesh as a whole.
 */
#include "voxel/map/upper_face_mesh_generator.h"
#include "stage/core/log.h"
#include "stage/scene/scenes.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"
#include <algorithm>

namespace voxel {
namespace {

constexpr const char* upperFaceTag = "UpperFaceMesh";

// A unit wide and high, and looks against the z axis.
stage::Asset<stage::Mesh> makeQuad() {
    const auto quad = stage::makeAsset<stage::Mesh>();
    quad->setPositions(
        std::vector<stage::Vector3>{{-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}});
    quad->setNormals(std::vector<stage::Vector3>(4, {0, 0, -1}));
    quad->setTangents(std::vector<stage::Vector4>(4, {1, 0, 0, -1}));
    quad->setUv(0, std::vector<stage::Vector2>{{0, 0}, {1, 0}, {0, 1}, {1, 1}});
    // Corners are ordered so that both triangles face against z, as the normals do. Another order
    // would turn a triangle's front away from its normal.
    quad->setTriangles(std::vector<std::uint32_t>{0, 2, 3, 0, 3, 1});
    return quad;
}

} // namespace

void UpperFaceMeshGenerator::onStart() {
    const auto art = stage::findObject("/Art");
    if (!art) return stage::logError("墙顶面片创建失败, 找不到Art节点!");
    const auto children = art->children();
    // Looked up by tag and not by name. An object that is already there is kept with the mesh it
    // holds.
    const auto present = std::ranges::find(children, upperFaceTag, [](const auto& child) { return child->tag; });
    if (present != children.end()) {
        upperFaceGO = *present;
        return;
    }
    upperFaceGO = stage::newObject("UpperFaceMesh", art);
    // Hidden until GenerateUpperFaceMesh has something to show.
    upperFaceGO->setActive(false);
    upperFaceGO->tag = upperFaceTag;
    upperFaceGO->add<stage::MeshRenderer>();
    upperFaceGO->add<stage::MeshHolder>();
    upperFaceGO->add<SerializeMesh>();
}

bool UpperFaceMeshGenerator::IsSpotEnabled(int x, int y, int z) const {
    const VoxelMap* const map = object()->component<VoxelCore>()->GetCurrentVoxelMap();
    // Without a map the type is -1 as well, so the next line returns before it uses the null
    // pointer.
    const int type = map ? map->GetSpotTypeBySpotCoord({x, y, z}) : -1;
    if (type == -1 || map->GetSpotDefinitionType(type) != SpotDefinitionType::CENTER) return false;
    const CenterType center = map->GetCenterType(type);
    return center == CenterType::BUILDING_ROOF_BASE || center == CenterType::BUILDING;
}

void UpperFaceMeshGenerator::GenerateUpperFaceMesh() {
    if (!upperFaceGO) return stage::logError("Failed to find upper face mesh!");
    // Overwrites whatever y was set by hand. With the default offsetY it is 0.501, so the faces of
    // layer 3 lie at y = 3.501.
    offset.y = offsetY + 0.5f;
    const auto quad = makeQuad();
    std::vector<stage::MeshPart> faces;
    // The width is that of the level generator. Where the map is smaller, the spots outside it
    // have type -1 and get no face.
    const int width = levelGenerator::instance()->width;
    for (int z = 0; z < width; ++z)
        for (int x = 0; x < width; ++x)
            if (IsSpotEnabled(x, height, z)) {
                const stage::Vector3 spot{float(x), float(height), float(z)};
                // The default rotation, a quarter turn about x, makes a quad that looked against z
                // look up.
                faces.push_back({quad, 0, stage::Matrix4::trs(spot + offset, rotation)});
            }

    upperFaceGO->setActive(true);
    const auto mesh = stage::makeAsset<stage::Mesh>();
    stage::combineMeshes(*mesh, faces, stage::Combine::merged);
    mesh->name = "UpperFaceMesh";
    upperFaceGO->component<stage::MeshHolder>()->setSharedMesh(mesh);
    upperFaceGO->component<SerializeMesh>()->Serialize();
    // A missing material is only logged: the mesh has been set and serialized by then.
    if (!material) stage::log("用来生成顶面面片的Material为空: 请给一个Material!");
    upperFaceGO->component<stage::MeshRenderer>()->setSharedMaterial(material);
}

} // namespace voxel
