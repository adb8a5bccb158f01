// Enumerations of the gizmo callbacks.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// kMax is the number of priorities, 5, so new ones go before it.
enum class eGizmoPriority : std::int32_t { kOutline, kWireFrame, kBounding, kBoundingGroup, kCollision, kMax };
// Icons come in pairs, `_u` even and `_s` odd: kCamera_u is 4, kCamera_s 5. kMax is 16, their
// number.
enum class eGizmoIconNameId : std::int32_t {
    kSpotlight_u,
    kSpotlight_s,
    kPointlight_u,
    kPointlight_s,
    kCamera_u,
    kCamera_s,
    kStartportal_u,
    kStartportal_s,
    kAudio_u,
    kAudio_s,
    kParticle_u,
    kParticle_s,
    kSurface_u,
    kSurface_s,
    kDecal_u,
    kDecal_s,
    kMax
};

} // namespace kestrevan::sandbox::binding
