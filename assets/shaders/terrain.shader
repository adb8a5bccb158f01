shader     Vorko/Terrain/Ground
queue      2000, RenderType Opaque

texture2D  _Tex0 = white
texture2D  _Tex1 = white
texture2D  _Tex2 = white
texture2D  _Tex3 = white
texture2D  _Tex4 = white
texture2D  _Tex5 = white
texture2D  _Tex6 = white
texture2D  _Tex7 = white
float      _TextureSize = 5
float      normalMultiplier = 1
uses       lighting.glsl brush_marker.glsl

pass       lit:
pass       shadow: colorMask=0
pass       depth: colorMask=0

[vertex]
out vec3 world, facing;
out vec3 inVolume, facingInVolume;
out vec4 first, second; // how much there is of each material

void vertex() {
    vec4 at = objectToWorld * vec4(position, 1);
    world = at.xyz;
    facing = worldNormal(normal) * normalMultiplier;
    inVolume = (_World2Volume * at).xyz;
    facingInVolume = normal; // its parts are not turned in it
    first = color;
    second = vec4(uv0.xy, uv1.xy);
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 world, facing;
in vec3 inVolume, facingInVolume;
in vec4 first, second;
out vec4 result;

#ifdef PASS_lit
vec3 spot;   // in the textures
float level; // of their pictures, for one of a single pixel
vec3 sides;  // how much the surface looks along each axis

vec3 seenFromSides(sampler2D layer) {
    float here = level + log2(float(textureSize(layer, 0).x));
#ifdef _VORKO_HARDWARE_VERY_LOW // from the one that the surface faces most
    vec2 at = sides.y >= max(sides.x, sides.z) ? spot.xz : sides.x > sides.z ? spot.zy : spot.xy;
    return textureLod(layer, at, here).rgb;
#else
    vec3 seen = vec3(0);
    if (sides.x > 0) seen += textureLod(layer, spot.zy, here).rgb * sides.x;
    if (sides.y > 0) seen += textureLod(layer, spot.xz, here).rgb * sides.y;
    if (sides.z > 0) seen += textureLod(layer, spot.xy, here).rgb * sides.z;
    return seen;
#endif
}

// Where materials meet, the lighter grains of one lie on the darker ones of the other.
void blend(inout vec4 sum, sampler2D layer, float weight) {
    if (weight < 0.05) return;
    vec3 seen = seenFromSides(layer);
    weight *= weight * (0.1 + dot(seen, vec3(1)));
    sum += vec4(seen, 1) * weight;
}

void fragment() {
    vec3 n = normalize(facing);
    spot = inVolume / _TextureSize;
    vec3 alongX = dFdx(spot), alongY = dFdy(spot);
    level = 0.5 * log2(max(dot(alongX, alongX), dot(alongY, alongY))) - 0.5;
    sides = max(abs(normalize(facingInVolume)) - 0.5, 0);
    sides /= sides.x + sides.y + sides.z;

    vec4 sum = vec4(0);
    blend(sum, _Tex0, first.x);
    blend(sum, _Tex1, first.y);
    blend(sum, _Tex2, first.z);
    blend(sum, _Tex3, first.w);
    blend(sum, _Tex4, second.x);
    blend(sum, _Tex5, second.y);
    blend(sum, _Tex6, second.z);
    blend(sum, _Tex7, second.w);
    vec3 color = sum.rgb / max(sum.a, 1e-4);
    // Patches larger than the textures, which would else show how they repeat.
    vec2 wide = inVolume.xz * 0.11;
    color *= 1 + 0.09 * sin(wide.x + 1.7 * sin(wide.y)) * cos(wide.y * 1.3 + 1.1 * sin(wide.x * 0.7));
    vec3 lit = reflectedLight(color, world, n, 0, 0);
    result = vec4(withAir(withBrush(lit, inVolume), world), 1);
}
#else
void fragment() {}
#endif
