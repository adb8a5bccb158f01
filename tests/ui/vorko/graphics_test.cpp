/*
 * Checks what raw images, images, masks and video players show, and how they react to later
 * changes by the engine. Each test describes a widget through component values, calls
 * `world.show()` to have it built, then sends changes through the `mirel_set_` calls and reads the
 * resulting component. The values present at `world.show()` matter: they decide which texture
 * comes first and whether a mask exists at all. Videos also need the effects to be started before
 * the world is shown.
 */
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/render_texture_manager.h"
#include "stage/effects/start.h"
#include "stage/effects/video_player.h"
#include "stage/ui/image.h"
#include "stage/ui/mask.h"
#include "vorko_test.h"

using namespace stage;
using testing::Contains;
using testing::HasSubstr;

namespace {

class VorkoGraphics : public VorkoTest {
protected:
    const standin::Resource& picture = world.texture(standin::painted(1, {Color::white}));
};

TEST_F(VorkoGraphics, ShowPicturesAndTexturesWhicheverCameLast) {
    void* const resource = engine->create(kType_sRenderTextureResource);
    engine->set(resource, "platformId", -1);
    for (const char* const size : {"width", "height", "depth"}) engine->set(resource, size, 16);
    const int target = call.sMirelRenderApi.createRenderTexture(caller, resource);
    // Both sources are given at once, to see which one wins at the start. The texture is given as
    // a function that answers with the picture's id.
    auto& both = world.vorkoWidget("both").with(
        kType_sVorkoUIRawImageComponent,
        {{"__renderTexture", target}, {"__texture", [this](const standin::Arguments&) { return picture.id; }}});
    world.show();
    const auto image = shown<RawImage>(both);
    const Asset<Texture> seen = render_host::RenderTextureManager::Instance()->getRenderTexture(target);
    // Otherwise two empty textures would compare equal below.
    ASSERT_TRUE(seen);
    EXPECT_EQ(image->texture(), seen) << "it comes first";

    const auto& changes = call.sVorkoUIRawImageComponent;
    // After the start the latest call wins, whichever kind it is: first the picture, then the
    // render texture again.
    changes.mirel_set_texture(caller, both.id(), picture.id);
    EXPECT_EQ(image->texture(), render_host::PlatformTextureContainer::Instance().findTexture(picture.id));
    changes.mirel_set_renderTexture(caller, both.id(), target);
    EXPECT_EQ(image->texture(), seen);
    // -1 takes the render texture away, and the image does not fall back to the picture that was
    // set before.
    changes.mirel_set_renderTexture(caller, both.id(), -1);
    EXPECT_FALSE(image->texture());
}

TEST_F(VorkoGraphics, LogPartsOfPicturesThatAreNotThere) {
    auto& image = world.vorkoWidget("image").with(kType_sVorkoUIImageComponent, {{"__sprite", noSprite}});
    world.show();
    // Drops what was logged while showing, so that the lines below come from the sprites alone.
    log.lines.clear();
    const auto show = [&](const sVorkoUISprite& sprite) {
        call.sVorkoUIImageComponent.mirel_set_sprite(caller, image.id(), sprite);
        return bool(shown<Image>(image)->sprite());
    };
    // Three cases: a part 4 wide gives a sprite, no sprite at all is silent, and a part 4000 wide
    // gives none and is logged. The silence has to be checked before the last case, which fills
    // the log.
    EXPECT_TRUE(show({100, picture.id, {}, {0, 0, 4, 4}}));
    EXPECT_FALSE(show(noSprite));
    EXPECT_THAT(log.lines, testing::IsEmpty());
    EXPECT_FALSE(show({100, picture.id, {}, {0, 0, 4000, 4}}));
    EXPECT_THAT(log.lines, Contains(HasSubstr("a sprite of the Vorko UI")));
}

TEST_F(VorkoGraphics, HaveNoMaskThatWasOffAtFirst) {
    const auto masked = [&](bool enabled) -> standin::Thing& {
        return world.vorkoWidget("mask").with(kType_sVorkoUIMaskComponent, {{"__enabled", enabled}});
    };
    auto &on = masked(true), &off = masked(false);
    world.show();
    // The component is only made for a mask that is on when shown. Enabling it later does not add
    // one, while disabling an existing one keeps the component and just turns it off.
    call.sVorkoUIMaskComponent.mirel_set_enabled(caller, off.id(), true);
    EXPECT_FALSE(shown<Mask>(off));
    call.sVorkoUIMaskComponent.mirel_set_enabled(caller, on.id(), false);
    EXPECT_FALSE(shown<Mask>(on)->enabled());
}

TEST_F(VorkoGraphics, PlayVideosAsTheEngineSays) {
    startEffects(app);
    ofApp<VideoSettings>().open = plainVideo;
    // Neither texture is set, so whatever the raw image shows must come from the player's own
    // target.
    auto& video = world.vorkoWidget("video")
                      .with(kType_sVorkoUIRawImageComponent, {{"__renderTexture", -1}, {"__texture", -1}})
                      .with(kType_sVorkoUIVideoPlayerComponent,
                            {{"__source", eVorkoUIVideoPlayerSource::kUrl}, {"__playbackSpeed", 1}});
    world.show();
    const auto player = shown<VideoPlayer>(video);
    ASSERT_TRUE(player->targetTexture);
    EXPECT_EQ(shown<RawImage>(video)->texture(), player->targetTexture);

    const auto& tell = call.sVorkoUIVideoPlayerComponent;
    // Both calls wait for the late update and have to run in this order, since playing needs the
    // address. The step after it lets the player start.
    elsewhere([&] {
        tell.mirel_set_url(caller, video.id(), "http://example.com/clip.mp4");
        tell.play(caller, video.id());
    });
    lateUpdate();
    step();
    EXPECT_TRUE(player->isPlaying());
    tell.pause(caller, video.id());
    // Pausing keeps the video prepared, whereas stopping gives that up too.
    EXPECT_TRUE(player->isPrepared() && !player->isPlaying());
    tell.stop(caller, video.id());
    EXPECT_FALSE(player->isPrepared());

    const auto last = player->targetTexture;
    // Switching the object off and on makes a new target, so the raw image must be given the new
    // one or it would go on showing the old.
    player->object()->setActive(false);
    player->object()->setActive(true);
    EXPECT_NE(player->targetTexture, last);
    EXPECT_EQ(shown<RawImage>(video)->texture(), player->targetTexture);

    // The same element again.
    tell.play(caller, video.id());
    // The time must be above zero before the element is created again, or a restart from the
    // beginning could not be told from going on.
    step(3);
    const double time = player->time();
    EXPECT_GT(time, 0);
    void* const component = engine->get(video.entity, "_sVorkoUIVideoPlayerComponent").as<void*>();
    // The engine's component gets the address the player already has, so that creating the element
    // again brings no change of video.
    engine->set(component, "__url", player->url());
    call.sMirelRenderApi.createVorkoUI(caller, video.id(), 0, video.entity);
    call.sMirelRenderApi.postCreateVorkoUI(caller, video.id(), video.entity);
    EXPECT_EQ(shown<RawImage>(video)->texture(), player->targetTexture);
    EXPECT_EQ(player->time(), time);
}

} // namespace
