/*
 * Checks how the manager makes, changes, moves and removes elements on the engine's orders. Calls
 * on the main thread act at once, while those made inside `elsewhere()` are queued until
 * `lateUpdate()`, which also reports clicks to the engine. Elements are found by id, so tests
 * create the same id again, name parents that do not exist yet, or remove a parent with its
 * children. One long test repeats creation and removal to see that nothing piles up, and the last
 * ones cover fonts and lists of texts.
 */
#include "host/host_callbacks.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/layers.h"
#include "stage/scene/scenes.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/font_manager.h"
#include "vorko_test.h"

using namespace stage;
using testing::ElementsAre;
using ui::VorkoUIManager;

namespace {

class VorkoManager : public VorkoTest {
protected:
    // The body runs after all members have been made, so `image` can be used here although it is
    // declared further down.
    VorkoManager() {
        image.with(kType_sVorkoUIImageComponent, {{"__color", sColor{1, 0, 0, 1}}, {"__sprite", noSprite}});
    }

    // What the engine tells of an element's look.
    void setParameter(const standin::Thing& thing, std::string name, float value) {
        // Sends a whole parameter set that holds just this one number, in the way the engine
        // would.
        standin::Material material{.shader = "Vorko/UI/Default"};
        material.parameters.push_back({std::move(name), eMaterialParamType::kFloat, value});
        void* const set = createMaterial(engine, material, thing.entity);
        call.sMirelRenderApi.updateMaterialParamSetForVorkoUI(caller, thing.id(), set);
    }

    VorkoUIManager& manager = *VorkoUIManager::Instance();
    // Has to stay before `image`: members are made in the order of declaration, and the image is
    // put on this page.
    standin::Thing& canvas = page();
    standin::Thing& image = world.vorkoWidget("image", {30, 20}, {100, 50}).on(canvas);
};

TEST_F(VorkoManager, TakesTheEnginesValuesAndFollowsTheirChanges) {
    world.show();
    const auto picture = shown<Image>(image);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->object()->name, "image");
    EXPECT_EQ(picture->object()->parent()->name, "page");
    // The rectangle is measured from the pivot in the middle, so a size of 100 by 50 begins at
    // (-50, -25).
    EXPECT_EQ(picture->rect().rect(), Rect(-50, -25, 100, 50));
    EXPECT_EQ(picture->color(), Color(1, 0, 0, 1));

    const auto& changes = call.sVorkoUIImageComponent;
    changes.mirel_set_color(caller, image.id(), {0, 1, 0, 1});
    EXPECT_EQ(picture->color(), Color(0, 1, 0, 1)) << "at once on the main thread";
    // Nothing may happen until the late update, where 0.25 is followed by 0.5. The call for the
    // unknown id 99 must not disturb the others.
    elsewhere([&] {
        changes.mirel_set_fillAmount(caller, image.id(), 0.25f);
        changes.mirel_set_fillAmount(caller, image.id(), 0.5f);
        changes.mirel_set_fillAmount(caller, 99, 1);
    });
    EXPECT_EQ(picture->fillAmount(), 0);
    lateUpdate();
    EXPECT_EQ(picture->fillAmount(), 0.5f) << "in the order of posting";
}

TEST_F(VorkoManager, RunsEachWaitingActionOnceThoughOneThrows) {
    std::vector<int> ran;
    elsewhere([&] {
        // `i` is copied because the loop is over when the actions run; `ran` is still there and
        // can be referred to.
        for (const int i : {1, 2, 3})
            VorkoUIManager::postMainThreadAction(
                [&, i] {
                    // Noted before the throw, so that the failing action is counted as well.
                    ran.push_back(i);
                    if (i == 2) throw Error("a bad one");
                },
                false);
    });
    // The first late update has to reach 3 in spite of the error in 2. The second shows that none
    // of them, not even the failed one, is still waiting.
    lateUpdate();
    lateUpdate();
    EXPECT_THAT(ran, ElementsAre(1, 2, 3));
}

