// What a stroke of a brush does to the voxels round its middle.
#pragma once
#include "native/terrain/volume.h"

namespace terrafel {

enum class Shape : unsigned { sphere, cube, cylinder };

struct Brush {
    Vector3 middle;
    float halfHeight; // of a cube and a cylinder
    float radius;     // half the width of a cube
    float amount;     // 1 does all at once, below 0 the opposite
    Shape shape = Shape::sphere;
};

// Fills the shape, or empties it.
void add(Volume& volume, const Brush& brush, unsigned material);
// Of the material that is most common there.
void sculpt(Volume& volume, const Brush& brush);
// Moves the surface inside the shape outward or inward, by a voxel at most.
void grow(Volume& volume, const Brush& brush, unsigned material);
void paint(Volume& volume, const Brush& brush, unsigned material);
// Levels the ground inside the shape at the height of its middle.
void bulldoze(Volume& volume, const Brush& brush, unsigned material);
void blur(Volume& volume, const Brush& brush);
void blur(Volume& volume, Box box);

} // namespace terrafel
