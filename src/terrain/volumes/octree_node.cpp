/*
 * Mirrors the library's octree as scene objects and renews only what has changed. `syncNode`
 * compares the library's change times with those stored in the node, then updates properties,
 * meshes and structure in that order before it goes down to the children. A budget shared by the
 * whole walk limits the mesh work, and unfinished nodes are taken up again by a later call.
 * Renderer and collider settings are passed on separately, either to one node or to the whole
 * subtree.
 */
#include "terrain/volumes/octree_node.h"
#include "render_host/materials/render_manager.h"
#include "stage/physics/ray_cast.h"
#include "terrain/volumes/mesh_conversion.h"
#include "terrain/volumes/utility.h"
#include "terrain/volumes/volume.h"

namespace terrain {
namespace {

using Object = OctreeNode::Object;
using render_host::RenderManager;

// By the numbering x * 4 + y * 2 + z, 4 is the neighbour along x, 2 along y and 1 along z.
constexpr int corners[] = {0, 4, 2, 6, 1, 5, 3, 7}; // along x first, then y, then z

Object newPart(std::string name, const Object& parent) {
    const Object part = stage::newObject(std::move(name), parent);
    part->layer = parent->layer;
    return part;
}

} // namespace

Object OctreeNode::CreateOctreeNode(NodeHandle handle, const Object& parent, eVolumeType kind) {
    const TfOctreeNode record = TerrafelDLL::GetOctreeNode(handle);
    const std::string name = stage::format("OctreeNode ({0}, {1}, {2})", record.posX, record.posY, record.posZ);
    const Object object = newPart(name, parent);
    const auto node = object->add<OctreeNode>();
    node->lowerCorner = Vector3i(record.posX, record.posY, record.posZ);
    node->baseName = name;
    const auto above = parent->component<OctreeNode>();
    // Positions are relative to the node above, so they add up to the true corner: a child at (48,
    // 0, 16) below a node at (32, 0, 0) is placed at (16, 0, 16). The root takes its corner as it
    // is.
    object->setLocalPosition(above ? node->lowerCorner - above->lowerCorner : node->lowerCorner);
    // Cubes get no side parts, so code that walks over all seven meshes has to allow for missing
    // ones.
    if (kind != eVolumeType::kColoredCubesVolume)
        for (int side = 0; side < 6; ++side) node->transitions[side] = newPart(std::to_string(side), object);
    if (const auto manager = RenderManager::Instance()) manager->RegisterTerrainRender(object);
    return object;
}

void OctreeNode::leaving() {
    if (RenderManager::HasInstance()) RenderManager::Instance()->UnregisterTerrainRender(object());
}

// The budget counts nodes, not meshes: renewing all seven meshes of a node costs 1, and so does
// dropping them. With a budget of 2, a root and its first child can be renewed; the other children
// wait for a later call.
void OctreeNode::syncNode(std::uint32_t& budget, NodeHandle handle, const Volume& volume) {
    const TfOctreeNode node = TerrafelDLL::GetOctreeNode(handle);
    if (nodeAndChildrenLastSynced >= node.nodeOrChildrenLastChanged) return;
    const auto renderer = volume.object()->component<VolumeRenderer>();
    const auto collider = volume.object()->component<VolumeCollider>();

    const bool otherProperties = propertiesLastSynced < node.propertiesLastChanged;
    // Comes before the meshes, because their conversion uses `height` and their visibility uses
    // `transitionCode`.
    if (otherProperties) copyProperties(node);
    bool otherMeshes = false;
    if (meshLastSynced < node.meshLastChanged && budget > 0) {
        // Without a renderer on the volume the meshes are dropped even if the library has some.
        otherMeshes = node.hasMesh == 1 && renderer;
        if (otherMeshes)
            makeMeshes(handle, volume.type());
        else
            dropMeshes();
        meshLastSynced = TerrafelDLL::GetCurrentTime();
        --budget;
    }
    // No recursion here, since the walk below reaches the children itself.
    if (renderer && (otherProperties || otherMeshes)) syncNodeWithVolumeRenderer(*renderer, false);
    if (collider && otherProperties) syncNodeWithVolumeCollider(*collider, false);
    // Children created here are still visited in this pass.
    if (structureLastSynced < node.structureLastChanged) syncStructure(node, volume.type());
    eachChild([&](const Object& child, int corner) {
        if (budget > 0) child->component<OctreeNode>()->syncNode(budget, node.children[corner], volume);
    });
    // A budget of 0 may mean that something below was skipped, so the node stays marked as out of
    // date. The next call walks through it again, but the separate times keep finished parts from
    // being redone.
    if (budget > 0) nodeAndChildrenLastSynced = TerrafelDLL::GetCurrentTime();
}

void OctreeNode::copyProperties(const TfOctreeNode& node) {
    cornerID = node.cornerID;
    renderThisNode = node.renderThisNode;
    transitionCode = node.transitionCode;
    cppIndex = node.cppIndex;
    height = node.height;
    // Built from `baseName`, so repeated updates do not make the name longer.
    object()->name =
        stage::format("{0},idx[{1}],h({2}),cn{{{3}}},ts({4})", baseName, cppIndex, height, cornerID, transitionCode);
    propertiesLastSynced = TerrafelDLL::GetCurrentTime();
}

void OctreeNode::makeMeshes(NodeHandle handle, eVolumeType kind) {
    for (int i = 0; i < (kind == eVolumeType::kColoredCubesVolume ? 1 : meshes); ++i) {
        const Object& part = objectOf(i);
        const auto holder = ExtensionMethods::GetOrAddComponent<stage::MeshHolder>(part);
        // An existing mesh is refilled instead of being replaced by a new one.
        const auto mesh = holder->sharedMesh() ? holder->sharedMesh() : stage::makeAsset<stage::Mesh>();
        MeshConversion::convert(TerrafelDLL::UnifiedGetMesh(handle, std::uint32_t(i)), kind, int(height), *mesh);
        holder->setSharedMesh(mesh);
        // Keeps only the side's digit, so "3" becomes "3vertC[120]" and a later update starts from
        // "3" again.
        if (i > 0) part->name = stage::format("{0}vertC[{1}]", part->name.substr(0, 1), mesh->vertexCount());
        ExtensionMethods::GetOrAddComponent<stage::MeshRenderer>(part);
    }
}

void OctreeNode::dropMeshes() {
    for (int i = 0; i < meshes; ++i)
        if (const Object& part = objectOf(i)) {
            stage::destroy(part->component<stage::MeshCollider>());
            stage::destroy(part->component<stage::MeshRenderer>());
            stage::destroy(part->component<stage::MeshHolder>());
        }
}

void OctreeNode::syncStructure(const TfOctreeNode& node, eVolumeType kind) {
    for (const int corner : corners) {
        Object& child = children[corner];
        const NodeHandle handle = node.children[corner];
        // Three cases: a child the library no longer has is destroyed, a new one is created, and
        // one that exists on both sides stays as it is.
        if (handle == native::noOctreeNode)
            stage::destroy(std::exchange(child, nullptr));
        else if (!child)
            child = CreateOctreeNode(handle, object(), kind);
    }
    structureLastSynced = TerrafelDLL::GetCurrentTime();
}

void OctreeNode::eachChild(auto visit) const {
    for (const int corner : corners)
        if (const Object& child = children[corner]) visit(child, corner);
}

bool OctreeNode::isWanted(int mesh) const {
    if (mesh == 0) return true;
    const auto holder = objectOf(mesh)->component<stage::MeshHolder>();
    // Bit mesh - 1 stands for the side. A code of 5, binary 101, selects meshes 1 and 3. The part
    // must exist, which the callers check first.
    return transitionCode >> (mesh - 1) & 1 && holder && holder->sharedMesh() &&
           holder->sharedMesh()->vertexCount() > 0;
}

void OctreeNode::syncNodeWithVolumeRenderer(const VolumeRenderer& volume, bool processChildren) {
    // The code differs from node to node while the material is shared, so it travels in the
    // property block.
    materialProperty.set("_TransitionCode", int(transitionCode));
    for (int i = 0; i < meshes; ++i) {
        const Object& part = objectOf(i);
        const auto renderer = part ? part->component<stage::MeshRenderer>() : nullptr;
        if (!renderer) continue;
        renderer->setEnabled(isWanted(i) && volume.enabled() && renderThisNode);
        renderer->setReceivesShadows(volume.receiveShadows());
        renderer->setShadowCasting(volume.castShadows() ? stage::ShadowCasting::on : stage::ShadowCasting::off);
        renderer->setSharedMaterial(volume.material());
        renderer->setBlock(materialProperty);
    }
    if (processChildren)
        eachChild([&](const Object& child, int) {
            child->component<OctreeNode>()->syncNodeWithVolumeRenderer(volume, true);
        });
}

void OctreeNode::syncNodeWithVolumeCollider(const VolumeCollider& volume, bool processChildren) {
    for (int i = 0; i < meshes; ++i) {
        const Object& part = objectOf(i);
        if (const auto collider = part ? part->component<stage::MeshCollider>() : nullptr)
            collider->setEnabled(isWanted(i) && volume.enabled() && renderThisNode);
    }
    if (processChildren)
        eachChild([&](const Object& child, int) {
            child->component<OctreeNode>()->syncNodeWithVolumeCollider(volume, true);
        });
}

} // namespace terrain
