// What the demo phone says in the player's language.
#include "app/texts/localization_manager.h"
#include "client/demo/words.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "support/app.h"

namespace {

using client::say;

// Changes the language by the same call that brings the phone's choice to the client, so say() is
// tested with the manager that the client uses.
struct Words : AppTest {
    static void speak(const char* language) { app::LocalizationManager::Instance()->OnNativeSetLanguage(language); }
};

TEST_F(Words, FollowTheLanguage) {
    speak("en");
    EXPECT_EQ(say("Games"), "Games");
    speak("zh_CN");
    EXPECT_EQ(say("Games"), "游戏");
    EXPECT_EQ(say("Maya"), "Maya") << "has no other name there";
    speak("fr");
    EXPECT_EQ(say("Games"), "Games") << "as the client, which has no French either";
}

TEST_F(Words, KeepTheirPlaceholders) {
    speak("zh_CN");
    const auto words = stage::Json::parse(stage::readText(platform.facts.assetFolder + "/demo/words.json"));
    // Asks both ways for each entry of the table: a translation may neither lose a placeholder nor
    // bring one that the English lacks.
    for (const auto& [english, chinese] : words.members())
        for (const char* place : {"{0}", "{1}"})
            EXPECT_EQ(say(english).find(place) == std::string::npos, english.find(place) == std::string::npos)
                << english;
}

} // namespace
