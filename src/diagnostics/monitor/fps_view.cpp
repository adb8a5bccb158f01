/*
 * Copies the model's figures into texts and its samples into a graph material on every update, and
 * switches the model on and off together with the view.
 */
#include "diagnostics/monitor/fps_view.h"

namespace diagnostics {

using stage::toText;

void FPSView::onWake() {
    m_fpsMat = graphMaterial();
    FPSGraph->setMaterial(m_fpsMat);
}

void FPSView::onEnable() { Model->setEnable(true); }

void FPSView::onDisable() {
    Model->setEnable(false);
    // Reset goes before the drawing, so the graph is left without the old samples.
    Model->Reset();
    showOnGraph(*m_fpsMat, *Model);
}

void FPSView::onUpdate() {
    TargetFPS->setText(toText(Model->TargetFPS));
    VSync->setText(toText(Model->VSyncCount));
    MinFPSText->setText(toText(Model->Min, "N0"));
    MaxFPSText->setText(toText(Model->Max, "N0"));
    FPSText->setText(toText(Model->FPS, "N1"));
    // A rate of 0 has no frame time, hence the dash.
    SPFText->setText(Model->FPS > 0 ? toText(Model->SPF() * 1000, "N1") : "-");
    showOnGraph(*m_fpsMat, *Model);
}

} // namespace diagnostics
