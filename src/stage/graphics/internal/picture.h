// What one camera, or one map of the sun's shadows, is about to draw.
#pragma once
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/internal/draw_order.h"
#include "stage/graphics/internal/drawing.h"

namespace stage {

class LodGroup;
class Renderer;
class SceneObject;

// What every picture asks of every renderer. It lies side by side, because fetching it from thousands of objects took
// most of the time.
struct RendererEntry {
    const SceneObject* object;
    Renderer* renderer;
    // What it draws first. The rest holds while layer, placement and version of that are the same.
    DrawGroup* group = nullptr;
    std::uint32_t groupVersion = 0, placement = 0;
    std::uint32_t record = 0; // 0: it draws other things too, or differently each time
    Bounds bounds{};
    std::uint8_t layer = 0, shadowCasting = 0;
    bool inLodGroup = false;
};

// All that are on.
struct RendererTable {
    std::vector<RendererEntry> entries;
    std::vector<std::uint8_t> seen, seenNow; // by any camera, in the last frame and in this one

    static RendererTable& instance();
};
std::vector<LodGroup*>& lodGroups();

struct Look {
    const Camera* camera = nullptr;
    Matrix4 culling;
    Vector4 depth; // times a point: how far away it is
    std::uint32_t layers = ~0u;
    bool forShadows = false;
};

class Picture : public DrawQueue {
public:
    // Asks everything that can be seen.
    explicit Picture(const Look& look);
    ~Picture() override;

    const Camera& camera() const override { return *m_look.camera; }
    bool forShadows() const override { return m_look.forShadows; }
    Vector3 wayAt(const Vector3& point) const override;
    void add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
             const PropertyBlock* block) override;
    // The short road: the record is written and stays until the picture is made. Without a renderer, the point alone
    // says where transparent things are.
    void add(DrawGroup& group, std::uint32_t record, const Vector3& center, const Renderer* renderer);

    // Depth is that of opaque things. Shadows are theirs, and those of what fades.
    enum class Part { opaque, transparent, shadow, depth };
    void draw(Part part) const;
    // Whether something in it looks at what lies behind: soft particles, water.
    bool readsDepth() const;

private:
    bool belongsTo(Part part, const DrawRun& run) const;
    void chooseLevels();
    void collect();
    void collect(const FrameDraw& draw);
    DrawItems::Member* memberFor(DrawGroup& group); // null when it has nothing to draw

    const InstanceRecords::Hold m_records;
    const StreamBuffer::Hold m_orders;
    const Look m_look;
    const std::uint32_t m_number;
    bool m_thinShadows = true;        // of what can be seen through
    std::uint32_t m_levelsChosen = 0; // when this was the newest picture
    const Renderer* m_asked = nullptr;
    std::size_t m_addedByAsked = 0; // things
    DrawItems m_items;
    std::vector<DrawRun> m_runs;
    // What nobody else keeps.
    struct Passing {
        std::shared_ptr<DrawGroup> groups[2]; // the second has what is mirrored
        InstanceRecords records;
    };
    std::vector<Passing> m_passing;
    std::vector<std::shared_ptr<DrawPart>> m_parts;
};

} // namespace stage
