/*
 * Shows the state of voice in a game and the notices about it, and builds both the buttons and the
 * chat lines. The controller keeps public flags for the channel, listening and microphone; events
 * of joining, quitting and a closed network change them, and the labels and sprites are drawn from
 * them afterwards. Notices run as routines that block switching while they are up. Chat lines are
 * independent of the controller: each hides itself after its life and tells a shared event.
 */
#include "app/social/function_button_controller.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/look.h"
#include "app/social/ui_menu.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"

namespace app {

using foundation::EventUtil::Arguments;
using foundation::EventUtil::EventType;
using stage::Ref;

namespace {

// Kept per app through ofApp, not as a plain global. A controller that wakes later replaces the
// earlier one.
struct Current {
    Ref<FunctionButtonController> controller;
};

constexpr double secondsOfNotice = 3;

} // namespace

Ref<FunctionButtonController> FunctionButtonController::Instance() { return stage::ofApp<Current>().controller; }

void FunctionButtonController::SandboxAwake() {
    stage::ofApp<Current>().controller = this;
    foundation::EventUtil::Register(EventType::kOnJoinGame, {this, &FunctionButtonController::OnJoinGame});
    foundation::EventUtil::Register(EventType::kOnNetWorkClose, {this, &FunctionButtonController::OnNetworkClose});
    foundation::EventUtil::Register(EventType::kOnQuitGame, {this, &FunctionButtonController::OnQuitGame});
}
// The event tells of later changes of language; the call after it writes the texts for the present
// one.
void FunctionButtonController::SandboxStart() {
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &FunctionButtonController::OnLanguageChange});
    OnLanguageChange();
}
void FunctionButtonController::SandboxOnDestroy() {
    // Instance is asked for only while there is one, since the manager may be gone before this
    // controller.
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove(
            {this, &FunctionButtonController::OnLanguageChange});
}

std::string FunctionButtonController::currentVoice() const {
    return localized(IsGame ? AppLocalizationKey::KEY_VOICE_GAME : AppLocalizationKey::KEY_VOICE_VORKO);
}
void FunctionButtonController::OnLanguageChange() {
    SwitchText->setText(currentVoice());
    NoVorkoText->setText(localized(AppLocalizationKey::KEY_VOICE_NO_GROUP));
}
// Reads IsGame, so the channel has to be switched before this is called. It only writes the texts;
// showing the notice is a separate call.
void FunctionButtonController::SetToastText() {
    SwitchText->setText(currentVoice());
    ToastText->setText(stage::format(localized(AppLocalizationKey::KEY_VOICE_SWITCH), currentVoice()));
}

// Shows a notice for secondsOfNotice and keeps canSwitch false for that time. The toast is taken
// by value because the routine goes on after its caller has returned, and a reference could dangle
// across the wait.
stage::Routine<> FunctionButtonController::show(Ref<stage::SceneObject> toast) {
    toast->setActive(true);
    canSwitch = false;
    co_await stage::seconds(secondsOfNotice);
    toast->setActive(false);
    canSwitch = true;
}

void FunctionButtonController::OnJoinGame(Arguments) {
    using enum records::eSandboxSmapMode;
    if (const auto menu = UIMenu::instance()) menu->buttonActive = true;
    const auto mode = PlayerHubManager::Instance()->gameMode;
    // In local and LAN games IsGame stays as it was; in the other modes joining puts the player in
    // the game's channel.
    if (mode != kSmapLocal && mode != kLANConnection) IsGame = true;
}

// Sets the flags first and then draws the sprites from them. A notice about switching is taken
// down at once, without waiting for its time.
void FunctionButtonController::OnNetworkClose(Arguments) {
    IsGame = IsListenerOn = isMicOn = true;
    ToastObject->setActive(false);
    showStates();
}
void FunctionButtonController::OnQuitGame(Arguments arguments) {
    OnNetworkClose(arguments);
    // The reset above changes IsGame but not the label, so the label is written after it.
    SwitchText->setText(currentVoice());
}

void FunctionButtonController::showStates() const {
    const auto show = [](const Ref<stage::Button>& button, const stage::Asset<stage::Sprite>& state) {
        // The first child is the "State" picture from addSwitch; another child put before it would
        // get the sprite instead.
        button->object()->child(0)->component<stage::Image>()->setSprite(state);
    };
    show(ListenerButton, IsListenerOn ? ListernerOnSprite : ListernerOffSprite);
    show(SpeakerButton, isMicOn ? MicOnSprite : MicOffSprite);
}

// A line in the game

stage::Event<const Ref<ChattingItem>&>& ChattingItem::s_lifeFinishHandler() {
    // A type local to this function serves as the key, so that the event is one per app and shared
    // by all chat lines.
    struct Handler {
        stage::Event<const Ref<ChattingItem>&> event;
    };
    return stage::ofApp<Handler>().event;
}

