// What games want of the phone: its player's leave, knocks in his hand, and pictures for his album.
#include "hub.h"
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/text.h"
#include <fstream>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Only the first bytes are those of the two formats. The album goes by these and does not decode
// the rest.
constexpr std::string_view png = "\x89PNG and so on", jpeg = "\xFF\xD8\xFF and so on";

// Plays both sides of a wish: the game asks through the engine's callbacks, and the player answers
// by tapping the phone's question. What the game is told about its pictures gathers in heard.
class Wishes : public Hub {
protected:
    Wishes() {
        // Takes the place of the function that games are told through, and keeps its first
        // argument: "ok", "failed" or "refused".
        engine->set(nullptr, "photoSaved", [this](const standin::Arguments& news) {
            heard.push_back(news[0].as<std::string>());
            return standin::Value();
        });
        EXPECT_TRUE(stepUntil([this] { return inHub(); }));
    }

    // Looked up at each call, as replacePhone() puts another one in its place.
    client::Wishes& phone() { return *guest->phone->wishes; }
    const standin::ssMirelApiCallbacks& host() { return engine->callbacks().ssMirelApi; }
    void save(std::string_view content, const char* name) {
        // A copy, because the callback takes bytes that it might change.
        std::string bytes(content);
        engine->callbacks().sMirelRenderApi.save2Album(engine->get(nullptr, "sMirelRenderApi.instance").as<void*>(), 7,
                                                       (unsigned char*)bytes.data(), int(bytes.size()), name);
        step(4);
    }
    // As after a restart.
    void replacePhone() {
        stage::destroy(guest->phone->wishes->object());
        // Permissions given so far are forgotten here, so the new Wishes can know an earlier
        // answer only from the persistent folder.
        platform.services = {};
        guest->phone->wishes = stage::newObject("Wishes", guest->phone->object())->add<client::Wishes>();
        step();
    }

    const std::string album = platform.facts.persistentFolder + "/Phone/Album";
    std::vector<std::string> heard; // by the game, of its pictures
};

TEST_F(Wishes, AreGrantedByThePlayerWhoIsAskedOnce) {
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    for (const bool allows : {false, true}) {
        // Wipes the answer of the round before. It has to go before the phone is replaced, or the
        // new one would still find it.
        stage::removeFolder(platform.facts.persistentFolder + "/Phone");
        replacePhone();
        host().requireMicrophonePermission(api);
        // Asking twice must bring one question only: after a single tap, none may be left.
        host().requireMicrophonePermission(api);
        step(2);
        ASSERT_TRUE(phone().allow());
        // Escape is no answer: nothing is granted, and the question is still there to be tapped.
        platform.input.press(stage::Key::escape);
        step(2);
        platform.input.release(stage::Key::escape);
        EXPECT_FALSE(host().hasMicrophonePermission(api));
        tap(&(allows ? phone().allow() : phone().refuse())->rect());
        // The first round looks right after the answer, the second after a restart and another
        // request. Both must find the same answer and no new question.
        for (int start = 0; start < 2; ++start) {
            EXPECT_FALSE(phone().allow());
            EXPECT_EQ(host().hasMicrophonePermission(api), allows);
            replacePhone();
            host().requireMicrophonePermission(api);
            step(2);
        }
    }
}

TEST_F(Wishes, AreAnsweredByOneTapEach) {
    platform.services.requestedPermissions = {"android.permission.RECORD_AUDIO",
                                              "android.permission.READ_EXTERNAL_STORAGE"};
    step(3);
    // Taken once, before the first answer, so both taps fall on the same spot.
    const auto corners = phone().allow()->rect().worldCorners();
    const stage::Vector2 place = ((corners[0] + corners[2]) / 2).xy() / platform.screen.scale();
    for (int tap = 0; tap < 2; ++tap)
        for (const auto phase : {stage::TouchPhase::began, stage::TouchPhase::ended}) {
            platform.input.touch({.position = place, .phase = phase});
            step(2);
        }
    // The second tap comes so soon that it must not answer the question that follows. That one is
    // still to be asked, as the next line shows.
    EXPECT_THAT(platform.services.permissions, ElementsAre("android.permission.RECORD_AUDIO"));
    EXPECT_TRUE(stepUntil([this] { return bool(phone().allow()); }));
}

// Nobody tells it so.
TEST_F(Wishes, AreGivenUpByAGameAfterAWhile) {
    EXPECT_EQ(enter("kiosk"), "");
    const auto says = [](const char* line) {
        for (const auto& text : stage::findComponents<stage::Text>())
            if (text->text() == line) return text;
        return stage::Ref<stage::Text>();
    };
    // The first time he refuses, the second time no question comes up at all. The game is told in
    // neither case and has to go on by itself within the seven seconds.
    for (int times = 0; times < 2; ++times) {
        tap(&says("Order aloud")->object()->componentAbove<stage::Button>()->rect());
        EXPECT_TRUE(says("May I hear you?"));
        if (times == 0) tap(&phone().refuse()->rect());
        EXPECT_FALSE(phone().allow()) << "he is asked once";
        for (int i = 0; i < 7; ++i) app.step(1);
        EXPECT_TRUE(says("Then tap what you like!"));
    }
}

