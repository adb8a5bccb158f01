/*
 * Draws a frame by clearing the screen, giving the cameras that are on their turns in order,
 * letting hooks draw overlays, and then telling scripts what came into or went out of sight. A
 * camera's turn picks its targets, collects a picture, and goes through fixed stages: depth,
 * shadows, opaque things, sky, transparent things, effects and the final copy. Passes added by
 * features are sorted by event number and slipped in before the stage they belong to. Stages and
 * passes share the state of drawing and a few global textures, so these are bound again whenever
 * something else has drawn in between. Rendering on request and into cubes goes the same way, and
 * may happen in the middle of another camera's turn.
 */
#include "stage/graphics/pipeline.h"
#include "stage/device/platform.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/debug_view.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/internal/past_pictures.h"
#include "stage/graphics/internal/post_processing.h"
#include "stage/graphics/internal/shadow_maps.h"
#include "stage/graphics/internal/sky.h"
#include "stage/graphics/internal/view_lighting.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/of_app.h"
#include "stage/scene/script.h"
#include <algorithm>

namespace stage {
namespace {

// One that throws is logged, and the others still run.
template <class... Arguments> void tell(const char* what, const Event<Arguments...>& event, Arguments... arguments) {
    // Goes through a copy of the listeners, so one that adds or removes listeners while it runs
    // does not disturb the loop.
    for (const auto& listener : std::vector(event.listeners())) guard(what, [&] { listener(arguments...); });
}

// A camera without additional data counts as an ordinary one.
bool isOverlay(const Camera& camera) {
    const auto data = camera.object()->component<CameraAdditionalData>();
    return data && data->renderType == CameraAdditionalData::RenderType::overlay;
}

// Otherwise it draws on top of what is there.
bool startsPicture(const Camera& camera) {
    return !isOverlay(camera) && (camera.clear == CameraClear::sky || camera.clear == CameraClear::color);
}

// What a camera's turn makes for its shaders.
const PropertyId depthTexture = "_CameraDepthTexture", occlusionTexture = "_OcclusionTex", sunShadows = "_SunShadows",
                 lampShadows = "_LampShadows";

// While it lasts, something else may be drawn: at its end, all is as it was before.
class Aside {
public:
    explicit Aside(bool inPicture) {
        // An outermost camera interrupts nobody, so there is no aim to come back to. The textures
        // are kept in both cases.
        if (inPicture) m_aim = Drawing::instance().aim();
    }
    ~Aside() {
        for (const auto& [id, texture] : m_textures) globalProperties().set(id, texture);
        // Guarded, because an exception must not leave a destructor.
        if (m_aim) guard("going on with a picture", [this] { Drawing::instance().setAim(*m_aim); });
    }
    Aside(const Aside&) = delete;

private:
    static std::pair<PropertyId, Asset<Texture>> present(PropertyId id) { return {id, globalProperties().texture(id)}; }

    // Filled when the object is made, so it has to exist before the turn binds textures of its
    // own.
    const std::pair<PropertyId, Asset<Texture>> m_textures[4] = {present(depthTexture), present(occlusionTexture),
                                                                 present(sunShadows), present(lampShadows)};
    std::optional<Aim> m_aim;
};

// One camera drawing once. An object is made for a single call of `draw`, and its fields are
// filled stage by stage, so the order of the steps there matters.
class Turn {
public:
    // Into a square target, it looks along a face of a cube.
    Turn(Camera& camera, bool eachFrame, const Asset<RenderTarget>& square, int face)
        : m_camera(camera)
        , m_startsPicture(startsPicture(camera))
        , m_turn{camera, {}, {}}
        , m_eachFrame(eachFrame)
        , m_output(square)
        , m_face(square ? face : -1) {}

