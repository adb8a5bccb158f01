// Where the app's own screens appear: the roots and canvases of its first scene.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/canvas.h"

namespace app {

class GlobalGameobject : public stage::Script {
public:
    // The scene fills these in.
    stage::Ref<stage::SceneObject> m_UIRoot;
    stage::Ref<stage::Canvas> m_GameMenuCanvas, m_MenuCanvas, m_DialogCanvas;
    stage::Ref<stage::SceneObject> m_ToastRoot;
    stage::Ref<stage::Canvas> m_WebCanvas, m_WebUpCanvas; // below and above the page that is shown
    stage::Ref<stage::SceneObject> m_InvitationRoot;

    // Those of the one that woke last. A null reference without any.
    static const auto& UIRoot() { return instance()->m_UIRoot; }
    static const auto& GameMenuCanvas() { return instance()->m_GameMenuCanvas; }
    static const auto& MenuCanvas() { return instance()->m_MenuCanvas; }
    static const auto& DialogCanvas() { return instance()->m_DialogCanvas; }
    static const auto& ToastRoot() { return instance()->m_ToastRoot; }
    static const auto& WebCanvas() { return instance()->m_WebCanvas; }
    static const auto& WebUpCanvas() { return instance()->m_WebUpCanvas; }
    static const auto& InvitationRoot() { return instance()->m_InvitationRoot; }

    void onWake() override { instance() = this; }

private:
    static stage::Ref<GlobalGameobject>& instance();

    DESCRIBE(GlobalGameobject, m_UIRoot, m_GameMenuCanvas, m_MenuCanvas, m_DialogCanvas, m_ToastRoot, m_WebCanvas,
             m_WebUpCanvas, m_InvitationRoot)
};

} // namespace app
