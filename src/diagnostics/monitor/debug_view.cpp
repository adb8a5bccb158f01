/*
 * Ties the dropdown and the sliders to the stage's debug drawing and to the size tables of the
 * quality manager. onWake hooks the handlers up; after that a moved control runs its change
 * method, which sets the stage's debug state or rewrites a caption and passes the value to
 * writeSizes. onEnable goes the other way and puts the current sizes into the sliders, with
 * m_showing raised so that the same handlers refresh captions without storing anything.
 */
#include "diagnostics/monitor/debug_view.h"
#include "stage/graphics/debug_view.h"

namespace diagnostics {

using quality::ScreenSizeManager;

void DebugView::onWake() {
    std::vector<stage::DropdownOption> modes;
    // changeDebugMode casts the chosen index straight to stage::DebugMode, so a name's place in
    // this list must equal its value there.
    for (const char* name : {"none", "depth", "viewSpaceNormal", "worldSpaceNormal", "albedo", "metallic", "smoothness",
                             "additionalLight", "reflectionProbe", "ambientOcclusion", "radiance", "diffuse",
                             "specular", "wireframe", "overdraw", "mipmap", "objectId"})
        modes.push_back({.text = name, .image = {}});
    debugMode->setOptions(std::move(modes));
    debugMode->valueChanged.add({this, &DebugView::changeDebugMode});
    clampMax->valueChanged.add({this, &DebugView::changeClampMax});
    clampMin->valueChanged.add({this, &DebugView::changeClampMin});
    screenSize->valueChanged.add({this, &DebugView::changeScreenSize});
    renderScale->valueChanged.add({this, &DebugView::changeRenderScale});
    taaScale->valueChanged.add({this, &DebugView::changeTaaScale});
}

void DebugView::onEnable() {
    // Raised before the first slider moves. Otherwise opening the view would write the current
    // sizes into all five levels and wipe out their differences.
    m_showing = true;
    debugMode->setValue(int(stage::debugMode()));
    // Without a manager the sliders keep their values, and the captions below are still written
    // from them.
    if (const auto sizes = ScreenSizeManager::Instance()) {
        screenSize->setValue(float(sizes->GetScrrenSize()));
        renderScale->setValue(float(sizes->GetRenderSize()));
        taaScale->setValue(float(sizes->GetTaaScaleSize()));
    }
    // Also where the slider stood there already.
    changeScreenSize(screenSize->value());
    changeRenderScale(renderScale->value());
    changeTaaScale(taaScale->value());
    m_showing = false;
}

void DebugView::changeDebugMode(int index) { stage::setDebugMode(stage::DebugMode(index)); }
// The range is set as a pair, so the half that is not changed is read back first.
void DebugView::changeClampMax(float value) { stage::setDebugRange({stage::debugRange().x, value}); }
void DebugView::changeClampMin(float value) { stage::setDebugRange({value, stage::debugRange().y}); }

void DebugView::changeScreenSize(float value) {
    screenSizeName->setText("Screen:" + stage::toText(value, "F0"));
    writeSizes({&Sizes::screen}, value);
}
void DebugView::changeRenderScale(float value) {
    renderScaleName->setText("Render:" + stage::toText(value, "F0"));
    // Both render sizes get the same number, so one move of this slider writes ten fields: two in
    // each of five levels.
    writeSizes({&Sizes::render, &Sizes::renderWithoutTaau}, value);
}
void DebugView::changeTaaScale(float value) {
    taaScaleName->setText("Taa:" + stage::toText(value, "F0"));
    writeSizes({&Sizes::taaScale}, value);
}

void DebugView::writeSizes(std::initializer_list<int Sizes::*> sizes, float value) const {
    const auto manager = ScreenSizeManager::Instance();
    if (m_showing || !manager) return;
    // Pointers to members let one loop serve one field or several. The cast drops the fraction:
    // 719.6 is stored as 719.
    for (Sizes* level : {&manager->veryLow, &manager->low, &manager->medium, &manager->high, &manager->ultra})
        for (const auto size : sizes) level->*size = int(value);
}

} // namespace diagnostics
