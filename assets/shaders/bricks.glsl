// The bricks of a bake. Places are counted in the finest cells of the volume; the smallest brick has four a side.

layout(std430) buffer _BricksBuffer { ivec4 bricks[]; }; // where it begins; how far its probes stand apart: 1, 4 or 16

ivec3 probeOf(int number) { return ivec3(number % 5, number / 5 % 5, number / 25); }
ivec3 placeOf(ivec4 brick, ivec3 probe) { return brick.xyz + probe * brick.w; }

ivec3 texelOf(int brick, ivec3 probe, ivec3 size) { return brickCorner(brick, size) + probe; }
