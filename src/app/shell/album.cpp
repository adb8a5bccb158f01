// Pictures that games put into the phone's album.
#include "app/shell/sandbox_sdk.h"
#include "app/shell/shell_callbacks.h"
#include "bindings/render_api/classes.h"
#include "stage/core/error.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace app {
namespace {

struct AlbumCallbacks {
    // A PNG or JPEG.
    static void save2Album(int taskId, unsigned char* srcBuffer, int bufferSize, engine::Text fileName) {
        if (bufferSize < 0) throw stage::ArgumentError("a picture of negative size");
        SandboxSDK::Instance()->save2Album(taskId, {srcBuffer, std::size_t(bufferSize)}, fileName);
    }
};

} // namespace

void serveAlbum() { engine::serve<AlbumCallbacks>(); }

} // namespace app
