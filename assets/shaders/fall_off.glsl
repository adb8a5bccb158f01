// How much of a lamp's light arrives: `power` below 0 fades with the square of the way, else to this power over the range.
// Nobody comes nearer than the lamp's own radius.
float lampStrength(float away, float range, float power, float radius) {
    float near = max(away, radius);
    float part = away / range * (away / range), edge = clamp(1 - part * part, 0, 1), left = 1 - near / range;
    if (power < 0) return edge * edge / max(near * near, 0.01);
    return left > 0 ? pow(left, power) : 0;
}