    void draw() {
        chooseTargets();
        if (m_area.width < 1 || m_area.height < 1) return;
        // Faces of a cube get no passes from features; their turn consists of the fixed stages
        // alone.
        if (m_face < 0) addFeatures();
        look();
        guard("clearing", [this] { clear(); });
        configure();
        const Matrix4 culling = m_look.culling;
        work(beforeDepth, [&] {
            // Depth gets a drawing of its own when it is needed early, or when it is read but
            // cannot be copied later, as with 4 samples to a pixel. If it can be copied, that
            // waits until just before the transparent things.
            if (m_camera.givesDepth || m_wanted.occlusion || (depthIsRead() && !depthCanBeCopied())) drawDepth(culling);
            if (m_wanted.occlusion) findOcclusion();
        });
        work(beforeShadows, [&] {
            // Called back with the matrix of a light, so that groups drawn by hooks are culled by
            // what the light sees and not by what the camera sees.
            const DrawGroups groups = [&](const Matrix4& light) { drawGroups("ShadowCaster", light); };
            m_sunShadows = drawSunShadows(m_look, m_view, groups);
            m_lampShadows = drawLampShadows(m_look, m_lights.withShadows, groups);
        });
        work(beforeOpaque, [&] {
            m_picture->draw(Picture::Part::opaque);
            drawGroups("UniversalForward", culling);
        });
        work(beforeSky, [&] { drawSky(); });
        // `m_occlusion` itself stays, since the effects still get it below.
        showOcclusion(nullptr); // of what is opaque alone
        work(beforeTransparent, [&] {
            // By now the opaque things have written their depth, and a copy costs less than
            // drawing them again. If `drawDepth` has run, its result serves.
            if (!m_depth && depthIsRead()) copyOwnDepth();
            m_picture->draw(Picture::Part::transparent);
        });
        work(beforePostProcessing, [&] {
            if (m_wanted.any && debugMode() == DebugMode::none) drawEffects(m_turn.color, m_occlusion, !m_past);
        });
        work(beforeFinalCopy, [&] { copyToOutput(); });
        // What is left has events after the final copy, and draws on the output itself.
        runPasses(1 << 30);
        // Comes after the last pass has run, and before the targets are given back. Passes that
        // failed in `configure` are no longer in the list and are not cleaned up.
        for (const auto& pass : m_turn.passes) withList([&](CommandList& list) { pass->cleanUp(list); });
        for (const auto& target : {m_temporary, m_depth, m_sunShadows, m_lampShadows}) RenderTarget::giveBack(target);
        TextureOnGpu::of(*m_output).multiplied = true;
    }

private:
    // Decides between drawing straight into the output and drawing into a temporary target that
    // `copyToOutput` brings over later. `m_area` stays the place in the output, while
    // `m_turn.area` is where drawing happens now.
    void chooseTargets() {
        const PipelineSettings& settings = PipelineSettings::inForce();
        // What another camera has drawn below must stay as it is: then this one draws directly.
        const bool toScreen = !m_output && !m_camera.target && m_startsPicture;
        m_area = m_output ? Rect{0, 0, float(m_output->width()), float(m_output->height())} : m_camera.pixels();
        if (!m_output) m_output = m_camera.target ? m_camera.target : screenTarget();
        m_turn.color = m_turn.depth = m_output;
        m_turn.area = m_area;
        const auto data = m_camera.object()->component<CameraAdditionalData>();
        const bool finished = toScreen || (data && data->postProcessing);
        // A camera rendered on request may want smoothing over time too, but has no regular last
        // picture. It gets no `m_past`, and as `m_smooth` is still set, `copyToOutput` smooths it
        // the other way.
        const bool overTime = toScreen && settings.taa;
        if (overTime && m_eachFrame && debugMode() == DebugMode::none && !holdsStill())
            m_past = &PastPictures::of(m_camera);
        m_smooth = finished && (settings.fxaa || overTime); // the second best, where there is no past
        if (finished) m_wanted = wantedEffects();
        // The past gives each pixel of the screen several anyway.
        const float wanted =
            m_past ? std::min({settings.taaScale, settings.renderScale(), 1.f}) : settings.renderScale();
        // Scales are made for the short side, with half a pixel more. The long side would be a pixel longer by that,
        // and all of the picture drawn in another size.
        const float scale = toScreen && std::abs(wanted - 1) > 0.002f ? wanted : 1;
        const bool hdr = finished && settings.hdr;
        // Rounds down, but never to nothing. With a scale of 810.5 / 1080, a side of 1080 gives
        // 810.5 and so 810; the half pixel keeps an error in rounding from making it 809.
        const auto side = [&](float pixels) { return std::max(1.f, std::floor(pixels * scale)); };
        const Rect drawn{0, 0, side(m_area.width), side(m_area.height)};
        const bool sameSize = drawn.width == m_area.width && drawn.height == m_area.height;
        // Nothing asks for a detour, so `m_temporary` stays empty and the final copy does nothing.
        // A camera with a past never leaves here: `m_past` implies `m_smooth`. An output without
        // depth needs the detour, since things could not be tested against each other.
        if (sameSize && !hdr && !m_smooth && !m_wanted.any && m_output->depthBits() > 0) return;
        // The temporary target holds this camera's part alone, so drawing starts at its corner,
        // wherever the part lies in the output.
        m_turn.area = drawn;
        m_temporary = RenderTarget::temporary({.width = toInt(m_turn.area.width),
                                               .height = toInt(m_turn.area.height),
                                               .depthBits = 24,
                                               .format = hdr ? GraphicsFormat::RGBA16Float : m_output->format(),
                                               .space = m_output->space(),
                                               .samples = m_output->description().samples});
        m_turn.color = m_turn.depth = m_temporary;
    }

