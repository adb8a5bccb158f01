// For kernels that send out rays: what they meet in the scene, and the light that they find there. A surface gives back
// light as lighting.glsl says, so that traced and drawn pictures agree.
#include "fall_off.glsl"
#include "texture_spot.glsl"

// The scene, see graphics/path_tracing/acceleration_structure.h.

struct Node { vec3 low; int left; vec3 high; int right; };
struct VertexAttribute { uint format, offset, dimension, padding; };
struct Instance { vec4 rows[3]; int material, looks, padding0, padding1; };
const int wornAsInGames = 1, twoSided = 2, untinted = 4, unseen = 8; // bits of `looks`
struct Material {
    vec3 albedo;
    float metallic;
    vec3 emission;
    float smoothness;
    int albedoTexture, normalTexture, glossTexture, emissionTexture;
    vec4 tileOffset, custom, data; // where it wears its textures, see `wornAt`; how much of its own colour glows
};
layout(std430) readonly buffer accelerationBuffer { Node nodes[]; };
layout(std430) readonly buffer attributeBuffer { VertexAttribute attributes[]; };
layout(std430) readonly buffer vertexBuffer { float vertices[]; };
layout(std430) readonly buffer indexBuffer { int indices[]; };
layout(std430) readonly buffer instanceBuffer { Instance instances[]; }; // two each: to the world, and back
layout(std430) readonly buffer materialBuffer { Material materials[]; };
layout(std430) readonly buffer textureBuffer { ivec2 textures[]; }; // array and, from the fourth bit on, `Wrap`; slice
uniform sampler2DArray textureArray64, textureArray128, textureArray256, textureArray512, textureArray1024, textureArray2048;
uniform int TLASStartIndex;
uniform int vertexStride;
const int positions = 0, normals = 1, colors = 3, coordinates = 4;

struct Hit {
    float away; // below 0: nothing was met
    int instance, triangle;
    vec2 place;
};

vec3 turned(vec4 rows[3], vec3 v) { return vec3(dot(rows[0].xyz, v), dot(rows[1].xyz, v), dot(rows[2].xyz, v)); }
vec3 moved(vec4 rows[3], vec3 p) { return turned(rows, p) + vec3(rows[0].w, rows[1].w, rows[2].w); }

vec3 vertexPart(int vertex, int kind) {
    int at = vertex * vertexStride + int(attributes[kind].offset);
    return vec3(vertices[at], vertices[at + 1], vertices[at + 2]);
}

vec3 position(int vertex) { // which comes first
    int at = vertex * vertexStride;
    return vec3(vertices[at], vertices[at + 1], vertices[at + 2]);
}

// Where the ray enters the box, or leaves it when it starts inside; -1 for a miss.
float meetBox(Node box, vec3 origin, vec3 inverse, float far) {
    vec3 a = (box.low - origin) * inverse, b = (box.high - origin) * inverse;
    vec3 low = min(a, b), high = max(a, b);
    float enter = max(max(low.x, low.y), low.z), leave = min(min(high.x, high.y), min(high.z, far));
    return leave * 1.00001 >= max(enter, 0) ? max(enter, 1e-20) : -1; // rounding makes no gaps
}

