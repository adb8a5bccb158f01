// What one camera, or one map of the sun's shadows, is about to draw. Draws that differ only in placement and
// per-instance values become one. For the source files of this folder only.
#pragma once
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/drawing.h"
#include <array>
#include <deque>

namespace stage {

class LodGroup;
class Renderer;
struct FrameDraw;

// All that are on.
std::vector<Renderer*>& renderers();
std::vector<LodGroup*>& lodGroups();

// What can be drawn at once.
struct DrawGroup {
    struct Key {
        const Mesh* mesh;
        int subMesh;
        const Material* material;
        int sortingOrder;
        bool mirrored;
        bool twoSided; // in shadows
        bool operator==(const Key&) const = default;
    };

    Key key;
    Asset<Mesh> mesh;
    Asset<Material> material;
    std::unique_ptr<PropertyBlock> block{}; // values that cannot differ by instance: then the group has one user
    const FrameDraw* once = nullptr;        // which it belongs to
    Instances instances{};                  // of that one

    // For the picture being made.
    std::uint32_t picture = 0;
    const Shader* shader = nullptr; // none: nothing to draw
    const ShaderValues* values = nullptr;
    int queue = 0;
    int count = 0;
    float nearest = 0;
    std::uint8_t* memory = nullptr;

    ~DrawGroup();
};

// A renderer's share in a group.
struct DrawPart {
    std::shared_ptr<DrawGroup> group;
    bool hasBlock = false;
    const Shader* shader = nullptr;
    std::vector<Vector4> values; // with those of the block; empty: the material's alone
    std::uint64_t version = 0;   // of the material's

    static DrawPart of(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material,
                       const PropertyBlock& block, int sortingOrder, bool mirrored, bool twoSided);
};

struct Look {
    const Camera* camera = nullptr;
    Matrix4 culling;
    Vector4 depth; // times a point: how far away it is
    std::uint32_t layers = ~0u;
    bool forShadows = false;
    // Bits of the lights that reach a layer of objects, and a lighting layer.
    std::array<std::uint32_t, 32> lightsOfLayer{}, lightsOfLightingLayer{};
};

class Picture : public DrawQueue {
public:
    // Asks everything that can be seen.
    explicit Picture(const Look& look);

    const Camera& camera() const override { return *m_look.camera; }
    bool forShadows() const override { return m_look.forShadows; }
    void add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
             const PropertyBlock* block) override;
    // The short road for what is drawn again and again; placement and block must stay until the picture is made.
    void add(DrawPart& part, const Matrix4& placement, const PropertyBlock& block);

    enum class Passes { surface, shadow, depth };
    // What has materials of these queues, in their order.
    void draw(Passes passes, int firstQueue, int lastQueue) const;

private:
    struct Item {
        DrawGroup* group;
        const Matrix4* placement;
        const Vector4* values;
        std::uint32_t lights;
        float depth;
    };
    // Items of one group that are drawn at once.
    struct Run {
        const DrawGroup* group;
        Instances instances;
    };
    struct Passing {
        DrawPart part{};
        Matrix4 placement{};
        PropertyBlock block{};
    };

    void collect();
    void add(const FrameDraw& draw);
    void begin(DrawGroup& group);
    void arrangeOpaque();
    void arrangeTransparent();
    static Instances place(DrawGroup& group, int count);
    static void write(const Item& item);

    const Look m_look;
    const std::uint32_t m_number;
    std::uint32_t m_lights = 0;
    int m_sortingOrder = 0;
    bool m_twoSided = false;
    std::vector<Item> m_opaque, m_transparent;
    std::vector<DrawGroup*> m_groups;
    std::vector<Run> m_runs;
    std::deque<Passing> m_passing; // what nobody else keeps
};

} // namespace stage
