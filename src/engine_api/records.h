// The language of the boundary: value records, enumerations and names of the engine's classes. The client and the
// engine compile the same file.
#pragma once
#include "engine_api/records/audio_voxel_gizmo.h"
#include "engine_api/records/environment.h"
#include "engine_api/records/gameplay.h"
#include "engine_api/records/gizmo_api.h"
#include "engine_api/records/host_api.h"
#include "engine_api/records/particles.h"
#include "engine_api/records/render.h"
#include "engine_api/records/render_api.h"
#include "engine_api/records/resources.h"
#include "engine_api/records/sandbox_ui.h"
#include "engine_api/records/values.h"
#include "engine_api/records/vorko_ui.h"

namespace kestrevan::sandbox::binding {

using Text = const char*;      // UTF-8; null is no text, which differs from ""
using TextArray = const Text*; // ends with a null

enum eSandboxType : std::int32_t {
    kType_unknown = -1,
#define ENGINE_TYPE(Name) kType_##Name,
#define ENGINE_CLASS_TYPE(Name) kType_##Name,
#include "engine_api/types.def"
    kType_maxValue
};

#define ENGINE_CLASS_TYPE(Name) class Name;
#include "engine_api/types.def"

#define ENGINE_RECORD(Name, bytes)                                                                                     \
    static_assert(sizeof(Name) == (bytes) && __is_trivially_copyable(Name) && __is_aggregate(Name));
#include "engine_api/records.def"
#undef ENGINE_RECORD

// A function of ours as the engine calls it: the calling object comes first.
template <class> struct Pointer;
template <class R, class... A> struct Pointer<R(A...)> { using type = R (*)(void*, A...); };

} // namespace kestrevan::sandbox::binding

namespace native = kestrevan::sandbox::binding;
