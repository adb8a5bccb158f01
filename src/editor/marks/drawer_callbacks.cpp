/*
 * Takes the calls by which the engine asks for marks and hands them to the one GizmoDrawer. Shapes
 * arrive in bulk as flat runs of floats with a count of records; a Reader walks them, and the
 * order of its reads is the layout of a record. Names, priorities and select ids come in arrays of
 * their own, matched by index. Nothing is kept here.
 */
#include "bindings/convert.h"
#include "bindings/gizmo_api/classes.h"
#include "editor/marks/gizmo_drawer.h"
#include "editor/marks/marks_callbacks.h"
#define ENGINE_LIST "engine_api/classes/gizmo_api.def"
#include "bindings/serve.h"

namespace editor {

using engine::convert;
using engine::eGizmoPriority;
using stage::Matrix4;

void serveDrawerMarks() { engine::serve<MarksCallbacks>(); }

namespace {

GizmoDrawer& drawer() { return GizmoDrawer::Instance(); }

// Reads the numbers of a record one after the other.
struct Reader {
    // There is no end to check against: the count from the caller has to fit the floats that were
    // sent.
    const float* at;

    float number() { return *at++; }
    // Moves on first and then reads behind itself, so each call leaves the pointer at the next
    // field.
    stage::Vector3 vector() { return at += 3, stage::Vector3{at[-3], at[-2], at[-1]}; }
    stage::Quaternion rotation() { return at += 4, stage::Quaternion{at[-4], at[-3], at[-2], at[-1]}; }
    stage::Color color() { return at += 3, stage::Color{at[-3], at[-2], at[-1]}; }
};

} // namespace

void MarksCallbacks::drawGizmoLine(float* lines, int length) {
    for (Reader read{lines}; length > 0; --length) {
        // A braced list is evaluated from left to right, which keeps the reads in order. A line
        // takes 3 + 3 + 3 + 1 = 10 floats, the last being the alpha that color() does not read.
        GizmoDrawer::gizmoLine line{read.vector(), read.vector(), read.color()};
        line.color.a = read.number();
        drawer().drawLines(line, eGizmoPriority::kOutline);
    }
}

void MarksCallbacks::drawGizmoIcon(float* positions, int* nameIds, int* selectIds, int length) {
    Reader read{positions};
    for (int i = 0; i < length; ++i)
        drawer().drawIcon({read.vector(), engine::eGizmoIconNameId(nameIds[i]), selectIds[i]});
}

void MarksCallbacks::drawGizmoWireCircle(float* circles, int length) {
    // 3 + 4 + 1 + 3 = 11 floats for a circle.
    for (Reader read{circles}; length > 0; --length)
        drawer().drawWireCircle({read.vector(), read.rotation(), read.number(), read.color()},
                                eGizmoPriority::kOutline);
}

void MarksCallbacks::drawGizmoWireCube(float* cubes, int* priorities, int length) {
    Reader read{cubes};
    for (int i = 0; i < length; ++i) {
        // Read into locals first, because the arguments of trs() could be evaluated in any order
        // and mix up the fields.
        const stage::Vector3 center = read.vector();
        const stage::Quaternion rotation = read.rotation();
        const stage::Vector3 size = read.vector();
        drawer().drawWireCube({Matrix4::trs(center, rotation, size), read.color()}, eGizmoPriority(priorities[i]));
    }
}

void MarksCallbacks::drawSingleWireCube(engine::sVector3 center, engine::sQuaternion rotation, engine::sVector3 size,
                                        engine::sColor color, int priority) {
    drawer().drawWireCube({Matrix4::trs(convert(center), convert(rotation), convert(size)), convert(color)},
                          eGizmoPriority(priority));
}

void MarksCallbacks::drawGizmoQuad(float* quads, int* selectIds, int length) {
    Reader read{quads};
    for (int i = 0; i < length; ++i) drawer().drawQuad({read.vector(), read.color(), selectIds[i]});
}

// Asks about the quads on show, so one that was just handed over does not count until the next
// Draw() has ended.
bool MarksCallbacks::hasQuadsDrawing() { return !drawer().getQuads().empty(); }

void MarksCallbacks::showOrientationGizmo(engine::Text prefabPath, engine::sVector3 position,
                                          engine::sQuaternion rotation) {
    drawer().showOrientationGizmo(prefabPath.value_or(""), convert(position), convert(rotation));
}

bool MarksCallbacks::handleMouseUp() { return drawer().handleMouseUp(); }

} // namespace editor
