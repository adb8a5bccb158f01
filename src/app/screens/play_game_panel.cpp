/*
 * Builds the cover for a loading game and switches it between two states. While waiting, the
 * spinner is shown and the bar hidden; a known percentage swaps them. `showText` changes the line
 * of text and leaves the state alone. `addPlayGamePanel` returns the panel in the waiting state
 * with its object inactive, so the caller has to activate it.
 */
#include "app/screens/play_game_panel.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/texts/localization_keys.h"
#include "stage/scene/resources.h"
#include "ui/small_scripts.h"

namespace app {

using namespace stage;

void PlayGamePanel::showWaiting() {
    m_progress->object()->setActive(true);
    m_downloadProgress->object()->setActive(false);
    m_loadingText->setText("");
}
void PlayGamePanel::showProgress(int percent, const std::string& text) {
    m_progress->object()->setActive(false);
    m_downloadProgress->object()->setActive(true);
    // The slider gets a fraction: 45 becomes 0.45. Without the cast, whole-number division would
    // give 0 for anything below 100.
    m_downloadProgress->setValue(float(percent) / 100);
    m_loadingText->setText(text);
}
void PlayGamePanel::showText(const std::string& text) { m_loadingText->setText(text); }

void PlayGamePanel::onUpdate() { look::moveStripes(m_movingProgress, moveingProgressOffset); }

Ref<PlayGamePanel> addPlayGamePanel(const Ref<SceneObject>& canvas) {
    constexpr float margin = 64, bottom = 88, height = 20, spinner = 72;
    const auto root = look::filling("PlayGame", canvas);
    root->add<Image>()->setColor(look::dark);
    root->add<ui::ProtectUIPenetrate>(); // the game before may still be there
    const auto panel = root->add<PlayGamePanel>();
    const auto safe = look::safe(root);
    const auto line = [&safe](const char* name, int size, float from, const Color& color, look::Weight weight) {
        const auto text = look::label(name, safe, size, weight, color, TextAnchor::middleLeft);
        // The box is 1.7 times as high as the letters: the title of size 52 reaches from 176 to
        // 264.4.
        look::place(text->rect(), {0, 0}, {margin, from}, {1, 0}, {-margin, from + float(size) * 1.7f});
        return text;
    };

    panel->m_backButton = look::closeButton(safe, look::paper);
    auto& corner = *panel->m_backButton->object()->component<RectTransform>();
    // A square of 56 units, 64 away from the left and upper edges of the safe area.
    look::place(corner, {0, 1}, {margin, -margin - 56}, {0, 1}, {margin + 56, -margin});

    localize(line("Title", 52, 176, look::paper, look::Weight::semiBold), AppLocalizationKey::KEY_GAME_LOADING);
    panel->m_loadingText = line("Loading", 28, 116, look::softPaper, look::Weight::regular);
    panel->m_gameVertionText = line("Version", 20, 28, look::softPaper, look::Weight::regular);

    const look::ProgressBar bar = look::progressBar(safe, height);
    look::place(bar.ground->rect(), {0, 0}, {margin, bottom}, {1, 0}, {-margin, bottom + height});
    panel->m_downloadProgress = bar.slider;
    panel->m_movingProgress = bar.stripes;

    panel->m_progress = look::spinner("Spinner", safe, spinner);
    // Shares its lower left corner with the bar, since only one of the two is active at a time.
    look::place(panel->m_progress->rect(), {0, 0}, {margin, bottom}, {0, 0}, {margin + spinner, bottom + spinner});

    // Needs the spinner, the bar and the text, so it comes after all three are set.
    panel->showWaiting();
    root->setActive(false);
    return panel;
}

} // namespace app
