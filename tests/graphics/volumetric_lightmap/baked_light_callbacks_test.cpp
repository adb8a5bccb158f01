/*
 * Plays the engine's part towards VolumetricLightmap: it creates entities, sends the callbacks and
 * looks at the component they lead to. Light entities share one lightmap, which lives until the
 * last of them is released, and volume entities add boxes to it. Light data is announced by its
 * size and copied out through getLightData, then takes some frames to load, so tests step before
 * they expect it. The last test mixes these calls at random and checks that nothing stays behind.
 */
#include "even_light.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "native/engine/builders/world.h"
#include "quality/device_quality_mgr.h"
#include "render_host/objects/utils.h"
#include "render_host/render_host_test.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/shader_globals.h"
#include "stage/graphics/start.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"

namespace {

using namespace PathTracing;
using render_host::Utils::getComponent;
using standin::kType_cVolumetricLightObject, standin::kType_cVolumetricLightVolumeObject;
using Quality = VolumetricLightmap::Quality;

struct EnginesBakedLight : RenderHostTest {
    EnginesBakedLight() {
        stage::startGraphics(app);
        platform.facts.persistentFolder = folder.path(); // the quality is kept there
    }

    // An entity that the engine shows under this id.
    struct Shown {
        void *entity, *part;
    };
    // Both the settings and the part have to be in place before createObject, since the lightmap
    // is expected to have its grid, quality and multiplier right after that call.
    Shown show(int id, standin::eSandboxType type, standin::eSandboxType partType) {
        void* const entity = standin::createEntity(engine, type, "light");
        void* const part = standin::addComponent(engine, entity, partType);
        engine->set(part, "_volumeSize", standin::sVector3{2, 4, 6});
        // The grid comes as fractions and is cut, not rounded: 10.7, 3.2 and 5.9 become 10, 3 and
        // 5.
        engine->set(part, "_volumeGrid", standin::sVector3{10.7f, 3.2f, 5.9f});
        engine->set(part, "_quality", standin::eGIQuality::kMiddle);
        engine->set(part, "_multiplier", 0.5f);
        call.createObject(api, entity, id, {1, 2, 3}, {0, 0, 0, 1}, {1, 1, 1});
        return {entity, part};
    }
    Shown light(int id) { return show(id, kType_cVolumetricLightObject, standin::kType_sVolumetricLightComponent); }
    void release(const Shown& shown, int id) {
        // An entity is released by its guid together with the id under which it was shown.
        call.releaseObject(api, engine->get(shown.entity, "guid").as<standin::sGuid>(), id);
    }

