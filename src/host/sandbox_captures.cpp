// The pictures that the engine asks for. Each request gets one answer, whatever goes wrong.
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "render_host/snapshots/studio.h"
#include "stage/device/platform.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"

namespace host {

using render_host::Object;
using render_host::Studio;
using stage::Rect;
using stage::Routine;
using stage::toInt;
using stage::Vector2;

namespace {

using Picture = stage::Asset<stage::Texture>;
using Target = stage::Asset<stage::RenderTarget>;

// The negative answer: no bytes, a nominal size of 1 by 1, and false as the last argument.
void refuse(int taskId) { engine::SandboxDLL::screenCaptureCallback(taskId, nullptr, 0, 1, 1, false); }

// Takes the picture and encodes it under one guard, so a failure of either step ends in refuse.
// The callback stands outside the guard and is reached only after success. The engine gets a
// pointer into png, which is freed when this function returns.
void answer(int taskId, const std::function<Picture()>& take) {
    Picture picture;
    stage::Bytes png;
    const bool taken = stage::guard("a capture for the engine", [&] {
        picture = take();
        png = stage::toPng(*picture);
    });
    if (!taken) return refuse(taskId);
    engine::SandboxDLL::screenCaptureCallback(taskId, png.data(), int(png.size()), picture->width(), picture->height(),
                                              true);
}

// Also turns down negative sizes and NaN, and keeps fitted from dividing by a height of zero.
bool hasArea(Vector2 size) { return size.x > 0.001f && size.y > 0.001f; }

// Offsets and sizes are parts of the screen.
Picture partOfScreen(Vector2 offset, Vector2 size) {
    const Target screen = stage::screenTarget();
    const float width = float(screen->width()), height = float(screen->height());
    const auto within = [](float at) { return at >= 0 && at < 1; };
    // One coordinate out of range resets both: an offset of (0.2, 1.5) becomes (0, 0). An offset
    // of exactly 1 is out of range, as nothing would be left to copy.
    if (!within(offset.x) || !within(offset.y)) offset = {};
    // The size is cut at the far edge. On a screen 1000 wide, an offset of 0.75 with a size of 0.5
    // copies 250 pixels from 750 on.
    return stage::copyOf(screen, stage::TextureFormat::RGB24,
                         {width * offset.x, height * offset.y, width * std::min(size.x, 1 - offset.x),
                          height * std::min(size.y, 1 - offset.y)});
}
Picture wholeScreen() { return partOfScreen({}, Vector2{1, 1}); }

// What is on the screen of a rectangle, in the rectangle's proportions.
Rect fitted(Vector2 offset, Vector2 size) {
    // What is cut from one side is also taken from the other, to keep the proportions. Offset
    // (-0.1, 0) with size (0.5, 0.25) has an aspect of 2: the width shrinks to 0.4, the height
    // follows to 0.2, and the result is (0, 0, 0.4, 0.2).
    const float aspect = size.x / size.y;
    const Vector2 inside{stage::clamp(offset.x, 0, 1), stage::clamp(offset.y, 0, 1)};
    const float width = size.x - std::abs(offset.x - inside.x);
    const float height = width / aspect - std::abs(offset.y - inside.y);
    const float shown = std::min(std::min(height * aspect, 1 - inside.x) / aspect, 1 - inside.y);
    return {inside.x, inside.y, shown * aspect, shown};
}

void copy(const Target& from, const Target& to, const char* shaderName) {
    const auto shader = stage::Shader::find(shaderName);
    // The exception ends in the guard of answer, so a missing shader becomes a refusal.
    if (!shader) throw stage::NotFound(stage::format("there is no shader {0}", shaderName));
    const auto material = stage::makeAsset<stage::Material>(shader);
    material->set("_TextureSize", stage::Vector4{float(from->width()), float(from->height()), 0, 0});
    stage::CommandList commands;
    commands.blit(from, to, material);
    commands.execute();
}

// Softens the edges of things, and gives the clear ground beside them their colour: enlarged or shrunk, the picture has
// no dark rims.
Picture withCleanEdges(const Target& taken) {
    const auto softened = stage::makeAsset<stage::RenderTarget>(taken->width(), taken->height());
    copy(taken, softened, "SnapShot/AlphaDownSample");
    // A pass cannot read the target it writes, so the two take turns. Each round ends in softened,
    // which is why that one is returned; taken is overwritten on the way.
    for (int round = 0; round < 2; ++round) {
        copy(softened, taken, "SnapShot/Padding");
        copy(taken, softened, "SnapShot/Padding");
    }
    return stage::copyOf(softened);
}

// The button that opens the game's menu. It comes back when this ends.
class MenuButton {
public:
    // Kept as a local of the coroutine, it brings the button back on every way out, an early
    // co_return included.
    explicit MenuButton(bool shown) { show(shown); }
    ~MenuButton() { show(true); }
    MenuButton(const MenuButton&) = delete;

private:
    static void show(bool shown) {
        if (const auto host = SandboxManager::instance()) host->menuButtonMayShow(shown);
    }
};

// Smoothed edges would take on the colour of the clear ground.
class SharpEdges {
public:
    SharpEdges() = default;
    ~SharpEdges() { m_fxaa = m_former; }
    SharpEdges(const SharpEdges&) = delete;

private:
    // Must be declared before m_former, whose initialiser switches the setting off through this
    // reference. The destructor restores the same settings object, even if another has come into
    // force since.
    bool& m_fxaa = stage::PipelineSettings::inForce().fxaa;
    const bool m_former = std::exchange(m_fxaa, false);
};

// As the other camera sees these objects alone.
class Portrait : public Studio {
public:
    Portrait(const std::vector<Object>& objects, const Object& camera) : Studio("camCloneForCapture", objects) {
        lookLike(*camera->component<stage::Camera>());
        // The parameter hides the member of the same name; this-> reaches the studio's own camera,
        // so the caller's is not changed.
        stage::additionalData<stage::CameraAdditionalData>(*this->camera)->postProcessing = true;
    }

private:
    // Smoothing stays off as long as the portrait lives, so pictures have to be taken within that
    // time.
    const SharpEdges m_edges;
};

} // namespace

Routine<> SandboxManager::TakeScreenCapture(int taskId, Vector2 size, Vector2 offset, bool eliminateBtn) {
    const MenuButton button(!eliminateBtn);
    // The current frame may still show the button; the next one is drawn without it.
    if (eliminateBtn) co_await stage::nextFrame();
    if (!stage::Camera::main() || !hasArea(size)) co_return refuse(taskId);
    // Only then does the screen hold the finished frame.
    co_await stage::endOfFrame();
    answer(taskId, [&] { return partOfScreen(offset, size); });
}

// The objects are taken by value, because the coroutine goes on after its caller's arguments are
// gone.
Routine<> SandboxManager::TakeShotDesignatedNode(int taskId, Vector2 size, Vector2 offset, std::vector<Object> gameObjs,
                                                 Object camera, bool withSkyBox) {
    if (!camera || !hasArea(size)) co_return refuse(taskId);
    co_await stage::endOfFrame();
    answer(taskId, [&] {
        // The full rectangle is answered with the screen as it is; objects, camera and sky box
        // then play no part.
        if (offset == Vector2() && size == Vector2{1, 1}) return wholeScreen();
        const Portrait portrait(gameObjs, camera);
        if (withSkyBox) portrait.camera->clear = stage::CameraClear::sky;
        const Rect part = fitted(offset, size);
        SetScissorRect(portrait.camera, part);
        // The picture gets as many pixels as its part has on the screen: half the width and a
        // quarter of the height of 1920 by 1080 give 960 by 270.
        const stage::Int2 screen = stage::platform().screen.size();
        return withCleanEdges(
            portrait.picture(toInt(part.width * float(screen.x)), toInt(part.height * float(screen.y))));
    });
}

Routine<> SandboxManager::TakeShotNodeWithPixelSize(int taskId, Vector2 size, std::vector<Object> gameObjs,
                                                    Object camera) {
    if (!camera || !hasArea(size)) co_return refuse(taskId);
    co_await stage::endOfFrame();
    answer(taskId, [&] {
        // The size is in pixels here, but 1 by 1 stands for the whole screen.
        if (size == Vector2{1, 1}) return wholeScreen();
        // The temporary portrait lives until print has returned, and smoothing stays off with it.
        return Portrait(gameObjs, camera).print(toInt(size.x), toInt(size.y));
    });
}

// Makes the camera draw one part of its view over the whole target, by enlarging and shifting its
// projection. The part is first cut to the view and must keep some area, since width and height
// are divisors.
void SandboxManager::SetScissorRect(const stage::Ref<stage::Camera>& camera, const Rect& part) {
    const Vector2 from = stage::max(part.min(), Vector2()), to = stage::min(part.max(), Vector2{1, 1});
    const float width = to.x - from.x, height = to.y - from.y;
    camera->viewport = {0, 0, 1, 1};
    // Must come before projection() is read below, or an enlargement set earlier would be applied
    // again.
    camera->fixedProjection.reset();
    // For a part from 0 with width 0.5, the scale is 2 and the shift 1 / 0.5 - 1 = 1. The part
    // spans -1 to 0 in clip space and is carried to -1 to 1.
    const stage::Matrix4 enlarged = stage::Matrix4::trs(
        {(1 - 2 * from.x) / width - 1, (1 - 2 * from.y) / height - 1, 0}, {}, {1 / width, 1 / height, 1});
    camera->fixedProjection = enlarged * camera->projection();
}

} // namespace host
