/*
 * Holds how an element of the interface looks and tells the canvas picture that draws it, if there
 * is one, what has changed. The colour is built into the vertices, so changing it marks them for
 * rebuilding, while tint and shown alpha leave them as they are. The mesh is rebuilt only when
 * mesh() is next called, first by buildMesh() and then by the effects.
 */
#include "stage/ui/graphic.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/mesh_effect.h"

namespace stage {

const Asset<Material>& Graphic::defaultMaterial() {
    struct Default {
        Asset<Material> material = loadAsset<Material>("Materials/UI/UIDefault");
    };
    return ofApp<Default>().material;
}

void Graphic::setColor(const Color& color) {
    if (m_color == color) return;
    m_color = color;
    setVerticesDirty();
}

void Graphic::setTint(const Color& tint) {
    if (m_tint == tint) return;
    m_tint = tint;
    // The stored vertices stay valid, so the picture is told without marking them dirty.
    if (m_drawnBy) m_drawnBy->picture().meshChanged(*this);
}

void Graphic::setShown(float alpha) {
    if (m_shown == alpha) return;
    m_shown = alpha;
    if (m_drawnBy) m_drawnBy->picture().meshChanged(*this);
}

void Graphic::setMaterial(const Asset<Material>& material) {
    if (m_material == material) return;
    m_material = material;
    setMaterialDirty();
}

void Graphic::setMaskable(bool maskable) {
    if (m_maskable == maskable) return;
    m_maskable = maskable;
    rect().markCanvas();
}

void Graphic::setCullsTransparent(bool culls) {
    m_cullsTransparent = culls;
    setVerticesDirty();
}

void Graphic::setVerticesDirty() {
    m_verticesDirty = true;
    if (m_drawnBy) m_drawnBy->picture().meshChanged(*this);
}

void Graphic::setMaterialDirty() {
    if (m_drawnBy) m_drawnBy->picture().materialChanged();
}

const VertexBuilder& Graphic::mesh() {
    if (!m_verticesDirty) return m_mesh;
    // Lowered before building, so that a call of mesh() from within buildMesh() returns what is
    // there so far instead of building without end.
    m_verticesDirty = false;
    m_mesh.clear();
    guard([&] { return nameOfHook(*this, "buildMesh"); }, [&] { buildMesh(m_mesh); });
    // A border and a shadow make ten of each letter. A text that is longer than anybody reads does without.
    constexpr std::size_t mostWithEffects = 100'000;
    if (m_mesh.vertices.size() > mostWithEffects) return m_mesh;
    // The effects share one mesh, so each works on what the one before it left.
    for (const auto& effect : object()->components<MeshEffect>())
        if (effect && effect->on())
            guard([&] { return nameOfHook(*effect, "modifyMesh"); }, [&] { effect->modifyMesh(m_mesh); });
    m_verticesDirty = false; // effects may put their own values right
    return m_mesh;
}

void Graphic::buildMesh(VertexBuilder& builder) { builder.addQuad(rect().rect(), {0, 0, 1, 1}, toBytes(m_color)); }

} // namespace stage
