// Shows on a volume of terrain what the editor's brush would reach.
keywords   BRUSH_MARKER_ON
matrix     _World2Volume
vector     _VolumeSize = 1 1 1 0
vector     BrushCenter = 0 0 0 0
vector     BrushSettings = 1 1 0 0
color      BrushColor = 0 0 0 0
int        BrushShape = 0

[fragment]
vec3 withBrush(vec3 seen, vec3 inVolume) {
#ifdef BRUSH_MARKER_ON
    vec3 from = abs(inVolume - BrushCenter.xyz);
    float away = BrushShape == 0 ? length(from) : BrushShape == 1 ? max(from.x, from.z) : length(from.xz);
    float inside = 1 - smoothstep(0.94, 1.0, away / BrushSettings.y);
    return mix(seen, BrushColor.rgb, inside * BrushColor.a);
#else
    return seen;
#endif
}
