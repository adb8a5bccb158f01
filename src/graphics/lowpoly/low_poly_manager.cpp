/*
 * Builds two overlays from plain interface parts: a selection frame that is made on demand under a
 * given canvas, and a line of mesh counts with a canvas of its own. The frame is created and
 * destroyed by Show, and Update only moves it, whereas the line is built once in the constructor
 * and hidden.
 */
#include "graphics/lowpoly/low_poly_manager.h"
#include "stage/scene/copy.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/image.h"

namespace graphics {
namespace {

using render_host::Object;
using stage::RectTransform;
using stage::Ref;

// Takes over the layer of the parent as it is now, so a parent needs its own layer before parts
// are added to it.
Ref<RectTransform> part(const char* name, const Object& parent) {
    const auto object = stage::newObject(name, parent);
    object->layer = parent->layer;
    return object->add<RectTransform>();
}

} // namespace

void BoxSelect::Show(bool show) {
    if (!show) {
        // The reference is not reset here; a later Show(true) makes a new frame only if it tests
        // as empty by then.
        if (m_boxSelectFrame) stage::destroy(m_boxSelectFrame->object());
        return;
    }
    if (m_boxSelectFrame || !canvas) return;
    m_boxSelectFrame = part("UIFrame", canvas);
    m_boxSelectFrame->setAnchorMin({});
    m_boxSelectFrame->setAnchorMax({});
    m_boxSelectFrame->setPivot({});
    m_boxSelectFrame->object()->add<stage::Image>()->setColor({0.35f, 0.65f, 1, 0.2f});
    constexpr float width = 2;
    // Anchors of the four sides. They tie each side to the frame, so Update needs to change the
    // frame alone.
    for (const auto& [low, high] : {std::pair<stage::Vector2, stage::Vector2>{{0, 0}, {1, 0}},
                                    {{0, 1}, {1, 1}},
                                    {{0, 0}, {0, 1}},
                                    {{1, 0}, {1, 1}}}) {
        const auto edge = part("Edge", m_boxSelectFrame->object());
        edge->setAnchorMin(low);
        edge->setAnchorMax(high);
        edge->setAnchoredPosition({});
        // Comes on top of the span between the anchors: along a frame 200 wide a side measures 202
        // by 2.
        edge->setSizeDelta({width, width});
        edge->object()->add<stage::Image>()->setColor({0.35f, 0.65f, 1, 1});
    }
}

void BoxSelect::Update(stage::Vector2 topLeft, stage::Vector2 bottomRight) const {
    if (!m_boxSelectFrame) return;
    m_boxSelectFrame->setAnchoredPosition(topLeft);
    // With anchors and pivot at zero, the first point is the corner at the pivot and the
    // difference is the size: (100, 50) and (300, 200) give 200 by 150.
    m_boxSelectFrame->setSizeDelta(bottomRight - topLeft);
}

HUD::HUD() {
    m_hud = stage::newObject("LowPolyHUD");
    m_hud->staysLoaded = true;
    const auto canvas = stage::newObject("Canvas", m_hud)->add<stage::Canvas>();
    canvas->object()->layer = stage::layerNumber("UI");
    const auto scaler = canvas->object()->add<stage::CanvasScaler>();
    scaler->set(&stage::CanvasScalerValues::mode, stage::ScaleMode::screenSize);
    scaler->set(&stage::CanvasScalerValues::referenceResolution, {1280, 720});
    const auto panel = part("Panel", canvas->object());
    panel->setAnchorMin({0.5f, 1});
    panel->setAnchorMax({0.5f, 1});
    panel->setPivot({0.5f, 1});
    // Anchors and pivot are at the middle of the upper border, so this leaves a gap of 16 units
    // above the panel.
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
        // 499 is still green, 500 to 999 are yellow, and red begins at 1000.
        return stage::format("<color={0}>{1}</color>", count < 500 ? "green" : count < 1000 ? "yellow" : "red", count);
    };
    m_text->setText(stage::format("Verts: {0} Edges: {1} Faces: {2}  Tris: {3}", colored(vertices), colored(edges),
                                  colored(faces), colored(triangles)));
}

} // namespace graphics