TEST_F(VorkoManager, ForgetsWhatWaitsWhenTheGameEnds) {
    world.show();
    elsewhere([&] {
        // The end of the game is first in the queue, so the change behind it is dropped within the
        // same late update.
        VorkoUIManager::postMainThreadAction(host::HostCallbacks::stopGame);
        call.sVorkoUIImageComponent.mirel_set_fillAmount(caller, image.id(), 0.5f);
    });
    lateUpdate();
    EXPECT_EQ(shown<Image>(image)->fillAmount(), 0) << "it may be the next game's by then";
}

TEST_F(VorkoManager, TellsEachClickOnceToAnEngineThatIsThere) {
    image.with(kType_sVorkoUIButtonComponent);
    world.show();
    // The reference is held across the second creation, which must reuse the object. A second
    // button on it would report clicks twice.
    const SceneObject& object = *VorkoUIManager::getObject(image.id());
    manager.createVorkoUI(image.id(), canvas.id(), engine::cGameEntity(image.entity));
    EXPECT_EQ(object.components<Button>().size(), 1u);

    // Counts the reports among all calls that the engine has received so far, so the number can
    // only grow.
    const auto clicks = [&] {
        const auto calls = engine->calls();
        return std::ranges::count(calls, "invokeClickEvent", &standin::Call::name);
    };
    object.component<Button>()->clicked();
    EXPECT_EQ(clicks(), 0) << "not outside its late update";
    lateUpdate();
    EXPECT_EQ(clicks(), 1);

    // The click is already waiting when the engine's button goes. The late update has to notice
    // that and drop it, without calling into the missing object.
    object.component<Button>()->clicked();
    engine->destroy(engine->get(image.entity, "_sVorkoUIButtonComponent").as<void*>());
    log.lines.clear();
    lateUpdate();
    EXPECT_EQ(clicks(), 1);
    EXPECT_THAT(log.lines, testing::Not(testing::Contains(testing::HasSubstr("NullReference"))));
}

TEST_F(VorkoManager, PutsElementsWhereTheEngineWantsThem) {
    auto& other = world.vorkoWidget("other").on(canvas);
    auto& thing = world.group("thing");
    world.show();
    const auto& api = call.sMirelRenderApi;
    const auto object = VorkoUIManager::getObject(image.id());
    // Putting `other` at index 0 pushes the image from first to second place.
    api.setVorkoUIParent(caller, other.id(), canvas.id(), 0);
    EXPECT_EQ(object->siblingIndex(), 1);
    // An unknown parent sends the element to the hidden root, where it keeps its position for the
    // time when a real parent comes.
    api.setVorkoUIParent(caller, image.id(), 99, 0);
    EXPECT_EQ(object->parent()->name, "VorkoUI_Hidden_Root");
    EXPECT_EQ(object->component<RectTransform>()->anchoredPosition(), Vector2(30, 20));
    api.setVorkoUIExternalParent(caller, image.id(), thing.id());
    EXPECT_EQ(object->parent(), render_host::tryGetRenderGameObject(thing.id()));
    api.setVorkoUIActive(caller, image.id(), false);
    EXPECT_FALSE(object->active());

    // Brings the image back from the thing first, or removing the page would not take it along.
    api.setVorkoUIParent(caller, image.id(), canvas.id(), 0);
    api.removeVorkoUI(caller, canvas.id());
    EXPECT_FALSE(VorkoUIManager::getObject(image.id())) << "gone with its parent";
    // The id is free again after the removal, so creating it builds a new object with its image.
    manager.createVorkoUI(image.id(), 0, engine::cGameEntity(image.entity));
    EXPECT_TRUE(shown<Image>(image)) << "made anew";
}

