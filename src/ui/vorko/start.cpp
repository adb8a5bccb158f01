#include "ui/vorko/start.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

void startVorkoUI(stage::App&) {
    VorkoUIManager::isMainThread(); // this one is
    vorkoUIBindings();
    foundation::SingletonCreator::declare<VorkoUIManager, VorkoUIFollowManager>();
}

} // namespace ui