// The nearest thing within `far`, or any when `anyOne` is enough.
Hit trace(vec3 origin, vec3 way, float far, bool anyOne) {
    Hit hit = Hit(-1, -1, -1, vec2(0));
    if (TLASStartIndex < 0) return hit;
    const int end = -1; // of an instance, and of the walk
    const float edge = 1e-5; // so that no ray slips through between two triangles
    int stack[64];
    stack[0] = end;
    int waiting = 1, at = TLASStartIndex, instance = -1;
    vec3 from = origin, to = way, inverse = 1 / way;
    while (at != end) {
        Node node = nodes[at];
        if (node.left == -1) {
            float first = meetBox(nodes[at + 1], from, inverse, far), second = meetBox(nodes[node.right], from, inverse, far);
            bool nearer = first > 0 && (second < 0 || first < second);
            if (first > 0 && second > 0) stack[waiting++] = nearer ? node.right : at + 1;
            if (first > 0 || second > 0) {
                at = nearer ? at + 1 : node.right;
                continue;
            }
        } else if (instance < 0) {
            instance = node.right;
            stack[waiting++] = end;
            vec4 rows[3] = instances[2 * instance + 1].rows;
            from = moved(rows, origin);
            to = turned(rows, way);
            inverse = 1 / to;
            at = node.left;
            continue;
        } else {
            for (int i = node.left; i < node.left + node.right; ++i) {
                vec3 a = position(indices[3 * i]);
                vec3 e1 = position(indices[3 * i + 1]) - a, e2 = position(indices[3 * i + 2]) - a;
                vec3 p = cross(to, e2), s = from - a, q = cross(s, e1);
                float scale = 1 / dot(p, e1);
                vec2 place = vec2(dot(s, p), dot(to, q)) * scale;
                float away = dot(e2, q) * scale;
                if (place.x >= -edge && place.y >= -edge && place.x + place.y <= 1 + edge && away >= 0 && away <= far) {
                    far = away;
                    hit = Hit(away, instance, i, place);
                    if (anyOne) return hit;
                }
            }
        }
        at = stack[--waiting];
        if (at == end && instance >= 0) {
            instance = -1;
            from = origin;
            to = way;
            inverse = 1 / way;
            at = stack[--waiting];
        }
    }
    return hit;
}

// Surfaces

// How far from a surface a ray must start to clear it: the farther from the world's middle, the coarser are places.
float clearance(vec3 place) {
    vec3 far = abs(place);
    return max(1e-3, 1e-6 * max(far.x, max(far.y, far.z)));
}

struct Surface {
    vec3 place, normal; // towards the one who looks
    vec3 color, glow;
    float smoothness, metallic;
    bool back;  // the inside of a thing
    bool shown; // neither that, nor of what only casts shadows
};

vec4 texel(int id, vec2 uv) {
    ivec2 at = textures[id];
    int array = at.x & 7, wrap = at.x >> 3;
    if (wrap == 2) uv = 1 - abs(1 - mod(uv, 2));
    if (wrap == 3) uv = abs(uv);
    float edge = 0.5 / float(64 << array);
    if (wrap != 0) uv = clamp(uv, edge, 1 - edge); // the arrays themselves repeat all
    vec3 spot = vec3(uv, at.y);
    switch (array) {
    case 0: return textureLod(textureArray64, spot, 0);
    case 1: return textureLod(textureArray128, spot, 0);
    case 2: return textureLod(textureArray256, spot, 0);
    case 3: return textureLod(textureArray512, spot, 0);
    case 4: return textureLod(textureArray1024, spot, 0);
    }
    return textureLod(textureArray2048, spot, 0);
}

// By the mesh's coordinates, tiled; or as the things of games do, whose material then holds the offset, the kinds of space and
// tube, the turn and the size.
vec2 wornAt(Material material, int looks, vec2 uv, vec3 position, vec3 normal, vec3 world, vec3 facing) {
    if ((looks & wornAsInGames) == 0) return uv * material.tileOffset.xy + material.tileOffset.zw;
    vec3 spot, side;
    findTexture(int(material.tileOffset.z), int(material.tileOffset.w), material.data.xyz, uv, position, normal, world, facing,
                spot, side);
    return textureTurn(material.custom) * flattened(spot, side) + textureStart(material.custom, material.tileOffset.xy);
}

