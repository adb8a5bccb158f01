// Marks that an editor draws straight into the world: lines, boxes and ghosts of meshes.
#pragma once
#include "bridge/wrapper.h"
#include "foundation/singleton.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"

namespace editor {

class DrawUtility : public foundation::Singleton<DrawUtility> {
public:
    DrawUtility();

    // What was asked for up to now shows in this frame. Called after each step of the engine.
    void Draw();

    // For this frame. A line goes from `start` to `end`, its broad sides as near to `up` as that allows.
    void DrawFreeLine(const stage::Vector3& start, const stage::Vector3& end, const stage::Vector3& up,
                      const stage::Color& color);
    void drawPhantomMesh(const stage::Asset<stage::Mesh>& mesh, const stage::Matrix4& placement, int layer) const;
    void DrawSemiTransCube(const stage::Vector3& position, const stage::Quaternion& rotation,
                           const stage::Vector3& scale, const stage::Color& color) const;

    // Until others come in their place: two points for each line, and its colour.
    void NewDrawFreeLine(std::vector<stage::Vector3> points, std::vector<stage::Vector3> colors);

    // Until their owner's are cleared. Things of one mesh and material share the layer of the first, and all lines of a
    // material have the colour of the last.
    void DrawLine(const stage::Vector3& start, const stage::Vector3& end, const stage::Vector3& up,
                  const stage::Color& color, const engine::sGuid& owner, const stage::Asset<stage::Material>& material,
                  int layer, float thickness);
    void DrawFrameBound(const stage::SceneObject& object, const engine::sGuid& owner, int layer); // the edges of a box
    void DrawCubeBound(const stage::SceneObject& object, const engine::sGuid& owner, int layer);  // a box of glass
    void DrawSemiTransCube(const stage::Vector3& position, const stage::Quaternion& rotation,
                           const stage::Vector3& scale, const engine::sGuid& owner, int layer);
    void ClearCubeBound(const engine::sGuid& owner) { ClearMeshInstance(m_cube, semiTransMatGreen, owner); }
    void ClearMeshInstance(const stage::Asset<stage::Mesh>& mesh, const stage::Asset<stage::Material>& material,
                           const engine::sGuid& owner);

    // A frame that an object has on each layer, for the debug shape drawer. None is kept while a game runs.
    void DrawFrame(const stage::SceneObject& object, const engine::sGuid& owner, int layer);
    void ClearFrameBound(const engine::sGuid& owner);
    void enableBound(bool enable) { m_boundEnabled = enable; }

    const stage::Asset<stage::Mesh>& lineMesh() const { return m_lineMesh; } // along z, as long as a unit
    const stage::Asset<stage::Material>& boundMaterial() const { return boundMat; }

private:
    struct InstanceStruct {
        stage::Asset<stage::Mesh> mesh;
        stage::Asset<stage::Material> material;
        int layer;
        std::vector<engine::sGuid> owners; // of each placement
        std::vector<stage::Matrix4> placements;
    };
    struct InstanceFreeLineArray {
        stage::Color color;
        std::vector<stage::Matrix4> placements;
    };
    struct Frame {
        engine::sGuid owner;
        int layer;
        stage::Matrix4 placement;
    };

    void keep(const stage::Asset<stage::Mesh>& mesh, const stage::Asset<stage::Material>& material, int layer,
              const engine::sGuid& owner, const stage::Matrix4& placement);

    const stage::Asset<stage::Mesh> m_lineMesh, m_cube;
    const stage::Asset<stage::Material> boundMat, semiTransMat, semiTransMatGreen;
    std::vector<InstanceStruct> m_drawDic;
    std::vector<InstanceFreeLineArray> m_instanceFreeLineDic;
    std::vector<Frame> m_frameDic;
    bool m_boundEnabled = true;
    std::vector<stage::Vector3> m_vertices, m_colors; // of the engine's own lines
};

} // namespace editor
