// Skin and cloth. The skin map says where there is skin; the variable map how smooth a surface is, how much of a metal and
// how much it glows.
shader     Vorko/Character/V4_1/Body
queue      2000, RenderType Opaque
texture2D  _BaseMap = white
texture2D  _NormalMap = bump
texture2D  _SkinMap = white
texture2D  _VariableMap = black
texture2DArray _BaseMapArray = white
texture2DArray _NormalMapArray = bump
texture2DArray _SkinMapArray = white
texture2DArray _VariableMapArray = black
floats     _BaseMapIndex = 20
floats     _NormalMapIndex = 20
floats     _SkinMapIndex = 20
floats     _VariableMapIndex = 20
vectors    _BaseMapAtlas = 20
vectors    _NormalMapAtlas = 20
vectors    _SkinMapAtlas = 20
vectors    _VariableMapAtlas = 20
uses       figure.glsl

[fragment]
#ifdef _TEXTUREMODE_TEXTUREARRAY
vec4 baseMap() { return listed(_BaseMapArray, _BaseMapIndex, _BaseMapAtlas, vec4(1)); }
vec4 normalMap() { return listed(_NormalMapArray, _NormalMapIndex, _NormalMapAtlas, vec4(0.5, 0.5, 1, 1)); }
vec4 skinMap() { return listed(_SkinMapArray, _SkinMapIndex, _SkinMapAtlas, vec4(1)); }
vec4 variableMap() { return listed(_VariableMapArray, _VariableMapIndex, _VariableMapAtlas, vec4(0)); }
#else
vec4 baseMap() { return texture(_BaseMap, spot.xy); }
vec4 normalMap() { return texture(_NormalMap, spot.xy); }
vec4 skinMap() { return texture(_SkinMap, spot.xy); }
vec4 variableMap() { return texture(_VariableMap, spot.xy); }
#endif

void fragment() {
    vec4 base = baseMap() * _MainColor * vec4(1, 1, 1, _Transparency);
    cutOut(base.a);
    vec3 fresh = birthLight();
#ifdef PASS_lit
    vec3 n = bumped(normalize(gl_FrontFacing ? facing : -facing), normalMap().rgb);
    float skin = skinMap().r;
    vec3 made = variableMap().rgb; // smoothness, metal, glow
    vec3 lit = reflectedLight(base.rgb, world, n, mix(made.r, 0.32, skin), made.g);
    findSun();
    float met = dot(n, sunWay), rim = atRim(n, normalize(world - viewer.xyz));
    // Light goes on below skin: it reddens where the shadow begins.
    float edge = smoothstep(-0.35, 0.05, met) * smoothstep(0.55, 0.05, met);
    lit += skin * base.rgb * vec3(0.5, 0.14, 0.08) * sunColor * edge;
    // Cloth has fine hairs, which are seen best at its rims.
    vec3 around = ambientLight(world, n) + 0.5 * sunColor * max(met * 0.5 + 0.5, 0);
    lit += (1 - skin) * (1 - made.r) * (0.3 * base.rgb + 0.04) * around * pow(rim, 3);
    lit += skin * 0.12 * around * pow(rim, 4);
    result = vec4(withAir(lit + base.rgb * made.b + fresh, world), shownOpacity(base.a));
#endif
}
