/*
 * Builds a banner that shows one text, fades in and out by itself and then hides.
 * addPlayerHubMessage assembles it inactive; ShowMessage activates it and plays the "start" state,
 * whose closing call reaches OnAnimationFinish and ends the round.
 */
#include "app/screens/ui_player_hub_message.h"
#include "app/screens/look.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/layout_group.h"

namespace app {

void UiPlayerHubMessage::ShowMessage(const std::string& text) {
    object()->setActive(true);
    finished = false;
    m_messageText->setText(text);
    object()->component<stage::Animator>()->play("start");
}

void UiPlayerHubMessage::OnAnimationFinish() {
    finished = true;
    object()->setActive(false);
}

stage::Ref<UiPlayerHubMessage> addPlayerHubMessage(const stage::Ref<stage::SceneObject>& parent) {
    constexpr float width = 600, fade = 0.25f, length = 4;
    const auto plate = look::plate("PlayerHubMessage", parent, look::night, 28);
    plate->setRaycastTarget(false);
    plate->rect().setSizeDelta({width, 0});
    const auto object = plate->object();
    look::arrange<stage::VerticalLayout>(object, 28, 0);
    const auto banner = object->add<UiPlayerHubMessage>();
    banner->m_messageText = look::label("Text", object, 30, look::Weight::regular, look::paper);

    object->add<stage::CanvasGroup>();
    // The call at the end finds its method by text, so the name has to stay the same as the
    // operation described in the class.
    object->add<stage::Animator>()->states = {{.name = "start",
                                               .length = length,
                                               .pose =
                                                   [](stage::SceneObject& object, float time) {
                                                       // The nearer end of the state sets the alpha: at 0.1
                                                       // s it is 0.1 / 0.25 = 0.4, at 2 s the 8 is cut to
                                                       // 1, and at 3.9 s it is 0.4 again.
                                                       object.component<stage::CanvasGroup>()->setAlpha(
                                                           std::clamp(std::min(time, length - time) / fade, 0.f, 1.f));
                                                   },
                                               .calls = {{.time = length, .operation = "OnAnimationFinish"}}}};
    object->setActive(false);
    return banner;
}

} // namespace app
