// What the engine asks an editor to mark in the world.
#pragma once
#include "bridge/callback.h"

namespace editor {

// Static functions only, without data of its own: what a mark needs to remember lives elsewhere,
// for example in DrawUtility or on the render objects that are found by their ids.
struct MarksCallbacks {
    // Of the host.
    static void gizmoHover(engine::cGameEntity leave, int leaveObjId, engine::cGameEntity hover, int hoverObjId);
    static void debugDrawLine(engine::sVector3 _s, engine::sVector3 _e, int size, engine::sVector3 color);
    // Both lengths count single numbers, not vectors, and must be divisible by three; otherwise an
    // ArgumentError is thrown. Two points take a length of 6. The numbers are copied during the
    // call.
    static void newDebugDrawLine(float* points, int length, float* colors, int lengthcolor);

    // Of a renderer: things that stay until they are deleted.
    static void createGizmo(engine::cGameEntity entity, int id, engine::Text prefab, int gizmotype, int layer,
                            engine::sVector3 pos, engine::sQuaternion rot, engine::sVector3 size);
    static void deleteGizmo(engine::sGuid guid, int objId);
    // Colour and highlight come apart here, while PrimitiveGizmos::UpdateGizmoColor takes both in
    // a single mask.
    static void updateGizmoColor(int objId, int gizmotype, int color, bool highlighted, bool visible);
    static void updateRotateRing(int objId, float from, float to);
    static void updateTextGizmo(engine::cGameEntity entity, int objId, engine::sVector3 screenpos);
    static void updateBoundGizmo(int objId, int layer, int gizmotype, engine::sVector3 pos, engine::sQuaternion rot,
                                 engine::sVector3 size);
    static void updateGizmoSize2D(int objId, int gizmotype, engine::sVector3 pos, engine::sVector2 pivot, float width,
                                  float height);
    static void updateLineGizmo(int objId, engine::sVector3 start, engine::sVector3 end, float startwidth,
                                float endwidth, bool dotted, float dottiling, bool useWorldSpace);
    // The arrays are bare pointers and don't know their own extent; the two counts at the end are
    // all that comes with them.
    static void updateGizmoMeshInfo(int objId, int gizmotype, float* positions, int* indices, int* areas, int vernum,
                                    int indnum);
    static void createGizmoWireFrame(engine::sGuid guid, int layer, int platformId);
    static void createGizmoWireFrameInstancingObj(int instanceID, int instanceDataId, int layer, engine::sVector3 pos,
                                                  engine::sQuaternion rot, engine::sVector3 size);
    // Takes the same two numbers as createGizmoWireFrameInstancingObj, so both are needed to name
    // the thing to hide.
    static void hideGizmoWireFrameInstancingObj(int instanceID, int instanceDataId);
    static void drawPhantomMesh(int meshId, int texId, engine::sVector3 pos, engine::sQuaternion rot,
                                engine::sVector3 scale, float alpha, int layer);
    static void drawWaterGizmo(int objId, engine::sVector3 position, engine::sQuaternion rotation,
                               engine::sVector3 waterSize);
    // Both pointers are untyped, so the compiler can't check what they point to; a change of
    // layout on either side goes unnoticed here.
    static void debugDrawCurve(int cppCurveSize, void* cppData, int mirelKeyframeSize, void* mirelData);

    // Of a drawer: things that it draws anew in each step, as lists of numbers.
    static void drawGizmoLine(float* lines, int length);
    // A single length comes with three arrays, so it has to serve for all of them.
    static void drawGizmoIcon(float* positions, int* nameIds, int* selectIds, int length);
    static void drawGizmoWireCircle(float* circles, int length);
    static void drawGizmoWireCube(float* cubes, int* priorities, int length);
    // Takes one cube in typed arguments, where drawGizmoWireCube takes many as plain numbers.
    static void drawSingleWireCube(engine::sVector3 center, engine::sQuaternion rotation, engine::sVector3 size,
                                   engine::sColor color, int priority);
    static void drawGizmoQuad(float* quads, int* selectIds, int length);
    static bool hasQuadsDrawing();
    static void showOrientationGizmo(engine::Text prefabPath, engine::sVector3 position, engine::sQuaternion rotation);
    static bool handleMouseUp();
};

// Three lists of the engine's, each in a source file of its own.
void serveHostMarks();
// Like serveHostMarks, it takes no arguments and reports nothing back.
void serveRenderMarks();
void serveDrawerMarks();

} // namespace editor
