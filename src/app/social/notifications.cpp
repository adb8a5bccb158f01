/*
 * Builds and runs the widgets for invitations: a dialog with two answers, a line that can expire,
 * and a squad countdown that accepts by itself. Each holds the invitation and an `operations`
 * object that its creator sets after the copy is made; an answer goes there as Accept or Reject,
 * with a UI stack that tells where it came from, and the widget goes away. A click on the line can
 * turn it into the dialog. addNotifications registers the templates under the classes' paths, from
 * which they are loaded, so it has to run first.
 */
#include "app/social/notifications.h"
#include "app/backend/texture_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/social/answer_button.h"
#include "app/social/faces.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/tween.h"
#include "stage/ui/soft_mask.h"

namespace app {

using stage::Ref;
using enum records::InviteType;

namespace {

// See-through until it is there.
void showIcon(const Ref<stage::Image>& image, const stage::Asset<stage::Sprite>& icon) {
    image->setSprite(icon);
    image->setColor(icon ? stage::Color::white : stage::Color::clear);
}

} // namespace

// Looks in an app-wide store first, so a picture fetched for one widget serves the next with the
// same key at once. With neither an entry nor an address the image stays as it is.
void NotificationBase::SetIconImage(const std::string& key, const OptText& url) {
    struct Icons {
        std::map<std::string, stage::Asset<stage::Sprite>> m_iconSpriteMap;
    };
    auto& icons = stage::ofApp<Icons>().m_iconSpriteMap;
    if (const auto known = icons.find(key); known != icons.end()) return showIcon(m_iconImg, known->second);
    if (!stage::hasText(url)) return;
    // The download may end after the widget is gone: the Ref then tests false and nothing is
    // touched. The store can be held by reference since it belongs to the app, not to the widget.
    TextureManager::Instance()->StartDownloading(*url, [&icons, key, widget = Ref(this)](auto&, const auto& icon) {
        if (!widget) return;
        icons[key] = icon;
        showIcon(widget->m_iconImg, icon);
    });
}

// The dialog

Ref<NotificationDialog> NotificationDialog::show(const Ref<stage::SceneObject>& parent, stage::Vector2 place) {
    constexpr double secondsToGrow = 0.5;
    const auto prefab = stage::loadAsset<stage::Template>(path);
    if (!prefab) return {};
    const auto object = stage::copy(prefab->root.get(), parent);
    const auto rect = object->component<stage::RectTransform>();
    // Zero offsets give the dialog the size its anchors span, and `place` then shifts it as a
    // whole. It starts at scale zero, since the tween grows it to full size from there.
    rect->setOffsetMin({});
    rect->setOffsetMax({});
    rect->setAnchoredPosition(place);
    object->setLocalScale({});
    stage::tweenScale(object, stage::Vector3::one, secondsToGrow);
    return object->component<NotificationDialog>();
}

void NotificationDialog::SetIconImage(const stage::Asset<stage::Sprite>& icon) { showIcon(m_iconImg, icon); }

void NotificationDialog::onWake() {
    onAnswer(m_join, {this, &NotificationDialog::OnJoinGame});
    onAnswer(m_nope, {this, &NotificationDialog::OnNopeGame});
}

void NotificationDialog::OnJoinGame(const Ref<UiTrack>& track) {
    const OptText uiStack = uiStackOf(track);
    // What the answer needs is copied out before the dialog is destroyed, as the members go with
    // it. The dialog closes even when the squad check then stops the answer.
    const auto inviter = operations;
    const records::InviteMsg invitation = m_inviteInfo;
    stage::destroy(object());
    // In a squad only a squad room invitation gets through. For another kind neither Accept nor
    // Reject is called.
    if (PlayerHubManager::Instance()->isInSquad() && invitation.inviteType != nameOf(SQUAD_ROOM_INVITATION))
        return stage::log("Invitation: cannot accept this invite when you are in squad mode");
    inviter->Accept(invitation, uiStack);
}

void NotificationDialog::OnNopeGame(const Ref<UiTrack>& track) {
    operations->Reject(m_inviteInfo, uiStackOf(track));
    stage::destroy(object());
}

bool NotificationDialog::OnBackEvent() {
    OnNopeGame(trackOf(m_nope));
    return true;
}

// The line

void NotificationBg::OnInitilize() {
    m_ground->clicked.add({this, &NotificationBg::OnBgImgClicked});
    m_close->clicked.add([this] { OnCloseClicked(trackOf(m_close)); });
}

// A new duration replaces the running timer. Zero, taken as less than 0.00001, starts none, and
// the line stays until it is clicked, closed or removed.
void NotificationBg::SetDuration(float seconds) {
    m_timer.stop();
    if (std::abs(seconds) >= 0.00001f) m_timer = after(seconds, [this] { Tick(); });
}

// An unanswered line counts as rejected. autoClose goes in front of the track's own entries, in
// the place of a pressed button; without a track the stack stays empty.
void NotificationBg::Tick() {
    OptText uiStack;
    if (const auto track = object()->component<UiTrack>()) {
        std::vector<BaseUiStack> entries = track->getUiStacks();
        entries.insert(entries.begin(), ButtonStack("autoClose"));
        uiStack = UiAction::ToJson(entries);
    }
    operations->Reject(inviteMsg, uiStack);
    stage::destroy(object());
}

// With a handler the invitation goes there as JSON. Otherwise a dialog opens beside the line's
// parent and takes over the line's text, picture and invitation; no answer is sent yet, as the
// dialog still asks for one.
void NotificationBg::OnBgImgClicked() {
    if (m_bgClickedHandler) {
        m_bgClickedHandler(m_jsonNode);
    } else if (const auto dialog = NotificationDialog::show(object()->parent()->parent(), {})) {
        dialog->operations = operations;
        dialog->SetContent(m_content->text());
        dialog->SetIconImage(m_iconImg->sprite());
        dialog->SetInviteInfo(inviteMsg);
    }
    stage::destroy(object());
}

void NotificationBg::OnCloseClicked(const Ref<UiTrack>& track) {
    operations->Reject(inviteMsg, uiStackOf(track));
    stage::destroy(object());
}

// The countdown

void SquadInviteNotification::OnInitilize() {
    startTime = stage::platform().clock.realTime();
    OnLanguageChange();
    showCountdown();
}
void SquadInviteNotification::onEnable() {
    PlayerHubUiManager::Instance()->dialogBackActions.push_back(this);
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &SquadInviteNotification::OnLanguageChange});
}
// Undoes what onEnable entered, so neither list keeps a notification that is gone. HasInstance
// comes first because at the end of the app a manager may go before this does.
void SquadInviteNotification::onDisable() {
    if (PlayerHubUiManager::HasInstance())
        std::erase(PlayerHubUiManager::Instance()->dialogBackActions, Ref<BackAction>(this));
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove({this, &SquadInviteNotification::OnLanguageChange});
}
// Changes only the pattern; the shown text follows when the next second is counted.
void SquadInviteNotification::OnLanguageChange() { contentStr = localized(AppLocalizationKey::KEY_SQUAD_INVITE); }
void SquadInviteNotification::showCountdown() const { m_content->setText(stage::format(contentStr, countdown)); }

