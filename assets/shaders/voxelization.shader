shader     Hidden/Voxelization
// Marks the voxels that a thing touches, seen along each axis in turn. Nothing is drawn but for that.
keywords   _CONSERVATIVE_RASTERIZATION _AGGRESIVE
vector     _VolumeMin = 0 0 0 0
vector     _VolumeInvSize = 1 1 1 0
vector     _VolumeDim = 1 1 1 0
int        _VolumeMaxDim = 1
pass       alongX: cull=0 depthTest=8 depthWrite=0 colorMask=0
pass       alongY: cull=0 depthTest=8 depthWrite=0 colorMask=0
pass       alongZ: cull=0 depthTest=8 depthWrite=0 colorMask=0

[vertex]
out vec3 place; // in voxels

void vertex() {
    vec3 world = (objectToWorld * vec4(position, 1)).xyz;
    place = (world - _VolumeMin.xyz) * _VolumeInvSize.xyz * _VolumeDim.xyz;
#ifdef PASS_alongX
    vec2 seen = place.yz;
#elif defined PASS_alongY
    vec2 seen = place.xz;
#else
    vec2 seen = place.xy;
#endif
    gl_Position = vec4(seen / _VolumeMaxDim * 2 - 1, 0, 1);
}

[fragment]
#include "voxels.glsl"
in vec3 place;
out vec4 result;
layout(r32ui) uniform uimage3D _VoxelizeVolume;

void mark(ivec3 at) {
    if (any(lessThan(at, ivec3(0))) || any(greaterThanEqual(at, ivec3(_VolumeDim.xyz)))) return;
    if ((imageLoad(_VoxelizeVolume, at).r & importantVoxel) != 0u) imageAtomicOr(_VoxelizeVolume, at, fineVoxel);
}

void fragment() {
    result = vec4(0);
    ivec3 at = ivec3(floor(place));
#ifdef _AGGRESIVE // with all neighbours: things that move along walls are lit as finely as those
    for (int i = 0; i < 27; ++i) mark(at + ivec3(i % 3, i / 3 % 3, i / 9) - 1);
#elif defined _CONSERVATIVE_RASTERIZATION // as far as the surface reaches within the pixel
    vec3 reach = fwidth(place) / 2;
    mark(ivec3(floor(place - reach)));
    mark(at);
    mark(ivec3(floor(place + reach)));
#else
    mark(at);
#endif
}
