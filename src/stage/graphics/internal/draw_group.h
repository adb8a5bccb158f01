// Things that can be drawn at once: they differ only in placement and in values that may differ by instance.
#pragma once
#include "stage/graphics/internal/instances.h"
#include "stage/graphics/internal/shader_source.h"
#include "stage/graphics/mesh.h"
#include <memory>
#include <span>

namespace stage {

struct FrameDraw;

// Numbers that cannot differ by instance, textures and buffers, as bytes. Whoever holds the block keeps the assets, so
// that their addresses stay theirs.
std::string heldBy(const PropertyBlock& block, const Shader& shader);

struct DrawGroup : std::enable_shared_from_this<DrawGroup> {
    struct Kind {
        const Mesh* mesh;
        int subMesh;
        const Material* material;
        int sortingOrder;
        bool mirrored;
        bool twoSided;  // in shadows
        int repeat = 0; // further materials draw over the first, whatever else is drawn with them
        bool operator==(const Kind&) const = default;
    };
    struct Key : Kind {
        const Shader* shader = nullptr; // for which the records have room; none: nothing to draw
        std::string held{};             // what the block says and all must share
        bool operator==(const Key&) const = default;
    };

    // The one for these, known or new.
    static std::shared_ptr<DrawGroup> of(const Kind& kind, const Asset<Mesh>& mesh, const Asset<Material>& material,
                                         const PropertyBlock& block);
    DrawGroup(const Key& key, const Asset<Mesh>& mesh, const Asset<Material>& material, const PropertyBlock& block,
              const FrameDraw* once = nullptr)
        : key(key)
        , mesh(mesh)
        , material(material)
        , block(block)
        , once(once) {}
    ~DrawGroup();

    // Finds out whether mesh or material have changed, and answers whether there is something to draw.
    bool refresh();

    const Key key;
    const Asset<Mesh> mesh;
    const Asset<Material> material;
    const PropertyBlock block;   // of its first member: values of instances in it say nothing about the others
    const FrameDraw* const once; // which it belongs to

    std::uint32_t version = 0; // changes with the mesh and with the material's values
    const ShaderValues* values = nullptr;

    // Its place in the picture that asked last.
    std::uint32_t picture = 0, place = 0;

private:
    std::uint32_t m_meshVersion = 0;
    std::uint64_t m_valuesVersion = 0;
    const Shader* m_shader = nullptr;
};

// Something drawn again and again.
class DrawPart {
public:
    DrawPart(std::shared_ptr<DrawGroup> group);

    DrawGroup& group() const { return *m_group; }
    // Where it lies in the buffer of instances; 0 when there is nothing to draw.
    std::uint32_t record() const { return m_group->key.shader ? m_record.at(0) : 0; }
    // Whether what was written holds still.
    bool current() const;
    // Whether such a thing still belongs to the group.
    bool fits(const DrawGroup::Kind& kind, const PropertyBlock& block) const;
    // `parts` are the placements of the parts of a merged mesh inside of it, if they have any.
    void write(const Matrix4& placement, LitBy light, const PropertyBlock& block, std::span<const Matrix4> parts = {});

    std::uint32_t groupVersion = 0; // when it was written

private:
    std::shared_ptr<DrawGroup> m_group;
    InstanceRecords m_record;
    std::uint64_t m_blockVersion = 0;
};

} // namespace stage