// The ring moves in every update, the text only when a whole second has passed. int cuts off the
// fraction, so 2.9 seconds passed still count as 2, and zero is reached when the full DURATION is
// over, not before.
void SquadInviteNotification::onUpdate() {
    // Once followsSquadTo denies this room, the notification goes without Accept or Reject.
    if (!PlayerHubManager::Instance()->followsSquadTo(inviteMsg.roomID)) return stage::destroy(object());
    const double passed = stage::platform().clock.realTime() - startTime;
    m_ring->setFillAmount(1 - float(passed / DURATION));
    const int remaining = DURATION - int(passed);
    if (std::exchange(countdown, remaining) == remaining) return;
    // Silence means yes here, unlike in NotificationBg::Tick, which rejects.
    if (remaining <= 0) return AcceptInvite();
    showCountdown();
}

void SquadInviteNotification::AcceptInvite() {
    const auto inviter = operations;
    const records::InviteMsg invitation = inviteMsg;
    stage::destroy(object());
    inviter->Accept(invitation, UiAction::CreateButtonStack("SquadInviteNotification"));
}

// How they look

namespace {

using namespace look;
using stage::TextAnchor;
using stage::Vector2;

constexpr float margin = 24, width = 656;

// Of the game. It has round corners.
Ref<stage::Image> addIcon(const Parent& parent, float side) {
    const auto ground = plate("Icon", parent, {1, 1, 1, 0.12f}, side / 5);
    ground->object()->add<stage::SoftMask>();
    const auto picture = filling("Picture", ground->object())->add<stage::Image>();
    showIcon(picture, {});
    return picture;
}

// Of a dark card.
Ref<stage::Button> addAnswer(const char* name, const char* key, const Parent& card, Emphasis emphasis) {
    const auto answer = button(name, card, emphasis);
    if (emphasis == Emphasis::low) {
        answer->object()->component<stage::Image>()->setColor({0.27f, 0.3f, 0.39f, 1});
        labelOf(answer)->setColor(paper);
    }
    localize(labelOf(answer), key);
    return answer;
}

// Wherever its dialog is put, the card stays in sight, and leaves the button of the menu free if there is room for
// that.
class StaysInSight : public stage::Script {
public:
    Ref<stage::RectTransform> card;

    // The card's position counts from the middle of the dialog, so `place` is taken off again
    // after clamping. In a dialog of 1920 by 1080, the card of 656 by 284 has room {632, 398},
    // which allows x from -476 to 608 and y up to 374 either way. A place of {-589.5, 289.5}
    // becomes {-476, 289.5}, the card moves by {113.5, 0}, and 156 stay free at the left, 24 +
    // 132. A dialog smaller than the card gives limits of zero, which centres it.
    void onUpdate() override {
        constexpr float menuButton = 132;
        const auto& dialog = *object()->component<stage::RectTransform>();
        const Vector2 room = (dialog.size() - card->size()) / 2, place = dialog.anchoredPosition();
        const float left = std::max(0.f, room.x - margin - menuButton), side = std::max(0.f, room.x - margin),
                    end = std::max(0.f, room.y - margin);
        card->setAnchoredPosition(Vector2{stage::clamp(place.x, -left, side), stage::clamp(place.y, -end, end)} -
                                  place);
    }

