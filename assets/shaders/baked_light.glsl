// Light that was traced into volumes of probes, and how a surface reads them: see probes.glsl. Without the first keyword
// there is none.
keywords   _VOLUMETRICGI_ON _ADAPTIVE_PROBE _SHORDER_TWO _SHORDER_THREE
texture3D  _Ambient = black
texture3D  _SHCoeff = black
texture3D  _IndirectionTex = black
vector     _VolumeMin = 0 0 0 0
vector     _VolumeInvSize = 0 0 0 0
vector     _IndirectionTexelSize = 1 1 1 0
vector     _VolumetricDataTexelSize = 1 1 1 0
float      _VLMMultiplier = 1

[both]
#ifdef _VOLUMETRICGI_ON
#include "probes.glsl"

// The probes round a point: where to read them in _Ambient, in texels, and from one to the next in the world.
struct Probes {
    vec3 at;
    vec3 apart;   // 0: nothing is known there
    vec3 closest; // how far apart they are where they are closest
};

Probes probesAt(vec3 world) {
    vec3 within = clamp((world - _VolumeMin.xyz) * _VolumeInvSize.xyz, 0, 1);
    vec3 size = 1 / _VolumetricDataTexelSize.xyz;
#ifdef _ADAPTIVE_PROBE
    vec3 cubes = within * _IndirectionTexelSize.xyz;
    ivec3 cube = ivec3(min(cubes, _IndirectionTexelSize.xyz - 1));
    uvec4 brick = uvec4(texelFetch(_IndirectionTex, cube, 0) * 255 + 0.5);
    if (brick.a == 0u) return Probes(vec3(0), vec3(0), vec3(0));
    // On the volume's far sides, the last brick still holds.
    cubes = min(cubes, vec3(cube) + 0.9999);
    vec3 closest = 1. / (brickProbes - 1) / (_IndirectionTexelSize.xyz * _VolumeInvSize.xyz);
    return Probes(placeInBrick(cubes, brick, ivec3(size + 0.5)), closest * brick.a, closest);
#else
    vec3 apart = 1 / (max(size - 1, 1) * _VolumeInvSize.xyz);
    return Probes(within * (size - 1) + 0.5, apart, apart);
#endif
}

vec4 sharesAt(vec3 at, int layer) {
    at.z += layer / _VolumetricDataTexelSize.z;
    return sharesOf(textureLod(_SHCoeff, at * _VolumetricDataTexelSize.xyz / vec3(1, 1, 6), 0));
}

// What the probes there give a surface that faces this way.
vec3 lightOf(Probes probes, vec3 n) {
    vec3 mean = textureLod(_Ambient, probes.at * _VolumetricDataTexelSize.xyz, 0).rgb;
#if defined(_SHORDER_TWO) || defined(_SHORDER_THREE)
    for (int i = 0; i < 3; ++i) {
        vec4 first = sharesAt(probes.at, i), second = vec4(0);
#ifdef _SHORDER_THREE
        second = sharesAt(probes.at, i + 3);
#else
        first.w = 0;
#endif
        mean[i] = probeLight(mean[i], first, second, n);
    }
#endif
    return mean;
}

// Alpha is how much it counts: all inside the volume, less and less up to a probe's distance outside.
vec4 bakedLight(vec3 world, vec3 n) {
    Probes here = probesAt(world);
    if (here.apart == vec3(0)) return vec4(0);
    vec3 within = (world - _VolumeMin.xyz) * _VolumeInvSize.xyz;
    vec3 outside = max(-within, within - 1) / (here.apart * _VolumeInvSize.xyz);
    float part = 1 - max(max(outside.x, outside.y), outside.z);
    if (!(part > 0)) return vec4(0);
    // Probes behind the surface know nothing of what falls on it: those before it do. A longer step would lead through
    // the next wall where they stand far apart.
    Probes before = probesAt(world + n * here.closest);
    return vec4(lightOf(before.apart == vec3(0) ? here : before, n) * _VLMMultiplier, min(part, 1));
}
#endif
