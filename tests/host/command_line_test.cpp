/*
 * Starts the host with various command lines and checks the settings and the log that come of
 * them. started() clears the shared settings, hands the arguments to the platform, starts the host
 * and returns the settings. One test goes through a table of arguments and conditions, the other
 * makes sure that secrets stay out of the log and bad addresses get into it.
 */
#include "host/sandbox_manager.h"
#include "host/start.h"
#include "settings/setting.h"
#include "support/log_test.h"

namespace {

using namespace host;
using namespace settings;

class CommandLine : public LogTest {
protected:
    const Setting& started(std::vector<std::string> arguments) {
        // The settings are shared, so without this an option of an earlier start would still hold.
        // The arguments must be in place before startHost reads them.
        setting() = {};
        platform.facts.arguments = std::move(arguments);
        startHost(app);
        return setting();
    }
};

TEST_F(CommandLine, OptionsBecomeSettings) {
    using Arguments = std::vector<std::string>;
    // Most names count only as they are written: -MAP sets nothing, while -ASSETURL works in
    // capitals. An option without its value leaves its setting empty, and a serverPid that is no
    // number stays 0 without harm to the port before it. In -config the backslashes before quotes
    // are dropped.
    const struct {
        Arguments arguments;
        std::function<bool(const Setting&)> holds;
    } rows[] = {
        {{"-player"}, [](auto& set) { return set.m_onlyPlayer; }},
        {{"-player", "f"}, [](auto& set) { return !set.m_onlyPlayer; }},
        {{"-electron"}, [](auto& set) { return set.IsElectronEditor && !set.EnableEditorService; }},
        {{"--enable-editor-service"}, [](auto& set) { return set.IsElectronEditor && set.EnableEditorService; }},
        {{"-skiplogin"}, [](auto& set) { return !set.IgnoreLogin; }},
        {{"-skipGameManager"}, [](auto& set) { return set.SkipGameManager; }},
        {{"-user", "ann", "-password", "x"}, [](auto& set) { return set.UserName == "ann" && set.Password == "x"; }},
        {{"-task", "StartLocalClient"},
         [](auto& set) {
             // Both tasks make a local test; isLANClient tells them apart.
             return set.isLocalTest && set.IsDebugQuickOpen && !set.isLANClient &&
                    set.networkType == eNetworkType::kNetworkClient;
         }},
        {{"-task", "StartLANClient"}, [](auto& set) { return set.isLocalTest && set.isLANClient; }},
        {{"-task", "startlocalclient"}, [](auto& set) { return !set.isLocalTest; }},
        {{"-port", "80", "-serverPid", "x"}, [](auto& set) { return set.DebugPort == 80 && set.serverPid == 0; }},
        {{"-config", R"({\"a\":1})"}, [](auto& set) { return set.localServerConfig == R"({"a":1})"; }},
        {{"-map", "hills"}, [](auto& set) { return set.localTestMap == "hills"; }},
        {{"-MAP", "hills"}, [](auto& set) { return !set.localTestMap; }},
        {{"-map"}, [](auto& set) { return !set.localTestMap; }},
        {{"-ASSETURL", "http://a"}, [](auto& set) { return set.Prefix == "http://a"; }},
        // A value is looked at as an option too, unless its option may be written in capitals.
        {{"-map", "-electron"}, [](auto& set) { return set.localTestMap == "-electron" && set.IsElectronEditor; }},
        {{"-region", "-electron"}, [](auto& set) { return set.REGION_ENV == "-electron" && !set.IsElectronEditor; }},
        // A bad token ends the reading, not the start.
        {{"-map", "a", "-roomToken", "-1", "-electron"},
         [](auto& set) { return set.localTestMap == "a" && set.localRoomToken == 0 && !set.IsElectronEditor; }},
    };
    for (const auto& [arguments, holds] : rows) EXPECT_TRUE(holds(started(arguments))) << arguments[0];
}

TEST_F(CommandLine, TheLogTellsAllButSecrets) {
    started({"-user", "ann", "-password", "open sesame", "-roomToken", "4711", "-asseturl", "https://a.example.org"});
    // The length counts names and values, four of each. A secret is replaced by stars, but its
    // name stays readable.
    EXPECT_TRUE(said("args.Length=8, args=-user ann -password ***"));
    EXPECT_FALSE(said("sesame") || said("4711") || said("asset url invalid"));
    // An address needs http or https and something after it. These lack the scheme, have another
    // one, or end right behind it.
    for (const char* address : {"a.example.org", "ftp://a.example.org", "http://"}) {
        // Without this, a message from an earlier start could satisfy the check.
        lines.clear();
        started({"-asseturl", address});
        EXPECT_TRUE(said("0 cmd params: asset url invalid: " + std::string(address)));
    }
}

} // namespace
