// Hair shines in bands across its strands, which run along the tangents of the mesh. The mask says where it shines less,
// and the shift moves the bands along the strands.
shader     Vorko/Character/V4_1/Hair
queue      2000, RenderType Opaque
color      _BaseColor = 0.3 0.2 0.14 1
texture2D  _NormalMap = bump
texture2D  _MaskMap = black
texture2D  _SpecShiftTex = white
texture2DArray _NormalMapArray = bump
texture2DArray _MaskMapArray = black
texture2DArray _SpecShiftTexArray = white
floats     _NormalMapIndex = 20
floats     _MaskMapIndex = 20
floats     _SpecShiftTexIndex = 20
vectors    _NormalMapAtlas = 20
vectors    _MaskMapAtlas = 20
vectors    _SpecShiftTexAtlas = 20
uses       figure.glsl

[fragment]
#ifdef _TEXTUREMODE_TEXTUREARRAY
vec4 normalMap() { return listed(_NormalMapArray, _NormalMapIndex, _NormalMapAtlas, vec4(0.5, 0.5, 1, 1)); }
vec4 maskMap() { return listed(_MaskMapArray, _MaskMapIndex, _MaskMapAtlas, vec4(0)); }
vec4 shiftMap() { return listed(_SpecShiftTexArray, _SpecShiftTexIndex, _SpecShiftTexAtlas, vec4(1)); }
#else
vec4 normalMap() { return texture(_NormalMap, spot.xy); }
vec4 maskMap() { return texture(_MaskMap, spot.xy); }
vec4 shiftMap() { return texture(_SpecShiftTex, spot.xy); }
#endif

// Light on a thin cylinder, seen from where `between` is half the way to the light.
float band(vec3 strand, vec3 between, float sharp) {
    float part = dot(normalize(strand), between);
    return pow(max(1 - part * part, 0), sharp);
}

void fragment() {
    vec4 base = _BaseColor * _MainColor * vec4(1, 1, 1, _Transparency);
    cutOut(base.a);
    vec3 fresh = birthLight();
#ifdef PASS_lit
    vec3 n = bumped(normalize(gl_FrontFacing ? facing : -facing), normalMap().rgb);
    // Strands lie side by side, each a little darker or lighter and turned.
    float strand = sin(spot.x * 210 + sin(spot.y * 9) * 1.5) * sin(spot.x * 97 + spot.y * 4);
    vec3 color = base.rgb * (1 + 0.16 * strand);
    findSun();
    vec3 way = normalize(along.xyz + 1e-6), look = normalize(viewer.xyz - world), between = normalize(sunWay + look);
    float shift = shiftMap().r - 1 + 0.07 * strand, shining = 1 - maskMap().r;
    vec3 lit = reflectedLight(color, world, n, 0, 0);
    lit += shining * max(dot(n, sunWay) * 0.7 + 0.3, 0) * sunColor *
           ((0.03 + 0.3 * color) * band(way + n * (shift + 0.1), between, 90) +
            0.55 * color * band(way + n * (shift - 0.15), between, 16));
    lit += shining * 0.5 * color * ambientLight(world, n) * band(way + n * shift, normalize(vec3(0, 1, 0) + look), 12);
    result = vec4(withAir(lit + fresh, world), shownOpacity(base.a));
#endif
}
