// What people are made of: bones, the shapes on them, and what is painted on those.
#pragma once
#include "native/engine/builders/people.h"

namespace standin {

// Left and right are the person's own; he looks along z.
enum Bone {
    hips,
    chest,
    head,
    lids, // lie below the skin until he blinks
    tail, // of hair
    upperArmLeft,
    foreArmLeft,
    upperArmRight,
    foreArmRight,
    thighLeft,
    shinLeft,
    footLeft,
    thighRight,
    shinRight,
    footRight,
    boneCount
};
// Where each turns, when a person of usual size stands still.
Vector3 jointOf(Bone bone);

Mesh bodyOf(const PersonLook& look);
Mesh headOf();
Mesh hairOf(const PersonLook& look);

// In the parts of one picture, which `bodyOf` knows.
Texture clothesOf(const PersonLook& look);
Texture skinMap(); // white where that picture shows skin

// What a face is laid together from, to be coloured.
Texture eyes(Color iris);
Texture mouth(bool laughs);
Texture brows(bool old);
Texture cheeks();

} // namespace standin
