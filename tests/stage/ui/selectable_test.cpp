/*
 * Drives a Selectable by calling its pointer and selection handlers directly, then reads what it
 * did from the Image that is its target graphic. The fixture builds the scene anew for each test.
 * States pile up within a test, so the order of the calls matters: a pointer that entered still
 * counts after a press has ended.
 */
#include "stage/ui/canvas_group.h"
#include "stage/ui/selectable.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace stage;

namespace {

// The control hangs below the panel, so a CanvasGroup on the panel can switch it off from above.
// Members are built in the order they are declared: the image needs the panel, and the control
// needs the image's object.
class SelectableTest : public AppTest {
protected:
    SelectableTest() {
        control->setTargetGraphic(image);
        SelectableColors colors;
        // Each state gets its own red, so one number tells which state is shown; the normal colour
        // is left alone and reads as 1.
        colors.highlighted = {0.4f, 0, 0, 1};
        colors.pressed = {0.2f, 0, 0, 1};
        colors.selected = {0.3f, 0, 0, 1};
        colors.disabled = {0.1f, 0, 0, 1};
        // Without a fade the tint arrives within the call, so no frame has to pass before it is
        // read.
        colors.fadeSeconds = 0;
        control->setColors(colors);
    }

    Ref<SceneObject> panel = newObject("panel");
    Ref<Image> image = newObject("control", panel)->add<Image>();
    Ref<Selectable> control = image->object()->add<Selectable>();
    PointerData data;
};

} // namespace

TEST_F(SelectableTest, ShowsTheFirstStateThatHolds) {
    const auto tint = [&] { return image->tint().r; };
    EXPECT_EQ(tint(), 1);
    control->onPointerEnter(data);
    EXPECT_EQ(tint(), 0.4f);
    control->onSelect(data);
    EXPECT_EQ(tint(), 0.3f);
    control->onPointerDown(data);
    EXPECT_EQ(tint(), 0.2f);
    const auto group = panel->add<CanvasGroup>();
    group->setInteractable(false);
    EXPECT_EQ(tint(), 0.1f);
    EXPECT_FALSE(control->reacts());
    EXPECT_TRUE(control->interactable());
    // Leaving the panel takes the control out of the group's reach, and coming back puts it in
    // again, without any call on the control itself.
    image->object()->setParent({}, Keep::localPlacement);
    EXPECT_TRUE(control->reacts());
    image->object()->setParent(panel, Keep::localPlacement);
    EXPECT_FALSE(control->reacts());
    group->setInteractable(true);
    control->onPointerUp(data);
    control->onDeselect(data);
    // The pointer never left, so highlighted shows again once the states above it are gone.
    EXPECT_EQ(tint(), 0.4f);
    EXPECT_EQ(image->color(), Color::white) << "its own colour stays";
    control->setEnabled(false);
    EXPECT_EQ(tint(), 1);
}

TEST_F(SelectableTest, IsEnteredUntilTheLastFingerLeaves) {
    PointerData other;
    // Fingers are told apart by id, so this one's exit must not end the stay of the other.
    other.id = 5;
    control->onPointerEnter(data);
    control->onPointerEnter(other);
    control->onPointerExit(other);
    EXPECT_TRUE(control->isEntered());
    EXPECT_EQ(image->tint().r, 0.4f);
    control->onPointerExit(data);
    EXPECT_FALSE(control->isEntered());
    EXPECT_EQ(image->tint().r, 1);
}

TEST_F(SelectableTest, FadesAndSwapsSprites) {
    SelectableColors colors = control->colors();
    colors.fadeSeconds = 4 * float(frame);
    control->setColors(colors);
    control->onPointerDown(data);
    // Two of four frames lie inside the fade; three more pass its end, where the colour must be
    // met exactly.
    step(2);
    EXPECT_GT(image->tint().r, 0.2f);
    EXPECT_LT(image->tint().r, 1);
    step(3);
    EXPECT_EQ(image->tint().r, 0.2f);

    const auto own = makeAsset<Sprite>(Texture::black()), pressed = makeAsset<Sprite>(Texture::red());
    image->setSprite(own);
    control->setSprites({{}, pressed, {}, {}});
    // The control is still pressed, so the change shows at once: the tint goes back to white and
    // the pressed sprite is drawn, while sprite() keeps the image's own.
    control->setTransition(Transition::spriteSwap);
    EXPECT_EQ(image->tint(), Color::white);
    EXPECT_EQ(image->mainTexture(), Texture::red());
    EXPECT_EQ(image->sprite(), own);
    control->onPointerUp(data);
    EXPECT_EQ(image->mainTexture(), Texture::black());
}
