/*
 * Builds the start screen's template and, once a copy starts, puts the product's name and picture
 * on it. Without a product setting nothing changes, and without a loadable picture only the name
 * does, so the plain dark ground stays.
 */
#include "app/screens/logo_background.h"
#include "app/screens/look.h"
#include "app/shell/product_manager.h"
#include "stage/scene/resources.h"
#include "stage/ui/fitters.h"

namespace app {

using namespace stage;

void LogoBackground::onStart() {
    const auto products = ProductManager::Instance();
    if (!products || !products->productSetting) return;
    m_name->setText(products->productSetting->appName.value_or(""));
    const auto picture = loadAsset<Texture>(products->productSetting->fullScreenBackground.value_or(""));
    if (!picture) return;
    SpriteValues values;
    // Keeps the pivot of a sprite that is already there; otherwise the default one holds.
    if (m_target->sprite()) values.pivot = m_target->sprite()->pivot;
    m_target->setSprite(makeAsset<Sprite>(picture, values));
    m_target->setColor(Color::white);
    // The fitter covers the parent at this ratio and lets the excess overhang. Without the
    // conversion to float, 1920 by 1080 would give 1 instead of 1.78.
    m_target->object()->component<AspectFitter>()->setRatio(float(picture->width()) / float(picture->height()));
}

void addInitFlow() {
    look::addScreen("Prefabs/InitFlow", [](const Ref<SceneObject>& root) {
        const auto background = root->add<LogoBackground>();
        background->m_target = look::part("Picture", root)->add<Image>();
        background->m_target->setColor(look::dark);
        background->m_target->object()->add<AspectFitter>()->setMode(AspectMode::envelopeParent);
        const auto shade = look::part("Shade", root)->add<Image>();
        shade->setSprite(loadAsset<Sprite>("Textures/Ui/Shade"));
        shade->setColor(look::dark);
        // Covers the lower three quarters of the screen, behind the name.
        look::place(shade->rect(), {0, 0}, {}, {1, 0.75f}, {});

        const auto safe = look::safe(root);
        background->m_name = look::label("Name", safe, 76, look::Weight::semiBold, look::paper, TextAnchor::lowerLeft);
        look::place(background->m_name->rect(), {0, 0}, {64, 176}, {1, 0}, {-64, 400}); // two lines
    });
}

} // namespace app
