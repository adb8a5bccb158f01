// Work for the graphics device, written down first and then done as often as wanted. Blocks, matrices and numbers are
// copied when a call is written down; what materials say is read when it is done.
#pragma once
#include "stage/graphics/compute.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/shader_globals.h"
#include <functional>
#include <ranges>

namespace stage {

class KeptInstances;
class Renderer;

// A texture, or a temporary target by its name.
class TextureName {
public:
    TextureName(PropertyId temporary) : m_temporary(temporary) {}
    TextureName(const char* temporary) : m_temporary(temporary) {}
    template <class T>
        requires std::is_base_of_v<Texture, T>
    TextureName(const Asset<T>& texture) : m_texture(texture) {}

    // None when there is no such temporary target.
    Asset<Texture> texture() const;

private:
    Asset<Texture> m_texture;
    std::optional<PropertyId> m_temporary;
};

struct TextureRegion {
    int x = 0, y = 0, width = -1, height = -1; // -1: all of it
    int level = 0, slice = 0;
};

class CommandList {
public:
    std::string name;

    // Target. Several samples and depth come with it; depth may also be that of another. Views stay as they are.
    void setTarget(const TextureName& color, int level = 0, int slice = 0);
    void setTarget(const TextureName& color, const TextureName& depth, int level = 0, int slice = 0);
    void clearColor(const Color& color);
    void clearDepth(float depth = 1);
    void setViewport(const Rect& pixels);
    void setView(const Matrix4& view, const Matrix4& projection);

    // Draws. Pass -1 means all.
    void drawMesh(const Asset<Mesh>& mesh, const Matrix4& placement, const Asset<Material>& material, int subMesh = 0,
                  int pass = -1, const PropertyBlock& block = {});
    // The part of a renderer's mesh. The block's values come before its own, this once. Of particles, lines and the
    // like all that they added to the last picture.
    void drawRenderer(const Ref<Renderer>& renderer, const Asset<Material>& material, int subMesh = 0, int pass = -1,
                      const PropertyBlock& block = {});
    // Up to 1023 at once. Lists in the block have an entry for each.
    void drawInstanced(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                       std::span<const Matrix4> placements, const PropertyBlock& block = {});
    // Any number, which need not be written again. Those whose blocks hold the same are drawn at once, in this order.
    void drawKept(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                  std::vector<std::shared_ptr<KeptInstances>> instances);
    // Those that a kernel has chosen. It has put the numbers of their records (`KeptInstances::recordsOf`) into a
    // buffer and how many there are into the second of the five numbers with this index; the others are ours.
    void drawChosen(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                    const PropertyBlock& block, const Asset<GpuBuffer>& records, const Asset<GpuBuffer>& arguments,
                    int index);
    // The shader places them.
    void drawMany(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass, int count,
                  const PropertyBlock& block = {});
    void drawVertices(const Matrix4& placement, const Asset<Material>& material, int pass, Topology topology,
                      int vertices, int count = 1, const PropertyBlock& block = {});

    // Copies. A blit fills a part of the target with what the material makes of the source, its _MainTex.
    void blit(const TextureName& source, const TextureName& target, const Asset<Material>& material = {}, int pass = 0,
              const TextureRegion& to = {});
    // Texels as they are, also 128-bit ones into blocks of 16 bytes.
    void copy(const TextureName& source, const TextureRegion& from, const TextureName& target,
              const TextureRegion& to = {});
    void makeLevels(const TextureName& texture);

    // State that holds for everything drawn later.
    template <class T> void setGlobal(PropertyId id, const T& value) {
        add([id, value = kept(value)] { globalProperties().set(id, value); });
    }
    // Of a kernel or its whole file, see compute.h.
    template <class T> void setNumber(const Asset<ComputeShader>& shader, PropertyId id, const T& value) {
        add([=, value = kept(value)] { shader->set(id, value); });
    }
    void setTexture(const Asset<ComputeShader>& shader, int kernel, PropertyId id, const TextureName& texture,
                    int level = 0);
    void setBuffer(const Asset<ComputeShader>& shader, int kernel, PropertyId id, const Asset<GpuBuffer>& buffer);
    void dispatch(const Asset<ComputeShader>& shader, int kernel, int groupsX, int groupsY = 1, int groupsZ = 1);
    // A target that other calls find by this name, and shaders as a global texture. One in use is replaced; giving back
    // what is not there does nothing.
    void takeTemporary(PropertyId name, const RenderTargetDescription& description);
    void giveBackTemporary(PropertyId name);

    // For profilers; they may be nested.
    void beginScope(std::string_view name);
    void endScope();

    // Anything else, in its place among the calls.
    void add(std::function<void()> command) { m_commands.push_back(std::move(command)); }

    void execute() const;
    void clear() { m_commands.clear(); }
    bool empty() const { return m_commands.empty(); }

private:
    // A list comes as a view of the caller's, which may be gone when the call is done.
    static auto kept(const auto& value) {
        if constexpr (std::ranges::range<decltype(value)>)
            return std::vector(std::begin(value), std::end(value));
        else
            return value;
    }

    std::vector<std::function<void()>> m_commands;
};

} // namespace stage
