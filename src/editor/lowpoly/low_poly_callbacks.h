// What the engine's mesh editor asks for.
#pragma once
#include "bridge/callback.h"

namespace editor {

struct LowPolyCallbacks {
    // Of the object's mesh. Colours are told for as many vertices as the part has.
    static void drawWireFrameLines(int objId, int lineCount, void* lines);
    static void drawWireFramePoints(int objId, int pointCount, void* points);
    static void drawWireFrameFaces(int objId, int vertexCount, void* vertices);
    static void setWireFrameLineColors(void* colors);
    static void setWireFramePointColors(void* colors);
    static void setWireFrameFaceColors(void* colors);
    static void clearWireFrame();
    static void setWireFrameVisible(bool visible);

    static void showBoxSelectFrame(bool show);
    static void updateBoxSelectFrame(engine::sVector2 topLeft, engine::sVector2 bottomRight);

    // Pictures of a mesh's finest level of detail, see mesh_pictures.h. Without a mesh nothing is written.
    static void getColoringModelTexture(int meshId, int texId, int width, int height, float offsetX, float offsetY,
                                        float scale, float yaw, float pitch, float roll, int* data);
    static void getColoringModelMatrix(void* result);
    static void getSelectHelperBuffer(int objId, int meshId, void* outputResult);

    static void setLowPolyHUDActive(bool active);
    static void updateLowPolyHUD(int vertexCount, int edgeCount, int faceCount, int triangleCount);
    static void setLowPolyCursor(engine::eLowPolyExtension extension);
};

} // namespace editor
