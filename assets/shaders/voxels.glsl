// Voxels of the finest level are places for the smallest bricks, those of the next ones for bricks of 4 and 16 times the
// size. First they hold marks or, above the finest, how many of the 64 below are taken care of; then the brick.
const uint fineVoxel = 1u, importantVoxel = 2u, culledVoxel = 4u;
const uint hasBrick = 1u << 31;
