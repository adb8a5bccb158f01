// Avatars: how their meshes stand, and what light does with them. Skin and hair are told from cloth by the shader that
// uses this. They are bent here, or were before anything is drawn: see CharacterPreSkinning.compute.
keywords   CHARACTER_PRESKINNED CHARACTER_PRESKINNED_TILED _TEXTUREMODE_TEXTUREARRAY
texture2D  _PreSkinnedPositionTex = black
texture2D  _PreSkinnedNormalTex = black
int        _VertexOffset = -1
color      _MainColor = 1 1 1 1
float      _Transparency = 1
uses       solid.glsl born.glsl

[vertex]
out vec3 world, facing, within;
out vec4 along; // the way of the texture's u, or of hair; which side v lies on
out vec3 spot;  // in the texture; which of those in a list

#include "preskinned.glsl"

#ifdef CHARACTER_PRESKINNED_TILED
const bool inTiles = true;
#else
const bool inTiles = false;
#endif

void stand(inout vec3 at, inout vec3 n, inout vec3 way) {
#if defined(CHARACTER_PRESKINNED) || defined(CHARACTER_PRESKINNED_TILED)
    if (_VertexOffset >= 0) {
        ivec2 pixel = pixelOf(_VertexOffset + gl_VertexID, textureSize(_PreSkinnedPositionTex, 0).x, inTiles);
        at = texelFetch(_PreSkinnedPositionTex, pixel, 0).xyz;
        n = texelFetch(_PreSkinnedNormalTex, pixel, 0).xyz * 2 - 1;
        return;
    }
#endif
    mat4 moved = bending();
    at = (moved * vec4(at, 1)).xyz;
    n = mat3(moved) * n;
    way = mat3(moved) * way;
}

void vertex() {
    vec3 at = position, n = normal, way = tangent.xyz;
    stand(at, n, way);
    within = at;
    world = (objectToWorld * vec4(at, 1)).xyz;
    facing = worldNormal(n);
    along = vec4(mat3(objectToWorld) * way, tangent.w);
    spot = vec3(uv0.xy, uv1.x);
    gl_Position = inPicture(wayTo(at));
}

[fragment]
in vec3 world, facing;
in vec4 along;
in vec3 spot;
out vec4 result;

#include "array_texture.glsl"

// A mesh may have up to 20 textures in place of one; its second coordinates name the one for each part. Those left out
// are as the shader has them for a missing one.
vec4 listed(sampler2DArray all, float slices[20], vec4 parts[20], vec4 missing) {
    int at = clamp(int(spot.z + 0.5), 0, 19);
    return slices[at] < 0 || parts[at].z <= 0 ? missing : arrayTexture(all, slices[at], parts[at], false, spot.xy);
}

// The normal that a picture of bumps gives the surface.
vec3 bumped(vec3 n, vec3 bump) {
    vec3 u = normalize(along.xyz - n * dot(n, along.xyz) + 1e-6), v = cross(n, u) * along.w;
    return normalize(mat3(u, v, n) * (bump * 2 - 1));
}

// Way to the sun, and how much of its light arrives.
vec3 sunWay = vec3(0, 1, 0);
vec3 sunColor = vec3(0);
void findSun() {
    if (shadow.w < 0 || !isLitBy(sun)) return;
    sunWay = -sun.direction.xyz;
    sunColor = sun.color.rgb * sunThroughClouds(world) * sunlight(world, sunWay);
}
