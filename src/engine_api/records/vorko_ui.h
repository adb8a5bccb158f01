// Records and enumerations of the Vorko UI.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Names the numbers for the choices of the Vorko UI and lays out its sprite and colour records.
// Several lists resemble those of the sandbox UI but are numbered differently, so a value must go
// from one family to the other by name. Two lists are built from bits, the alignments and font
// styles of TMP texts; the others that leave out their values count up from 0.
enum class eVorkoUIGradientMode : std::int32_t { kBlend, kFixed };
enum class eVorkoUIToggleTransition : std::int32_t { kNone, kFade };
enum class eVorkoUIVideoPlayerAspectRatio : std::int32_t {
    kNoScaling,
    kFitVertically,
    kFitHorizontally,
    kFitInside,
    kFitOutside,
    kStretch
};
enum class eVorkoUIVideoPlayerSource : std::int32_t { kVideoClip, kUrl };
enum class eVorkoUIVideoPlayerTimeReference : std::int32_t { kFreerun, kInternalTime, kExternalTime };
// `kAPIOnly` is 3 here but 4 in `eVorkoUIVideoPlayerRenderMode`.
enum class eVorkoUIVideoPlayerAudioOutputMode : std::int32_t { kNone, kAudioSource, kDirect, kAPIOnly };
enum class eVorkoUIVideoPlayerRenderMode : std::int32_t {
    kCameraFarPlane,
    kCameraNearPlane,
    kRenderTexture,
    kMaterialOverride,
    kAPIOnly
};
enum class eStartTypewriterMode : std::int32_t { kFromScriptOnly, kOnEnable, kOnShowText, kAutomaticallyFromAllEvents };
enum class eDisappearanceOrientation : std::int32_t { kSameAsTypewriter, kInverted };
enum class eTimeScale : std::int32_t { kScaled, kUnscaled };
enum class eUpdateMode : std::int32_t { kAuto, kManual };
enum class eHorizontalExpandStartType : std::int32_t { kLeft, kMiddle, kRight };
enum class eVorkoUISoftMaskSource : std::int32_t { kGraphic, kSprite, kTexture };
enum class eUIImageType : std::int32_t { kSimple, kSliced, kTiled, kFilled };
enum class eVorkoUIHorizontalWrapMode : std::int32_t { kWrap, kOverflow };
// `kOverflow` is 1 here, as in the horizontal mode, but 0 in `eVorkoUITMPTextOverflowModes`.
enum class eVorkoUIVerticalWrapMode : std::int32_t { kTruncate, kOverflow };
// Row times 3 plus column, both from 0: `kMiddleRight` is 1 * 3 + 2 = 5.
// `eLayoutGroupChildAlignment` counts the same way, while `eVorkoUITMPAlignment` uses flags.
enum class eUITextAlignment : std::int32_t {
    kUpperLeft,
    kUpperCenter,
    kUpperRight,
    kMiddleLeft,
    kMiddleCenter,
    kMiddleRight,
    kLowerLeft,
    kLowerCenter,
    kLowerRight
};
// The numbers 0 to 3 match the lowest two bits of `eVorkoUITMPFontStyle`: `kBoldAndItalic` is 1 +
// 2.
enum class eUITextFontStyle : std::int32_t { kNormal, kBold, kItalic, kBoldAndItalic };
enum class eUIScrollRectScrollbarVisibility : std::int32_t { kPermanent, kAutoHide, kAutoHideAndExpandViewport };
// `eScrollViewMovementType` starts with `Elastic` instead, so the same number means another
// movement there: 0 is unrestricted here and elastic there.
enum class eUIScrollRectMovementType : std::int32_t { kUnrestricted, kElastic, kClamped };
// `kNone` is 0 here but 2 in `eUITransition`.
enum class eUISelectableTransition : std::int32_t { kNone, kColorTint, kSpriteSwap, kAnimation };
enum class eUIScrollBarDirection : std::int32_t { kLeftToRight, kRightToLeft, kBottomToTop, kTopToBottom };
enum class eVorkoUISafePaddingEdgeEvaluationMode : std::int32_t { On, Balanced, Off };
enum class eVorkoUISafePaddingOrientationType : std::int32_t { Single, Dual };
enum class eVorkoUIFitMode : std::int32_t { Unconstrained, MinSize, PreferredSize };
// The low bit picks the right side and the next one the lower: `kLowerRight` is 2 + 1 = 3.
enum class eVorkoUIGridLayoutCorner : std::int32_t { kUpperLeft, kUpperRight, kLowerLeft, kLowerRight };
enum class eVorkoUIGridLayoutAxis : std::int32_t { kHorizontal, kVertical };
enum class eVorkoUIGridLayoutConstraint : std::int32_t { kFlexible, kFixedColumnCount, kFixedRowCount };
enum class eLayoutGroupChildAlignment : std::int32_t {
    kUpperLeft,
    kUpperCenter,
    kUpperRight,
    kMiddleLeft,
    kMiddleCenter,
    kMiddleRight,
    kLowerLeft,
    kLowerCenter,
    kLowerRight
};
enum class eUIImageFillMethod : std::int32_t { kHorizontal, kVertical, kRadial90, kRadial180, kRadial360 };
enum class eUIInputFieldLineType : std::int32_t { kSingleLine, kMultiLineSubmit, kMultiLineNewline };
enum class eUIInputFieldContentType : std::int32_t {
    kStandard,
    kAutocorrected,
    kIntegerNumber,
    kDecimalNumber,
    kAlphanumeric,
    kName,
    kEmailAddress,
    kPassword,
    kPin,
    kCustom
};
// Not interchangeable with the content type: `kPassword` is 2 here and 7 there, where 2 is
// `kIntegerNumber`.
enum class eUIInputFieldInputType : std::int32_t { kStandard, kAutoCorrect, kPassword };
enum class eUIVorkoJoystickType : std::int32_t { kFixed, kFloating, kDynamic };
enum class eUIVorkoAxisOptions : std::int32_t { kBoth, kHorizontal, kVertical };
enum class eVorkoUIAspectMode : std::int32_t {
    None,
    WidthControlsHeight,
    HeightControlsWidth,
    FitInParent,
    EnvelopeParent
};
enum class eVorkoUITMPTextureMappingOptions : std::int32_t { kCharacter, kLine, kParagraph, kMatchAspect };
enum class eVorkoUITMPTextOverflowModes : std::int32_t {
    kOverflow,
    kEllipsis,
    kMasking,
    kTruncate,
    kScrollRect,
    kPage,
    kLinked
};
enum class eVorkoUITMPVertexSortingOrder : std::int32_t { kNormal, kReverse };
enum class eCanvasRenderMode : std::int32_t { kScreenSpaceOverlay, kScreenSpaceCamera, kWorldSpace };
enum class eCanvasUIScaleMode : std::int32_t { kConstantPixelSize, kScaleWithScreenSize, kConstantPhysicalSize };
enum class eCanvasPhysicsUnit : std::int32_t { kCentimeters, kMillimeters, kInches, kPoints, kPicas };
enum class eCanvasScreenMatchMode : std::int32_t { kMatchWidthOrHeight, kExpand, kShrink };

