// Things that stand in the light of a world: they cast shadows, bend with their bones, and may be cut out or seen through.
keywords   _ALPHATEST_ON
float      _Cutoff = 0.5
int        _Cull = 2
int        _SrcBlend = 1
int        _DstBlend = 0
int        _ZWrite = 1
uses       bones.glsl lighting.glsl

// Groups are drawn after the marks that keep decals off: they take back those of what they hide.
pass       lit: cull=_Cull blend=_SrcBlend,_DstBlend depthWrite=_ZWrite depthTest=4 stencilWrite=128 stencilPass=1
pass       shadow: cull=_Cull colorMask=0
pass       depth: cull=_Cull colorMask=0

[fragment]
// Between 0 and 1. As many values as soft shadows even out, and so strewn that they do: others show all or nothing.
float threshold(ivec2 pixel) {
    if (looks == 0 || shadow.z == 0) return 0.5;
    return looks < 4 ? (pixel.x % 3 + 0.5) / 3 : ((pixel.x + 3 * pixel.y) % 8 + 0.5) / 8;
}

void cutOut(float opacity) {
#ifdef _ALPHATEST_ON
    if (opacity < _Cutoff * _Transparency) discard; // the same parts, however far it has faded
#endif
#ifdef BLENDS // in the passes `shadow` and `depth` of what can be seen through
#ifdef PASS_shadow
    if (opacity < threshold(ivec2(gl_FragCoord.xy))) discard; // it thins out with what casts it
#else
    if (opacity <= 0.25 * _MainColor.a * _Transparency) discard; // its clear spots hide nothing
#endif
#endif
}

// What blends nothing is opaque, whatever its texture says.
float shownOpacity(float opacity) { return _SrcBlend == 1 && _DstBlend == 0 ? 1 : opacity; }
