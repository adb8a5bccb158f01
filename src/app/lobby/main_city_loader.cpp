/*
 * Shows what MainCityManager is doing. The manager calls the two On...Changed methods after it has
 * stored the new state, and they switch labels, spinner, bar and button on or off; the numbers of
 * a download are polled in onUpdate(), since they change without a change of state. Texts and
 * states are read back from the manager, so it has to set them before it calls.
 * addMainCityLoader() builds all the parts these methods use and leaves the whole hidden.
 */
#include "app/lobby/main_city_loader.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/texts/localization_keys.h"
#include "settings/runtime_value.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/resources.h"
#include "ui/small_scripts.h"

namespace app {

using namespace stage;
using eStates = MainCityManager::eStates;
using eGameLoadState = MainCityManager::eGameLoadState;

// The background

void MainCityLoader::onStart() {
    m_bgRaw->object()->setActive(false);
    if (!m_bgTexture) LoadBackground();
}

void MainCityLoader::LoadBackground() {
    const auto picture = makeAsset<Texture>(1, 1);
    picture->name = "MainCityBG";
    picture->wrap = Wrap::clamp;
    try {
        const std::string file = settings::runtimeValue().StoragePath + "/" + backgroundFile;
        // Reading and decoding can both fail, and then m_bgTexture stays empty: the background
        // remains hidden and onUpdate() does not try to fit it.
        if (!loadImage(*picture, readFile(file))) throw FormatError(file + " is no picture");
    } catch (const Error& error) { return logError("LOG MAINCITY load texture exception.{0}", error.what()); }
    log("LOG MAINCITY bg w:{0} h:{1}", picture->width(), picture->height());
    m_bgTexture = picture;
    m_bgRaw->setTexture(picture);
    // The scale in UpdateRect() is reckoned from the picture's own size, so the rectangle has to
    // get that size first.
    m_bgRaw->setNativeSize();
    m_bgRaw->object()->setActive(true);
    UpdateRect();
}

// Grows until it covers the screen, whatever its shape.
void MainCityLoader::UpdateRect() {
    m_screen = settings::RuntimeValue::ScreenSize();
    const Vector2 room = object()->component<RectTransform>()->size();
    // The larger ratio covers both sides. A picture of 1600 by 900 in a room of 1920 by 1200 has
    // 1.2 and 1.33; with 1.33 it becomes about 2133 by 1200 and sticks out at the width.
    const float scale = std::max(room.x / float(m_bgTexture->width()), room.y / float(m_bgTexture->height()));
    // At 1 or below the picture covers the room as it is, and the scale is left alone.
    if (scale > 1) m_bgRaw->object()->setLocalScale(Vector3::one * scale);
}

void MainCityLoader::onUpdate() {
    const auto lobby = MainCityManager::Instance();
    if (lobby->gameLoadState() == eGameLoadState::kDownloading) {
        showProgress();
        m_downloadingTip->setText(
            format(localized(AppLocalizationKey::KEY_DOWNLOADING_PERCENT), lobby->downloadProgress));
        m_downloadingTip->object()->setActive(true);
    }
    // Fitted again only when the size differs from the one UpdateRect() has noted, for instance
    // after the window was resized.
    if (m_bgTexture && m_screen != settings::RuntimeValue::ScreenSize()) UpdateRect();
}

// What the player sees of the way

void MainCityLoader::showProgress() {
    const int percent = MainCityManager::Instance()->downloadProgress;
    m_downloadProgress->object()->setActive(true);
    // Below 0 the bar is visible but keeps its last value, and the stripes stand still.
    if (percent < 0) return;
    look::moveStripes(m_movingProgress, moveingProgressOffset);
    // The slider takes a fraction: 45 percent become 0.45.
    m_downloadProgress->setValue(float(percent) / 100);
}
void MainCityLoader::SetTips(const std::string& text) {
    m_tips->setText(text);
    m_tips->object()->setActive(true);
}
void MainCityLoader::HideTip() { m_tips->object()->setActive(false); }
void MainCityLoader::HideAll() {
    m_oneButton->setActive(false);
    HideTip();
}
void MainCityLoader::HideDownloading() {
    m_downloadProgress->object()->setActive(false);
    m_downloadingTip->object()->setActive(false);
    m_gameLoadTipes->object()->setActive(false);
}
void MainCityLoader::HideCircleProgress() { m_progress->object()->setActive(false); }
void MainCityLoader::showWaiting() {
    const auto lobby = MainCityManager::Instance();
    // The spinner gives way to the bar during a download and to the button once the player is
    // asked.
    const bool waits = lobby->state() != eStates::kRetry && lobby->gameLoadState() != eGameLoadState::kDownloading;
    m_progress->object()->setActive(waits);
    m_textLoading->object()->setActive(waits);
}
void MainCityLoader::showRetry() {
    m_textLoading->object()->setActive(false);
    m_oneButton->setActive(true);
}

void MainCityLoader::OnMainCityStateChanged(eStates state) {
    // A reference to the manager's text, which is why the manager fills it before it changes to a
    // state of failure.
    const std::string& message = MainCityManager::Instance()->message;
    if (state != eStates::kRetry) HideAll(); // that one keeps the words of the failure before it
    switch (state) {
    case eStates::kReplace:
        HideDownloading();
        showWaiting();
        // This state shows the loader by itself, because StartMainCity() returns from it before it
        // reaches its own setActive().
        object()->setActive(true);
        break;
    case eStates::kMainCityRequest:
    case eStates::kPlayRequest:
    case eStates::kJoinRequest:
        showWaiting();
        break;
    case eStates::kIdle:
    case eStates::kPlayFailed:
        HideCircleProgress();
        break;
    case eStates::kMainCityRequestFailed:
    case eStates::kJoinRequestFailed:
        HideCircleProgress();
        SetTips(message);
        break;
    case eStates::kPlayRequestFailed:
        HideCircleProgress();
        // The backend's message may be empty; the words in front of it still say what has failed.
        SetTips(localized(AppLocalizationKey::KEY_MAIN_CITY_GET_ROOM_FAILED) + message);
        break;
    case eStates::kPlaying:
        HideCircleProgress();
        object()->setActive(false);
        break;
    // Offers the button at once, without going through kRetry; Restart() accepts both states.
    case eStates::kNetworkClosed:
        HideCircleProgress();
        SetTips(message);
        showRetry();
        break;
    case eStates::kRetry:
        HideCircleProgress();
        showRetry();
        break;
    // The states of success land here: the spinner that the request has shown goes on turning into
    // the next step.
    default:
        break;
    }
}

void MainCityLoader::OnLoadGameStateChanged(eGameLoadState state) {
    const auto showText = [this](const char* key) {
        // Sets a key and not a text, so the label needs its TextLocalization.
        m_gameLoadTipes->object()->component<TextLocalization>()->setKey(key);
        m_gameLoadTipes->object()->setActive(true);
    };
    switch (state) {
    case eGameLoadState::kIdle:
        HideDownloading();
        break;
    case eGameLoadState::kDownloading:
        showProgress();
        showText(AppLocalizationKey::KEY_GAME_LOADING);
        // The manager has stored kDownloading already, so this hides the spinner and the bar
        // stands alone.
        showWaiting();
        break;
    case eGameLoadState::kDownloadSuceess:
        // onUpdate() no longer polls in this state, so the last value, 100, is drawn here.
        showProgress();
        break;
    case eGameLoadState::kDownloadFailed:
        HideDownloading();
        showText(AppLocalizationKey::KEY_GAME_DOWNLOAD_FAILED);
        break;
    case eGameLoadState::kLoading:
    case eGameLoadState::kLoadingSuccess: // it may have been there already
        HideDownloading();
        showWaiting();
        break;
    // A failure in loading, unlike one in the download, changes nothing here; the player learns of
    // it through kRetry.
    default:
        break;
    }
}

// How it looks

Ref<MainCityLoader> addMainCityLoader(const Ref<SceneObject>& canvas) {
    constexpr int margin = 64;
    const auto root = look::filling("MainCityLoader", canvas);
    root->add<Image>()->setColor(look::dark);
    root->add<ui::ProtectUIPenetrate>();
    const auto loader = root->add<MainCityLoader>();
    // The background comes before the shades and the column, so that they can lie over it.
    loader->m_bgRaw = look::part("Background", root)->add<RawImage>();
    for (const float height : {1000.f, 600.f}) { // the second for the words, which may lie on any picture
        const auto shade = look::part("Shade", root)->add<Image>();
        shade->setSprite(loadAsset<Sprite>("Textures/Ui/Shade"));
        shade->setColor(look::dark);
        look::place(shade->rect(), {0, 0}, {}, {1, 0}, {0, height});
    }

    const auto safe = look::safe(root);
    const auto column = look::filling("Column", safe);
    const auto layout = column->add<VerticalLayout>();
    layout->setPadding({margin, margin, margin, margin});
    layout->setChildAlignment(TextAnchor::lowerLeft);
    layout->set(&LineLayoutValues::spacing, 16);
    layout->set(&LineLayoutValues::childForceExpandWidth, false);
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    const auto line = [](const char* name, const look::Parent& parent, int size, const Color& color,
                         look::Weight weight) {
        return look::label(name, parent, size, weight, color, TextAnchor::middleLeft);
    };

    loader->m_titleText = line("Title", column, 52, look::paper, look::Weight::semiBold);
    localize(loader->m_titleText, AppLocalizationKey::KEY_MAIN_CITY);
    // The key given here is a first one; OnLoadGameStateChanged() exchanges it.
    loader->m_gameLoadTipes = line("Game", column, 28, look::softPaper, look::Weight::regular);
    localize(loader->m_gameLoadTipes, AppLocalizationKey::KEY_GAME_LOADING);
    loader->m_tips = line("Tips", column, 28, look::softPaper, look::Weight::regular);
    // These words can come from the backend and be of any length, so their height is bounded.
    look::limitHeight(loader->m_tips, 240);

    loader->m_textLoading = line("Loading", column, 28, look::softPaper, look::Weight::regular);
    localize(loader->m_textLoading, AppLocalizationKey::KEY_LOADING);
    constexpr float side = 36, distance = 16;
    loader->m_progress = look::spinner("Spinner", loader->m_textLoading->object(), side);
    // Both anchors are the middle of the label's right edge. The offsets run from 16 to 52 across
    // and from -18 to 18 upwards, which makes a square of 36 that follows the label when a
    // translation is longer.
    look::place(loader->m_progress->rect(), {1, 0.5f}, {distance, -side / 2}, {1, 0.5f}, {distance + side, side / 2});

    loader->m_downloadingTip = line("Downloading", column, 28, look::softPaper, look::Weight::regular);
    const look::ProgressBar bar = look::progressBar(column, 20);
    const auto size = bar.ground->object()->add<LayoutElement>();
    size->set(&LayoutElementValues::preferredHeight, 20);
    // The column does not force its children to its width, so the bar has to ask for the free
    // width itself.
    size->set(&LayoutElementValues::flexibleWidth, 1);
    loader->m_downloadProgress = bar.slider;
    loader->m_movingProgress = bar.stripes;

    const auto retry = look::button("Retry", column, look::Emphasis::high);
    retry->object()->component<LayoutElement>()->set(&LayoutElementValues::preferredWidth, 280);
    localize(look::labelOf(retry), AppLocalizationKey::KEY_NETWORK_RETRY);
    retry->clicked.add(&MainCityLoader::OnSureClick);
    loader->m_oneButton = retry->object();

    // Title, loading text and spinner stay on, so they are what is seen first when the root is
    // made active.
    loader->HideAll();
    loader->HideDownloading();
    // Hidden until the manager, or the state kReplace, makes it active.
    root->setActive(false);
    return loader;
}

} // namespace app