TEST_F(VorkoManager, AnElementWithACanvasOfItsOwnKeepsItsSizeWhileItIsAway) {
    image.with(kType_sVorkoUICanvasComponent, {{"__planeDistance", 100.f}});
    world.show();
    const auto& api = call.sMirelRenderApi;
    // First away, then back on the page. In both places the size must stay 100 by 50 instead of
    // growing to that of the screen, as a root canvas would. The canvas is only on while it has
    // its page.
    for (const int parent : {99, canvas.id()}) {
        api.setVorkoUIParent(caller, image.id(), parent, 0);
        step();
        EXPECT_EQ(shown<RectTransform>(image)->size(), Vector2(100, 50));
        EXPECT_EQ(shown<Canvas>(image)->on(), parent == canvas.id()) << "or it would be drawn";
    }
    api.setVorkoUIParent(caller, canvas.id(), 99, 0);
    EXPECT_TRUE(shown<Canvas>(canvas)->on()) << "a page needs no parent";
}

TEST_F(VorkoManager, AnElementWithACanvasOfItsOwnMayComeBeforeItsPage) {
    image.with(kType_sVorkoUICanvasComponent, {{"__planeDistance", 100.f}});
    world.show();
    const auto& api = call.sMirelRenderApi;
    // This takes the image along, so both have to be created again below. The image comes first
    // and names a parent that is not there.
    api.removeVorkoUI(caller, canvas.id());
    api.createVorkoUI(caller, image.id(), canvas.id(), image.entity);
    // Lets a layout happen while the image has no page, since that is when its size and position
    // could be lost.
    step();
    api.createVorkoUI(caller, canvas.id(), 0, canvas.entity);
    api.setVorkoUIParent(caller, image.id(), canvas.id(), 0);
    step();
    EXPECT_EQ(shown<RectTransform>(image)->rect(), Rect(-50, -25, 100, 50));
    EXPECT_EQ(shown<RectTransform>(image)->anchoredPosition(), Vector2(30, 20));
}

TEST_F(VorkoManager, APageMayBeBuiltFromItsLeavesUp) {
    canvas.with(kType_sVorkoUICanvasComponent, {{"__renderMode", eCanvasRenderMode::kWorldSpace}});
    image.with(kType_sVorkoUICanvasComponent, {{"__planeDistance", 100.f}});
    auto& panel = world.vorkoWidget("panel").on(canvas);
    world.show();
    const auto& api = call.sMirelRenderApi;
    api.removeVorkoUI(caller, canvas.id());
    // Leaves come first, without a parent, and a step after each lets it stand as a root for a
    // while.
    for (const standin::Thing* const thing : {&image, &panel, &canvas}) {
        api.createVorkoUI(caller, thing->id(), 0, thing->entity);
        step();
    }
    // The joining also goes from the leaf up, so the image is two levels below the page only after
    // the second call. The page's layer must then reach both of them.
    api.setVorkoUIParent(caller, image.id(), panel.id(), 0);
    api.setVorkoUIParent(caller, panel.id(), canvas.id(), 0);
    step();
    EXPECT_EQ(shown<RectTransform>(image)->rect(), Rect(-50, -25, 100, 50));
    for (const auto* const thing : {&image, &panel})
        EXPECT_EQ(VorkoUIManager::getObject(thing->id())->layer, layerNumber("WorldUI"));
}

TEST_F(VorkoManager, AVideoMayComeBeforeItsPage) {
    auto& video = world.vorkoWidget("video")
                      .with(kType_sVorkoUIRawImageComponent, {{"__renderTexture", -1}, {"__texture", -1}})
                      .with(kType_sVorkoUIVideoPlayerComponent);
    world.show();
    // Kept from before the move. The player must not replace its target just because the element
    // gets a parent.
    const auto picture = shown<RawImage>(video)->texture();
    call.sMirelRenderApi.setVorkoUIParent(caller, video.id(), canvas.id(), 0);
    EXPECT_TRUE(picture);
    EXPECT_EQ(shown<RawImage>(video)->texture(), picture);
}

