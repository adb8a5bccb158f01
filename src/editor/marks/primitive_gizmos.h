// Handles that tools of the editor make for themselves. Their colours are masks: 0 red, 1 green, 2 blue, at half the
// strength without `highlighted`.
#pragma once
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/material.h"

namespace editor {

enum class MeshType { None = -1, Cube, Sphere, Cylinder, Cone, Wedge, CornerWedge };

struct MeshObject : stage::Component {}; // marks those of CreateMeshObject

namespace PrimitiveGizmos {

using render_host::Object;
using stage::Vector3;

inline constexpr int highlighted = 0x1000;

// Made once for each mask, whatever the colour.
stage::Asset<stage::Material> unlitMaterial(const stage::Color& color, int mask);
// Other colours leave it as it is.
void UpdateGizmoColor(const Object& object, int mask);
void UpdateAudioSourceGizmoColor(const Object& object, int mask);

// None for kind 0; kinds without a look of their own are empty objects.
Object CreateGizmo(const std::string& name, const Vector3& position, engine::eGizmoType type, int mask);
Object CreateGroupCenter(const Vector3& position);
Object CreateCube(const std::string& name, const Vector3& position, const stage::Color& color);
Object CreateMeshObject(const std::string& name, const Vector3& position);
void UpdateMeshType(const Object& object, MeshType type);

// Angles in radians at which a ring has marks: so far apart from 0 on, the same way from both sides.
std::vector<float> getGapArray(float gapSize);
// Three rings and, where they are shown, marks on one of them: 0 the one round x, 1 round y, 2 round z. Marks stay as
// they are until they have been hidden.
Object UpdateGizmoLine(Object object, const Vector3& scale, const Vector3& position, const Vector3& angles,
                       bool showGapLine, float gapSize, int ring, float startAngle);

} // namespace PrimitiveGizmos
} // namespace editor
