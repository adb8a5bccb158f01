// The grain of a film, the last thing to be laid over a picture.
keywords   _GRAIN
float      _Grain = 0
float      _GrainSize = 1
float      _GrainFade = 0
uses       post.glsl

[fragment]
#ifdef _GRAIN
vec3 grained(vec3 c) {
    vec2 grain = floor(uv * size.xy / size.y * 720 / _GrainSize) + floor(fract(time.x * 7) * 1000);
    float darkened = 1 - sqrt(clamp(lightness(c), 0, 1)) * _GrainFade;
    return max(c + sqrt(c) * (dice(grain) - 0.5) * _Grain * darkened, 0);
}
#else
#define grained(c) c
#endif
