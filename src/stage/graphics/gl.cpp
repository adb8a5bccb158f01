#include "stage/graphics/gl.h"

namespace stage {

GlName::~GlName() = default;

} // namespace stage
