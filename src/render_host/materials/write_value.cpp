#include "render_host/materials/write_value.h"
#include "host/not_built.h"

namespace render_host {

stage::Asset<stage::Texture> textureOf(engine::TextureId) {
    host::notBuiltYet("The texture table");
    return {};
}

} // namespace render_host