TEST_F(VorkoManager, MakesElementsThatCannotLieWhereTheyShould) {
    world.show();
    // Following the parents of such an element would go round in a circle, so it has to be made
    // without being put below itself.
    manager.createVorkoUI(77, 77, engine::cGameEntity(image.entity));
    EXPECT_TRUE(VorkoUIManager::getComponent<Image>(77)) << "its own parent";
    // Builds a chain of 3000 elements, 1000 on the page and every further one on the id before it.
    // All must exist afterwards, even where the chain gets too deep to be continued.
    for (int id = 1000; id < 4000; ++id)
        manager.createVorkoUI(id, id == 1000 ? canvas.id() : id - 1, engine::cGameEntity(image.entity));
    step();
    EXPECT_TRUE(VorkoUIManager::getComponent<Image>(3999)) << "too deep";
}

TEST_F(VorkoManager, GivesElementsInTheWorldMaterialsOfTheirOwnOnceTheyDiffer) {
    canvas.with(kType_sVorkoUICanvasComponent, {{"__renderMode", eCanvasRenderMode::kWorldSpace}});
    auto& other = world.vorkoWidget("other").on(canvas).with(kType_sVorkoUIImageComponent, {{"__sprite", noSprite}});
    world.show();
    const auto first = shown<Image>(image), second = shown<Image>(other);
    EXPECT_EQ(first->object()->layer, layerNumber("WorldUI"));
    // Elements in the world do not use the default material, but they share one as long as they
    // look the same.
    EXPECT_NE(first->material(), Graphic::defaultMaterial());
    EXPECT_EQ(first->material(), second->material());

    // The first difference gives the image a copy of its own. It keeps what the shared one had,
    // such as `_WorldUI`, and leaves the other element's look alone.
    setParameter(image, "_Glow", 3);
    EXPECT_EQ(first->material()->number("_Glow"), 3);
    EXPECT_EQ(first->material()->number("_WorldUI"), 1);
    EXPECT_EQ(second->material()->number("_Glow"), 0);
    const auto own = first->material();
    // Another change goes into the copy that is there; a new one per change would pile up.
    setParameter(image, "_Glow", 4);
    EXPECT_EQ(first->material(), own);
}

TEST_F(VorkoManager, LeavesNothingBehind) {
    const auto& texture = world.texture(standin::painted(1, {Color::white}));
    canvas.with(kType_sVorkoUICanvasComponent, {{"__renderMode", eCanvasRenderMode::kWorldSpace}});
    auto& slider = world.vorkoWidget("slider")
                       .with(kType_sVorkoUIImageComponent, {{"__sprite", noSprite}})
                       .with(kType_sVorkoUISliderComponent);
    auto& video = world.vorkoWidget("video")
                      .with(kType_sVorkoUIRawImageComponent, {{"__renderTexture", -1}, {"__texture", -1}})
                      .with(kType_sVorkoUIVideoPlayerComponent);
    world.show();
    const auto picture = render_host::PlatformTextureContainer::Instance().findTexture(texture.id);
    const auto& api = call.sMirelRenderApi;
    // Changed in the engine only after showing, so it is the elements created from this entity
    // later on that read the picture.
    engine->set(engine->get(image.entity, "_sVorkoUIImageComponent").as<void*>(), "__sprite",
                sVorkoUISprite{100, texture.id, {}, {0, 0, 4, 4}});
    // Each material that it makes holds the picture once more.
    standin::Material material{.shader = "Vorko/UI/Default"};
    material.parameters.push_back({"_GlowTex", eMaterialParamType::kTexture, texture.id});
    void* const look = standin::createMaterial(engine, material, image.entity);

    constexpr int first = 1000, count = 1000, videos = count / 200;
    // Creates 1000 elements, lets them be drawn, measures, removes them all and measures again.
    // What it returns must stop changing from round to round.
    const auto round = [&] {
        for (int id = first; id < first + count; ++id) {
            // From 1000 to 1999 this gives 100 sliders (1001, 1011 and so on) and 5 videos (1000,
            // 1200 and so on). No id is both, as multiples of 200 end in 0.
            const bool isSlider = id % 10 == 1, isVideo = id % 200 == 0;
            void* const entity = (isVideo ? video : isSlider ? slider : image).entity;
            api.createVorkoUI(caller, id, canvas.id(), entity);
            if (isVideo) api.postCreateVorkoUI(caller, id, entity);
            if (isSlider) api.updateMaterialParamSetForVorkoUI(caller, id, look);
        }
        step();
        // The 895 plain images hold the picture through their sprites and the 100 sliders through
        // their materials, which makes 995. The 5 videos do not hold it.
        EXPECT_GE(picture.holders(), count - videos); // for each slider's image a material
        const std::size_t pictures = memoryUses().size();
        // Numbers of what has gone are given again: the highest shows how many hundreds were ever in use.
        std::uint32_t highest = 0;
        for (int id = first; id < first + count; ++id)
            highest = std::max(highest, std::uint32_t(VorkoUIManager::getComponent<Graphic>(id)->identity()));
        for (int id = first; id < first + count; ++id) api.removeVorkoUI(caller, id);
        step();
        EXPECT_LE(memoryUses().size() + videos, pictures) << "the targets of the videos have gone";
        // Dividing by 100 forgives small shifts in the highest number, but a leak of some elements
        // per round would soon show.
        return std::tuple(picture.holders(), memoryUses().size(), engine::boundObjects(), highest / 100);
    };
    // The first round may fill what is kept for good, so the second one is the measure. After 18
    // more, the last must give the same.
    round();
    const auto afterTwo = round();
    for (int i = 2; i < 20; ++i) round();
    EXPECT_EQ(round(), afterTwo);
}

