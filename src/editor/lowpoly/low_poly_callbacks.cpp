/*
 * Takes the engine's calls for low-poly editing and hands them to the parts of the one
 * LowPolyManager. Ids are first turned into objects, meshes and textures. Vertices, colours and
 * results travel as bare pointers, so both sides must agree on their size and layout. Pictures and
 * matrices are copied into memory that the caller provides.
 */
#include "editor/lowpoly/low_poly_callbacks.h"
#include "bindings/convert.h"
#include "editor/lowpoly/low_poly_manager.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include <cstring>

namespace editor {
namespace {

LowPolyManager& aids() { return LowPolyManager::Instance(); }

// An id without an object draws nothing. The count is of vertices, whatever the part.
void draw(WireFrame::Part part, int objId, std::int64_t vertices, const void* data) {
    if (const auto object = render_host::tryGetRenderGameObject(objId))
        aids().wireFrame.Draw(part, object, vertices, data);
}

// Takes the first entry of the mesh's levels. An unknown mesh, or one without levels, gives null,
// which callers test for.
stage::Asset<stage::Mesh> finest(int meshId) {
    const auto mesh = render_host::findMesh(meshId);
    return mesh && !mesh->m_lodMeshes.empty() ? mesh->m_lodMeshes.begin()->second : nullptr;
}

} // namespace

void LowPolyCallbacks::drawWireFrameLines(int objId, int lineCount, void* lines) {
    // A line has two ends, so 3 lines are 6 vertices. It is widened before doubling, as a large
    // count would overflow an int.
    draw(WireFrame::Line, objId, std::int64_t(lineCount) * 2, lines);
}
void LowPolyCallbacks::drawWireFramePoints(int objId, int pointCount, void* points) {
    draw(WireFrame::Point, objId, pointCount, points);
}
void LowPolyCallbacks::drawWireFrameFaces(int objId, int vertexCount, void* vertices) {
    draw(WireFrame::Face, objId, vertexCount, vertices);
}
void LowPolyCallbacks::setWireFrameLineColors(void* colors) { aids().wireFrame.SetColors(WireFrame::Line, colors); }
void LowPolyCallbacks::setWireFramePointColors(void* colors) { aids().wireFrame.SetColors(WireFrame::Point, colors); }
void LowPolyCallbacks::setWireFrameFaceColors(void* colors) { aids().wireFrame.SetColors(WireFrame::Face, colors); }
void LowPolyCallbacks::clearWireFrame() { aids().wireFrame.Clear(); }
void LowPolyCallbacks::setWireFrameVisible(bool visible) { aids().wireFrame.SetVisible(visible); }

void LowPolyCallbacks::showBoxSelectFrame(bool show) { aids().boxSelect.Show(show); }
void LowPolyCallbacks::updateBoxSelectFrame(engine::sVector2 topLeft, engine::sVector2 bottomRight) {
    aids().boxSelect.Update(engine::convert(topLeft), engine::convert(bottomRight));
}

void LowPolyCallbacks::getColoringModelTexture(int meshId, int texId, int width, int height, float offsetX,
                                               float offsetY, float scale, float yaw, float pitch, float roll,
                                               int* data) {
    const auto mesh = finest(meshId);
    // On a missing mesh or an empty size the caller's memory is left as it was. A missing texture
    // does not stop the call and is passed on as it is.
    if (!mesh || !data || width < 1 || height < 1) return;
    const auto texture = render_host::PlatformTextureContainer::Instance().findTexture(texId);
    const auto pixels =
        aids().coloringModel.updateTexture(mesh, texture, {width, height, offsetX, offsetY, scale, yaw, pitch, roll});
    // The length is that of the returned picture, so data must have room for all of it.
    std::memcpy(data, pixels.data(), pixels.size());
}

void LowPolyCallbacks::getColoringModelMatrix(void* result) {
    const auto& matrix = aids().coloringModel.getMatrix();
    // The size is right as long as getMatrix returns an array that holds its numbers itself; for a
    // vector, sizeof would not count them.
    std::memcpy(result, matrix.data(), sizeof matrix);
}

void LowPolyCallbacks::getSelectHelperBuffer(int objId, int meshId, void* outputResult) {
    const auto object = render_host::tryGetRenderGameObject(objId);
    const auto mesh = finest(meshId);
    // The output stays untouched here too, so the caller cannot tell from it that nothing was
    // drawn.
    if (!object || !mesh) return;
    const auto pixels = aids().selectHelper.GetBuffer(object->localToWorld(), mesh);
    std::memcpy(outputResult, pixels.data(), pixels.size());
}

void LowPolyCallbacks::setLowPolyHUDActive(bool active) { aids().hud.SetActive(active); }
void LowPolyCallbacks::updateLowPolyHUD(int vertexCount, int edgeCount, int faceCount, int triangleCount) {
    aids().hud.Update(vertexCount, edgeCount, faceCount, triangleCount);
}

// The system's arrow for what has no picture of its own.
void LowPolyCallbacks::setLowPolyCursor(engine::eLowPolyExtension extension) {
    // The order must match the values of eLowPolyExtension, which serve as the index: 2 loads
    // Textures/Cursors/Cut.
    constexpr const char* names[] = {"Extrude", "ScaleExtrude", "Cut", "LoopCut", "Noise", "Mirror", "Color"};
    // Without a sign, a negative value becomes a huge one, so the single test against the number
    // of names catches both ends.
    const auto number = std::size_t(extension);
    auto& pointer = stage::platform().screen.pointerImage;
    pointer.hotSpot = {};
    pointer.image = number < std::size(names)
                        ? stage::loadAsset<stage::Texture>(std::string("Textures/Cursors/") + names[number])
                        : nullptr;
}

} // namespace editor
