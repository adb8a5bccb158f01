// What the command line sets, once, before the first scene.
#include "app/texts/localization_manager.h"
#include "host/sandbox_manager.h"
#include "host/start.h"
#include "settings/app_log.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/device/platform.h"
#include "stage/net/address.h"
#include <algorithm>

namespace host {
namespace {

using stage::toLower;

template <class... Arguments> void say(std::string_view format, const Arguments&... arguments) {
    settings::Log::i(settings::Log::DefautChannel, format, arguments...);
}

// Whether an option wants the argument behind it. One that is taken is looked at as an option too, unless the option
// skips it. The last kind is known in any case.
enum class Value { optional, taken, skipped };

// The setter is a plain function pointer, so the lambdas in the table cannot capture anything;
// what they need comes through the two parameters.
struct Option {
    std::string_view name;
    Value value;
    void (*set)(settings::Setting& set, const std::string& value); // "" without one
};

// StartLANClient sets all that StartLocalClient does and the LAN flag besides. A task with another
// name changes nothing.
void setTask(settings::Setting& set, const std::string& task) {
    if (task == "EnableDualSandbox") set.enableDualSandbox = true;
    if (task == "StartLANClient") set.isLANClient = true;
    if (task == "StartLANClient" || task == "StartLocalClient") {
        set.isLocalTest = set.m_useRemoteInternalRes = set.IsDebugQuickOpen = true;
        set.networkType = settings::eNetworkType::kNetworkClient;
    }
}

// Made once for each field, which the template argument picks. Text that is no number leaves the
// field as it was.
template <std::int32_t settings::Setting::* number> void setNumber(settings::Setting& set, const std::string& value) {
    set.*number = stage::tryParse<std::int32_t>(value).value_or(set.*number);
}
template <auto text> void setText(settings::Setting& set, const std::string& value) { set.*text = value; }

// Names of the skipped kind must be written in small letters here, because findOption lowers the
// argument before it compares; one with a capital would never be found. The other kinds must match
// letter for letter.
constexpr Option options[] = {
    {"-player", Value::optional,
     [](settings::Setting& set, const std::string& value) { set.m_onlyPlayer = value != "false" && value != "f"; }},
    {"-electron", Value::optional,
     [](settings::Setting& set, const std::string&) {
         say("Start as Electron Editor");
         set.IsElectronEditor = true;
     }},
    {"--enable-editor-service", Value::optional,
     [](settings::Setting& set, const std::string&) {
         say("Enable editor service");
         set.IsElectronEditor = set.EnableEditorService = true;
     }},
    {"-skiplogin", Value::optional,
     [](settings::Setting& set, const std::string&) { set.IgnoreLogin = set.IgnoreLogin || set.EnableGuestLogin; }},
    {"-skipGameManager", Value::optional,
     [](settings::Setting& set, const std::string&) { set.SkipGameManager = true; }},
    {"-user", Value::taken, setText<&settings::Setting::UserName>},
    {"-password", Value::taken, setText<&settings::Setting::Password>},
    {"-serverAddr", Value::taken, setText<&settings::Setting::localTestServerAddr>},
    {"-task", Value::taken, setTask},
    {"-port", Value::taken, setNumber<&settings::Setting::DebugPort>},
    {"-userId", Value::taken, setText<&settings::Setting::localUserId>},
    {"-nickname", Value::taken, setText<&settings::Setting::localClientName>},
    {"-config", Value::taken,
     [](settings::Setting& set, const std::string& value) {
         // Takes away the backslashes before quotes, so that {\"a\":1} becomes {"a":1}.
         set.localServerConfig = stage::replaced(value, "\\\"", "\"");
     }},
    {"-map", Value::taken, setText<&settings::Setting::localTestMap>},
    {"-roomToken", Value::taken,
     [](settings::Setting& set, const std::string& value) { set.localRoomToken = stage::parse<std::uint32_t>(value); }},
    {"-playerhubLANTestBackEndId", Value::taken, setText<&settings::Setting::PlayerHubLANTestBacEndkId>},
    {"-serverPid", Value::taken, setNumber<&settings::Setting::serverPid>},
    {"-lan", Value::skipped,
     [](settings::Setting&, const std::string& value) { app::LocalizationManager::staticInitLanguage(value); }},
    {"-region", Value::skipped, setText<&settings::Setting::REGION_ENV>},
    {"-asseturl", Value::skipped, setText<&settings::Setting::Prefix>},
    {"-sentryenv", Value::skipped, setText<&settings::Setting::SENTRY_ENV>},
};

// Answers a pointer into the table, or null for an argument that is no option. "-LAN" finds
// "-lan", but "-PORT" does not find "-port".
const Option* findOption(const std::string& argument) {
    const auto option = std::find_if(std::begin(options), std::end(options), [&](const Option& option) {
        return option.name == (option.value == Value::skipped ? toLower(argument) : argument);
    });
    return option == std::end(options) ? nullptr : option;
}

// No address counts as an empty one, and text that cannot be taken apart as an address is answered
// with false instead of an exception.
bool isWebAddress(const stage::OptText& address) {
    try {
        const std::string root = toLower(stage::schemeAndAuthority(address.value_or("")));
        return root.starts_with("http://") || root.starts_with("https://");
    } catch (const stage::FormatError&) { return false; }
}

} // namespace

void SandboxManager::logArguments(std::string_view prefix) {
    const auto& arguments = stage::platform().facts.arguments;
    std::string line;
    // The word right behind "-password" is replaced by three stars before the line is logged. The
    // first argument has none before it, hence the test of i.
    for (std::size_t i = 0; i < arguments.size(); ++i)
        line += (i ? " " : "") + (i && arguments[i - 1] == "-password" ? "***" : arguments[i]);
    say("{0}args.Length={1}, args={2}", prefix, arguments.size(), line);
}

void SandboxManager::InitCmdArgs() {
    logArguments("");
    settings::Setting& set = settings::setting();
    const auto& arguments = stage::platform().facts.arguments;
    // Arguments are taken from left to right, so when an option is given twice, the later one is
    // applied last. Words that are no option, such as the program's own name, are passed over.
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const Option* const option = findOption(arguments[i]);
        if (!option) continue;
        const bool hasValue = i + 1 < arguments.size();
        // An option that needs a value is ignored when it stands last, while an optional one still
        // works and gets empty text.
        if (option->value != Value::optional && !hasValue) continue;
        // An optional one also gets the next word, even if that is an option: in "-player -port
        // 80" the value of -player is "-port", which is neither "false" nor "f", so it turns the
        // setting on.
        option->set(set, hasValue ? arguments[i + 1] : "");
        // After "-user -player" the user name is "-player" and the player option is applied too.
        // After "-region -player" the region is "-player" and the loop jumps over that word.
        if (option->value == Value::skipped) ++i;
    }
    say("cmd params: sentry env : {0}", set.SENTRY_ENV);
    say("playerhub mode : PLAYERHUB_NATIVE");
    say("use remote files : {0}", set.UseRemoteInternalRes());
    // A bad address is logged as an error, and the start goes on.
    if (!isWebAddress(set.Prefix))
        settings::Log::e(settings::Log::DefautChannel, "cmd params: asset url invalid: {0}", set.Prefix);
}

// Answers the first unknown argument that begins with two dashes, or empty text. Unknown words
// with a single dash are let through.
std::string unknownOption(const std::vector<std::string>& arguments) {
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const Option* const option = findOption(arguments[i]);
        if (!option && arguments[i].starts_with("--")) return arguments[i];
        // Values are jumped over for both kinds that need one, unlike in InitCmdArgs, so a value
        // that begins with dashes is not taken for an option. In "-user --bob --foo" the answer is
        // "--foo".
        if (option && option->value != Value::optional) ++i;
    }
    return {};
}

} // namespace host
