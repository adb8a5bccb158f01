// The colours of a head, laid over each other: skin, cheeks, lips, eyes, brows. Each picture says where, each colour
// which; one that cannot be seen leaves its layer out.
shader     Morwent/Character/CookFaceBaseColor
texture2D  _SkinMap = white
color      _SkinColor = 1 1 1 1
texture2D  _BlushMap = white
color      _BlushColor = 0 0 0 0
texture2D  _MouthMap = white
color      _MouthColor = 0 0 0 0
texture2D  _EyeMap = white
color      _EyeColor = 0 0 0 0
texture2D  _BrowMap = white
color      _BrowColor = 0 0 0 0
pass       cook: cull=0 depthTest=8 depthWrite=0

[vertex]
out vec2 uv;
void vertex() {
    uv = uv0.xy;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec2 uv;
out vec4 result;

vec3 laid(vec3 over, vec4 picture, vec4 color) { return mix(over, picture.rgb * color.rgb, picture.a * color.a); }

void fragment() {
    vec3 face = texture(_SkinMap, uv).rgb * _SkinColor.rgb;
    face = laid(face, texture(_BlushMap, uv), _BlushColor);
    face = laid(face, texture(_MouthMap, uv), _MouthColor);
    face = laid(face, texture(_EyeMap, uv), _EyeColor);
    face = laid(face, texture(_BrowMap, uv), _BrowColor);
    result = vec4(face, 1);
}
