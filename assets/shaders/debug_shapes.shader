shader     Hidden/DebugDrawer
queue      3000, RenderType Transparent
// Lines, copies of a mesh, and icons that look at the viewer, each from a record without gaps.
texture2DArray _MainTex = white
buffer     _perLineBuffer
buffer     _InstanceBuffer
pass       lines: cull=0 blend=5,10 depthWrite=0
pass       primitives: cull=0 blend=5,10 depthWrite=0
pass       billboards: cull=0 blend=5,10 depthWrite=0

[vertex]
#ifdef PASS_lines
layout(std430) readonly buffer _perLineBuffer { int values[]; };
#else
layout(std430) readonly buffer _InstanceBuffer { int values[]; };
#endif
out vec4 tint;
out vec3 spot;

float number(int at) { return intBitsToFloat(values[at]); }
vec4 four(int at) { return vec4(number(at), number(at + 1), number(at + 2), number(at + 3)); }
mat4 matrix(int at) { return mat4(four(at), four(at + 4), four(at + 8), four(at + 12)); }

void vertex() {
    spot = vec3(0);
#if defined(PASS_lines)
    int record = gl_VertexID / 2 * 12;
    tint = four(record);
    gl_Position = inPicture(four(record + 4 + gl_VertexID % 2 * 4).xyz - viewer.xyz);
#elif defined(PASS_primitives)
    int record = gl_InstanceID * 21;
    tint = vec4(four(record).rgb, four(record).a * number(record + 20));
    gl_Position = inPicture((matrix(record + 4) * vec4(position, 1)).xyz - viewer.xyz);
#else
    int record = gl_InstanceID * 23;
    mat4 placed = matrix(record);
    tint = four(record + 19) * vec4(1, 1, 1, number(record + 17));
    spot = vec3(uv0.xy, values[record + 16]);
    gl_Position = inPicture(placed[3].xyz - viewer.xyz + transpose(mat3(view)) * vec3(position.xy * length(placed[0].xyz), 0));
#endif
}

[fragment]
in vec4 tint;
in vec3 spot;
out vec4 result;
void fragment() {
    result = tint;
#ifdef PASS_billboards
    result *= texture(_MainTex, spot);
#endif
}