Surface surfaceAt(Hit hit, vec3 origin, vec3 way) {
    Instance instance = instances[2 * hit.instance];
    Material material = materials[instance.material];
    ivec3 corner = ivec3(indices[3 * hit.triangle], indices[3 * hit.triangle + 1], indices[3 * hit.triangle + 2]);
    vec3 share = vec3(1 - hit.place.x - hit.place.y, hit.place);
    vec3 own = vertexPart(corner.x, normals) * share.x + vertexPart(corner.y, normals) * share.y +
               vertexPart(corner.z, normals) * share.z;
    vec4 back[3] = instances[2 * hit.instance + 1].rows; // its columns turn normals
    vec3 n = normalize(back[0].xyz * own.x + back[1].xyz * own.y + back[2].xyz * own.z);
    vec2 uv = vec2(0);
    int at = int(attributes[coordinates].offset);
    for (int i = 0; i < 3; ++i)
        uv += vec2(vertices[corner[i] * vertexStride + at], vertices[corner[i] * vertexStride + at + 1]) * share[i];
    vec3 tint = vertexPart(corner.x, colors) * share.x + vertexPart(corner.y, colors) * share.y +
                vertexPart(corner.z, colors) * share.z;
    vec3 world = origin + way * hit.away;
    uv = wornAt(material, instance.looks, uv, moved(back, world), own, world, n);

    Surface surface;
    bool behind = dot(n, way) > 0;
    surface.back = behind && (instance.looks & twoSided) == 0;
    surface.shown = !surface.back && (instance.looks & unseen) == 0;
    surface.normal = behind ? -n : n;
    surface.place = world + surface.normal * clearance(world);
    surface.color = material.albedo;
    if ((instance.looks & untinted) == 0) surface.color *= tint;
    if (material.albedoTexture >= 0) surface.color *= texel(material.albedoTexture, uv).rgb;
    surface.glow = material.emission;
    if (material.emissionTexture >= 0) surface.glow *= texel(material.emissionTexture, uv).rgb;
    surface.glow += (surface.color - material.albedo) * material.data.w; // `emission` knows the plain colour alone
    surface.color = clamp(surface.color, 0, 1); // no surface gives back more than it gets
    surface.smoothness = clamp(material.smoothness, 0, 1);
    surface.metallic = clamp(material.metallic, 0, 1);
    return surface;
}

// Chance

uint stir(uint n) {
    n = n * 747796405u + 2891336453u;
    n = (n >> (n >> 28 & 15u) + 4u ^ n) * 277803737u;
    return n >> 22 ^ n;
}
uint chance; // where this thread's numbers go on
float random() {
    chance = stir(chance);
    return float(chance >> 8) / 16777216;
}
vec3 directionOf(vec2 u) { // all over the sphere
    float z = 1 - 2 * u.x, r = sqrt(max(0, 1 - z * z)), turn = 6.2831853 * u.y;
    return vec3(r * cos(turn), r * sin(turn), z);
}
vec3 anyDirection() { return directionOf(vec2(random(), random())); }

// Lights

struct SceneLight {
    vec3 position;
    float range;
    vec3 direction;
    float power; // of its fall-off
    vec3 color;
    int flag; // the kind in four bits, then: drawn as well, a fall-off of its own
    vec3 dimension; // of a cone, and of the source
    float radius;
    vec3 right;
    float padding0;
    vec3 up;
    float padding1;
};
layout(std430) readonly buffer _SceneLights { SceneLight sceneLights[]; }; // those that reach everything first
layout(std430) readonly buffer _LightGridIndirectBuffer { ivec2 lightCells[]; }; // first, count
layout(std430) readonly buffer _LightGridBuffer { int lightLists[]; };
uniform int _LightInfiniteCount;
uniform int _LightFiniteCount;
uniform vec3 _LightBoundMin;
uniform vec3 _LightBoundMax;
uniform ivec3 _LightGridDimension;
uniform vec4 ambient_SHAr, ambient_SHAg, ambient_SHAb, ambient_SHBr, ambient_SHBg, ambient_SHBb, ambient_SHC;

// The numbers say what surfaces receive of the sky; a single direction shows more of its edges.
vec3 skyLight(vec3 way) {
    vec3 evenly = vec3(ambient_SHAr.w, ambient_SHAg.w, ambient_SHAb.w) +
                  vec3(ambient_SHBr.z, ambient_SHBg.z, ambient_SHBb.z) / 3;
    vec3 first = vec3(dot(ambient_SHAr.xyz, way), dot(ambient_SHAg.xyz, way), dot(ambient_SHAb.xyz, way));
    vec4 products = vec4(way.xyz * way.yzz, way.x * way.z) - vec4(0, 0, 1. / 3, 0);
    vec3 second = vec3(dot(ambient_SHBr, products), dot(ambient_SHBg, products), dot(ambient_SHBb, products)) +
                  ambient_SHC.rgb * (way.x * way.x - way.y * way.y);
    return max(evenly + 1.5 * first + 4 * second, 0);
}

vec3 mirrors(Surface surface) {
    return mix(vec3(0.04), surface.color, surface.metallic) * mix(surface.smoothness, 1, surface.metallic);
}

