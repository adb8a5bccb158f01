// The scene object of a node of the library's octree. It has the node's mesh, and below it those of the six sides on
// which it meets a coarser neighbour.
#pragma once
#include "stage/graphics/property_block.h"
#include "stage/scene/scene_object.h"
#include "terrain/volumes/terrafel_dll.h"

namespace terrain {

class Volume;
class VolumeRenderer;
class VolumeCollider;

class OctreeNode : public stage::Component {
public:
    using Object = stage::Ref<stage::SceneObject>;

    // Up to which of the library's changes it was brought.
    std::uint32_t structureLastSynced = 0, propertiesLastSynced = 0, meshLastSynced = 0, nodeAndChildrenLastSynced = 0;
    bool renderThisNode = false;
    stage::Vector3 lowerCorner;
    Object children[8]; // as the library numbers them: x * 4 + y * 2 + z
    Object transitions[6];
    std::uint32_t height = 0, cornerID = 0, transitionCode = 0;
    std::string baseName;
    std::int16_t cppIndex = 0;
    stage::PropertyBlock materialProperty;

    static Object CreateOctreeNode(NodeHandle handle, const Object& parent, eVolumeType kind);
    // Brings the node and all below it up to date, depth first, as far as the budget of meshes goes.
    void syncNode(std::uint32_t& budget, NodeHandle handle, const Volume& volume);
    void syncNodeWithVolumeRenderer(const VolumeRenderer& renderer, bool processChildren);
    void syncNodeWithVolumeCollider(const VolumeCollider& collider, bool processChildren);

protected:
    void leaving() override;

private:
    static constexpr int meshes = 7;
    const Object& objectOf(int mesh) const { return mesh == 0 ? object() : transitions[mesh - 1]; }
    bool isWanted(int mesh) const;
    void copyProperties(const TfOctreeNode& node);
    void makeMeshes(NodeHandle handle, eVolumeType kind);
    void dropMeshes();
    void syncStructure(const TfOctreeNode& node, eVolumeType kind);
    void eachChild(auto visit) const;
};

} // namespace terrain
