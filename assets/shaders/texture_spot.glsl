// Where the things of games wear their textures.

// By the mesh's own coordinates, by the thing's size (1) or by the world (2). `side` is the way the surface looks there.
void findTexture(int space, int tube, vec3 size, vec2 uv, vec3 position, vec3 normal, vec3 world, vec3 facing, out vec3 spot,
                 out vec3 side) {
    spot = vec3(uv, 0);
    side = vec3(0, 0, -1);
    if (space == 2) {
        spot = world;
        side = facing;
    } else if (space == 1 && tube == 0) {
        spot = (position + 0.5) * size;
        side = normal;
    } else if (space == 1) { // round a thin tube, then along it
        spot.xy *= vec2(0.314 * size.x, size.y);
    }
}

// Upright and readable from outside, whichever side looks at us.
vec2 flattened(vec3 spot, vec3 side) {
    vec3 part = abs(side);
    return part.z >= max(part.x, part.y) ? vec2(-sign(side.z) * spot.x, spot.y)
           : part.x >= part.y            ? vec2(sign(side.x) * spot.z, spot.y)
                                         : vec2(sign(side.y) * spot.x, spot.z);
}

// Turned about its middle, repeated, moved. `params` are how often, then sine and cosine.
mat2 textureTurn(vec4 params) {
    return mat2(params.w * params.x, -params.z * params.y, params.z * params.x, params.w * params.y);
}
vec2 textureStart(vec4 params, vec2 offset) { return 0.5 * params.xy - textureTurn(params) * vec2(0.5) + offset; }
