#include "app/backend/saved_login.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/digest.h"
#include "stage/core/files.h"
#include "support/app.h"
#include "support/temporary_folder.h"
#include <filesystem>

using namespace app;

class SavedLogins : public AppTest {
protected:
    SavedLogins() {
        platform.facts.persistentFolder = folder.path();
        settings::setting().SavedLoginKey = "12345678";
        settings::setting().SavedLoginStart = "abcdefgh";
    }

    const TemporaryFolder folder;
};

TEST_F(SavedLogins, ComeBackAsTheyWere) {
    const std::string server = "https://a.example/graphql", path = GetCookiePath(server, true);
    const auto read = [&](std::string_view text) {
        stage::writeText(path, text);
        const SavedLogin saved = SavedLogin::read(path);
        return stage::format("{0} {1} {2}", saved.token, saved.account, saved.password);
    };
    EXPECT_NE(path, GetCookiePath(server, false));
    EXPECT_NE(path, GetCookiePath("https://b.example/graphql", true));
    for (const auto& [text, expected] : {
             // As earlier versions wrote it.
             std::pair(R"({"token":"key","name":"Ann","userId":"1","account":"a","s":"x1X1/ppzKQOrpYDVKJ7JJg=="})",
                       "key a geheim é"),
             {R"({"token":"key","name":null,"userId":"1","account":null})", "key  "},
             {R"({"account":"a","s":"bm90aGluZw==","t":"?"})", " a "},
             {R"({"account":["a"]})", "  "},
             {"[]", "  "},
             {"", "  "},
         })
        EXPECT_EQ(read(text), expected) << text;

    const SavedLogin login{"schlüssel", "Ann", "1", "a", "geheim é"};
    login.write(path);
    EXPECT_EQ(std::filesystem::status(path).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    EXPECT_EQ(SavedLogin::read(path).token, "schlüssel");
    EXPECT_EQ(SavedLogin::read(path).password, "geheim é");
    const auto noText = stage::encryptDes(stage::asBytes("\xFF"), "12345678", "abcdefgh");
    EXPECT_EQ(read(stage::format(R"({{"account":"a","s":"{0}"}})", stage::toBase64(noText))), " a ");
    login.write(path);
    settings::setting().SavedLoginKey = "87654321";
    EXPECT_EQ(SavedLogin::read(path).password, std::nullopt);
    settings::setting().SavedLoginKey = "";
    EXPECT_EQ(SavedLogin::read(path).account, "a");
    login.write(path);
    EXPECT_EQ(stage::readText(path), R"({"name":"Ann","userId":"1","account":"a"})");
}