    DESCRIBE(StaysInSight, card)
};

void addDialog(const Ref<SceneObject>& root) {
    constexpr float icon = 128, answer = 88, height = 2 * margin + icon + 20 + answer;
    const auto card = plate("Card", root, night, 32);
    card->rect().setSizeDelta({width, height});
    root->add<StaysInSight>()->card = &card->rect();
    const auto dialog = root->add<NotificationDialog>();

    dialog->m_iconImg = addIcon(card->object(), icon);
    place(*dialog->m_iconImg->object()->parent()->component<stage::RectTransform>(), {0, 1}, {margin, -margin - icon},
          {0, 1}, {margin + icon, -margin});
    // `top` and `bottom` count downwards from the card's inner margin: the title, 30 to 76, lies
    // between 54 and 100 below the card's upper edge, and starts 176 from the left, past the icon.
    const auto line = [&](const char* name, int size, Weight weight, const Color& color, float top, float bottom) {
        const auto text = label(name, card->object(), size, weight, color, TextAnchor::middleLeft);
        shrinkToFit(text, 18);
        place(text->rect(), {0, 1}, {2 * margin + icon, -margin - bottom}, {1, 1}, {-margin, -margin - top});
        return text;
    };
    dialog->m_inviteType = line("Kind", 22, Weight::regular, softPaper, 0, 28);
    dialog->m_title = line("Title", 34, Weight::semiBold, paper, 30, 76);
    dialog->m_content = line("Content", 26, Weight::regular, paper, 78, 128);

    const auto answers = part("Answers", card->object());
    place(*answers->component<stage::RectTransform>(), {0, 0}, {margin, margin}, {1, 0}, {-margin, margin + answer});
    answers->add<stage::HorizontalLayout>()->set(&stage::LineLayoutValues::spacing, 16);
    dialog->m_nope = addAnswer("Nope", AppLocalizationKey::KEY_NOPE, answers, Emphasis::low);
    dialog->m_join = addAnswer("Join", "key_join", answers, Emphasis::high);
}

// At the upper edge. What stands in it decides its height.
Ref<SceneObject> addLine(const Ref<SceneObject>& root, const Color& color) {
    auto& rect = *root->component<stage::RectTransform>();
    place(rect, {0.5f, 1}, {-width / 2, 0}, {0.5f, 1}, {width / 2, 0});
    // With the pivot at the top the line grows downwards as its content gets higher, and its upper
    // edge stays 24 below that of its parent.
    rect.setPivot({0.5f, 1});
    rect.setAnchoredPosition({0, -margin});
    fillPlate(root, color, 28);
    arrange<stage::HorizontalLayout>(root, 20, 20)->set(&stage::LineLayoutValues::childForceExpandWidth, false);
    return root;
}
Ref<stage::Text> addText(const Ref<SceneObject>& line) {
    const auto text = label("Text", line, 28, Weight::regular, paper, TextAnchor::middleLeft);
    takeRest(text);
    return text;
}

} // namespace

void addNotifications() {
    addScreen(NotificationDialog::path, [](const auto& root) { addDialog(root); });
    addScreen(NotificationBg::path, [](const auto& root) {
        const auto line = addLine(root, night);
        const auto banner = root->template add<NotificationBg>();
        banner->m_ground = pressable(root);
        banner->m_iconImg = picture("Icon", line, 72);
        showIcon(banner->m_iconImg, {});
        banner->m_content = addText(line);
        banner->m_close = closeButton(line, paper);
    });
    addScreen(NotificationBgError::path, [](const auto& root) {
        const auto line = addLine(root, {0.75f, 0.2f, 0.2f, 0.96f});
        const auto banner = root->template add<NotificationBgError>();
        picture("Icon", line, 48)->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Warning"));
        banner->content = addText(line);
        banner->m_close = closeButton(line, paper);
    });
    addScreen(SquadInviteNotification::path, [](const auto& root) {
        const auto line = addLine(root, night);
        const auto notification = root->template add<SquadInviteNotification>();
        notification->m_iconImg = picture("Icon", line, 72);
        notification->m_iconImg->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Friends"));
        notification->m_content = addText(line);
        notification->m_ring = picture("Ring", line, 56);
        notification->m_ring->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Ring"));
        notification->m_ring->setColor(accent);
        // Filled in a circle, so the amount that onUpdate sets shows as a ring that shrinks to
        // nothing.
        notification->m_ring->setType(stage::ImageType::filled);
        notification->m_ring->setFillMethod(stage::FillMethod::radial360);
        notification->m_ring->setFillOrigin(2); // from the top
    });
}

} // namespace app
