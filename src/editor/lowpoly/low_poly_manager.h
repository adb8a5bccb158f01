// What the engine's mesh editor shows on our side, made when it is first asked for.
#pragma once
#include "editor/lowpoly/mesh_pictures.h"
#include "editor/lowpoly/wire_frame.h"
#include "foundation/singleton.h"
#include "stage/ui/text.h"

namespace editor {

// The frame that is drawn up to choose what lies in it.
class BoxSelect {
public:
    void Show(bool show);
    // On the screen, from its lower left corner.
    void Update(stage::Vector2 topLeft, stage::Vector2 bottomRight) const;

private:
    stage::Ref<stage::RectTransform> m_boxSelectFrame;
};

// How large the mesh is, in a line over the picture.
class HUD {
public:
    HUD();
    void SetActive(bool active) { m_hud->setActive(active); }
    void Update(int vertices, int edges, int faces, int triangles);

private:
    render_host::Object m_hud;
    stage::Ref<stage::Text> m_text;
};

struct LowPolyManager : foundation::Singleton<LowPolyManager> {
    WireFrame wireFrame;
    BoxSelect boxSelect;
    SelectHelper selectHelper;
    ColoringModel coloringModel;
    HUD hud;

private:
    void OnInitialize() override;
    void followGame(bool running);
};

} // namespace editor
