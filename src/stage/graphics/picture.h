// What one camera, or one map of the sun's shadows, is about to draw. Draws that differ only in placement and
// per-instance values become one. For the source files of this folder only.
#pragma once
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/drawing.h"
#include "stage/graphics/instances.h"
#include <deque>

namespace stage {

class LodGroup;
class Renderer;
class SceneObject;
struct DrawGroup;
struct FrameDraw;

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

// What can be drawn at once.
struct DrawGroup : std::enable_shared_from_this<DrawGroup> {
    struct Key {
        const Mesh* mesh;
        int subMesh;
        const Material* material;
        int sortingOrder;
        bool mirrored;
        bool twoSided;  // in shadows
        int repeat = 0; // further materials draw over the first, whatever else is drawn with them
        bool operator==(const Key&) const = default;
    };

    Key key;
    Asset<Mesh> mesh;
    Asset<Material> material;
    std::unique_ptr<PropertyBlock> block; // values that cannot differ by instance: then the group has one user
    const FrameDraw* once;                // which it belongs to

    // Changes with the mesh and with the material's values.
    std::uint32_t version = 0;
    std::uint32_t meshVersion = 0;
    std::uint64_t valuesVersion = 0;
    const Shader* shader = nullptr; // none: nothing to draw
    const ShaderValues* values = nullptr;

    // For the picture being made.
    std::uint32_t picture = 0;
    int queue = 0;
    int count = 0;
    float nearest = 0;
    std::uint32_t* order = nullptr;

    DrawGroup(const Key& key, const Asset<Mesh>& mesh, const Asset<Material>& material,
              std::unique_ptr<PropertyBlock> block = {}, const FrameDraw* once = nullptr)
        : key(key)
        , mesh(mesh)
        , material(material)
        , block(std::move(block))
        , once(once) {}
    ~DrawGroup();
    void refresh();
    // Whether things with such values can be drawn with the others.
    bool takes(const PropertyBlock& values) const;

    // The one for these, known or new.
    static std::shared_ptr<DrawGroup> of(const Key& key, const Asset<Mesh>& mesh, const Asset<Material>& material,
                                         const PropertyBlock& block);
};

// Something drawn again and again.
struct DrawPart {
    std::shared_ptr<DrawGroup> group;
    const Shader* shader = nullptr; // for which the record has room
    InstanceRecords record{};
    std::uint32_t groupVersion = 0;

    DrawPart(std::shared_ptr<DrawGroup> group);
    void write(const Matrix4& placement, LitBy light, const PropertyBlock& block);
};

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
    void add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
             const PropertyBlock* block) override;
    // The short road: the record is written and stays until the picture is made. Without a renderer, the point alone
    // says where transparent things are.
    void add(DrawGroup& group, std::uint32_t record, const Vector3& center, const Renderer* renderer);

    enum class Passes { surface, shadow, depth };
    // What has materials of these queues, in their order.
    void draw(Passes passes, int firstQueue, int lastQueue) const;

private:
    struct Item {
        DrawGroup* group;
        std::uint32_t record;
        float depth;
    };
    // Items of one group that are drawn at once.
    struct Run {
        DrawGroup* group;
        int count;
        StreamBuffer::Piece order;
    };
    // Used again by the next picture: fresh memory for thousands of items costs more than filling it.
    struct Lists {
        std::vector<Item> opaque, transparent;
        std::vector<std::shared_ptr<DrawGroup>> groups; // kept, since passes may change renderers
        std::vector<std::uint32_t> order;
    };
    static std::vector<Lists> spareLists;

    void collect();
    void collect(const FrameDraw& draw);
    bool begin(DrawGroup& group); // whether it has anything to draw
    void addRun(DrawGroup& group, int count);
    void arrangeOpaque();
    void arrangeTransparent();

    const InstanceRecords::Hold m_records;
    const StreamBuffer::Hold m_orders;
    const Look m_look;
    const std::uint32_t m_number;
    const Renderer* m_asked = nullptr;
    Lists m_lists;
    std::vector<Run> m_runs;
    // What nobody else keeps.
    struct Passing {
        std::shared_ptr<DrawGroup> group;
        InstanceRecords records;
    };
    std::vector<Passing> m_passing;
};

} // namespace stage
