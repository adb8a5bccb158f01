// Gives objects that have one look a size below which they are not shown.
#pragma once
#include "render_host/objects/rendering_object.h"
#include "stage/core/routine.h"
#include "stage/graphics/lod_group.h"

namespace render_host::RenderUtil {

using Renderers = std::vector<stage::Ref<stage::Renderer>>;

void addLOD(const Object& object); // for its own renderer, if it has one
void addLOD(const Object& object, Renderers renderers);
stage::Routine<> addLODNextFrame(Object object, Renderers renderers);
void removeLOD(const Object& object);

} // namespace render_host::RenderUtil
