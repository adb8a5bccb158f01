/*
 * Runs the screen shown while the app downloads. Progress and Tips are set from outside and
 * carried to the bar and the text on each update; the other calls put a window in place of the bar
 * or add to a list of errors. The function at the end builds all of it on the canvas, with the
 * windows and the error panel hidden until they are needed.
 */
#include "app/screens/download_slider.h"
#include "app/downloads/download_mgr.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace app {

using namespace stage;

void DownloadSlider::onUpdate() {
    const std::int64_t frame = platform().clock.frame;
    // The flag is touched only once the frame count is past 1, and then set whether or not the
    // artwork is found, so it is tried a single time. Index 0 makes the copy the first child,
    // which is drawn beneath the bar and the texts.
    if (frame > 1 && !std::exchange(InitFlowLoaded, true))
        if (const auto artwork = loadAsset<Template>("Prefabs/InitFlow")) // goes with the bar, which is its parent
            copy(artwork->root.get(), object())->setSiblingIndex(0);
    // While Progress is negative the bar keeps its last value and its stripes stand still; the
    // text below is still updated.
    if (Progress >= 0) {
        look::moveStripes(m_movingProgress, moveingProgressOffset);
        m_downloadProgress->setValue(Progress);
    }
    m_downloadingSpeedText->setText(Tips);
}

void DownloadSlider::showSlider(bool shown) {
    m_downloadBg->object()->setActive(shown);
    m_downloadingSpeedText->object()->setActive(shown);
}
void DownloadSlider::NetworkError(bool lasts) {
    // Acts only on a change. Otherwise a report that the network is fine would bring back the bar
    // that NotEnoughSpace has hidden.
    if (m_connectWeakWindow->object()->activeSelf() == lasts) return;
    showSlider(!lasts);
    m_connectWeakWindow->object()->setActive(lasts);
}
void DownloadSlider::NotEnoughSpace(std::int64_t wanted) {
    hideSlider();
    const auto hint = LocalizationManager::Instance()->getInternalValue("key_no_space_hint");
    // The number is put into the localized text here. Without such a text the hint stays empty,
    // but the window still opens.
    m_noSpaceHint->setText(format(hint.value_or(""), wanted));
    m_noSpaceWindow->object()->setActive(true);
}
void DownloadSlider::addError(const std::string& text) {
    m_errorPanel->object()->setActive(true);
    // Earlier messages stay; each new one goes on a line below them.
    m_errorText->setText(m_errorText->text() + "\r\n" + text);
}

namespace {

constexpr float margin = 64;

void addBar(DownloadSlider& screen, const Ref<SceneObject>& parent) {
    constexpr float bottom = 88, height = 20;
    const look::ProgressBar bar = look::progressBar(parent, height);
    // The bar keeps 64 from both sides and reaches from 88 to 108 above the lower edge. The lines
    // of text are placed around these numbers.
    look::place(bar.ground->rect(), {0, 0}, {margin, bottom}, {1, 0}, {-margin, bottom + height});
    screen.m_downloadBg = bar.ground;
    screen.m_fixProgress = bar.fill;
    screen.m_movingProgress = bar.stripes;
    screen.m_downloadProgress = bar.slider;
}

Ref<Text> addLine(const char* name, const Ref<SceneObject>& parent, int size, float bottom) {
    const auto line = look::label(name, parent, size, look::Weight::regular, look::softPaper, TextAnchor::middleLeft);
    // Each line is 48 high: the tips at 116 end at 164, above the bar, and the version at 28 ends
    // at 76, below it.
    look::place(line->rect(), {0, 0}, {margin, bottom}, {1, 0}, {-margin, bottom + 48});
    return line;
}

void setKey(const Ref<Text>& text, const char* key) {
    // The key itself is written as the text, and the TextLocalization added next to it is set to
    // internal values.
    text->setText(key);
    text->object()->add<TextLocalization>()->m_valueType = LocalizationManager::eValueType::kInternal;
}

// And its hint.
std::pair<Ref<Image>, Ref<Text>> addWindow(const char* name, const Ref<SceneObject>& parent, const char* title) {
    const auto window = look::filling(name, parent);
    const auto card = look::dialogCard(window);
    setKey(look::label("Title", card, 36, look::Weight::semiBold), title);
    // Left without words, as the two windows differ: one gets a key at once, the other a text with
    // a number when it opens.
    const auto hint = look::label("Hint", card, 28, look::Weight::regular, look::quietInk);
    const auto quit = look::button("Quit", look::buttonRow(card), look::Emphasis::high);
    setKey(look::labelOf(quit), "key_quit");
    quit->clicked.add(&DownloadMgr::Close);
    window->setActive(false);
    // The image sits on the window's own object, so callers switch the whole window through it.
    return {window->component<Image>(), hint};
}

} // namespace

void addDownloadSlider(const Ref<SceneObject>& canvas) {
    const auto screen = canvas->add<DownloadSlider>();
    const auto safe = look::safe(canvas);
    // Bar and lines stay within the safe area, while the windows below are added to the canvas
    // itself and later, so they cover the full screen and lie on top.
    addBar(*screen, safe);
    screen->m_downloadingSpeedText = addLine("Tips", safe, 28, 116);
    screen->m_versionText = addLine("Version", safe, 20, 28);

    std::tie(screen->m_noSpaceWindow, screen->m_noSpaceHint) = addWindow("NoSpace", canvas, "key_no_space");
    const auto [offline, hint] = addWindow("WeakConnection", canvas, "key_network_error");
    screen->m_connectWeakWindow = offline;
    setKey(hint, "key_network_hint");
    const auto errors = look::filling("Errors", canvas);
    screen->m_errorText = look::label("Text", look::dialogCard(errors), 28, look::Weight::regular, look::quietInk);
    // addError only ever appends, so the height needs a limit.
    look::limitHeight(screen->m_errorText, look::messageHeight);
    screen->m_errorPanel = errors->component<Image>();
    errors->setActive(false);
}

} // namespace app
