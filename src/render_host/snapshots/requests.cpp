// Pictures that the engine asks for and gets later, by the number of its request.
#include "app/shell/sandbox_sdk.h"
#include "bindings/convert.h"
#include "host/sandbox_manager.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {

using engine::convert;
using host::SandboxManager;

namespace {

// Without a sandbox manager the capture is dropped and never starts, and nothing is reported from
// here.
void run(stage::Routine<> capture) {
    if (const auto host = SandboxManager::instance()) host->run(std::move(capture));
}

// An object comes before its children, at every depth.
void addTree(const Object& object, std::vector<Object>& objects) {
    objects.push_back(object);
    for (const Object& child : object->children()) addTree(child, objects);
}

// With all that is below them.
std::vector<Object> shownUnder(std::span<const int> ids) {
    std::vector<Object> objects;
    // Ids without an object are left out. If one id lies below another, its objects are listed
    // twice, so whoever takes the list must bear with that.
    for (const int id : ids)
        if (const Object object = tryGetRenderGameObject(id)) addTree(object, objects);
    return objects;
}

// A negative count becomes an empty list; cast as it is, -1 would become the largest size there
// is.
std::span<const int> list(const int* ids, int count) { return {ids, std::size_t(std::max(count, 0))}; }

} // namespace

// The task number goes along with the capture, as the picture is not ready when this returns.
void sMirelRenderApi::screenCapture(int taskId, engine::sVector2 size, engine::sVector2 offset, bool eliminateBtn) {
    run(SandboxManager::TakeScreenCapture(taskId, convert(size), convert(offset), eliminateBtn));
}

void sMirelRenderApi::shotDesignatedNode(int taskId, engine::sVector2 size, engine::sVector2 offset, int* objIDs,
                                         int objSize, int cameraId, bool withSkyBox) {
    // The objects are collected now, before the capture runs, so the engine's array of ids is not
    // needed after this call. Objects added below them later are not in the list. The camera is
    // null if its id has no object.
    run(SandboxManager::TakeShotDesignatedNode(taskId, convert(size), convert(offset),
                                               shownUnder(list(objIDs, objSize)), tryGetRenderGameObject(cameraId),
                                               withSkyBox));
}

void sMirelRenderApi::shotNodeWithPixelSize(int taskId, engine::sVector2 size, int* objIDs, int objSize, int cameraId) {
    // As above, the ids are turned into objects at once, and the camera may be null.
    run(SandboxManager::TakeShotNodeWithPixelSize(taskId, convert(size), shownUnder(list(objIDs, objSize)),
                                                  tryGetRenderGameObject(cameraId)));
}

void sMirelRenderApi::save2Album(int taskId, unsigned char* srcBuffer, int bufferSize, engine::Text fileName) {
    // An empty picture is let through; only a negative size is refused, as the cast below would
    // make it huge.
    if (bufferSize < 0) throw stage::ArgumentError("a picture of negative size");
    app::SandboxSDK::Instance()->save2Album(taskId, {srcBuffer, std::size_t(bufferSize)}, fileName);
}

} // namespace render_host