    // Returned by value: the features stay alive while they are called, even if the list they came
    // from changes.
    std::vector<std::shared_ptr<RendererFeature>> features() const {
        const auto data = m_camera.object()->component<CameraAdditionalData>();
        return pipelineRenderer(data ? data->rendererIndex : -1).features;
    }
    bool holdsStill() const {
        return std::ranges::any_of(features(), [this](const auto& feature) {
            return feature && feature->active && feature->holdsStill(m_camera);
        });
    }
    void addFeatures() {
        for (const auto& feature : features()) {
            if (!feature || !feature->active) continue;
            // A feature that throws halfway loses the passes it had already added, and those of
            // the others stay.
            const auto before = m_turn.passes;
            if (!guard("feature " + feature->name, [&] { feature->addPasses(m_turn); })) m_turn.passes = before;
        }
        // `runPasses` walks the list once and stops at the first later event, so the order must be
        // ascending. Being stable, the sort leaves passes of the same event in the order of their
        // features.
        std::stable_sort(m_turn.passes.begin(), m_turn.passes.end(),
                         [](const auto& a, const auto& b) { return a->event < b->event; });
    }

    void look() {
        const Vector3 viewer = m_camera.object()->position();
        const bool cube = m_face >= 0;
        const Matrix4 view = cube ? cubeFaceView(m_face, viewer) : m_camera.view();
        // Six views of 90 degrees, each as wide as high, meet at their edges and cover all
        // directions.
        const Matrix4 projection =
            cube ? Matrix4::perspective(90, 1, m_camera.near, m_camera.far) : m_camera.projection();
        m_look.camera = &m_camera;
        m_look.culling = cube ? projection * view : m_camera.culling();
        // The camera looks along negative z, so the sign is turned: a point at z = -5 in the view
        // is 5 away.
        m_look.depth = view.row(2) * -1;
        m_look.layers = m_camera.cullingMask;
        m_view.view = view;
        m_view.projection = projection;
        m_view.viewer = {viewer.x, viewer.y, viewer.z, 1};
        m_lights = describeLight(m_look, m_view);
        // Last, because the picture keeps its own copy of the look and collects by it at once;
        // changes to `m_look` after this would not reach it.
        m_picture.emplace(m_look);
    }

    // Target, view and light, if anything else was drawn since.
    void bind() {
        // Cheap to call before any drawing: if the state is still the one this function left,
        // nothing is done. Setting `m_bound` to 0 asks for binding again.
        Drawing& drawing = Drawing::instance();
        if (drawing.state() == m_bound) return;
        m_view.size = {m_turn.area.width, m_turn.area.height, 1 / m_turn.area.width, 1 / m_turn.area.height};
        ViewConstants view = m_view;
        // Changes the copy that is bound and not `m_view`, which `copyToOutput` hands on as it
        // was. Once `m_past` has been given up there, later passes get the plain projection.
        if (m_past) view.projection = m_past->nextProjection(view.projection, m_turn.area.size());
        drawing.setAim({{m_turn.color}, m_turn.depth, m_turn.area, view, m_lights.grid});
        globalProperties().set(depthTexture, Asset<Texture>(m_depth));
        globalProperties().set(occlusionTexture, m_shownOcclusion);
        globalProperties().set(sunShadows, Asset<Texture>(m_sunShadows));
        globalProperties().set(lampShadows, Asset<Texture>(m_lampShadows));
        // Read last, so that the changes made by binding itself do not look like somebody else's
        // drawing.
        m_bound = drawing.state();
    }

