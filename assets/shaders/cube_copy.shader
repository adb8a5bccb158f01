// A level of a cube, seen from its middle.
shader     Hidden/CubeCopy
textureCube _MainTex = black
float      _Level = 0
uses       all_around.glsl
pass       copy: cull=0 depthTest=8 depthWrite=0

[fragment]
void fragment() { result = textureLod(_MainTex, direction, _Level); }
