shader     Copy
texture2D  _MainTex = black
pass       copy: cull=0 depthTest=8 depthWrite=0
pass       over: cull=0 depthTest=8 depthWrite=0 blend=1,10

[vertex]
out vec2 uv;

void vertex() {
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec2 uv;
out vec4 result;

void fragment() { result = texture(_MainTex, uv); }