    // The commands are written first and the target is bound afterwards, and not at all for an
    // empty list. The result is false if writing or executing threw; an empty list counts as
    // success.
    bool withList(const std::function<void(CommandList&)>& write) {
        return guard("a pass of the camera '" + m_camera.object()->name + "'", [&] {
            CommandList list;
            write(list);
            if (list.empty()) return;
            bind();
            list.execute();
        });
    }

    void configure() {
        // A pass that fails here is taken out, so it is neither executed nor cleaned up with half
        // its preparations made.
        std::erase_if(m_turn.passes, [&](const std::shared_ptr<RenderPass>& pass) {
            return !withList([&](CommandList& list) { pass->configure(list, m_turn); });
        });
    }

    // Passes up to the event number.
    void runPasses(int event) {
        // `m_done` moves on even if a pass throws, so none runs twice. A pass with exactly this
        // event runs now, before the stage's own drawing; one with a greater number waits for a
        // later call.
        for (; m_done < m_turn.passes.size() && m_turn.passes[m_done]->event <= event; ++m_done)
            withList([&](CommandList& list) { m_turn.passes[m_done]->execute(list, m_turn); });
    }

    void work(int event, const std::function<void()>& own) {
        runPasses(event);
        // Needed even when no pass ran, because the stage before may have drawn into shadow maps
        // or a depth target. The guard keeps a failing stage from stopping those that follow.
        bind();
        guard("drawing", own);
    }

    // Does not bind a target: callers have set the one they want, be it the picture, a shadow map
    // or the depth target. All listeners write into one list, which runs once at the end.
    void drawGroups(std::string_view pass, const Matrix4& culling) {
        if (pipelineHooks().drawGroups.empty()) return;
        CommandList list;
        GroupWork groups{m_camera, pass, Frustum::of(culling), list};
        tell<GroupWork&>("drawing groups", pipelineHooks().drawGroups, groups);
        list.execute();
    }

    void clear() {
        bind();
        const float far = 1;
        const bool depth = m_camera.clear != CameraClear::nothing;
        const Color& background = debugMode() == DebugMode::none ? m_camera.background : Color::black;
        // A null pointer leaves that part alone. An overlay camera set to clear with a color thus
        // clears depth but keeps the colors drawn below it.
        Drawing::instance().clear(m_startsPicture ? &background : nullptr, depth ? &far : nullptr);
    }

    // By what can be seen through, and by effects on the whole picture: both come when all else has been drawn.
    bool depthIsRead() const { return m_wanted.depth || m_picture->readsDepth(); }
    // Not from several samples to a pixel, nor in views for developers: some draw edges alone, or what lies behind.
    bool depthCanBeCopied() const {
        const RenderTargetDescription& own = m_turn.depth->description();
        return own.samples == 1 && own.depthBits > 16 && debugMode() == DebugMode::none;
    }
    // As large as the picture: shaders look for their own pixel.
    Asset<RenderTarget> targetForDepth() const {
        return RenderTarget::temporary({.width = m_turn.depth->width(),
                                        .height = m_turn.depth->height(),
                                        .depthBits = 24,
                                        .format = GraphicsFormat::none});
    }
    // Things still test and write the depth of the picture while they read it: they read a copy.
    void copyOwnDepth() {
        m_depth = targetForDepth();
        copyDepth(*m_turn.depth, *m_depth, {0, 0, float(m_depth->width()), float(m_depth->height())}, false);
        // `work` has already bound this stage, so the new texture is set directly for the things
        // about to be drawn.
        globalProperties().set(depthTexture, Asset<Texture>(m_depth));
    }

    void drawDepth(const Matrix4& culling) {
        const auto target = targetForDepth();
        const Rect& area = m_turn.area;
        Drawing& drawing = Drawing::instance();
        drawing.setTarget({target}, nullptr);
        drawing.setViewport(toInt(area.x), toInt(area.y), toInt(area.width), toInt(area.height));
        const float far = 1;
        drawing.clear(nullptr, &far);
        m_picture->draw(Picture::Part::depth);
        drawGroups("ForwardPrePass", culling);
        // Set when all is drawn: until then, binding cannot offer shaders a target that is still
        // being written.
        m_depth = target;
    }

