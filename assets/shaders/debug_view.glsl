// One thing about surfaces in place of their look, see debug_view.h in the stage.
keywords   _DEBUG_VIEW
int        _DebugMode = 0
vector     _DebugRange = 0 1 0 0

[fragment]
#ifdef _DEBUG_VIEW
vec3 aspect = vec3(0.02); // what is asked for, of this pixel
float textureLevel = 0;   // which was read, where a shader tells

// What a surface is made of, and what lights it: all light, that of lamps alone, what it spreads and mirrors of it.
void findAspect(vec3 world, vec3 n, vec3 color, float smoothness, float metallic, float open, vec3 around, vec3 light,
                vec3 lamps, vec3 spread, vec3 shine) {
    const vec3 levels[] = vec3[](vec3(1, 0.1, 0.1), vec3(1, 0.6, 0.1), vec3(0.9, 1, 0.2), vec3(0.2, 0.9, 0.3),
                                 vec3(0.2, 0.7, 1), vec3(0.3, 0.3, 1), vec3(0.7, 0.2, 1));
    float away = -(view * vec4(world, 1)).z;
    vec3 number = vec3(0); // to be read off the screen as it is
    switch (_DebugMode) {
    case 1: number = vec3(exp(-away / 40)); break;
    case 2: number = mat3(view) * n * 0.5 + 0.5; break;
    case 3: number = n * 0.5 + 0.5; break;
    case 4: aspect = color; return;
    case 5: number = vec3(metallic); break;
    case 6: number = vec3(smoothness); break;
    case 7: aspect = lamps; return;
    case 8: aspect = around; return;
    case 9: number = vec3(open); break;
    case 10: aspect = light; return;
    case 11: aspect = spread; return;
    case 12: aspect = shine; return;
    case 13: aspect = mix(color, vec3(1), 0.3); return;
    case 15: number = levels[clamp(int(textureLevel + 0.5), 0, 6)]; break;
    case 16: number = 0.15 + 0.85 * fract(float(thing) * vec3(0.618, 0.381, 0.236)); break;
    }
    aspect = pow(max(number, 0), vec3(2.2));
}

vec3 shownAspect() {
    if (_DebugMode == 14) return vec3(0.09, 0.03, 0.01); // which adds up
    vec3 seen = (pow(aspect, vec3(1 / 2.2)) - _DebugRange.x) / max(_DebugRange.y - _DebugRange.x, 1e-3);
    return pow(clamp(seen, 0, 1), vec3(2.2));
}
#endif
