#include "stage/core/error.h"
#include "stage/device/device_facts.h"
#include <gtest/gtest.h>

using namespace stage;

TEST(DeviceFacts, LanguagesHaveRealNames) {
    const std::pair<const char*, const char*> good[] = {
        {"zh-CN", "zh-CN"}, {"ZH-cn", "zh-CN"}, {"en", "en"}, {"zh-hant-tw", "zh-Hant-TW"}, {"fil-PH", "fil-PH"},
    };
    for (const auto& [name, expected] : good) EXPECT_EQ(languageName(name), expected);
    for (const char* name :
         {"", "zh_CN", "xx", "en-", "-en", "en-XX", "en--US", "en-US-x", "../en", "en-../..", "en us"})
        EXPECT_THROW(languageName(name), ArgumentError) << name;
}

TEST(DeviceFacts, AreReadFromTheMachine) {
    const DeviceFacts facts = DeviceFacts::ofThisMachine("org.example.client");
    EXPECT_EQ(facts.platform, PlatformKind::android);
    EXPECT_GT(facts.memory, 100);
    EXPECT_EQ(facts.deviceId.size(), 32u);
    EXPECT_TRUE(facts.persistentFolder.ends_with("/org.example.client"));
    EXPECT_TRUE(facts.installFolder.ends_with("/bin"));
}
