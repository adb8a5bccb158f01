/*
 * Checks how texts are read from CSV tables, found by key and exchanged when the language changes.
 * Most of it works on small tables that the tests write themselves, while the last test compares
 * the two tables that come with the app. The manager has to be told to load before it knows any
 * table, and from then on a change of language brings other texts and one event.
 */
#include "app/texts/localization.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "foundation/tables/csv.h"
#include "host/sandbox_test.h"

namespace {

using namespace testing;
using namespace ::app;

class Texts : public SandboxTest {};

TEST_F(Texts, AreFoundByKey) {
    struct Case {
        const char *table, *key;
        stage::OptText text;
    };
    // Keys ignore case. A key without a row, or a table without the wanted language, gives the key
    // itself. Without a column for the keys there is no table.
    const Case cases[] = {
        {"ID,locKey,en\n1,Hello,Hi\n2,HELLO,\"Hi, you\"", "hellO", "Hi, you"}, // the later row
        {"ID,de,en\nbye,Tschau,Bye\n", "bye", "Bye"},
        {"locKey,en\na,b", "Missing", "Missing"},
        {"locKey,de\na,b", "a", "a"},
        {"locKey,en\n", "a", "a"},
        {"key,en\na,b", "a", {}}, // no table at all
        {"", "a", {}},
    };
    for (const Case& c : cases) {
        const auto table = LocalizationHelper::ReadFromCSVString(c.table, "en");
        EXPECT_EQ(table ? table->GetText(c.key) : std::nullopt, c.text) << c.table;
    }
}

TEST_F(Texts, ComeWithTheirLanguage) {
    const std::string root = storage + "/resources/common/localization/";
    stage::writeText(root + "en/application.csv", "locKey,en\nyes,Yes\nerror_code_1006,Gone\n");
    stage::writeText(root + "zh/application.csv", "locKey,zh\nyes,Shi\n");
    auto& texts = *LocalizationManager::Instance();
    int changes = 0;
    texts.updateLanguageEvent.add([&] { ++changes; });
    // Before loading, only getInternalValue has a text, and an error code is shown as its bare
    // number.
    EXPECT_EQ(texts.getInternalValue(AppLocalizationKey::KEY_YES), "是");
    EXPECT_EQ(texts.getValue(AppLocalizationKey::KEY_YES), std::nullopt);
    EXPECT_EQ(texts.GetErrorCodeLoc(1006), "(1006)");
    texts.OnLoadLocalization();
    EXPECT_EQ(texts.getValue("YES"), "Shi");

    // Other spellings of the present language and names that cannot be used change nothing, and
    // "../en" must not lead out of the folder.
    for (const char* same : {"zh-CN", "zh_cn", "nowhere", "../en", ""}) texts.OnNativeSetLanguage(same);
    EXPECT_EQ(changes, 0);
    texts.OnNativeSetLanguage("fr_FR"); // no such folder
    // The language is accepted all the same, with the English texts in place of its own.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(texts.currentLanguage + texts.twoLetterISOLanguage, "fr_FRfr");
    EXPECT_EQ(texts.getValue("yes"), "Yes");
    EXPECT_EQ(texts.GetErrorCodeLoc(1006), "Gone(1006)");
    texts.OnLanguageChanged({"en", "", 1.5});
    // The factor 1.5 stretches the text: "Gone" has 4 letters, 4 times 1.5 is 6, so two are added.
    EXPECT_EQ(texts.getValue("error_code_1006"), "Goneaa");
}

TEST_F(Texts, OfTheAppAreThereInEachLanguage) {
    const std::string folder = "assets/package/resources/common/localization/";
    const auto english = CSVDataUtility::CSVReader(stage::readText(folder + "en/application.csv")).Read();
    const auto chinese = CSVDataUtility::CSVReader(stage::readText(folder + "zh_CN/application.csv")).Read();
    ASSERT_EQ(english.size(), chinese.size());
    // Row 0 is the header. Rows are compared by position, so both files must list their keys in
    // the same order.
    for (std::size_t i = 1; i < english.size(); ++i) {
        EXPECT_EQ(english[i][0], chinese[i][0]);
        EXPECT_FALSE(english[i][1].empty() || chinese[i][1].empty()) << english[i][0];
    }
}

} // namespace
