/*
 * Shows and hides the mesh editor's aids on the screen: the box selection frame, the line of mesh
 * counts and, through the manager, the wire frame. The selection frame is copied from a template
 * when it is asked for and destroyed when it is hidden, while the counts are built once and then
 * switched on and off. The manager listens to the game's running state and puts all three back to
 * their starting state when play stops in player-only mode.
 */
#include "editor/lowpoly/low_poly_manager.h"
#include "editor/marks/gizmo_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/copy.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/image.h"

namespace editor {

void BoxSelect::Show(bool show) {
    if (!show) {
        if (m_boxSelectFrame) stage::destroy(m_boxSelectFrame->object());
        return;
    }
    const auto gizmos = editor::GizmoManager::Instance();
    const auto frame = stage::loadAsset<stage::Template>("Prefabs/Gizmo/UIFrame");
    // A second call to show leaves the present frame in place. Hiding does not reset the
    // reference, so this test counts on it being false once its object is destroyed.
    if (m_boxSelectFrame || !gizmos || !frame) return;
    m_boxSelectFrame = stage::copy(frame->root.get(), gizmos->getCanvas()->object())->component<stage::RectTransform>();
    m_boxSelectFrame->setAnchor({});
    m_boxSelectFrame->setPivot({});
}

void BoxSelect::Update(stage::Vector2 topLeft, stage::Vector2 bottomRight) const {
    if (!m_boxSelectFrame) return;
    // The points {100, 50} and {300, 200} put the frame at {100, 50} with a size of 200 by 150.
    m_boxSelectFrame->setAnchoredPosition(topLeft);
    m_boxSelectFrame->setSizeDelta(bottomRight - topLeft);
}

namespace {

stage::Ref<stage::RectTransform> part(const char* name, const render_host::Object& parent) {
    const auto object = stage::newObject(name, parent);
    object->layer = parent->layer;
    return object->add<stage::RectTransform>();
}

} // namespace

HUD::HUD() {
    m_hud = stage::newObject("LowPolyHUD");
    m_hud->staysLoaded = true;
    const auto canvas = stage::newObject("Canvas", m_hud)->add<stage::Canvas>();
    canvas->object()->layer = stage::layerNumber("UI");
    const auto scaler = canvas->object()->add<stage::CanvasScaler>();
    scaler->set(&stage::CanvasScalerValues::mode, stage::ScaleMode::screenSize);
    scaler->set(&stage::CanvasScalerValues::referenceResolution, {1280, 720});
    const auto panel = part("Panel", canvas->object());
    // Anchor and pivot are both at the top centre, so the panel stays centred and 16 units below
    // the upper edge at any width.
    panel->setAnchor({0.5f, 1});
    panel->setPivot({0.5f, 1});
    panel->setAnchoredPosition({0, -16});
    panel->setSizeDelta({620, 44});
    panel->object()->add<stage::Image>()->setColor({0.02f, 0.02f, 0.04f, 0.85f});
    const auto text = part("Text", panel->object());
    text->stretch();
    m_text = text->object()->add<stage::Text>();
    m_text->set(&stage::TextSettings::font, stage::loadAsset<stage::Font>("Arial.ttf"));
    m_text->set(&stage::TextSettings::size, 22);
    m_text->set(&stage::TextSettings::anchor, stage::TextAnchor::middleCenter);
    SetActive(false);
}

// Large numbers warn.
void HUD::Update(int vertices, int edges, int faces, int triangles) {
    const auto colored = [](int count) {
        // 499 is still green, 500 to 999 are yellow, and 1000 and more are red.
        return stage::format("<color={0}>{1}</color>", count < 500 ? "green" : count < 1000 ? "yellow" : "red", count);
    };
    m_text->setText(stage::format("Verts: {0} Edges: {1} Faces: {2}  Tris: {3}", colored(vertices), colored(edges),
                                  colored(faces), colored(triangles)));
}

void LowPolyManager::OnInitialize() {
    settings::runtimeValue().OnRunningStateChanged.add({this, &LowPolyManager::followGame});
}

// A player may leave in the middle of his work.
void LowPolyManager::followGame(bool running) {
    if (running || !settings::setting().OnlyPlayer) return;
    wireFrame.Clear();
    // The wire frame remembers its visibility for parts drawn later, so a hidden state left here
    // would hide those of the next session too.
    wireFrame.SetVisible(true);
    boxSelect.Show(false);
    hud.SetActive(false);
}

} // namespace editor
