#include "client/app_background.h"
#include "app/screens/app_scripts.h"
#include "app/screens/look.h"
#include "client/global_ui.h"
#include "ui/small_scripts.h"

namespace client {

namespace look = app::look;

void addAppBackground() {
    constexpr int order = 0; // below all that games and the app show
    const auto canvas = addCanvas("Background", order)->object();
    const auto ground = look::filling("Ground", canvas);
    const auto controller = canvas->add<app::UiCameraController>();
    controller->m_uiBg = ground->add<stage::Image>();
    controller->m_uiBg->setColor(look::dark);
    controller->m_uiBg->setRaycastTarget(false);
    controller->m_uiCamera = stage::newObject("UiCamera", canvas)->add<stage::Camera>();
    controller->m_uiCamera->clear = stage::CameraClear::color;
    controller->m_uiCamera->background = look::dark;
    controller->m_uiCamera->cullingMask = 0;

    const auto picture = look::part("Picture", ground)->add<stage::Image>();
    picture->setRaycastTarget(false);
    const auto adaptor = ground->add<ui::UiResolutionAdaptor>();
    adaptor->m_image = picture;
    adaptor->m_landscape = "Textures/StartScreen";
    adaptor->m_portrait = "Textures/StartScreenUpright";
}

} // namespace client
