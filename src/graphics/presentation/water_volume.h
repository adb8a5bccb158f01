// The surface of a body of water.
#pragma once
#include "stage/graphics/mesh.h"

namespace graphics {

class WaterVolume {
public:
    stage::Vector3 m_waterSize; // width, height and depth
    float m_waterQuadSegmentSize = 0;

    // A square on top of it.
    stage::Asset<stage::Mesh> generateMesh() const {
        const auto mesh = stage::makeAsset<stage::Mesh>();
        mesh->name = "Water Mesh Instance";
        std::vector<stage::Vector3> positions;
        std::vector<stage::Vector2> uvs;
        for (const float z : {0.f, 1.f})
            for (const float x : {0.f, 1.f}) {
                positions.push_back({m_waterSize.x * (x - 0.5f), m_waterSize.y / 2, m_waterSize.z * (z - 0.5f)});
                uvs.push_back({x / 2, z / 2});
            }
        mesh->setPositions(positions);
        mesh->setNormals(std::vector(4, stage::Vector3::up));
        mesh->setUv(0, uvs);
        mesh->setTriangles(std::vector<std::uint32_t>{0, 2, 1, 2, 3, 1});
        return mesh;
    }
};

} // namespace graphics
