// Enumerations of the sandbox UI. Many begin at 1.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Names the numbers for the choices of the sandbox UI's scroll views, texts, images and videos.
// Some lists start at 0 and others at 1, so look at the first name before casting a number or
// relying on a zeroed field.
enum class eShapedScreenAdaptation : std::int32_t { kNone, kCrop };
enum class eScrollBarType : std::int32_t { None, Horizontal, Vertical };
enum class eScrollBarShowType : std::int32_t { AlwaysShow, Hide, ShowWhenScrolling };
enum class eScrollViewMovementType : std::int32_t { Elastic, Clamped, Unrestricted };
// `kNone` is 2 here; 0 means `kColor`.
enum class eUITransition : std::int32_t { kColor, kImage, kNone };
enum class eScrollDirection : std::int32_t { Horizontal, Vertical };
enum class eScrollMovementType : std::int32_t { Elastic, Clamped };
enum class eScrollbarPosition : std::int32_t { Top, Bottom, Left, Right };
// Not the numbers of `eScrollBarShowType`: 1 is `Always` here and `Hide` there.
enum class eScrollbarVisibility : std::int32_t { OnlyIfNeeded, Always, Never };
enum class eImageType : std::int32_t { kSimple, kSliced, kTiled, kFilled };
enum class eFontType : std::int32_t {
    kPoppins_Regular = 8,
    kPingfangsc_Regular,
    // 10 and 11 have no name. The written 12 keeps the semibold pair at 12 and 13.
    kPoppins_Semibold = 12,
    kPingfangsc_Semibold
};
enum class eTextFontStyle : std::int32_t { Normal = 1, Bold };
enum class eHorzionReleation : std::int32_t { kLeft = 1, kCenter, kRight };
enum class eVerticalReleaion : std::int32_t { kTop = 1, kMiddle, kBottom };
enum class eTextDirection : std::int32_t { LeftToRight = 1, UpToDown };
// `None` is 1, so 0 is no valid way to say "do not adapt". The same holds for `eDecorationMode`.
enum class eTextAdaptType : std::int32_t { None = 1, AdaptTextArea, SizeToContent };
enum class eDecorationMode : std::int32_t { None = 1, UnderLine, StrakeThorugh };
enum class eFillMethod : std::int32_t { kHorizontal, kVertical, kRadial90, kRadial180, kRadial360 };
enum class eJoystickMode : std::int32_t { kFixed, kFloating, kDynamic };
enum class eUiFigureShape : std::int32_t { kRectangular, kCircle, kEquilateralTriangle, kRightTriangle };
// One higher than the same choices in `eVorkoUIVideoPlayerAspectRatio`: `Stretch` is 6 here and
// `kStretch` 5 there.
enum class eVideoAspectRatio : std::int32_t {
    NoScaling = 1,
    FitVertically,
    FitHorzontally,
    FitInside,
    FitOutSide,
    Stretch
};
enum class eVideoResolution : std::int32_t { Level1 = 1, Level2, Level3, Level4 };
// `Default` is 6 and not the zero value; 0 names no state.
enum class eVideoPlayState : std::int32_t { Prepared = 1, Stopped, Paused, Playing, Error, Default, Preparing };

} // namespace kestrevan::sandbox::binding
