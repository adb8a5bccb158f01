// Faces of the demo's people, drawn by code.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/describe.h"

namespace client {

ENUMERATION(Hair, cropped, flowing, bob, bun, curly, beard, cap)

// A PNG. The number decides the colours.
stage::Bytes drawPortrait(int number, Hair hair);

} // namespace client
