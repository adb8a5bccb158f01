shader     Morwent/IDE/Gizmo/Gizmo
shader     Morwent/IDE/Gizmo/GizmoTransparent
shader     Morwent/IDE/Gizmo/GizmoTransparentTwoSided
queue      3950, RenderType Transparent
// Handles of an editor, without light. However thin their colour is inside, it is full towards the rim, and the
// rim itself is dark: so they are seen on any ground.
instance   color _Color = 1 1 1 1
int        _Cull = 0
int        _Behind = 0
float      _RadiansFrom = 0
float      _RadiansTo = -1
int        _Ghost = 0
// _Behind: things may hide it. _Ghost: it is any mesh, whose texture may end anywhere, and has no rims. A square becomes
// a disc between the two angles, or nothing where they are the same.
pass       lit: cull=_Cull blend=5,10

[vertex]
out vec3 facing, away;
out vec2 spot;

void vertex() {
    vec3 way = wayTo(position);
    facing = worldNormal(normal);
    away = -way;
    spot = uv0.xy;
    gl_Position = inPicture(way);
    // In front of all things, and still in order among each other.
    if (_Behind == 0) gl_Position.z = gl_Position.z * 0.05 - gl_Position.w * 0.95;
}

[fragment]
in vec3 facing, away;
in vec2 spot;
out vec4 result;

// From 0 at the rim to 1: the dark part, and that of full colour. `inside` is how far there is to the rim.
vec2 rimOf(vec2 inside, vec2 pixel) {
    vec2 dark = inside / min(1.5 * pixel, vec2(0.2)), full = inside / min(4 * pixel, vec2(0.4));
    return clamp(vec2(min(dark.x, dark.y), min(full.x, full.y)), 0, 1);
}

void fragment() {
    vec2 rim;
    float side = abs(dot(normalize(facing), normalize(away)));
    if (_Ghost != 0)
        rim = vec2(mix(0.4, 1, side), 1);
    else if (dot(fwidth(facing), vec3(1)) > 1e-5) // round
        rim = vec2(smoothstep(0.1, 0.4, side), smoothstep(0.4, 0.6, side));
    else if (_RadiansTo >= _RadiansFrom) {
        vec2 at = spot * 2 - 1;
        float pixel = fwidth(at.x) + fwidth(at.y), angle = mod(atan(at.y, at.x) - _RadiansFrom, 6.2832);
        float wide = _RadiansTo - _RadiansFrom, around = min(angle, wide - angle) * length(at);
        if (length(at) > 1 || angle >= wide) discard;
        rim = rimOf(vec2(1 - length(at), wide < 6.28 ? around : 1), vec2(pixel));
    } else
        rim = rimOf(0.5 - abs(spot - 0.5), fwidth(spot));
    vec3 tint = mix(_Color.rgb, vec3(1), 0.06); // dark ones, too, stand out from the dark
    result = vec4(tint * mix(0.1, 1, rim.x), mix(1, _Color.a, rim.y));
}
