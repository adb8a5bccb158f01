// What makes a scene object visible.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include "stage/scene/component.h"
#include <optional>

namespace stage {

class DrawQueue;
struct DrawPart;

enum class ShadowCasting { off, on, twoSided, only };

// Particles, lines and the like derive from it: they say where they are and add what they draw.
class Renderer : public Component {
public:
    ShadowCasting shadowCasting = ShadowCasting::on;
    bool receivesShadows = true;
    int sortingOrder = 0; // inside one queue of materials; the lower is drawn first

    // In the world.
    virtual Bounds bounds() const = 0;
    // For each camera that sees the bounds, and for its shadows.
    virtual void draw(DrawQueue& queue) const = 0;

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
    void setBlock(const PropertyBlock& block);
    const PropertyBlock& block() const { return m_block; }

    // 0 to 31, else an argument error; see `lightsUp` in light.h.
    int lightingLayer() const { return m_lightingLayer; }
    void setLightingLayer(int layer);

    // By any camera, in the last frame. Scripts on the object hear of a change.
    bool seen() const { return m_seen; }

protected:
    void turnedOn() override;
    void turnedOff() override;
    // Materials or block, as a rule.
    virtual void changed() {}

    const SceneObject* m_sceneObject = nullptr; // while it is on

private:
    friend class LodGroup;
    friend class Picture;
    friend void tellWhoIsSeen();

    std::uint32_t m_index = 0;      // among all that are on
    std::uint32_t m_lodPicture = 0; // the last one for which a group chose this level
    std::uint16_t m_lodGroups = 0;
    std::uint8_t m_lightingLayer = 0;
    mutable bool m_seenNow = false;
    bool m_seen = false;
    bool m_ownMaterials = false;
    std::vector<Asset<Material>> m_materials;
    PropertyBlock m_block;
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
};

class MeshRenderer : public Renderer {
public:
    MeshRenderer();
    ~MeshRenderer() override;
    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;
    // None draws nothing.
    virtual Asset<Mesh> mesh() const;

protected:
    void changed() override;

private:
    friend class MeshHolder;
    void prepareParts() const;

    // Looked up when first needed after a change.
    mutable bool m_meshKnown = false, m_mirrored = false;
    mutable int m_subMeshes = 0;
    mutable std::uint32_t m_placement = 0;
    mutable Asset<Mesh> m_mesh;
    mutable std::vector<DrawPart> m_parts;
    mutable Bounds m_bounds, m_meshBounds;
};

// Bends its mesh with bones: scene objects, in the order of the mesh's bind poses.
class SkinnedRenderer : public MeshRenderer {
public:
    Ref<SceneObject> rootBone;

    const Asset<Mesh>& sharedMesh() const { return m_sharedMesh; }
    void setSharedMesh(const Asset<Mesh>& mesh);
    const std::vector<Ref<SceneObject>>& bones() const { return m_bones; }
    void setBones(std::vector<Ref<SceneObject>> bones) { m_bones = std::move(bones); }

    void draw(DrawQueue& queue) const override;
    Asset<Mesh> mesh() const override { return m_sharedMesh; }

private:
    Asset<Mesh> m_sharedMesh;
    std::vector<Ref<SceneObject>> m_bones;
};

} // namespace stage
