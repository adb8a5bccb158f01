// How light is kept in volumes of probes. The path tracer writes them, lit surfaces read them, and the volumes are stored
// with games: what stands here never changes.
//
// A probe knows what a white, dull surface at its place gives back, for every direction that it may face, in the units
// of the ambient light. That light it replaces inside the volume: the sky is in it, lamps only as they come off walls.
//
//   _Ambient   the mean over all directions, in red, green and blue
//   _SHCoeff   by which share of the mean the light of a direction differs from it. Six layers of the size of _Ambient lie
//              one above the other along z:
//                0, 1, 2   red, green and blue: the shares of x, y, z and 3z² - 1
//                3, 4, 5   red, green and blue: the shares of xy, yz, xz and x² - y²
//
// The lowest order of shading needs the mean alone, the middle one x, y and z, the highest all.

// Shares lie between -2 and 2 in 8 bits; none at all is exact.
vec4 sharesOf(vec4 stored) { return (stored * 255 - 128) / 127 * 2; }
vec4 storedShares(vec4 shares) { return clamp(shares / 2 * 127 + 128, 0, 255) / 255; }

float probeLight(float mean, vec4 first, vec4 second, vec3 n) {
    float shares = dot(first, vec4(n, 3 * n.z * n.z - 1)) +
                   dot(second, vec4(n.x * n.y, n.y * n.z, n.x * n.z, n.x * n.x - n.y * n.y));
    return mean * max(1 + shares, 0);
}

// An even grid has a probe at each corner of the volume and the others evenly between them, each a texel.
//
// Otherwise probes stand in bricks of 5 x 5 x 5 texels. Neighbours have their outer probes twice, so that a smooth read
// never leaves its brick. A texel of _IndirectionTex covers a cube of the volume, as far as the smallest brick reaches:
// red, green and blue are the brick's number, red its lowest byte, and alpha is the brick's side in such cubes: 1, 4 or
// 16. It begins at a multiple of its side. Alpha 0: nothing is known here.
const int brickProbes = 5;

int numberOf(uvec4 brick) { return int(brick.r | brick.g << 8 | brick.b << 16); }

// Where a brick's first probe stands in _Ambient, of this size in texels.
ivec3 brickCorner(int number, ivec3 size) {
    ivec3 bricks = size / brickProbes;
    return ivec3(number % bricks.x, number / bricks.x % bricks.y, number / (bricks.x * bricks.y)) * brickProbes;
}

// Where to read _Ambient for a place in the volume, which is given in cubes: in texels, whose centres are at halves. In
// _SHCoeff, each layer lies the depth of _Ambient further on.
vec3 placeInBrick(vec3 cubes, uvec4 brick, ivec3 size) {
    return brickCorner(numberOf(brick), size) + fract(cubes / brick.a) * (brickProbes - 1) + 0.5;
}