// Starts the life of a line, also of one that is used again. Stopping the old timer gives it the
// full time: with a life of 20, a line reused after 15 seconds goes at 35, not at 20.
void ChattingItem::Initialize() {
    object()->setActive(true);
    stopAll();
    after(life, [this] {
        // Hidden before the event is raised, so listeners get a line that is already out of sight.
        // A line that is disabled earlier loses its timer and raises nothing.
        object()->setActive(false);
        s_lifeFinishHandler()(this);
    });
}
void ChattingItem::onDisable() {
    // Also turns off the line's own switch when it was disabled along with something above it, so
    // it does not come back until Initialize.
    object()->setActive(false);
    stopAll();
}
// The width goes first, because the height of wrapped text depends on it. With widest at 300, a
// text that wants 500 gets 300 and more lines, and one that wants 200 keeps 200.
void ChattingItem::OnArrange(float widest) {
    m_content->rect().setSize(stage::Axis::horizontal, std::min(m_content->preferredWidth(), widest));
    m_content->rect().setSize(stage::Axis::vertical, m_content->preferredHeight());
}

// How they look

namespace {

using namespace look;

// The state lies as a smaller picture on the round ground, as its first child, where showStates
// looks for it.
Ref<stage::Button> addSwitch(const char* name, const Parent& row, const stage::Asset<stage::Sprite>& state) {
    const auto ground = picture(name, row, 88);
    ground->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
    ground->setColor(night);
    picture("State", ground->object(), 52)->setSprite(state);
    return pressable(ground->object());
}

// Answers the text, not the plate; callers reach the plate as its parent. The plate begins at 128,
// which leaves 16 units above the buttons that end at 112.
Ref<stage::Text> addNotice(const char* name, const Parent& buttons) {
    const auto notice = plate(name, buttons, night, 24);
    place(notice->rect(), {0.5f, 0}, {-240, 128}, {0.5f, 0}, {240, 200});
    notice->object()->setActive(false);
    const auto text = label("Text", notice->object(), 28, Weight::regular, paper);
    text->rect().stretch();
    return text;
}

} // namespace

Ref<FunctionButtonController> addFunctionButtons(const Ref<SceneObject>& canvas) {
    const auto object = filling("FunctionButtons", canvas);
    const auto sprite = [](const char* name) { return stage::loadAsset<stage::Sprite>(name); };
    const auto buttons = part("Buttons", object);
    // The row is 420 wide, which is just what it holds: 212 for the switch, twice 88 for the round
    // buttons and two gaps of 16.
    place(*buttons->component<stage::RectTransform>(), {0.5f, 0}, {-210, 24}, {0.5f, 0}, {210, 112});
    buttons->setActive(false);
    const auto row = buttons->add<stage::HorizontalLayout>();
    row->set(&stage::LineLayoutValues::spacing, 16);
    row->set(&stage::LineLayoutValues::childForceExpandWidth, false);

    // Woken when all of it stands.
    object->setActive(false);
    const auto controller = object->add<FunctionButtonController>();
    controller->ListernerOnSprite = sprite("Textures/Ui/Speaker");
    controller->ListernerOffSprite = sprite("Textures/Ui/SpeakerOff");
    controller->MicOnSprite = sprite("Textures/Ui/Microphone");
    controller->MicOffSprite = sprite("Textures/Ui/MicrophoneOff");
    controller->SwitchButton = button("Switch", buttons, Emphasis::low);
    controller->SwitchButton->object()->component<stage::LayoutElement>()->set(
        &stage::LayoutElementValues::preferredWidth, 212);
    controller->SwitchText = labelOf(controller->SwitchButton);
    controller->ListenerButton = addSwitch("Listener", buttons, controller->ListernerOnSprite);
    // The first sprites have to agree with the flags' defaults, as nothing draws them on waking:
    // listening starts on, the microphone off.
    controller->SpeakerButton = addSwitch("Speaker", buttons, controller->MicOffSprite);
    controller->ToastText = addNotice("Notice", object);
    // Both names mean one plate, so ShowToast and ShowSwitchToast show the same notice, and a
    // closed network hides it under either name. The notice about a missing group has its own.
    controller->ToastObject = controller->ToastSwitch = controller->ToastText->object()->parent();
    controller->NoVorkoText = addNotice("NoGroup", object);
    controller->ToastNoVorko = controller->NoVorkoText->object()->parent();
    object->setActive(true);
    return controller;
}

void addChattingItem() {
    addScreen(ChattingItem::path, [](const auto& root) {
        const auto bubble = root->template add<ChattingItem>();
        fillPlate(root, night, 24);
        arrange<stage::HorizontalLayout>(root, 20, 12);
        const auto voice = picture("Voice", root, 36);
        voice->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Speaker"));
        bubble->VoiceBar = voice->object();
        // Hidden in the template, so a copy is a written line until somebody turns the bar on.
        bubble->VoiceBar->setActive(false);
        bubble->m_content = label("Text", root, 28, Weight::regular, paper, stage::TextAnchor::middleLeft);
    });
}

} // namespace app
