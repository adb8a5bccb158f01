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
