/*
 * Answers the engine's host when it reports hovering over gizmos or wants debug lines. Hovering
 * changes the pointer image and repaints the gizmos that were left and entered; lines are
 * converted to the stage's vectors and passed on to DrawUtility.
 */
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/convert.h"
#include "bindings/host_api/classes.h"
#include "bindings/scene/classes.h"
#include "editor/marks/draw_utility.h"
#include "editor/marks/marks_callbacks.h"
#include "editor/marks/primitive_gizmos.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/ui/sprite.h"
// Has to be defined before the include below, which takes the list from it.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace editor {

using engine::convert;
using stage::Vector3;

void serveHostMarks() { engine::serve<MarksCallbacks>(); }

void MarksCallbacks::gizmoHover(engine::cGameEntity leave, int leaveObjId, engine::cGameEntity hover, int hoverObjId) {
    auto& pointer = stage::platform().screen.pointerImage;
    pointer.image = nullptr;
    // Image and hot spot are reset first, so leaving without entering another gizmo, or failing to
    // load the hand, brings back the default pointer.
    pointer.hotSpot = {};
    if (const auto hand = hover ? stage::loadAsset<stage::Sprite>("Textures/Ui/cursor_prepare_drag") : nullptr) {
        pointer.image = hand->texture();
        // The middle of the image: 32 by 32 pixels would give 16, 16.
        pointer.hotSpot = {float(hand->texture()->width()) / 2, float(hand->texture()->height()) / 2};
    }
    for (const auto& [entity, id] : {std::pair(leave, leaveObjId), std::pair(hover, hoverObjId)}) {
        const auto object = render_host::tryGetRenderGameObject(id);
        // The type is tested before the gizmo component is read, as other entities can be hovered
        // too.
        if (object && entity && entity.type() == engine::kType_cGizmo)
            PrimitiveGizmos::UpdateGizmoColor(object, entity._sGizmoComponent()._ColorInt());
    }
}

void MarksCallbacks::debugDrawLine(engine::sVector3 _s, engine::sVector3 _e, int, engine::sVector3 color) {
    DrawUtility::Instance().DrawFreeLine(convert(_s), convert(_e), Vector3::up, {color.x, color.y, color.z});
}

void MarksCallbacks::newDebugDrawLine(float* points, int length, float* colors, int lengthcolor) {
    const auto vectors = [](const float* numbers, int count) {
        // Counts are of single numbers: 6 make two vectors, 7 throw. Both lists are converted
        // before the call below, so a bad length draws nothing.
        if (count % 3 != 0) throw stage::ArgumentError(stage::format("{0} numbers are no list of vectors", count));
        std::vector<Vector3> all;
        for (int i = 0; i < count; i += 3) all.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
        return all;
    };
    DrawUtility::Instance().NewDrawFreeLine(vectors(points, length), vectors(colors, lengthcolor));
}

} // namespace editor