    void findOcclusion() {
        if (!m_depth) return;
        bind(); // its depth
        m_occlusion = drawOcclusion(*m_depth);
        showOcclusion(m_occlusion ? Asset<Texture>(*m_occlusion) : nullptr);
    }
    // Surfaces that are drawn from now on have it.
    void showOcclusion(const Asset<Texture>& occlusion) {
        // The texture reaches shaders through `bind`, which would skip its work if nothing had
        // been drawn since.
        if (m_shownOcclusion != occlusion) m_bound = 0;
        m_shownOcclusion = occlusion;
    }

    void drawSky() {
        // An overlay camera may be set to sky as well, but the sky would cover the picture beneath
        // it.
        if (m_startsPicture && m_camera.clear == CameraClear::sky && environment().sky &&
            debugMode() == DebugMode::none)
            stage::drawSky(environment().sky);
    }

    // Whether passes or other cameras still draw on the output without clearing its depth.
    bool goesOn() const {
        const auto onTop = [this](const Camera* camera) {
            return camera->clear == CameraClear::nothing &&
                   (camera->target ? camera->target : screenTarget()) == m_output;
        };
        // When `copyToOutput` asks, passes up to the final copy are done, so any that remain will
        // draw on the output.
        return m_done < m_turn.passes.size() || std::ranges::any_of(Camera::all(), onTop);
    }

    void copyToOutput() {
        if (!m_temporary) return;
        const TextureRegion part{toInt(m_area.x), toInt(m_area.y), toInt(m_area.width), toInt(m_area.height)};
        if (m_past) {
            // Showing with the past needs depth; if no stage has made any, it is copied now, while
            // `m_turn.depth` is still the temporary target.
            if (!m_depth) copyOwnDepth();
            // Gives up `m_past` along with the call, so passes after the copy are bound without
            // its projection.
            std::exchange(m_past, nullptr)->show(m_temporary, m_view, m_output, part);
        } else if (m_smooth) {
            copySmoothed(m_temporary, m_output, part);
        } else {
            CommandList list;
            list.blit(m_temporary, m_output, {}, 0, part);
            list.execute();
        }
        // Copying depth costs time, so it is done when somebody will still test against it.
        if (goesOn()) copyDepth(*m_temporary, *m_output, m_area, true);
        // Later passes draw on the finished picture.
        m_turn.color = m_turn.depth = m_output;
        m_turn.area = m_area;
    }

