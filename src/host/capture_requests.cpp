// Pictures that the engine asks for and gets later, by the number of its request.
#include "bindings/convert.h"
#include "bindings/render_api/classes.h"
#include "host/host_callbacks.h"
#include "host/sandbox_manager.h"
#include "render_host/objects/rendering_object.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace host {

using engine::convert;
using render_host::Object;
using render_host::tryGetRenderGameObject;

namespace {

// With no manager there is nobody to run the capture, and the routine is dropped when this call
// ends.
void run(stage::Routine<> capture) {
    if (const auto host = SandboxManager::instance()) host->run(std::move(capture));
}

// Depth first, each parent before its children. The object is used without a test, so callers pass
// one that exists.
void addTree(const Object& object, std::vector<Object>& objects) {
    objects.push_back(object);
    for (const Object& child : object->children()) addTree(child, objects);
}

// With all that is below them.
std::vector<Object> shownUnder(std::span<const int> ids) {
    // An id that names no object is left out. If an id and one of its ancestors are both asked
    // for, the object is listed twice: ids 1 and 2, with 2 a child of 1, give 1, 2, 2.
    std::vector<Object> objects;
    for (const int id : ids)
        if (const Object object = tryGetRenderGameObject(id)) addTree(object, objects);
    return objects;
}

// A negative count means an empty list; cast as it is, -1 would become a huge size. The span owns
// nothing and points into the caller's array.
std::span<const int> list(const int* ids, int count) { return {ids, std::size_t(std::max(count, 0))}; }

struct CaptureCallbacks {
    static void screenCapture(int taskId, engine::sVector2 size, engine::sVector2 offset, bool eliminateBtn) {
        run(SandboxManager::TakeScreenCapture(taskId, convert(size), convert(offset), eliminateBtn));
    }

    static void shotDesignatedNode(int taskId, engine::sVector2 size, engine::sVector2 offset, int* objIDs, int objSize,
                                   int cameraId, bool withSkyBox) {
        // The ids are turned into objects here, before the routine is handed over, so a capture
        // that runs on later holds its own list and not the engine's array.
        run(SandboxManager::TakeShotDesignatedNode(taskId, convert(size), convert(offset),
                                                   shownUnder(list(objIDs, objSize)), tryGetRenderGameObject(cameraId),
                                                   withSkyBox));
    }

    static void shotNodeWithPixelSize(int taskId, engine::sVector2 size, int* objIDs, int objSize, int cameraId) {
        run(SandboxManager::TakeShotNodeWithPixelSize(taskId, convert(size), shownUnder(list(objIDs, objSize)),
                                                      tryGetRenderGameObject(cameraId)));
    }
};

} // namespace

void serveCaptures() { engine::serve<CaptureCallbacks>(); }

} // namespace host
