// Where the surface of a thing stands, for shaders that draw it once more: bent by its bones, and moved by the wind if it
// grows. The renderer says both, and which of its sides it leaves out, see `MeshRenderer::valuesFor`.
float      _Sway = 0
int        _OwnCull = 0
uses       bones.glsl wind.glsl

[vertex]
vec3 standing() { // from the viewer on
    vec3 at = position, n = normal;
    bend(at, n);
    return wayTo(at) + sway((objectToWorld * vec4(at, 1)).xyz);
}
