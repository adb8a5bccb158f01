/*
 * Checks what is found out about the machine: the user's language from environment variables,
 * folders and memory from the running system, and the kind of network from routing tables. The
 * network test writes these tables into a temporary folder and passes that as the root, so it does
 * not depend on the real connection.
 */
#include "stage/core/error.h"
#include "stage/device/network.h"
#include "support/environment_variable.h"
#include "support/temporary_folder.h"
#include <gtest/gtest.h>

using namespace stage;

TEST(DeviceFacts, LanguagesHaveRealNames) {
    const std::pair<const char*, const char*> good[] = {
        {"zh-CN", "zh-CN"}, {"ZH-cn", "zh-CN"}, {"en", "en"}, {"zh-hant-tw", "zh-Hant-TW"}, {"fil-PH", "fil-PH"},
    };
    for (const auto& [name, expected] : good) EXPECT_EQ(languageName(name), expected);
    // Besides malformed names this refuses well-formed ones with unknown codes, such as xx and
    // en-XX, and anything that would act as a path.
    for (const char* name :
         {"", "zh_CN", "xx", "en-", "-en", "en-XX", "en--US", "en-US-x", "../en", "en-../..", "en us"})
        EXPECT_THROW(languageName(name), ArgumentError) << name;
}

TEST(DeviceFacts, TheLanguageIsTheUsers) {
    const struct {
        const char *all, *messages, *usual, *language;
    } cases[] = {
        {"", "", "zh_CN.UTF-8", "zh-CN"},       {"", "de_AT@euro", "zh_CN.UTF-8", "de-AT"},
        {"C.UTF-8", "de_AT", "zh_CN", "en-US"}, {"", "", "", "en-US"},
        {"", "", "../../etc", "en-US"},
    };
    EnvironmentVariable all("LC_ALL"), messages("LC_MESSAGES"), usual("LANG");
    // The first variable that is not empty decides, in the order LC_ALL, LC_MESSAGES, LANG. A C
    // locale decides too and means en-US, so de_AT behind it is not consulted. Encoding and @
    // suffix are dropped, and an unusable name also ends in en-US.
    for (const auto& each : cases) {
        all = each.all;
        messages = each.messages;
        usual = each.usual;
        EXPECT_EQ(DeviceFacts::ofThisMachine("test").language, each.language) << each.usual;
    }
}

TEST(DeviceFacts, AreReadFromTheMachine) {
    const DeviceFacts facts = DeviceFacts::ofThisMachine("org.example.client");
    EXPECT_EQ(facts.platform, PlatformKind::android);
    EXPECT_GT(facts.memory, 100);
    EXPECT_EQ(facts.deviceId.size(), 32u);
    // The identifier passed in becomes the last part of the folder's path.
    EXPECT_TRUE(facts.persistentFolder.ends_with("/org.example.client"));
    EXPECT_TRUE(facts.installFolder.ends_with("/bin"));
}

TEST(DeviceFacts, TheNetworkIsThatOfTheWayOut) {
    // A destination of zeros is the default route. The near row only reaches the machine's own
    // neighbourhood, so alone it does not count as a way out.
    const std::string head = "Iface\tDestination\tGateway\n", near = "eth0\t000200C0\t00000000\n",
                      out = "eth0\t00000000\t010200C0\n", byModem = "wwan0\t00000000\t00000000\n";
    // The newer table has no heading and names the device last. Its default route through lo leads
    // nowhere, hence none.
    const std::string zeros(32, '0'), rest = " 00 " + zeros + " 00 " + zeros + " 0 0 0 0 ";
    const struct {
        std::string routes, newerRoutes;
        Reachability expected;
    } cases[] = {
        {"", "", Reachability::none},
        {head + near, zeros + rest + "      lo\n", Reachability::none},
        {head + near + out, "", Reachability::localNetwork},
        {head, zeros + rest + "    eth0\n", Reachability::localNetwork},
        {head + byModem, "", Reachability::carrier},
    };
    for (const auto& [routes, newerRoutes, expected] : cases) {
        const TemporaryFolder system;
        writeText(system / "proc/net/route", routes);
        writeText(system / "proc/net/ipv6_route", newerRoutes);
        // This marks wwan0 as a modem in every case, so it is the default route that makes the
        // difference, not the mere presence of the device.
        writeText(system / "sys/class/net/wwan0/uevent", "DEVTYPE=wwan\nINTERFACE=wwan0\n");
        EXPECT_EQ(reachability(system / ""), expected) << routes << newerRoutes;
    }
}