// The font that was asked for last counts, though an earlier one comes later.
TEST_F(VorkoManager, ShowsTheNewestFont) {
    auto& label =
        world.vorkoWidget("label").on(canvas).with(kType_sVorkoUITextComponent, {{"__font", "Poppins-Regular"}});
    world.show();
    // Asked for while the first font may still be loading. When that one arrives below, it must
    // not replace this one.
    call.sVorkoUITextComponent.mirel_set_font(caller, label.id(), "Poppins-SemiBold");
    const auto text = shown<stage::Text>(label);
    const auto newest = text->settings().font;
    EXPECT_TRUE(newest);
    waitForFont<stage::Font>("Font/Poppins-Regular");
    EXPECT_EQ(text->settings().font, newest);
    // Creating the element again reads the component anew, where `__font` is still the first name
    // because the call above did not change it.
    manager.createVorkoUI(label.id(), canvas.id(), engine::cGameEntity(label.entity));
    EXPECT_EQ(text->settings().font, ui::FontManager::Get("Poppins-Regular"));
    // Names that look like paths must be treated like unknown names and lead to the same font as
    // those.
    for (const char* const odd : {"../x", "/fonts/Roboto", "C:\\fonts\\x"}) {
        call.sVorkoUITextComponent.mirel_set_font(caller, label.id(), odd);
        EXPECT_EQ(text->settings().font, ui::FontManager::Get("no such font"));
        EXPECT_EQ(ui::FontManager::GetTMPFont(odd), ui::FontManager::GetTMPFont("no such font"));
    }
}

TEST_F(VorkoTest, TakesOverListsOfTexts) {
    void* const texts = engine->create(kType_sStringVectorBinding);
    // Remembered before any binding is made around the object, to compare at the end that its
    // first word was left as it was.
    const void* const firstWord = *static_cast<void**>(texts);
    EXPECT_THAT(ui::UIUtils::ToStringArray(engine::sStringVectorBinding(texts)), testing::IsEmpty());
    engine->set(texts, "size", 3);
    // The entry in the middle has no value and must come out as an absent text, neither skipped
    // nor turned into an empty one.
    engine->set(texts, "getValue", [](const standin::Arguments& index) {
        const int i = index[0].as<int>();
        return i == 1 ? standin::Value() : standin::Value(i ? "last" : "first");
    });
    EXPECT_THAT(ui::UIUtils::ToStringArray(engine::sStringVectorBinding(texts)),
                testing::ElementsAre("first", std::nullopt, "last"));
    EXPECT_EQ(*static_cast<void**>(texts), firstWord) << "it has no table that we could replace";
}

} // namespace
