/*
 * Draws the outlines, guide lines and labels of the layout editor out of seven overlays, which
 * keep their lines and texts to use them again. A drawing method turns places in a widget or its
 * parent into pixels of the screen, then takes the next free line or text. update() renews the
 * outlines and the division lines of a picture by itself. Alignment lines, the anchor cross and
 * the band pile up until they are hidden, so a caller hides the old ones before drawing anew;
 * drawAnchorDraggingLines does that on its own.
 */
#include "editor/layout/ui_render_line_manager.h"
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "settings/runtime_value.h"
#include "stage/ui/image.h"
#include "stage/ui/mesh_effect.h"
#include "ui/sandbox/ui_font.h"
#include "ui/sandbox/ui_roots.h"
#include "ui/sandbox/ui_runtime.h"

namespace editor {

using stage::Color;
using stage::LineGraphic;
using stage::Rect;
using stage::RectTransform;
using stage::TextAnchor;
using stage::Vector2;

namespace {

// Without a size, at a point of the panel.
template <class Component> stage::Ref<Component> addPoint(const char* name, const ui::Object& parent) {
    // Anchor, pivot, position and size are all zero, so a place given later counts in pixels from
    // the panel's lower left corner, just as onScreen yields it.
    const auto made = stage::newObject(name, parent)->template add<Component>();
    const auto rect = made->object()->template component<RectTransform>();
    rect->setAnchor({});
    rect->setPivot({});
    rect->setAnchoredPosition({});
    rect->setSizeDelta({});
    return made;
}

// Its dark rim is seen on light ground, and the line itself on dark one.
stage::Ref<LineGraphic> makeLine(const ui::Object& root) {
    const auto line = addPoint<LineGraphic>("Line", root);
    // Otherwise the pointer would hit the line instead of the widget below it.
    line->setRaycastTarget(false);
    const auto rim = line->object()->add<stage::Outline>();
    rim->setColor({0, 0, 0, 0.55f});
    rim->setDistance({1, 1});
    return line;
}

stage::Ref<stage::Text> makeText(const ui::Object& root) {
    const auto text = addPoint<stage::Text>("Text", root);
    text->setRaycastTarget(false);
    text->set(&stage::TextSettings::font, ui::UiFont::getByType(engine::eFontType::kPoppins_Regular));
    // The rect has no size: text that wrapped or was cut to it would have no room at all.
    text->set(&stage::TextSettings::horizontal, stage::HorizontalWrap::overflow);
    text->set(&stage::TextSettings::vertical, stage::VerticalWrap::overflow);
    const auto rim = text->object()->add<stage::Outline>();
    rim->setColor({0, 0, 0, 0.9f});
    rim->setDistance({1, 1});
    return text;
}

void draw(LineGraphic& line, std::vector<Vector2> points, const Color& color, float thickness) {
    line.setPoints(std::move(points));
    line.setColor(color);
    line.setThickness(thickness);
}

void drawDashed(LineGraphic& line, Vector2 from, Vector2 to, const Color& color) {
    constexpr float dash = 10;
    std::vector<Vector2> pairs;
    const Vector2 step = normalized(to - from) * dash;
    const float count = std::min(distance(from, to) / dash, 1000.f);
    for (float at = 0; at < count; at += 2) {
        pairs.push_back(from + step * at);
        pairs.push_back(from + step * std::min(at + 1, count));
    }
    line.setSegments(std::move(pairs));
    line.setColor(color);
    line.setThickness(1);
}

} // namespace

// Makes just the empty root. The lines or texts below it come from next(), when more are asked for
// than there are so far.
template <class Graphic>
Overlay<Graphic>::Overlay(const char* name, const ui::Object& parent,
                          std::function<stage::Ref<Graphic>(const ui::Object&)> make)
    : m_root(addPoint<RectTransform>(name, parent)->object())
    , m_make(std::move(make)) {}

// The roots are made in the order in which the class declares these members, whatever the order
// written here.
UiRenderLineManager::UiRenderLineManager(UiEditorManager& editor, const ui::Object& panel)
    : m_editor(editor)
    , m_outlines("SelectLines", panel, makeLine)
    , m_corners("CornerLines", panel, makeLine)
    , m_alignment("CacheLines", panel, makeLine)
    , m_anchors("AnchorLines", panel, makeLine)
    , m_band("MouseLines", panel, makeLine)
    , m_alignmentTexts("CacheTexts", panel, makeText)
    , m_anchorTexts("AnchorTexts", panel, makeText) {}

// This also takes away what drawCheckLine and drawAnchorLine drew, since they share these two
// overlays.
void UiRenderLineManager::hideAlignment() {
    m_alignment.hide();
    m_alignmentTexts.hide();
}
void UiRenderLineManager::hideAnchors() {
    m_anchors.hide();
    m_anchorTexts.hide();
}
void UiRenderLineManager::hideAll() {
    hideAlignment();
    hideAnchors();
    hideBand();
    m_outlines.hide();
    m_corners.hide();
}

// The outlines are hidden first, or next() would add to those of the last frame. The edited root
// is looked up by its id each time and skipped if it is gone or inactive. Several selected widgets
// get an outline each; otherwise the frame is outlined, as long as it is active.
void UiRenderLineManager::update() {
    m_outlines.hide();
    const auto root = ui::UiRuntime::getControl(m_editor.EditUiObjId).as<ui::UiRoot>();
    if (root && root->gameObject()->active()) drawOutline(*root->rootObject()->component<RectTransform>());
    if (m_editor.selection->IsMultiSelected()) {
        for (const Widget& widget : m_editor.selection->selectGameObjects())
            if (isSeen(widget)) drawOutline(rectOf(widget));
    } else if (m_editor.frame->object()->active()) {
        drawOutline(*m_editor.frame->object()->component<RectTransform>());
    }
    drawImageCornerLine();
}

void UiRenderLineManager::drawOutline(const RectTransform& rect) {
    const auto corners = cornersOnScreen(rect);
    // The first corner comes again at the end to close the outline.
    draw(m_outlines.next(), {corners[0], corners[1], corners[2], corners[3], corners[0]}, SelectedLineColor, 2);
}

void UiRenderLineManager::drawBand(const Rect& band) {
    const Vector2 low = band.min(), high = band.max();
    draw(m_band.next(), {low, {low.x, high.y}, high, {high.x, low.y}, low}, BoxSelectedLineColor, 2);
}

void UiRenderLineManager::drawAlignLine(Vector2 from, Vector2 to) {
    draw(m_alignment.next(), {from, to}, AlignLineColor, renderSize);
}
void UiRenderLineManager::drawCheckLine(Vector2 from, Vector2 to, const Color& color) {
    draw(m_alignment.next(), {from, to}, color, collsionSize);
}

// Where what keeps its size ends, in a sliced or tiled picture.
void UiRenderLineManager::drawImageCornerLine() {
    // Hidden before any of the tests below, so that old lines vanish when the selection no longer
    // has such a picture.
    m_corners.hide();
    const Widget widget = m_editor.selection->single();
    // The widget is null unless exactly one is selected, so isSeen has to come before anything is
    // read from it.
    if (!isSeen(widget) || !widget->hasBinding()) return;
    const auto type = widget->bindingObject().type();
    if (type != engine::kType_cUiImageObject && type != engine::kType_cUiButtonObject &&
        type != engine::kType_cUiInputFieldObject)
        return;
    const auto image = widget->gameObject()->component<stage::Image>();
    const bool divided =
        image && (image->type() == stage::ImageType::sliced || image->type() == stage::ImageType::tiled);
    if (!divided || !image->sprite()) return;
    const RectTransform& rect = image->rect();
    const Vector2 size = rect.size();
    // Without a border, divide() would otherwise divide by a size of zero.
    if (!(size.x > 0 && size.y > 0)) return;
    const auto& border = image->sprite()->border;
    // Turns pixels of the sprite, in which the border counts, into units of the rect.
    const float unit = image->sprite()->unitsPerPixel(image->canvas().get(), image->pixelsPerUnitMultiplier());
    const auto line = [&](Vector2 from, Vector2 to) {
        draw(m_corners.next(), {onScreen(rect, from), onScreen(rect, to)}, CornorLineColor, 1);
    };
    // Where there is too little room, both sides give way.
    const auto divide = [&](float low, float high, float size, auto drawAt) {
        // Gives the borders as fractions of the side. With borders of 10 and 30, a unit of 1 and a
        // side of 100, the lines lie at 0.1 and 0.7. On a side of 20 the borders' sum of 40 takes
        // its place, and both lines meet at 0.25.
        const float part = unit / std::max(size, (low + high) * unit);
        drawAt(low * part);
        drawAt(1 - high * part);
    };
    divide(border.x, border.z, size.x, [&](float x) { line({x, 0}, {x, 1}); });
    divide(border.y, border.w, size.y, [&](float y) { line({0, y}, {1, y}); });
}

void UiRenderLineManager::drawAnchorDraggingLines() {
    hideAnchors();
    const Widget widget = m_editor.selection->single();
    const auto parent = rectAbove(widget);
    if (!parent) return;
    // Anchors are fractions of the parent, from 0 at its low edge to 1 at its high one. Where both
    // are equal, their two lines coincide.
    const Vector2 min = rectOf(widget).anchorMin(), max = rectOf(widget).anchorMax();
    const auto line = [&](Vector2 from, Vector2 to) {
        drawDashed(m_anchors.next(), onScreen(*parent, from), onScreen(*parent, to), DraggingAnchorColor);
    };
    for (const float x : {min.x, max.x}) line({x, 0}, {x, 1});
    for (const float y : {min.y, max.y}) line({0, y}, {1, y});

    const auto percent = [&](float from, float to, Vector2 place, bool upwards) {
        const float value = (to - from) * 100;
        // Parts of one percent or less get no label, which covers the empty part between anchors
        // that coincide.
        if (!(value > 1)) return;
        stage::Text& text = m_anchorTexts.next();
        text.setText(stage::format("{0}%", int(stage::round(value))));
        text.setColor(DraggingAnchorTextColor);
        text.set(&stage::TextSettings::size, DraggingAnchorTextFontSize);
        text.set(&stage::TextSettings::anchor, upwards ? TextAnchor::lowerCenter : TextAnchor::upperCenter);
        const Vector2 at = onScreen(*parent, place);
        text.rect().setAnchoredPosition(at);
        // Set for upright texts too, since this one may have been turned when it was last used.
        text.object()->setLocalRotation(stage::Quaternion::euler(0, 0, upwards ? -90 : 0));
    };
    // Four limits make three parts: before, between and after the anchors. Anchors at 0.25 and
    // 0.75 are labelled 25%, 50% and 25%.
    const float partsX[] = {0, min.x, max.x, 1}, partsY[] = {0, min.y, max.y, 1};
    for (int i = 0; i < 3; ++i) {
        percent(partsX[i], partsX[i + 1], {(partsX[i] + partsX[i + 1]) / 2, min.y}, false);
        percent(partsY[i], partsY[i + 1], {min.x, (partsY[i] + partsY[i + 1]) / 2}, true);
    }
}

// Draws a cross through the anchor over the whole screen, and two lines from the pivot that meet
// its arms at right angles. They go into the alignment overlay next to what is there, and nothing
// is hidden first.
void UiRenderLineManager::drawAnchorLine() {
    const Widget widget = m_editor.selection->single();
    const auto parent = rectAbove(widget);
    if (!parent) return;
    const RectTransform& rect = rectOf(widget);
    // Anchors that lie apart are shown by the point midway between them.
    const Vector2 anchor = (rect.anchorMin() + rect.anchorMax()) / 2;
    const Vector2 at = onScreen(*parent, anchor), from = pivotOnScreen(rect);
    const stage::Int2 pixels = settings::RuntimeValue::ScreenSize();
    const Vector2 screen{float(pixels.x), float(pixels.y)};
    const auto line = [&](Vector2 from, Vector2 to, float thickness) {
        draw(m_alignment.next(), {from, to}, DraggingOffsetLineColor, thickness);
    };
    line({0, at.y}, {screen.x, at.y}, 1);
    line({at.x, 0}, {at.x, screen.y}, 1);
    line(from, {at.x, from.y}, 2);
    line(from, {from.x, at.y}, 2);

    const auto text = [&](std::string content, Vector2 place, TextAnchor side) {
        stage::Text& text = m_alignmentTexts.next();
        text.setText(std::move(content));
        text.setColor(DraggingOffsetLineColor);
        text.set(&stage::TextSettings::size, DraggingAnchorTextFontSize);
        text.set(&stage::TextSettings::anchor, side);
        text.rect().setAnchoredPosition(place);
    };
    const auto number = [](float value) { return stage::format("{0:0.00}", value); };
    constexpr float gap = 4;
    // The exact comparison works because the mean of two zeros or two ones is exact. A corner
    // needs no percentages, while an anchor at 0.5 and 0 is labelled 50.00% and 0.00%.
    const bool isCorner = (anchor.x == 0 || anchor.x == 1) && (anchor.y == 0 || anchor.y == 1);
    if (!isCorner) {
        text(number(anchor.x * 100) + "%", {at.x + gap, screen.y - gap}, TextAnchor::upperLeft);
        text(number(anchor.y * 100) + "%", {screen.x - gap, at.y + gap}, TextAnchor::lowerRight);
    }
    // The numbers are the widget's own offset, not the length of the lines in pixels; the middle
    // serves just to place them.
    const Vector2 offset = rect.anchoredPosition(), middle = (at + from) / 2;
    text(number(offset.x), {middle.x, from.y + gap}, TextAnchor::lowerCenter);
    text(number(offset.y), {from.x + gap, middle.y}, TextAnchor::middleLeft);
}

} // namespace editor
