// Every kind of mark round a few things, on light and on dark ground, into the folder that SCREENS names.
#include "marks_test.h"
#include "native/engine/builders/marks.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/resources.h"
#include <fstream>

using namespace standin;

namespace {

using enum eGizmoType;

class EditedWorld : public MarksTest, public testing::WithParamInterface<const char*> {};

// Compares nothing: it writes a picture for somebody to look at, and is skipped when SCREENS is
// not set.
TEST_P(EditedWorld, Pictures) {
    const char* const folder = std::getenv("SCREENS");
    if (!folder) GTEST_SKIP();
    const bool light = std::string_view(GetParam()) == "light";
    platform.screen.resize({1600, 900});
    // With no target of its own the camera draws to the screen, which captureScreen reads at the
    // end.
    camera->target = nullptr;
    camera->fieldOfView = 40;
    camera->object()->setPlacement({0, 9, -17}, stage::Quaternion::euler(25, 0, 0));
    camera->background = light ? rgb(0xe8eef5) : rgb(0x10141c);

    World world(engine);
    // The box is 1 high with its middle at -0.5, so the top of the ground is at height 0.
    world.shape(ePrimitiveShape::kShapeBox, "ground", light ? rgb(0xd8d4cc) : rgb(0x1c2026))
        .at({0, -0.5f, 0})
        .size({60, 1, 40});
    const Color paint = rgb(0x9c7b5a);
    auto& ball = world.shape(ePrimitiveShape::kShapeSphere, "ball", paint).at({-6, 1, 5}).size({2, 2, 2});
    auto& tower = world.shape(ePrimitiveShape::kShapeCylinder, "tower", paint).at({-2, 1, 5}).size({1.6f, 2, 1.6f});
    auto& box = world.shape(ePrimitiveShape::kShapeBox, "box", paint).at({2, 1, 5}).size({1.6f, 1.6f, 1.6f});
    const Vector3 edged{6, 1, 5};
    world.shape(ePrimitiveShape::kShapeWedge, "wedge", paint).at(edged).size({2, 2, 2});
    world.show();

    // Round things
    call.createGizmoWireFrame(nullptr, gizmo(kWireFrame).guid, 0, ball.id());
    call.showSelectionOutline(nullptr, tower.id(), {}, 0, true, true, true);
    // The bound is 1.8 wide round a box of 1.6, which leaves 0.1 free on each side, so the two
    // never share a face.
    gizmo(kWrapBound, box.pose().place, {}, {1.8f, 1.8f, 1.8f});

    const auto frame = stage::newObject("frame");
    frame->setPosition(edged);
    // A little larger than the wedge of 2, for the same reason.
    frame->setLocalScale({2.1f, 2.1f, 2.1f});
    editor::DrawUtility::Instance().DrawFrameBound(*frame, {}, 0);

    // Handles in the colours of their axes; the last of each is touched.
    const Vector3 turns[] = {{0, 90, 0}, {-90, 0, 0}, {}};
    // Makes one handle for each axis in the same place. The turns bring the z direction onto x,
    // onto y and leave it on z, and the number of the axis is also the number of the colour. Only
    // axis 2 is highlighted.
    const auto handles = [&](Type type, Vector3 place, float size = 1.3f) {
        for (int axis = 0; axis < 3; ++axis) {
            const Gizmo made = gizmo(type, place, turns[axis], Vector3::one * size);
            color(made, axis, axis == 2);
        }
    };
    handles(kTranslateArrow, {-7, 0.8f, 0});
    handles(kTranslatePlane, {-4.6f, 0.8f, 0});
    handles(kResize, {-2, 0.8f, 0});
    handles(kRotateQuarterRing, {0.4f, 0.8f, 0});
    handles(kRotateRingArrow, {3, 0.8f, 0});
    handles(kRotate, {6.2f, 1.2f, 0}, 1);

    // This row is nearer to the camera, which stands at z = -17, than the handles at 0 and the
    // things at 5.
    const float near = -5;
    color(gizmo(kGroupCenter, {-6.2f, 0.5f, near}, {}, Vector3::one * 2), 1);
    gizmo(kStartPortal, {-5, 0, near}, {}, Vector3::one * 0.8f);
    gizmo(kRound, {-3.6f, 0.8f, near}, {}, Vector3::one * 0.6f);
    const Gizmo ring = gizmo(kRotateRing, {-2, 0.8f, near}, {}, Vector3::one * 0.7f);
    call.updateRotateRing(nullptr, ring.id, 2.5f, 0.5f);
    color(gizmo(kCube, {-0.7f, 0.5f, near}, {0, 30, 0}, Vector3::one * 0.5f), 4);
    gizmo(kMirror, {0.6f, 0.8f, near}, {0, 30, 0}, Vector3::one * 5);
    const Gizmo progress = gizmo(kProgressBar, {1.9f, 0.8f, near});
    call.updateGizmoSize2D(nullptr, progress.id, int(kProgressBar), {}, {}, 0.7f, 0);
    for (int i = 0; i < 4; ++i) {
        const Gizmo line = gizmo(kLine);
        color(line, i);
        // The four lines stand upright at x = 2.8, 3.1, 3.4 and 3.7, each in its own colour
        // number.
        const float x = 2.8f + 0.3f * float(i);
        call.updateLineGizmo(nullptr, line.id, {x, 0.2f, near}, {x, 1.5f, near}, 0.05f, 0.05f, false, 0, true);
    }
    // This mark has no type that would give it a shape, so it is the one that passes a prefab.
    gizmo(kNone, {5, 0.9f, near}, {0, 120, 0}, Vector3::one * 0.7f, "Prefabs/Gizmo/WireCone");

    const Gizmo ways = gizmo(kNavMesh);
    // Five corners of three numbers each. The first four make a rectangle from x = -8 to -4 and
    // the fifth is a tip at x = 0. They lie 0.02 above the ground so that the two surfaces do not
    // fight for the same pixels.
    float corners[] = {-8, 0.02f, -3.4f, -4, 0.02f, -3.4f, -4, 0.02f, -1.6f, -8, 0.02f, -1.6f, 0, 0.02f, -3};
    // Two triangles fill the rectangle and the third, 1 2 4, reaches to the tip. The counts passed
    // below are of numbers, not of corners: 5 * 3 = 15 and 3 * 3 = 9.
    int triangles[] = {0, 3, 2, 0, 2, 1, 1, 2, 4}, areas[5] = {};
    call.updateGizmoMeshInfo(nullptr, ways.id, int(kNavMesh), corners, triangles, areas, 15, 9);

    // On the screen
    const Gizmo text = gizmo(kRotateRingText);
    addComponent(engine, text.entity, kType_sUITextGizmoComponent);
    // The update call below carries no text, so the text is put into the entity's component before
    // it.
    engine->set(engine->get(text.entity, "_sUITextGizmoComponent").as<void*>(), "_textstr", "45°");
    call.updateTextGizmo(nullptr, text.entity, text.id, {0.67f, 0.42f, 0});
    const Gizmo chosen = gizmo(kSelectFrame);
    call.updateGizmoSize2D(nullptr, chosen.id, int(kSelectFrame), {1180, 90, 0}, {0, 0}, 300, 150);

    const auto& drawer = engine->callbacks().sMirelGizmoRenderApi;
    drawer.showOrientationGizmo(nullptr, "Prefabs/Gizmo/OrientationGizmo", {0, 500, 0}, {0, 0, 0, 1});
    // Samples come in pairs and keys in fours. The first two numbers of each key repeat the sample
    // of the same place.
    float samples[] = {0, 0, 1, 1, 2, 0.3f}, keys[] = {0, 0, 1, 1, 1, 1, 0, 0, 2, 0.3f, -1, -1};
    call.debugDrawCurve(nullptr, 3, samples, 3, keys);

    // Close to the middle of the cube of views, which by the distances in tools_test.cpp is at
    // (1600 - 95, 900 - 72.5) = (1505, 827.5), so that the cube shows too.
    platform.input.movePointer({1480, 850});
    // Lines and the phantom mesh are asked for again before each step, while the marks above were
    // asked for once.
    for (int frames = 0; frames < 3; ++frames) {
        for (int i = 0; i < 12; ++i) {
            const float x = 7 + 0.2f * float(i);
            host.debugDrawLine(nullptr, {x, 0, -4}, {x, 1 + 0.1f * float(i), -1}, 1,
                               {float(i % 3 == 0), float(i % 3 == 1), float(i % 3 == 2)});
        }
        editor::DrawUtility::Instance().drawPhantomMesh(stage::loadAsset<stage::Mesh>("Models/Primitive_Cone"),
                                                        stage::Matrix4::trs({0, 1, 5}, {}, {1, 2, 1}), 0);
        step();
    }
    // The ground is part of the name, so the second run does not overwrite the first. Binary mode
    // keeps the bytes of the PNG as they are.
    std::ofstream(stage::format("{0}/editor_marks_{1}.png", folder, GetParam()), std::ios::binary)
        << stage::textOf(stage::toPng(*stage::captureScreen()));
    world.release();
}

INSTANTIATE_TEST_SUITE_P(Grounds, EditedWorld, testing::Values("light", "dark"));

} // namespace
