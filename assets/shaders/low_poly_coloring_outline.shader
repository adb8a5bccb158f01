shader     Morwent/LowPolyEditor/ColoringModelOutline
// Dark lines where a face meets another one, or ends.
texture2D  _MainTex = black
texture2D  TextureForOutline = black
pass       outline: cull=0 depthTest=8 depthWrite=0

[vertex]
void vertex() { gl_Position = vec4(position.xy, 0, 1); }

[fragment]
out vec4 result;

void fragment() {
    ivec2 at = ivec2(gl_FragCoord.xy), last = textureSize(TextureForOutline, 0) - 1;
    vec4 here = texelFetch(TextureForOutline, at, 0);
    vec4 right = texelFetch(TextureForOutline, min(at + ivec2(1, 0), last), 0),
         above = texelFetch(TextureForOutline, min(at + ivec2(0, 1), last), 0);
    bool edge = max(distance(here, right), distance(here, above)) > 0.1;
    result = edge ? vec4(0.1, 0.1, 0.12, 1) : texelFetch(_MainTex, at, 0);
}