    const TemporaryFolder folder;
};

TEST_F(EnginesBakedLight, ShinesAsTheEngineSays) {
    const auto [entity, part] = light(7);
    const auto lightmap = getComponent<VolumetricLightmap>(7);
    ASSERT_TRUE(lightmap);
    EXPECT_EQ(lightmap->volumeGrid, (stage::Int3{10, 3, 5}));
    EXPECT_EQ(std::pair(lightmap->quality, lightmap->multiplier), std::pair(Quality::Middle, 0.5f));
    // The settings alone give no light; the lightmap turns valid only after data has been loaded.
    EXPECT_FALSE(lightmap->isValid());

    const stage::Bytes bytes = saved(*EvenLight().data());
    engine->set(part, "lightDataSize", int(bytes.size()));
    // The first argument is the buffer to fill, and lightDataSize, set just before, says how many
    // bytes will come.
    engine->set(part, "getLightData", [&](const standin::Arguments& to) {
        std::ranges::copy(bytes, to[0].as<unsigned char*>());
        return standin::Value();
    });
    call.updateVolumetricLightdata(api, 7, entity);
    step(20);
    EXPECT_TRUE(lightmap->isValid());

    call.showVolumetricLightmap(api, 7, true, true, true);
    call.setVolumetricLightmapQuality(api, 7, 3);
    call.setVolumetricLightmapMultiplier(api, 7, 2);
    EXPECT_TRUE(lightmap->showVolume && lightmap->showProbe && lightmap->previewBakedLight);
    EXPECT_EQ(std::pair(lightmap->quality, lightmap->multiplier), std::pair(Quality::High, 2.f));
    // The device's level overrides what the engine asked for: High from the call above drops to
    // Low.
    quality::DeviceQualityMgr::Instance().setQualityLevel(quality::QualityLevel::Low, false);
    EXPECT_EQ(lightmap->quality, Quality::Low);
    call.setVolumetricLightmapQuality(api, 99, 3); // nobody
    // No step follows, so clearing must take effect within the call.
    call.clearVolumetricLightdata(api, 7);
    EXPECT_FALSE(lightmap->isValid());
}

TEST_F(EnginesBakedLight, IsSharedUntilTheLastOfItsEntitiesIsReleased) {
    const auto first = light(7), second = light(8);
    const auto lightmap = getComponent<VolumetricLightmap>(7);
    EXPECT_EQ(getComponent<VolumetricLightmap>(8), lightmap);
    // The later entity goes first, and the lightmap must not go with it, as entity 7 still uses
    // it.
    release(second, 8);
    EXPECT_TRUE(lightmap);
    release(first, 7);
    EXPECT_FALSE(lightmap);
}

// Whether the light is there or still on its way when one without data comes beside it.
TEST_F(EnginesBakedLight, StaysAsItIsBesideOneWithoutData) {
    const stage::Bytes bytes = saved(*EvenLight().data());
    // After 20 frames the light has arrived; with 0 the second entity comes before a single frame
    // has passed.
    for (const int frames : {20, 0}) {
        const auto first = light(7);
        // A mark to tell the two entities apart: the second one never gets this corner, so the
        // global value shows whose data is in use.
        engine->set(first.part, "_volumeMin", standin::sVector3{5, 6, 7});
        engine->set(first.part, "lightDataSize", int(bytes.size()));
        engine->set(first.part, "getLightData", [&](const standin::Arguments& to) {
            std::ranges::copy(bytes, to[0].as<unsigned char*>());
            return standin::Value();
        });
        call.updateVolumetricLightdata(api, 7, first.entity);
        step(frames);
        // High and 2 differ from the Middle and 0.5 that every new entity brings, so the second
        // light would be noticed if it overwrote them.
        call.setVolumetricLightmapQuality(api, 7, 3);
        call.setVolumetricLightmapMultiplier(api, 7, 2);
        const auto second = light(8);
        // Hidden for a frame and shown again, the light must come back with its data and settings.
        call.setObjectVisible(api, 7, false);
        step();
        call.setObjectVisible(api, 7, true);
        step(20);
        const auto lightmap = getComponent<VolumetricLightmap>(7);
        EXPECT_TRUE(lightmap->isValid());
        EXPECT_EQ(stage::globalProperties().vector("_VolumeMin"), (stage::Vector4{5, 6, 7, 0})) << frames;
        EXPECT_EQ(std::pair(lightmap->quality, lightmap->multiplier), std::pair(Quality::High, 2.f)) << frames;
        // Both are released so that the next turn starts with a new lightmap.
        release(first, 7);
        release(second, 8);
    }
}

TEST_F(EnginesBakedLight, IsFinerInTheBoxesThatTheEngineShows) {
    const auto volume = [&](int id) {
        return show(id, kType_cVolumetricLightVolumeObject, standin::kType_sVolumetricLightVolumeComponent);
    };
    // No lightmap exists yet, so this box is only logged. It is not remembered either: the list of
    // boxes further down holds the one with id 6 alone.
    volume(5);
    EXPECT_THAT(log.lines, testing::Contains(testing::EndsWith("Volumetric Object is not created!!!")));
    light(7);
    const auto box = volume(6);
    const auto lightmap = getComponent<VolumetricLightmap>(7);
    // The call gives full sizes while Bounds holds half sizes, so 2 becomes 1. The update replaces
    // the box that came with the entity instead of adding another.
    call.updateVolumetricVolume(api, 6, {10, 0, 0}, {2, 2, 2});
    EXPECT_THAT(lightmap->boxes(), testing::ElementsAre(stage::Bounds{{10, 0, 0}, {1, 1, 1}}));
    release(box, 6);
    EXPECT_THAT(lightmap->boxes(), testing::IsEmpty());
}

// Games come and go in the middle of loading, with light that is good, damaged, old or none, boxes in any order, and
// numbers that are none.
TEST_F(EnginesBakedLight, LeavesNothingBehindHoweverItIsPlayedWith) {
    // The second one lacks its last nine bytes, so reading it runs out before the end.
    const stage::Bytes good = saved(*EvenLight().data()), cut(good.begin(), good.end() - 9), later{2, 0, 0, 0};
    const auto textures = [] {
        return std::ranges::count(stage::memoryUses(), stage::MemoryKind::texture, &stage::MemoryUse::kind);
    };
    RandomPlay random(5);
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    // Comparisons with NaN are false, so a check such as "less than zero" lets it through.
    constexpr float numbers[] = {0, 1, -1, 0.5f, 1e30f, nan};
    const auto camera = stage::newObject("camera")->add<stage::Camera>();
    camera->target = stage::makeAsset<stage::RenderTarget>(4, 4, 24);
    std::map<int, Shown> there;
    std::ptrdiff_t before = 0;
    for (int game = 0; game < 12; ++game) {
        for (int i = 0; i < 60; ++i) {
            // Ids 1 to 3 are lights and 4 to 6 are boxes. An id that is not there yet is created,
            // and no frame passes, so several can arrive within one.
            const int id = 1 + random.below(6);
            const auto known = there.find(id);
            if (known == there.end()) {
                there[id] = id < 4 ? light(id)
                                   : show(id, kType_cVolumetricLightVolumeObject,
                                          standin::kType_sVolumetricLightVolumeComponent);
                continue;
            }
            const auto [entity, part] = known->second;
            // Good data is listed twice, so that two of the five choices can load in full.
            const stage::Bytes data = random.pick({good, good, cut, later, stage::Bytes()});
            const standin::sVector3 size{random.pick(numbers), random.pick(numbers), random.pick(numbers)};
            // The id decides nothing here: boxes also get the calls meant for lights, and lights
            // those meant for boxes.
            switch (random.below(8)) {
            case 0:
                release(known->second, id);
                // Erasing makes the iterator invalid, so the release has to come first.
                there.erase(known);
                break;
            case 1:
            case 2:
                engine->set(part, "_volumeSize", size);
                engine->set(part, "lightDataSize", int(data.size()));
                // Captured by value, because data ends with this turn of the loop while the engine
                // keeps the function.
                engine->set(part, "getLightData", [data](const standin::Arguments& to) {
                    std::ranges::copy(data, to[0].as<unsigned char*>());
                    return standin::Value();
                });
                call.updateVolumetricLightdata(api, id, entity);
                break;
            case 3:
                call.showVolumetricLightmap(api, id, random.below(2), random.below(2), random.below(2));
                break;
            case 4:
                // Runs from -1 to 4, whether or not a quality goes by that number.
                call.setVolumetricLightmapQuality(api, id, random.below(6) - 1);
                break;
            case 5:
                call.setVolumetricLightmapMultiplier(api, id, random.pick(numbers));
                break;
            case 6:
                call.updateVolumetricVolume(api, id, size, size);
                break;
            case 7:
                // One in eight times one in four: about one turn in 32 clears the light, which
                // leaves loading mostly undisturbed.
                if (random.below(4) == 0) call.clearVolumetricLightdata(api, id);
            }
            // Zero, one or two frames, so the next call may fall into the same frame or into the
            // middle of loading.
            step(random.below(3));
        }
        // The map is ordered by id, so lights go before boxes, and the boxes are released when
        // their lightmap has already gone.
        for (const auto& [id, shown] : there) release(shown, id);
        there.clear();
        step(2);
        EXPECT_FALSE(VolumetricLightmap::Instance());
        EXPECT_FALSE(stage::globalKeyword("_VOLUMETRICGI_ON"));
        // Counted after the second game, so that textures made once and kept do not look like a
        // leak. The ten games that follow must add none.
        if (game == 1) before = textures();
    }
    EXPECT_EQ(textures(), before);
}

} // namespace
