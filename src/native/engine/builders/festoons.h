// What hangs on lines: flags and lanterns.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

// Places evenly apart on a line that sags in its middle.
inline std::vector<Vector3> strung(Vector3 from, Vector3 to, float sag, int count) {
    std::vector<Vector3> places;
    for (int i = 0; i < count; ++i) {
        const float along = float(i) / float(count - 1);
        places.push_back(lerp(from, to, along) - Vector3::up * (along * (1 - along) * 4 * sag));
    }
    return places;
}

// Lanterns that glow in these colours, one after the other.
inline void lanterns(World& world, Vector3 from, Vector3 to, float sag, int count, float size,
                     const std::vector<Color>& colors) {
    std::size_t next = 0;
    for (const Vector3& place : strung(from, to, sag, count)) {
        const Color color = colors[next++ % colors.size()];
        world.shape(ePrimitiveShape::kShapeSphere, "lantern", color * 0.4f)
            .at(place)
            .size({size, size * 1.1f, size})
            .glows(color, 1.6f)
            .withoutShadow();
    }
}

} // namespace standin
