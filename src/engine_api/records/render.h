// Enumerations of cameras, materials and animation.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Names the numbers that stand for camera, material and animation choices. Where no value is
// written it follows from the place in the list, so a name put in the middle shifts all behind it.
enum class eCurveWrapMode : std::int32_t { kClamp, kRepeat, kPingPong };

enum class eMaterialParamType : std::int32_t {
    kInt,
    kFloat,
    kVector2,
    kVector3,
    kVector4,
    kColor,
    kTexture,
    kRange,
    kBool,
    kHDRColor,
    kFloatCurve,
    kColorCurve,
    // Stands apart from the run, which ends with `kColorCurve` at 11.
    kUnknow = 127
};

// Starts at 1, so a zeroed field holds neither projection.
enum class eProjectionMode : std::int32_t { KPerspective = 1, KOrthographic };
enum class eUsePipelineOption : std::int32_t { UsePipeline, On, Off };
// `Off` is 1 here but 2 in `eUsePipelineOption`: convert by name, not by cast.
enum class eUsePipelineOptionConservative : std::int32_t { UsePipeline, Off };

enum class eAnimationMode : std::int32_t {
    kNone,
    kPunch,
    kTwoHandedSword,
    kPistol,
    kRifle,
    kDagger,
    kOneHandedSword,
    kLauncher,
    kThrow,
    kGatling,
    kBow,
    kZombie1,
    kZombie2,
    kZombie3,
    kZombie4,
    kZombie5,
    kSubMachine,
    kSwim,
    kBasketBall
};
enum class eIKBodyPart : std::int32_t { kHead, kPelvis, kLeftHand, kRightHand, kLeftFoot, kRightFoot };
enum class eIKLodState : std::int32_t { kAll, kImportant, kNone };

} // namespace kestrevan::sandbox::binding
