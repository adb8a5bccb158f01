// Enumerations of the resources.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// Names the numbers for how a texture is stored, wrapped and filtered; the order is the numbering.
enum class eTextureFormat : std::int32_t {
    kNone,
    kRGB,
    kRGBA,
    kDXT1,
    kDXT5,
    kETC2_RGB,
    kETC2_RGBA,
    kASTC_RGB_4x4,
    kASTC_RGB_5x5,
    kASTC_RGB_6x6,
    kASTC_RGB_8x8,
    kASTC_RGB_10x10,
    kASTC_RGB_12x12,
    // The RGBA run repeats the block sizes of the RGB run, six higher: `kASTC_RGB_4x4` is 7, this
    // is 13.
    kASTC_RGBA_4x4,
    kASTC_RGBA_5x5,
    kASTC_RGBA_6x6,
    kASTC_RGBA_8x8,
    kASTC_RGBA_10x10,
    kASTC_RGBA_12x12,
    kJPG,
    kPNG,
    kBC7
};

// `kRepeat` is 0 and `kClamp` 1, the reverse of `eCurveWrapMode`.
enum class eTextureWrapMode : std::int32_t { kRepeat, kClamp, kMirror, kMirrorOnce, kPerAxis };
enum class eTextureFilteringMode : std::int32_t { kPoint, kBilinear, kTrilinear };
enum class eTextureNormalMapType : std::int32_t { kNone, kNormalMap, kGrayScale };
enum class eTextureResourceType : std::int32_t { kTexture, kImage };

} // namespace kestrevan::sandbox::binding