    Camera& m_camera;
    const bool m_startsPicture;
    CameraTurn m_turn;
    const bool m_eachFrame;
    PastPictures* m_past = nullptr; // none where edges keep their steps, or lose them in another way
    // `m_temporary` is empty when drawing goes straight to the output, and `m_depth` is empty
    // until it has been drawn or copied.
    Asset<RenderTarget> m_output, m_temporary, m_depth, m_sunShadows, m_lampShadows;
    int m_face;
    bool m_smooth = false;
    WantedEffects m_wanted;
    std::optional<Scratch> m_occlusion;
    Asset<Texture> m_shownOcclusion;
    std::uint64_t m_bound = 0; // how `bind` left the state of drawing
    Rect m_area;
    Look m_look;
    ViewConstants m_view;
    ViewLights m_lights;
    std::optional<Picture> m_picture;
    // Index of the next pass to run in the sorted list.
    std::size_t m_done = 0;
};

void drawCamera(Camera& camera, bool eachFrame = false, const Asset<RenderTarget>& square = {}, int face = 0) {
    // What it sees may have it drawn again: mirrors do.
    struct Drawn {
        std::vector<const Camera*> cameras;
    };
    auto& drawn = ofApp<Drawn>().cameras;
    // A camera already being drawn is not started again. If mirror A shows mirror B and B shows A,
    // the second request for A returns here, and the nesting ends.
    if (std::find(drawn.begin(), drawn.end(), &camera) != drawn.end()) return;
    // Made before the camera joins the list; afterwards the list would never be empty, and an
    // outermost camera would look like a nested one.
    const Aside aside(!drawn.empty());
    drawn.push_back(&camera);
    // Listeners, or scripts reached while drawing, may destroy the camera, so it is asked for
    // again before each further use.
    const Ref<Camera> alive = &camera;
    tell<Camera&>("beginning a camera", pipelineHooks().beginCamera, camera);
    if (alive) guard("drawing a camera", [&] { Turn(camera, eachFrame, square, face).draw(); });
    if (alive) tell<Camera&>("ending a camera", pipelineHooks().endCamera, camera);
    drawn.pop_back();
}

// The GPU may be one frame behind, not more.
void keepPace() {
    needGl();
    const DriverTime driver;
    static GLsync last = nullptr;
    // Marks the end of this frame's commands and then waits for the mark of the frame before: at
    // the end of frame 5, for that of frame 4.
    const GLsync now = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // Sends the fence on its way, as one that never leaves the command queue could not be reached.
    glFlush();
    constexpr GLuint64 second = 1'000'000'000;
    // Waits a second at most, so a stalled GPU slows the program but does not hang it. In the
    // first frame there is nothing to wait for.
    if (last) glClientWaitSync(last, 0, second);
    glDeleteSync(std::exchange(last, now));
}

std::vector<Ref<Camera>> camerasInOrder() {
    std::vector<Camera*> cameras = Camera::all();
    const auto place = [](const Camera* camera) {
        // Cameras with a target come first, so that those on the screen can show the result in the
        // same frame. Overlays come last, and `order` decides within each of the three. An overlay
        // camera with a target still belongs to the first.
        return std::pair(camera->target ? 0 : isOverlay(*camera) ? 2 : 1, camera->order);
    };
    std::stable_sort(cameras.begin(), cameras.end(), [&](auto* a, auto* b) { return place(a) < place(b); });
    // References rather than pointers, since drawing one camera may destroy another that is
    // waiting.
    return {cameras.begin(), cameras.end()};
}

// Cameras may leave parts of it free, and those that do not clear it find no depth of the last frame.
void clearScreen() {
    Drawing& drawing = Drawing::instance();
    const auto screen = screenTarget();
    const Int2 size = platform().screen.size();
    // Asked for every frame, so the target follows a change in the size of the screen.
    screen->setSize(size.x, size.y);
    const float far = 1;
    drawing.setTarget({screen}, screen);
    drawing.clear(&Color::black, &far);
}

// Scripts hear of it after the last camera.
void tellWhoIsSeen() {
    std::vector<Ref<Renderer>> changed;
    RendererTable& table = RendererTable::instance();
    // Collects first and tells later: scripts may switch renderers on or off, which would move
    // entries while they are being walked. The flags have the same index as their entries.
    if (table.seen != table.seenNow)
        for (std::size_t i = 0; i < table.entries.size(); ++i)
            if (table.seen[i] != table.seenNow[i]) changed.push_back(table.entries[i].renderer);
    table.seen = table.seenNow;
    std::fill(table.seenNow.begin(), table.seenNow.end(), 0);
    for (const auto& renderer : changed) {
        if (!renderer) continue;
        const bool seen = renderer->seen();
        for (const auto& script : renderer->object()->components<Script>())
            if (script && script->on()) guard("onSeen", [&] { script->onSeen(seen); });
    }
}

// All that it may cover. Its bounds know nothing of gestures, nor of the wind, which bends plants down to any side.
Bounds reachOf(const Renderer& renderer) {
    constexpr float room = 1.5f;
    const Bounds box = renderer.bounds(), reach{box.center, box.extents * room};
    const Asset<Material> look = renderer.sharedMaterial();
    if (!look || !look->has("_Sway")) return reach;
    const Vector3 root = renderer.object()->position();
    // A plant may lie down as far as it is high. With its root at height 0, its top at 3 and half
    // a width of 1, the reach to each side is 1 * 1.5 + 3 = 4.5. Nothing is added for what hangs
    // wholly below its root.
    const float high = std::max(box.max().y - root.y, 0.f);
    return Bounds{reach.center, reach.extents + Vector3{high, 0, high}}.with(root);
}

} // namespace

Rect CameraTurn::showing(std::span<const Ref<Renderer>> renderers, float around) const {
    // Starts inside out, so that the first box sets both corners. If no box counts, it stays so
    // and the result is an empty rectangle. The references must be alive, as they are followed
    // without asking.
    Vector2 low = area.max(), high = area.min();
    for (const Ref<Renderer>& renderer : renderers) {
        const Bounds box = reachOf(*renderer);
        Vector3 first = Vector3::one * INFINITY, last = first * -1;
        for (const float x : {-1, 1})
            for (const float y : {-1, 1})
                for (const float z : {-1, 1}) {
                    // All eight corners are needed, because which of them lies outermost depends
                    // on the view.
                    const Vector3 seen = camera.worldToViewport(box.center + Vector3{x, y, z} * box.extents);
                    first = min(first, seen), last = max(last, seen);
                }
        if (last.z <= 0) continue;     // behind the viewer
        if (first.z <= 0) return area; // beside
        // From shares of the view to pixels: in an area that starts at 0 and is 1000 wide, 0.25 to
        // 0.5 with 8 around gives 242 to 508.
        const Vector2 from = area.min() + first.xy() * area.size() - Vector2{around, around};
        const Vector2 to = area.min() + last.xy() * area.size() + Vector2{around, around};
        // Boxes outside the area are left out, as they would stretch the rectangle towards them
        // over pixels that show nothing of them.
        if (!area.overlaps({from.x, from.y, to.x - from.x, to.y - from.y})) continue;
        low = min(low, from), high = max(high, to);
    }
    // Rounded outwards, so pixels covered in part are included, and then kept within the area.
    low = max(area.min(), {std::floor(low.x), std::floor(low.y)});
    high = min(area.max(), {std::ceil(high.x), std::ceil(high.y)});
    return low.x < high.x ? Rect{low.x, low.y, high.x - low.x, high.y - low.y} : Rect{};
}

PipelineHooks& pipelineHooks() { return ofApp<PipelineHooks>(); }

Asset<RenderTarget> screenTarget() {
    struct Kept {
        Asset<RenderTarget> screen;
    };
    Asset<RenderTarget>& screen = ofApp<Kept>().screen;
    // Made at first use, so cameras may ask for it before any frame has been drawn.
    if (!screen) {
        const Int2 size = platform().screen.size();
        screen = makeAsset<RenderTarget>(size.x, size.y, 24);
        screen->name = "screen";
    }
    return screen;
}

void drawFrame() {
    beginStats();
    guard("clearing the screen", clearScreen);
    // Whether a camera is on is asked when its turn comes, so one switched off by an earlier
    // camera's listeners is passed over.
    for (const auto& camera : camerasInOrder())
        if (camera && camera->on()) drawCamera(*camera, true);
    PastPictures::tidy();
    guard("drawing overlays", [] {
        if (pipelineHooks().drawOverlays.empty()) return;
        CommandList list;
        // No camera's turn is going on here, so the list has to name its target itself.
        list.setTarget(screenTarget());
        tell<CommandList&>("drawing overlays", pipelineHooks().drawOverlays, list);
        list.execute();
    });
    tellWhoIsSeen();
    // Not earlier, since all cameras of the frame draw from these.
    frameDraws().clear();
    keepPace();
    finishStats();
}

void Camera::render() { drawCamera(*this); }

bool Camera::renderToCube(const Asset<Texture>& cube) {
    if (!cube || cube->kind() != TextureKind::cube) return false;
    // `target` is empty for a cube that is not a render target; its faces then go through main
    // memory.
    const auto target = cube.as<RenderTarget>(), before = RenderTarget::active();
    const auto square = RenderTarget::temporary(
        {.width = cube->width(), .height = cube->width(), .depthBits = 24, .space = cube->space()});
    const DebugMode debug = debugMode();
    setDebugMode(DebugMode::none); // mirrors show the world as it is
    Texture face({.width = cube->width(), .height = cube->width(), .format = cube->format(), .space = cube->space()});
    for (int i = 0; i < 6; ++i) {
        drawCamera(*this, false, square, i);
        if (target) {
            CommandList list;
            // The one square is used for all six faces, so each has to be copied out before the
            // next is drawn.
            list.blit(square, target, {}, 0, {.slice = i});
            list.execute();
        } else {
            RenderTarget::setActive(square);
            face.readPixels({0, 0, float(cube->width()), float(cube->width())});
            cube->setBytes(face.bytes(), 0, i);
        }
    }
    setDebugMode(debug);
    RenderTarget::setActive(before);
    // Bytes set face by face are handed over once, after the sixth.
    if (!target) cube->apply();
    RenderTarget::giveBack(square);
    return true;
}

} // namespace stage
