// From a level of detail of the engine to a mesh that shows it.
#pragma once
#include "bindings/resources/mesh_data.h"
#include "stage/graphics/mesh.h"

namespace render_host {

// Each of these takes an empty mesh.
void fillMesh(stage::Mesh& mesh, const engine::MeshLevel& level, bool isCharacter);
// For characters that the engine puts together while it runs: 56 bytes a vertex. Their bounds are told elsewhere.
void fillMeshCompactly(stage::Mesh& mesh, const engine::MeshLevel& level);
// A triangle without an area, for what has nothing to show yet.
void fillWithPlaceholder(stage::Mesh& mesh);

} // namespace render_host
