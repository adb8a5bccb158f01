// Who is looking, at what and in which light. All light here is linear.

struct Light {
    vec4 position;  // w: 0 spot, 1 directional, 2 point
    vec4 direction; // w: range
    vec4 color;     // w: 1 for soft shadows
    vec2 cone;                   // cosines of half the outer and the inner angle
    uint layers, lightingLayers; // bits of the objects that it lights
    vec4 shape;  // how it fades: below 0 with the square, else to this power; radius; gloss; depth bias
    vec4 shadow; // the number of its map, or -1; strength; near plane; how far surfaces step out of their own
};

struct ReflectionBox {
    vec4 middle; // w: number of its cube, or -1
    vec4 reach;  // half its size; w: how far outside it still shows, ever less
    vec4 eye;    // where the cube was taken; w: 1 when things are as far away as the box
    vec4 light;  // x: how bright the cube is; y: 1 when the box has a light of its own from all sides
    vec4 ambient[9]; // that one
};

layout(std140, binding = 0) uniform View {
    mat4 view;
    mat4 projection;
    vec4 viewer;
    vec4 size; // in pixels, and 1 / size
    vec4 time;
    vec4 fog; // start, 1 / length, on
    vec4 fogColor;
    vec4 ambient[9];
    vec4 shadow;     // number of maps, strength, soft, the sun's number
    vec4 shadowEnds;
    vec4 shadowSteps;
    mat4 shadowMaps[4];
    vec4 lightStart; // of the grid of cells
    vec4 lightScale; // cells a unit
    vec4 lightCells; // how many along each axis, and in all
    vec4 reflections; // number of boxes, brightness of the cube 0 outside of them or -1
    ReflectionBox reflectionBoxes[8];
    Light sun; // the first of the lights, if it shines: from here, it is read once for all pixels
};

// Where floats and whole numbers lie side by side, all are read as whole ones: as a float, a small one would be so tiny that
// many devices take it for 0.
vec4 floatsAt(usamplerBuffer all, int at) { return uintBitsToFloat(texelFetch(all, at)); }

// `lights` has all but the sun, six texels each. `lightLists` has where the list of each cell begins and the last one ends,
// then the lists: numbers of the lights that reach into it. The last cell is the world outside of the grid.
Light lightAt(int number) {
    int at = 6 * number;
    uvec4 cone = texelFetch(lights, at + 3);
    return Light(floatsAt(lights, at), floatsAt(lights, at + 1), floatsAt(lights, at + 2), uintBitsToFloat(cone.xy), cone.z,
                 cone.w, floatsAt(lights, at + 4), floatsAt(lights, at + 5));
}

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 uv0;
layout(location = 5) in vec4 uv1;
layout(location = 6) in vec4 uv2;
layout(location = 7) in vec4 uv3;
layout(location = 8) in vec4 uv4;
layout(location = 9) in vec4 boneIndices;
layout(location = 10) in vec4 boneWeights;

vec3 worldNormal(vec3 n) {
    // Cofactors: right for stretched and mirrored things too, up to the length.
    mat3 m = mat3(objectToWorld);
    vec3 turned = n.x * cross(m[1], m[2]) + n.y * cross(m[2], m[0]) + n.z * cross(m[0], m[1]);
    if (dot(m[0], cross(m[1], m[2])) < 0) turned = -turned;
    return normalize(turned + vec3(0, 1e-12, 0)); // corners that both sides of a leaf share have none
}

// From the viewer to a point of the mesh. Kilometres from the world's middle its own coordinates are too coarse to tell
// apart what lies close together.
vec3 wayTo(vec3 at) { return mat3(objectToWorld) * at + (objectToWorld[3].xyz - viewer.xyz); }

// Where the picture shows what lies there, and how deep. Things that are drawn once more, as a mark or an outline, must
// meet the depth that they have: all come this way, and no compiler may take another one.
invariant gl_Position;
vec4 inPicture(vec3 way) { return projection * vec4(mat3(view) * way, 1); }

// Where a point of the picture looks, for a sky drawn over the whole of it.
vec3 directionAt(vec2 clip) {
    vec4 far = inverse(projection) * vec4(clip, 1, 1);
    return transpose(mat3(view)) * (far.xyz / far.w); // as exact far from the world's middle as in it
}
#endif
