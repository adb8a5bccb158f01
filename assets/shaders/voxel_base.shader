shader     Vorko/Scene/Voxel/Base
texture2D  _MainTex = white
float      _Tiling = 0.5
uses       voxel.glsl

[fragment]
void fragment() {
    cutOut(tint.a);
#ifdef PASS_lit
    vec3 n = normalHere();
    vec2 uv = onSide(n, world) * _Tiling, alongX = onSide(n, dFdx(world)), alongY = onSide(n, dFdy(world));
    vec3 surface = textureGrad(_MainTex, uv, alongX * _Tiling, alongY * _Tiling).rgb * tint.rgb;
    result = inAir(surface * shadeOfCell(n), n);
#endif
}