// The flag of a row and that of a column.
enum class eVorkoUITMPAlignment : std::int32_t {
    // The low byte is the column, from 0x01 for left to 0x20 for geometry; the byte above is the
    // row, from 0x100 for top to 0x2000 for capline. So 0x101 is top 0x100 with left 0x01. 0 has
    // neither flag and is no named alignment.
    kTopLeft = 0x101,
    kTop = 0x102,
    kTopRight = 0x104,
    kTopJustified = 0x108,
    kTopFlush = 0x110,
    kTopGeoAligned = 0x120,
    // The middle row, 0x200, goes unnamed in most of its names: `kRight` is 0x200 + 0x04.
    kLeft = 0x201,
    kCenter = 0x202,
    kRight = 0x204,
    kJustified = 0x208,
    kFlush = 0x210,
    kCenterGeoAligned = 0x220,
    kBottomLeft = 0x401,
    kBottom = 0x402,
    kBottomRight = 0x404,
    kBottomJustified = 0x408,
    kBottomFlush = 0x410,
    kBottomGeoAligned = 0x420,
    kBaselineLeft = 0x801,
    kBaseline = 0x802,
    kBaselineRight = 0x804,
    kBaselineJustified = 0x808,
    kBaselineFlush = 0x810,
    kBaselineGeoAligned = 0x820,
    kMidlineLeft = 0x1001,
    kMidline = 0x1002,
    kMidlineRight = 0x1004,
    kMidlineJustified = 0x1008,
    kMidlineFlush = 0x1010,
    kMidlineGeoAligned = 0x1020,
    kCaplineLeft = 0x2001,
    kCapline = 0x2002,
    kCaplineRight = 0x2004,
    kCaplineJustified = 0x2008,
    kCaplineFlush = 0x2010,
    kCaplineGeoAligned = 0x2020
};

// Bits of a text's font styles.
enum class eVorkoUITMPFontStyle : std::int32_t {
    // No bit set, so it can be compared with but not tested for by a mask.
    kNormal = 0,
    // Styles add up: bold, italic and underline together are 1 + 2 + 4 = 7. An `enum class` has no
    // `|` of its own, so joining them takes casts to the integer and back.
    kBold = 1,
    kItalic = 2,
    kUnderline = 4,
    kLowerCase = 8,
    kUpperCase = 16,
    kSmallCaps = 32,
    kStrikethrough = 64,
    kSuperscript = 128,
    kSubscript = 256,
    kHighlight = 512
};

// Ten numbers of 4 bytes, 40 bytes without gaps. A zeroed record does not say "no sprite", since
// its `__texture` is 0; that takes a negative number.
struct sVorkoUISprite {
    float __pixelsPerUnit;
    std::int32_t __texture; // below 0: no sprite
    sVector4 border;        // left, bottom, right, top
    sVector4 rect;          // x, y, width, height
};
// Four whole sprites by value, 160 bytes; a state without a picture still fills its place.
struct sVorkoUISpriteState {
    sVorkoUISprite disabledSprite, highlightedSprite, pressedSprite, selectedSprite;
};
// The pressed colour comes before the highlighted one, the other way round than in
// `sVorkoUISpriteState`. Both are `sColor`, so a list of initial values in the wrong order would
// compile and swap them.
struct sVorkoUIColorBlock {
    float __colorMultiplier, __fadeDuration;
    sColor normalColor, pressedColor, highlightedColor, disabledColor, selectedColor;
};

} // namespace kestrevan::sandbox::binding
