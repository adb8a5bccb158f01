// What makes a scene object visible.
#pragma once
#include "stage/core/describe.h"
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include "stage/scene/component.h"

namespace stage {

class DrawQueue;
class DrawPart;
struct RendererEntry;

enum class ShadowCasting : std::int32_t { off, on, twoSided, only };

// Particles, lines and the like derive from it: they say where they are and add what they draw.
class Renderer : public Component {
public:
    // In the world.
    virtual Bounds bounds() const = 0;
    // For each camera that sees the bounds, and for its shadows.
    virtual void draw(DrawQueue& queue) const = 0;
    // Transparent things are drawn from far to near. How far this one is: as far as the point, and then as much farther
    // (or, below 0, nearer) as the bias says. What it adds keeps its order.
    virtual Vector3 sortPoint() const; // the middle of its bounds
    virtual float sortBias() const { return 0; }

    // Material i draws part i of the mesh; further ones draw the last part again.
    const std::vector<Asset<Material>>& sharedMaterials() const { return m_materials; }
    void setSharedMaterials(std::vector<Asset<Material>> materials);
    Asset<Material> sharedMaterial() const { return m_materials.empty() ? nullptr : m_materials[0]; }
    void setSharedMaterial(const Asset<Material>& material); // the first
    // Copies for this renderer alone, made at the first access.
    const std::vector<Asset<Material>>& ownMaterials();
    Asset<Material> ownMaterial() { return ownMaterials().empty() ? nullptr : m_materials[0]; }

    // Values for this renderer, before those of its materials. Taken as a copy: what is written to the block later
    // shows at the next call.
    //
    // The vertices of a merged mesh say in the third number of uv0 which part they belong to. A list in the block then
    // has an entry for each part, where the shader lets a value differ between instances.
    void setBlock(const PropertyBlock& block);
    const PropertyBlock& block() const { return m_block; }

    ShadowCasting shadowCasting() const { return m_shadowCasting; }
    void setShadowCasting(ShadowCasting casting);
    bool receivesShadows() const { return m_receivesShadows; }
    void setReceivesShadows(bool receives);
    // Inside one queue of materials; the lower is drawn first.
    int sortingOrder() const { return m_sortingOrder; }
    void setSortingOrder(int order);
    // 0 to 31, else an argument error; see `lightsUp` in light.h.
    int lightingLayer() const { return m_lightingLayer; }
    void setLightingLayer(int layer);

    // By any camera, in the last frame. Scripts on the object hear of a change.
    bool seen() const;

protected:
    void turnedOn() override;
    void turnedOff() override;
    // One of the values above, or a mesh.
    virtual void changed();
    // Brings the entry up to date.
    virtual void refresh(RendererEntry& entry) const;
    RendererEntry& entry() const; // while it is on

private:
    friend class CommandList;
    friend class LodGroup;
    friend class Picture;

    template <class T> void change(T& value, const T& to);

    struct Added {
        std::shared_ptr<DrawPart> part;
        Matrix4 placement;
    };
    Added& addedBefore(std::size_t index) const {
        if (index >= m_added.size()) m_added.resize(index + 1);
        return m_added[index];
    }

    // What it added to the last picture. Most add the same again.
    mutable std::vector<Added> m_added;
    std::uint32_t m_entry = 0;      // its number, while it is on
    std::uint32_t m_lodPicture = 0; // the last one for which a group chose this level
    std::uint16_t m_lodGroups = 0;
    ShadowCasting m_shadowCasting = ShadowCasting::on;
    bool m_receivesShadows = true;
    bool m_ownMaterials = false;
    std::uint8_t m_lightingLayer = 0;
    int m_sortingOrder = 0;
    std::vector<Asset<Material>> m_materials;
    PropertyBlock m_block;

    DESCRIBE(Renderer, m_shadowCasting, m_receivesShadows, m_lightingLayer, m_sortingOrder, m_materials, m_block)
};

// Holds the mesh for a renderer on the same object.
class MeshHolder : public Component {
public:
    const Asset<Mesh>& sharedMesh() const { return m_mesh; }
    void setSharedMesh(const Asset<Mesh>& mesh);
    // A copy for this object alone, made at the first access.
    Asset<Mesh> ownMesh();

protected:
    void turnedOn() override { tellRenderer(); }
    void leaving() override;

private:
    void tellRenderer() const;

    Asset<Mesh> m_mesh;
    bool m_own = false;

    DESCRIBE(MeshHolder, m_mesh)
};

class MeshRenderer : public Renderer {
public:
    MeshRenderer();
    ~MeshRenderer() override;
    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;
    // What it draws; none draws nothing.
    virtual Asset<Mesh> mesh() const;
    // Where the parts of a merged mesh stand inside of it, when their vertices are given as those of single things. The
    // bounds of the mesh must be those of all.
    void setPartPlacements(std::vector<Matrix4> placements);

    // What it is drawn with: its block, and what it adds of its own.
    virtual const PropertyBlock& values() const { return block(); }
    // The same for a material that draws a part once more, where that part stands: bones and wind may be the business
    // of the part's own material. See standing.glsl.
    PropertyBlock valuesFor(const Material& again, int subMesh) const;

protected:
    void changed() override;
    void refresh(RendererEntry& entry) const override;

private:
    friend class MeshHolder;

    // What it draws, made when first needed after a change.
    mutable std::vector<DrawPart> m_parts;
    std::vector<Matrix4> m_partPlacements;

    DESCRIBE(MeshRenderer, base(Renderer), m_partPlacements)
};

// Bends its mesh with bones: scene objects, in the order of the mesh's bind poses. Shaders do it that use bones.glsl.
class SkinnedRenderer : public MeshRenderer {
public:
    static constexpr int mostBones = 200; // what the shaders have room for; further ones hold still

    const Asset<Mesh>& sharedMesh() const { return m_sharedMesh; }
    void setSharedMesh(const Asset<Mesh>& mesh);
    const std::vector<Ref<SceneObject>>& bones() const { return m_bones; }
    void setBones(std::vector<Ref<SceneObject>> bones);

    Ref<SceneObject> rootBone; // kept for those who set up the bones

    // Wherever the bones can move a point of the mesh to.
    Bounds bounds() const override;
    Asset<Mesh> mesh() const override { return m_sharedMesh; }
    // Where the bones have taken a point of the mesh with these weights, in the object's own space.
    Matrix4 bending(const BoneWeights& weights) const;
    const PropertyBlock& values() const override;

protected:
    void refresh(RendererEntry& entry) const override;

private:
    Matrix4 moved(int bone) const;
    void takePose() const;

    Asset<Mesh> m_sharedMesh;
    std::vector<Ref<SceneObject>> m_bones;
    // As the bones stood when somebody asked last.
    mutable std::uint64_t m_pose = 0;
    mutable Bounds m_bounds; // of the bent mesh
    mutable Asset<GpuBuffer> m_boneBuffer;
    mutable PropertyBlock m_values;
    mutable std::uint64_t m_blockVersion = ~0ull;

    DESCRIBE(SkinnedRenderer, base(MeshRenderer), m_sharedMesh, m_bones, rootBone)
};

} // namespace stage