// What the surface sends back of one light, against the way of the one who looks.
vec3 reflectedOf(SceneLight light, Surface surface, vec3 way) {
    int kind = light.flag & 15;
    vec3 to = -light.direction, aim = to + light.dimension.z * anyDirection(); // a source has a size, and soft shadows
    float far = 1e5, strength = 1;
    if (kind != 0) {
        vec3 source = light.position;
        if (kind > 2) source += light.right * (random() - 0.5) + light.up * (random() - 0.5);
        to = source - surface.place;
        far = length(to);
        // A point on the near side of its ball. A wall that cuts through the ball brings it nearer; what the lamp
        // stands in does not.
        vec3 side = anyDirection();
        side = faceforward(side, to, side);
        Hit wall = trace(source, side, light.dimension.z, false);
        bool cut = wall.away >= 0 && !surfaceAt(wall, source, side).back;
        aim = to + side * (cut ? wall.away * 0.98 : light.dimension.z);
        to /= max(far, 1e-4);
        strength = lampStrength(far, light.range, (light.flag & 32) != 0 ? light.power : -1, light.radius);
        float along = dot(-to, light.direction);
        if (kind == 2) strength *= smoothstep(0, 1, along * light.dimension.x + light.dimension.y);
        if (kind > 2) strength *= max(along, 0) * length(cross(light.right, light.up)) / 3.1415927;
        far = length(aim);
    }
    strength *= max(dot(surface.normal, to), 0);
    if (strength <= 0 || trace(surface.place, normalize(aim), far, true).away >= 0) return vec3(0);
    vec3 share = surface.color * (1 - surface.metallic);
    if (surface.smoothness > 0) {
        float sharp = exp2(10 * surface.smoothness + 1), met = max(dot(surface.normal, normalize(to - way)), 0);
        share += mirrors(surface) * pow(met, sharp) * (sharp + 8) / 8;
    }
    return light.color * strength * share;
}

vec3 reflectedLight(Surface surface, vec3 way) {
    vec3 sum = vec3(0);
    for (int i = 0; i < _LightInfiniteCount; ++i) sum += reflectedOf(sceneLights[i], surface, way);
    ivec3 cell = ivec3(floor((surface.place - _LightBoundMin) / (_LightBoundMax - _LightBoundMin) * _LightGridDimension));
    if (_LightFiniteCount < 1 || any(lessThan(cell, ivec3(0))) || any(greaterThanEqual(cell, _LightGridDimension)))
        return sum;
    ivec2 list = lightCells[cell.x + _LightGridDimension.x * (cell.y + _LightGridDimension.y * cell.z)];
    for (int i = list.x; i < list.x + list.y; ++i) sum += reflectedOf(sceneLights[lightLists[i]], surface, way);
    return sum;
}

uniform int _Bounces; // no more than 64, or light would never end in a white room
uniform float _EnableEmissionGlobal;

// What comes along a ray, against its way. `hit` is what it meets, after so many bounces.
vec3 lightAlong(vec3 origin, vec3 way, Hit hit, int bounce) {
    vec3 sum = vec3(0), share = vec3(1);
    for (;; ++bounce) {
        if (hit.away < 0) return sum + share * skyLight(way);
        Surface surface = surfaceAt(hit, origin, way);
        if (!surface.shown) return sum; // nothing shines that is not drawn
        sum += share * (surface.glow * _EnableEmissionGlobal + reflectedLight(surface, way));
        if (bounce >= min(_Bounces, 64)) return sum;

        vec3 mirrored = mirrors(surface), spread = min(surface.color * (1 - surface.metallic), 1 - mirrored);
        float odds = dot(mirrored, vec3(1)) / max(dot(spread + mirrored, vec3(1)), 1e-5);
        if (random() < odds) {
            way = reflect(way, surface.normal) + (1 - surface.smoothness) * anyDirection();
            share *= mirrored / odds;
        } else {
            way = surface.normal + anyDirection(); // more often where more arrives
            share *= spread / (1 - odds);
        }
        way = normalize(way + 1e-5);
        way -= 2 * min(dot(way, surface.normal), 0) * surface.normal; // none goes into the surface
        origin = surface.place;
        // Faint paths mostly end; those that go on stand for them.
        float most = min(max(share.r, max(share.g, share.b)), 1);
        if (bounce > 1) {
            if (random() >= most) return sum;
            share /= most;
        }
        hit = trace(origin, way, 1e5, false);
    }
}
