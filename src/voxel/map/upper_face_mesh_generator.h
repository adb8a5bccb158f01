// Lays a mesh on top of the buildings of one layer of the map, on the object that holds the map.
#pragma once
#include "stage/graphics/renderer.h"
#include "voxel/map/mesh_combine.h"

namespace voxel {

class UpperFaceMeshGenerator : public stage::Script {
public:
    int height = 3; // the layer
    stage::Asset<stage::Material> material;
    float offsetY = 0.001f;                                          // above the cells
    stage::Vector3 offset;                                           // of each face; y follows from the above
    stage::Quaternion rotation = stage::Quaternion::euler(90, 0, 0); // of a face that stands upright at first

    // Finds what shows the faces below "Art", or makes it.
    void onStart() override;
    void GenerateUpperFaceMesh();
    // Whether a building stands there.
    bool IsSpotEnabled(int x, int y, int z) const;

private:
    stage::Ref<stage::SceneObject> upperFaceGO;
};

} // namespace voxel
