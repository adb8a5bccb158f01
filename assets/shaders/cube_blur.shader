// A level of a cube, softened: all pixels within a radius count, the nearer the more.
shader     Hidden/CubeBlur
textureCube _MainTex = black
float      _Texel = 1
float      _Scale = 1
float      _Radius = 3
float      _Level = 0
uses       all_around.glsl
pass       blur: cull=0 depthTest=8 depthWrite=0

[fragment]
void fragment() {
    vec3 middle = normalize(direction);
    vec3 right = normalize(cross(middle, abs(middle.y) < 0.9 ? vec3(0, 1, 0) : vec3(1, 0, 0)));
    vec3 up = cross(right, middle);
    int reach = int(_Radius);
    vec4 sum = vec4(0);
    float parts = 0;
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x) {
            float part = exp(-2 * float(x * x + y * y) / (_Radius * _Radius));
            sum += textureLod(_MainTex, middle + (right * x + up * y) * _Texel * _Scale, _Level) * part;
            parts += part;
        }
    result = sum / parts;
}
