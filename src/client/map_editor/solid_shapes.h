// The shapes of cells that grow together.
#pragma once
#include "native/engine/builders/mesh.h"

namespace client {

// What shows of them round a point where eight of them meet. The mask tells which are there, as for
// `standin::cornerPiece`.
using SolidPiece = standin::MeshLevel (*)(unsigned mask);
// Of a roof: where it rises by one cell it is a slope, from the middle of a side to the middle of a top.
standin::MeshLevel roofPiece(unsigned mask);

// All that these cells show, with sides as long as said. The middle is that of cell (0, 0, 0).
standin::MeshLevel solid(const std::vector<stage::Int3>& cells, SolidPiece piece, float side = 1,
                         const stage::Vector3& middle = {});
// Squares of cells, the lowest first, each of which reaches so far from the middle.
std::vector<stage::Int3> layers(std::initializer_list<int> reach);

} // namespace client