TEST_F(Wishes, LeaveThePhoneOffThePicturesOfGames) {
    guest->phone->handset->addNotch();
    EXPECT_EQ(enter("windmill"), "");
    stage::Texture photo(1, 1);
    engine->set(nullptr, "screenCaptureCallback", [&](const standin::Arguments& capture) {
        const auto* const png = capture[1].as<const unsigned char*>();
        EXPECT_TRUE(png && stage::loadImage(photo, {png, std::size_t(capture[2].as<int>())}));
        return standin::Value();
    });
    engine->callbacks().sMirelRenderApi.screenCapture(engine->get(nullptr, "sMirelRenderApi.instance").as<void*>(), 1,
                                                      {1, 1}, {0, 0}, true);
    step(3);
    // Green of a pixel near the right edge at half height, where the notch lies. The game's
    // picture has light there, the screen is black.
    const auto lightAtNotch = [](const stage::Texture& picture) {
        return picture.pixel(picture.width() - 3, picture.height() / 2).g;
    };
    EXPECT_GT(lightAtNotch(photo), 0.1f);
    EXPECT_EQ(lightAtNotch(*stage::captureScreen()), 0) << "where the player sees it";
}

TEST_F(Wishes, PutPicturesIntoTheAlbum) {
    // Both wait for the answer and are saved once it is given. The second has the content of a
    // JPEG, so it becomes beach.jpg in spite of its name.
    save(png, "beach.png");
    save(jpeg, "beach.png");
    EXPECT_THAT(heard, IsEmpty()) << "before the player has answered";
    tap(&phone().allow()->rect());
    // Only the last part of a path counts, behind either kind of slash, and the ending follows the
    // content: run.exe becomes run.png. A name already taken gets a number, as in "beach (2).png".
    for (const char* name : {"beach.png", "../../../out.png", "/etc/passwd", "..", "", "C:\\games\\run.exe"})
        save(png, name);
    EXPECT_THAT(stage::filesIn(album),
                testing::UnorderedElementsAre("beach.png", "beach.jpg", "beach (2).png", "out.png", "passwd.png",
                                              "..png", "Picture.png", "run.png"));
    EXPECT_THAT(std::exchange(heard, {}), testing::AllOf(testing::SizeIs(8), testing::Each("ok")));

    // Neither PNG nor JPEG, so it fails whatever its name says. The next one fails because a file
    // lies where the folder should be.
    save("#!/bin/sh", "beach.png");
    stage::removeFolder(album);
    stage::writeText(album, "in the way");
    save(png, "beach.png");
    EXPECT_THAT(heard, ElementsAre("failed", "failed"));
}

// The picture that waited is refused with the tap, the later one without another question. Not
// even the folder is made.
TEST_F(Wishes, PutNothingThereAgainstThePlayersWill) {
    save(png, "beach.png");
    tap(&phone().refuse()->rect());
    save(png, "beach.png");
    EXPECT_THAT(heard, ElementsAre("refused", "refused"));
    EXPECT_FALSE(stage::hasFolder(album));
}

TEST_F(Wishes, FillNeitherTheAlbumNorTheDiskWithoutEnd) {
    save(png, "beach.png");
    tap(&phone().allow()->rect());
    // Adds 998 files to the one just saved, which makes 999. One more fits, and the one after it
    // fails.
    for (int picture = 2; picture < 1000; ++picture) std::ofstream(stage::format("{0}/{1}.png", album, picture));
    auto& disk = platform.hostShell->classes.at(app::AndroidSandboxSDK::CLASS_NAME)->methods["GetFreeDiskSpace"];
    // This one fails for want of space on the disk and adds nothing to the album. With the real
    // answer back, the same picture is the thousandth.
    const auto real = std::exchange(disk, [](const auto&) { return stage::Value(999); });
    save(png, "beach.png");
    disk = real;
    save(png, "beach.png");
    save(png, "beach.png");
    EXPECT_THAT(heard, ElementsAre("ok", "failed", "ok", "failed"));
}

TEST_F(Wishes, AreFeltForAsLongAsTheyLast) {
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    for (int knock = 0; knock < 2; ++knock) { // the same again
        host().playEmphasis(api, 1, 0.5f);
        step(2);
        EXPECT_TRUE(phone().trembles());
        step(20);
        EXPECT_FALSE(phone().trembles());
    }
    // Lasts one second, whose end falls between the 45th and the 55th step.
    host().playConstant(api, 0.5f, 0.5f, 1);
    step(45);
    EXPECT_TRUE(phone().trembles());
    step(10);
    EXPECT_FALSE(phone().trembles());

    // No number for the sharpness and no end to the length: it must still be felt after 100 steps,
    // until the game is stopped.
    host().playConstant(api, 0.5f, NAN, INFINITY);
    step(100);
    EXPECT_TRUE(phone().trembles());
    host().stopGame(api);
    step(2);
    EXPECT_FALSE(phone().trembles());
}

} // namespace
