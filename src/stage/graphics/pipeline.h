// Draws a frame: each camera in its turn, in steps to which features add passes.
#pragma once
#include "stage/core/event.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/pipeline_settings.h"

namespace stage {

class Camera;
class Renderer;

// The pipeline's own work lies between the two numbers of a pair.
enum PassEvent {
    beforeDepth = 50,
    afterDepth = 100,
    beforeShadows = 250,
    afterShadows = 300,
    beforeOpaque = 350,
    afterOpaque = 400,
    beforeSky = 650,
    afterSky = 700,
    beforeTransparent = 750,
    afterTransparent = 800,
    beforePostProcessing = 850,
    afterPostProcessing = 900,
    beforeFinalCopy = 1300,
    afterFinalCopy = 1350, // from here on, passes draw on the finished picture
};

class RenderPass;

// A camera's turn.
struct CameraTurn {
    Camera& camera;
    // What it draws into. The depth comes with the colour, or is a target of its own.
    Asset<RenderTarget> color, depth;
    // Its part of them, in pixels. What lies outside belongs to other cameras.
    Rect area{};
    std::vector<std::shared_ptr<RenderPass>> passes{};

    void add(std::shared_ptr<RenderPass> pass) { passes.push_back(std::move(pass)); }
    // The smallest part of its area with all that it shows of them, and so many pixels round that.
    Rect showing(std::span<const Ref<Renderer>> renderers, float around = 0) const;
};

// Passes run by event number, equal ones as they were added, on what the camera has cleared. What they write into the
// list is done when they return; its target and view are those of the camera.
class RenderPass {
public:
    int event = afterTransparent;

    virtual ~RenderPass() = default;
    virtual void configure(CommandList& /*list*/, const CameraTurn& /*turn*/) {}
    virtual void execute(CommandList& list, const CameraTurn& turn) = 0;
    virtual void cleanUp(CommandList& /*list*/) {} // after all passes of the camera
};

// What it adds is for those who look on: the faces of cubes, which surfaces mirror, go without.
class RendererFeature {
public:
    std::string name;
    bool active = true;

    virtual ~RendererFeature() = default;
    virtual void addPasses(CameraTurn& turn) = 0;
    // Whether it lays a finished picture over this camera's, which then does not move by parts of pixels.
    virtual bool holdsStill(const Camera& /*camera*/) const { return false; }
};

// For things that are drawn in groups of their own, inside the pipeline's work.
struct GroupWork {
    const Camera& camera;
    std::string_view pass; // "UniversalForward", "ShadowCaster" or "ForwardPrePass"
    Frustum frustum;
    CommandList& list;
};

// Where higher rooms take part. Whoever throws is logged and left out.
struct PipelineHooks {
    // What it changes (pose, target, layers, masks of lights) counts for this camera.
    Event<Camera&> beginCamera;
    Event<Camera&> endCamera; // which it may switch off
    Event<GroupWork&> drawGroups;
    Event<CommandList&> drawOverlays; // on the screen, after the last camera
};
PipelineHooks& pipelineHooks();

// One frame of all cameras; the app calls it at `Moment::drawing`.
void drawFrame();

// The last finished picture, until the next frame is drawn.
Asset<RenderTarget> screenTarget();
Asset<Texture> captureScreen();

} // namespace stage
