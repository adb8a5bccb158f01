// Some of what the engine fixes, written out by hand: wrappers and stand-in come from the same lists and records and
// would agree on a wrong one.
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/environment/classes.h"
#include "bindings/gameplay/classes.h"
#include "bindings/particles/classes.h"
#include "bindings/render/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/sandbox_ui/classes.h"
#include "bindings/scene/classes.h"
#include "bindings/vorko_ui/classes.h"
#include <cstddef>
#include <gtest/gtest.h>

namespace engine {

// The names follow the Itanium C++ ABI: each part has its length in front and the parameter types
// come last, so name, nesting and signature are all compared. A lookup that throws fails the test
// for that entry, which is printed, and the loop goes on.
TEST(Entries, AreCalledAsTheEngineCallsThem) {
    // In 35registerBindingDelegate_mirelUpdateEPFvPvE the name has 24 + 11 = 35 characters, and
    // its parameter is a pointer to a function that takes void* and returns nothing. Entries with
    // __return_first_param_ write their result through a reference given first, as getGuid does
    // with a sGuid. Odd spellings such as getRemapthAt and getPlatFormTextureId are part of the
    // symbol, so correcting one would make the lookup miss.
    for (const char* entry : {
             "_ZN9kestrevan7sandbox7binding12sBindingBase7getTypeEv",
             "_ZN9kestrevan7sandbox7binding10ssMirelApi9_instanceEv",
             "_ZN9kestrevan7sandbox7binding10ssMirelApi25sendInputFieldTextChangedEPiPKcS3_PbS6_i",
             "_ZN9kestrevan7sandbox7binding10ssMirelApi35registerBindingDelegate_mirelUpdateEPFvPvE",
             "_ZN9kestrevan7sandbox7binding10ssMirelApi34registerBindingDelegate_gizmoHoverEPFvPvPNS1_"
             "11cGameEntityEiS5_iE",
             "_ZN9kestrevan7sandbox7binding15sMirelRenderApi45registerBindingDelegate_hasMaterialPropertiesEPFbPvPKcS5_"
             "S5_E",
             "_ZN9kestrevan7sandbox7binding15sMirelRenderApi39unregisterBindingDelegate_createTextureEv",
             "_ZN9kestrevan7sandbox7binding11cGameEntity4nameEv",
             "_ZN9kestrevan7sandbox7binding11cGameEntity28__return_first_param_getGuidERNS1_5sGuidE",
             "_ZN9kestrevan7sandbox7binding11cGameEntity29get_sTeamJoinedEventCOmponentEv",
             "_ZN9kestrevan7sandbox7binding11sBindingApi11getInstanceEv",
             "_ZN9kestrevan7sandbox7binding8sSandbox10findObjectENS1_5sGuidE",
             "_ZN9kestrevan7sandbox7binding15sSandboxManager9_instanceEv",
             "_ZN9kestrevan7sandbox7binding10sTransform52__return_first_param_api_getWorldRotationEulerDegreeERNS1_"
             "12sEulerDegreeE",
             "_ZN9kestrevan7sandbox7binding17sMaterialParamSet17getKeywordByIndexEj",
             "_ZN9kestrevan7sandbox7binding17sMaterialParamSet36__return_first_param_getHDRColorByIDERNS1_"
             "9sHDRColorEii",
             "_ZN9kestrevan7sandbox7binding6sCurve34__return_first_param_getKeyframeAtERNS1_9sKeyframeEi",
             "_ZN9kestrevan7sandbox7binding15sLightComponent14get_brightnessEv",
             "_ZN9kestrevan7sandbox7binding25sReflectionProbeComponent10setCubemapEPvi",
             "_ZN9kestrevan7sandbox7binding25sVolumetricLightComponent14updateProgressEPKcS4_f",
             "_ZN9kestrevan7sandbox7binding13sMeshResource10getIndicesEiPii",
             "_ZN9kestrevan7sandbox7binding13sMeshResource22getVerticesBoneWeightsEiPfi",
             "_ZN9kestrevan7sandbox7binding13sMeshResource6getUVsEiiPvi",
             "_ZN9kestrevan7sandbox7binding13sMeshResource33__return_first_param_boneBindPoseERNS1_10sMatrix4x4Ei",
             "_ZN9kestrevan7sandbox7binding13sMeshResource18updateBoneBindPoseEiNS1_10sMatrix4x4ES3_",
             "_ZN9kestrevan7sandbox7binding15sResourceSystem25isLODEnabledForCurrentMapEPNS1_8sSandboxE",
             "_ZN9kestrevan7sandbox7binding20sBaseTextureResource26extractTextureDataForMirelEPhjj",
             "_ZN9kestrevan7sandbox7binding20sBaseTextureResource32__return_first_param_GetAvgColorERNS1_6sColorE",
             "_ZN9kestrevan7sandbox7binding26sPlayerExpressionComponent19getFacialExpressionEv",
             "_ZN9kestrevan7sandbox7binding22sBaseParticleComponent11getTemplateEv",
             "_ZN9kestrevan7sandbox7binding21sTrailEffectComponent24api_getPlatFormTextureIdEv",
             "_ZN9kestrevan7sandbox7binding20sParticleNoiseModule12getRemapthAtEi",
             "_ZN9kestrevan7sandbox7binding15sGizmoComponent12get_ColorIntEv",
             "_ZN9kestrevan7sandbox7binding17sTerrainComponent11recordPreOpEiiiiiib",
             "_ZN9kestrevan7sandbox7binding20sVoxelSpotDefinition13getMeshConfigEi",
             "_ZN9kestrevan7sandbox7binding18sAudioCommandGroup15getCommandEventEi",
             "_ZN9kestrevan7sandbox7binding19sAudioEventInstance32__return_first_param_getSenderIdERNS1_5sGuidE",
             "_ZN9kestrevan7sandbox7binding22sUiTouchEventComponent16receiveTouchInfoEPfS3_S3_S3_S3_S3_S3_PiS4_S4_i",
             "_ZN9kestrevan7sandbox7binding18sUiWidgetComponent34__return_first_param_get_addedSizeERNS1_8sVector2E",
             "_ZN9kestrevan7sandbox7binding20sUiScrollerComponent24api_setScrollbarPositionENS1_18eScrollbarPositionE",
             "_ZN9kestrevan7sandbox7binding27sVorkoUIInputFieldComponent15onValidateInputEPKcit",
             "_ZN9kestrevan7sandbox7binding16sVorkoUIGradient12getColorKeysEPPf",
             "_ZN9kestrevan7sandbox7binding23sVorkoUICanvasComponent44registerBindingDelegate_mirel_set_"
             "renderModeEPFvPviNS1_17eCanvasRenderModeEE",
             "_ZN9kestrevan7sandbox7binding22sVorkoUIImageComponent37registerBindingDelegate_setNativeSizeEPFvPviE",
             "_ZN9kestrevan7sandbox7binding25sVorkoUIDropdownComponent41registerBindingDelegate_mirel_set_"
             "optionsEPFvPviPNS1_18sVorkoUIOptionDataEiE",
         })
        EXPECT_NO_THROW(bridge::binding.find(entry)) << entry;
}

// The tree of the classes is flatter than their names suggest.
static_assert(std::is_base_of_v<sTransform, sRegularTransform>);
// is_base_of_v holds for any ancestor, so these lines fix what a wrapper descends from, not who
// its direct parent is. They are checked while compiling, and a failing one stops the build of
// these tests.
static_assert(std::is_base_of_v<cNodeObject, cStaticSpaceFolderObject>);
static_assert(std::is_base_of_v<cMeshObject, cLowPolyObject>);
// cWater is a cPostProcessing and cWaterObject is none, in spite of the shared word.
static_assert(std::is_base_of_v<cPostProcessing, cWater> && !std::is_base_of_v<cPostProcessing, cWaterObject>);
static_assert(std::is_base_of_v<sMaterialComponent, sWaterMaterialComponent>);
static_assert(std::is_base_of_v<sPhysicsComponent, sWaterPhysicalComponent>);
// The negated lines matter as much: with a base too many, passing such an object to the base's
// functions could compile.
static_assert(!std::is_base_of_v<sSkyComponent, sSkydomeComponent>);
static_assert(!std::is_base_of_v<sWindBaseComponent, sGlobalWindComponent>);
static_assert(!std::is_base_of_v<sVolumeComponent, sVolumeBuilderComponent>);
static_assert(!std::is_base_of_v<cTween, cTweenObject>);
// This class and the next two stand apart from sComponent, so a function that takes a sComponent
// does not cover them, whatever their names say.
static_assert(!std::is_base_of_v<sComponent, sBatchPrepareObject>);
static_assert(!std::is_base_of_v<sComponent, sVector3ValueComponent>);
static_assert(!std::is_base_of_v<sComponent, sVehicleComponent>);
// Hinge and rope part here: what is written for sConstraintComponent covers the first and not the
// second.
static_assert(std::is_base_of_v<sConstraintComponent, sConstraintHingeComponent>);
static_assert(!std::is_base_of_v<sConstraintComponent, sConstraintRopeComponent>);
// The capital O in COmponent is part of the class name, as in get_sTeamJoinedEventCOmponent above.
static_assert(std::is_base_of_v<sBaseEventComponent, sTeamJoinedEventCOmponent>);
static_assert(!std::is_base_of_v<cBaseEventObject, cKeyboardEventObject>);
// cClan counts as a gizmo and cDataStoreObject as a folder, which their names don't tell.
static_assert(std::is_base_of_v<cGizmo, cClan> && std::is_base_of_v<cFolderObject, cDataStoreObject>);
static_assert(!std::is_base_of_v<sGenericResource, sImageResource>);
static_assert(!std::is_base_of_v<sBaseTextureResource, sTextureResource>);
static_assert(!std::is_base_of_v<cGizmo, cGizmoLine> && !std::is_base_of_v<cGizmoEx, cGizmoLine>);
static_assert(!std::is_base_of_v<cUiBaseObject, cUiSurfaceUiObject> && !std::is_base_of_v<cUiBaseObject, cUiGizmo>);
static_assert(!std::is_base_of_v<sUiImageComponent, sUiInputFieldComponent>);
static_assert(!std::is_base_of_v<sComponent, sLocalizationButtonMapComponent>);
static_assert(!std::is_base_of_v<sVorkoUILayoutGroupComponent, sVorkoUIGridLayoutGroupComponent>);
static_assert(std::is_base_of_v<sRenderComponent, sParticleRenderComponent>);

// Offsets are in bytes and rise from 36 to 452 through the record. A field added, dropped or
// resized ahead of a checked one shifts it, unless padding takes up the change, and the first
// assertion that fails tells which stretch to look at.
static_assert(offsetof(sPostProcessingData, ambientOcclusion_debug) == 36);
static_assert(offsetof(sPostProcessingData, bloom_color) == 64);
static_assert(offsetof(sPostProcessingData, chromaticAberration_rotation) == 88);
static_assert(offsetof(sPostProcessingData, colorGrading_colorFilter) == 148);
static_assert(offsetof(sPostProcessingData, colorGrading_lut) == 232);
// A change behind this field leaves 264 true and can show at lightShaft_bloomTint, 100 bytes on.
static_assert(offsetof(sPostProcessingData, depthOfField_focusDistance) == 264);
static_assert(offsetof(sPostProcessingData, lightShaft_bloomTint) == 364);
static_assert(offsetof(sPostProcessingData, radialBlur_center) == 404);
static_assert(offsetof(sPostProcessingData, water_waterColor) == 452);
// Two points fix the fog record, 32 bytes apart, so a change between them is told from one ahead
// of both.
static_assert(offsetof(sFogData, heightFogDensity) == 20 && offsetof(sFogData, heightFogColor) == 52);
// A four-byte mode is padded to 8, and a colour gradient of two ints and five pointers takes 48
// bytes with 64-bit pointers: 8 + 48 = 56.
static_assert(offsetof(sColorGradientVector2, colorGradientMax) == 56);
// The second colour gradient follows directly: 56 + 48 = 104.
static_assert(offsetof(sColorGradientVector2, alphaGradientMin) == 104);
// Mode, count and constant fill 12 bytes; the pointer needs alignment to 8 and so begins at 16.
static_assert(offsetof(sAlphaGradient, alphas) == 16);
static_assert(offsetof(sVorkoUISprite, border) == 8 && offsetof(sVorkoUISpriteState, pressedSprite) == 80);
// pressedColor lies before highlightedColor, and 40 - 24 = 16 bytes is one colour of four floats.
static_assert(offsetof(sVorkoUIColorBlock, pressedColor) == 24 && offsetof(sVorkoUIColorBlock, highlightedColor) == 40);

} // namespace engine
