// The meshes of a node. Their vertices lie where the surface crosses the edges of the node's cells, and are in all
// levels the same: those of a coarser one are some of those of a finer one.
#pragma once
#include "native/terrain/volume.h"

namespace terrafel {

struct Surface {
    std::vector<native::TerrainVertex> ground;
    std::vector<native::TerrainWaterVertex> water; // either of them
    std::vector<std::uint16_t> indices;

    std::size_t size() const { return ground.size() + water.size(); }
    // Keeps the room for the next.
    void clear() {
        ground.clear();
        water.clear();
        indices.clear();
    }
};

// Within the node. It ends on the node's faces in a line that neighbours of the same level share.
void makeSurface(const Volume& volume, const Node& node, Surface& surface);
// On one of its six faces: closes what is open between that line and the straighter one of a neighbour that is a level
// coarser.
void makeJoin(const Volume& volume, const Node& node, int face, Surface& surface);

} // namespace terrafel
