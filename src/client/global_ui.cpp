/*
 * Builds the layers of the screen that belong to the app and not to a game. Each name in Order
 * gets one canvas, and since the numbers count up from aboveGames, the sequence of the names
 * decides what covers what. All these canvases hang from one root that is marked to stay loaded,
 * and a GlobalGameobject on that root keeps the references to them. addCanvas also serves callers
 * with a screen of their own.
 */
#include "client/global_ui.h"
#include "app/screens/app_scripts.h"
#include "app/screens/custom_teleport_loading_image.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/look.h"
#include "app/screens/toast_manager.h"
#include "app/social/ui_menu.h"
#include "stage/scene/layers.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/graphic_raycaster.h"

namespace client {
namespace {

using stage::CanvasScalerValues;

// Whatever is higher hides what is lower, and takes its touches. The web page itself lies over the picture of the app.
enum Order { gameMenu = aboveGames + 1, menu, dialog, invitation, toast, web, aboveWeb };

} // namespace

stage::Ref<stage::Canvas> addCanvas(const char* name, int order, const stage::Ref<stage::SceneObject>& parent) {
    const auto canvas = stage::newObject(name, parent)->add<stage::Canvas>();
    canvas->object()->layer = stage::layerNumber("UI");
    canvas->setSortingOrder(order);
    const auto scaler = canvas->object()->add<stage::CanvasScaler>();
    scaler->set(&CanvasScalerValues::mode, stage::ScaleMode::screenSize);
    // With expand neither side gets fewer units than this, so 1080 by 2400 pixels are scaled by
    // 1.5 and become 720 by 1600 units.
    scaler->set(&CanvasScalerValues::referenceResolution, {720, 720});
    scaler->set(&CanvasScalerValues::screenMatch, stage::ScreenMatch::expand);
    canvas->object()->add<stage::GraphicRaycaster>();
    return canvas;
}

void addGlobalUi() {
    const auto root = stage::newObject("UIRoot");
    root->layer = stage::layerNumber("UI");
    root->staysLoaded = true;
    const auto global = root->add<app::GlobalGameobject>();
    global->m_UIRoot = root;
    global->m_GameMenuCanvas = addCanvas("GameMenuCanvas", gameMenu, root);
    app::addTeleportImage(global->m_GameMenuCanvas->object()); // below the menu's button
    app::addUIMenu(global->m_GameMenuCanvas->object());
    global->m_MenuCanvas = addCanvas("MenuCanvas", menu, root);
    app::addCurrencyWidget(global->m_MenuCanvas->object());
    global->m_DialogCanvas = addCanvas("DialogCanvas", dialog, root);
    // What is kept is the object that safe gives back, not the canvas itself.
    global->m_InvitationRoot = app::look::safe(addCanvas("InvitationRoot", invitation, root)->object());
    global->m_ToastRoot = addCanvas("ToastRoot", toast, root)->object();
    const auto toasts = global->m_ToastRoot->add<app::ToastManager>();
    // The object that carries the toast manager is also its root.
    toasts->RootTrans = global->m_ToastRoot;
    toasts->m_toastSpace = 72;
    global->m_WebCanvas = addCanvas("WebCanvas", web, root);
    global->m_WebUpCanvas = addCanvas("WebUpCanvas", aboveWeb, root);
}

} // namespace client
