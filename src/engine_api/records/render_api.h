// Enumerations of the render host's callbacks.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Names the numbers for shapes, materials, gizmos, sky and screen that pass between us and the
// render host. They carry no logic; what must hold is the numbering, which runs on from 0 or from
// the last value written out.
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
enum class eUVSpreadType : std::int32_t { kModelUV, kLocalSpaceUV, kWorldSpaceUV };
// The place is the number: `kBrick` is 0, `kCustom` 49 and `kMaterialV2` 51. A new material can go
// only at the end without renumbering others.
enum class eMaterialType : std::int32_t {
    kBrick,
    kBronze,
    kChrome,
    kConcrete,
    kFabric,
    kGlass,
    kGrass,
    kLeather,
    kLuminous,
    kMetal,
    kMoss,
    kPlastic,
    kRubber,
    kRust,
    kSlate,
    kSnow,
    kThreadplate,
    kWater,
    kCartoonWater,
    kWood,
    kWicker,
    kBrush,
    kRoofing,
    kPlainTiles,
    kMarble,
    kParquetChevron,
    kLava,
    kIce,
    kCompositeDecking,
    kDesertSand,
    kWrinkledPlastic,
    kTreeBark,
    kGranite,
    kTerrazzo,
    kPorousRock,
    kSubwayTiles,
    kStoneWall,
    kAsphalt,
    kRiverPebbles,
    kMudCracked,
    kRealGlass,
    kFrostedGlass,
    kBrokenGlass,
    kSandStone,
    kWrinkledPaper,
    kGeneric,
    kRoughCutout,
    kSmoothCutout,
    kVertexColor,
    kCustom,
    KWaterfall,
    kMaterialV2
};
enum class eTextureUsage : std::int32_t { Albedo, Normal, Physics };
// 0 has no name here, so a zeroed field is not `Character`.
enum class eTextureArrayGroup : std::int32_t { Character = 1 };
// The callbacks take it as a plain int.
enum class eGizmoType : std::int32_t {
    kNone,
    kSelect,
    kTranslate,
    kRotate,
    kResize,
    kMultiSelect,
    kSelectFrame,
    kGroupCenter,
    kStartPortal,
    kRound,
    kWrapBound,
    kFrameBound,
    kTranslateArrow,
    kTranslatePlane,
    kRotateQuarterRing,
    kRotateRing,
    kRotateRingArrow,
    kRotateRingText,
    kLine,
    kCube,
    kBone,
    // 21 is left out: `kBone` is 20, and without the written value this and the names behind it
    // would slip down by one.
    kProgressBar = 22,
    kRenderInfo,
    kMirror,
    kNavMesh,
    // 26 is left out as well, so the icons start at 28 and `kWireFrame` is 36.
    kDeferredDecalProjector = 27,
    kIconSpotLight,
    kIconPointLight,
    kIconCamera,
    kIconStartPortal,
    kIconAudioSource,
    kIconBaseParticle,
    kElectronStartPortal,
    kIconSurfaceUI,
    kWireFrame
};
enum class eSkySourceType : std::int32_t { Color, Gradient };
// `Color` is 2 here but 0 in `eSkySourceType`; only `Gradient` has the same number, 1, in both.
enum class eAmbientMode : std::int32_t { Skybox, Gradient, Color, Custom };
enum class eSpaceType : std::int32_t { kDefaultSpace, kArchetypeSpace, kGizmoSpace };
enum class eLowPolyExtension : std::int32_t {
    kExtrude,
    kScaleExtrude,
    kCut,
    kLoopCut,
    kNoise,
    kMirror,
    kColoring,
    // The empty choice comes last, as 7; a zeroed field means `kExtrude`.
    kNoExtension
};
enum class eScreenOrientation : std::int32_t {
    kPortrait = 1,
    kLandscapeLeft = 4,
    kLandscapeRight = 8,
    // Values combine as bits: 12 is 4 + 8, both landscapes.
    kLandscapeSensor = 12,
    // All four low bits, 1 + 2 + 4 + 8; the 2 has no name of its own.
    kSensor = 15
};
enum class eUiAsyncPropertyType : std::int32_t { kPreferredSize, kScreenPosition, kItemViewIndex, kDataIndex };

} // namespace kestrevan::sandbox::binding
