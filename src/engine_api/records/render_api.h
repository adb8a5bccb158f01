// Enumerations of the render host's callbacks.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class ePrimitiveShape : std::int32_t {
    kShapeBox,
    kShapeSphere,
    kShapeCylinder,
    kShapeCone,
    kShapeWedge,
    kShapeCornerWedge,
    kShapeCapsule,
    kShapeEllipsoid
};
enum class eShadowMode : std::int32_t { Off, On, TwoSided, ShadowsOnly };

} // namespace kestrevan::sandbox::binding
