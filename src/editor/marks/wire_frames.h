// The edges of things that an editor marks, laid over them as they stand in each frame.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"

namespace editor {

class WireFrames : public foundation::Singleton<WireFrames> {
public:
    // An owner has one on each layer. The object may come later, and takes its edges along when it goes.
    void addWireFrameObject(const engine::sGuid& owner, int layer, int platformId);
    // The only one that stands for one of a group. Any other mark takes its place.
    void addWireFrameObject(const render_host::Object& object, int layer);
    void ClearWireFrame(const engine::sGuid& owner);
    void objectReleased(int platformId);
    void enableWireFrame(bool enable) { m_wireFrameEnabled = enable; }

    // What a camera sees of them.
    std::vector<stage::Ref<stage::MeshRenderer>> seenBy(const stage::Camera& camera) const;

private:
    struct Marked {
        engine::sGuid owner;
        int layer;
        int platformId;
    };
    void forgetInstance();

    std::vector<Marked> m_marked;
    render_host::Object m_instance;
    int m_instanceLayer = 0;
    bool m_wireFrameEnabled = true;
};

struct WireFrameFeature : stage::RendererFeature {
    WireFrameFeature() { name = "WireFrameFeature"; }
    void addPasses(stage::CameraTurn& turn) override;
};

} // namespace editor
