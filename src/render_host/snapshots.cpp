/*
 * Hands a picture's bytes to the app's SDK, to be saved under the request's number.
 */
#include "app/shell/sandbox_sdk.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {

void sMirelRenderApi::save2Album(int taskId, unsigned char* srcBuffer, int bufferSize, engine::Text fileName) {
    // Checked before the cast, which would make a negative size huge.
    if (bufferSize < 0) throw stage::ArgumentError("a picture of negative size");
    app::SandboxSDK::Instance()->save2Album(taskId, {srcBuffer, std::size_t(bufferSize)}, fileName);
}

} // namespace render_host
