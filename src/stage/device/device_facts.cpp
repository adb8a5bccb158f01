#include "stage/device/device_facts.h"
#include "stage/core/digest.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/text.h"
#include <cstdlib>
#include <filesystem>
#include <sys/utsname.h>
#include <thread>
#include <unistd.h>

namespace stage {
namespace {

std::string contentOf(const std::string& path) {
    return hasFile(path) ? std::string(trimmed(readText(path))) : std::string();
}

// The first line of that name, whatever stands around it.
std::string processorFact(std::string_view name) {
    const std::string facts = contentOf("/proc/cpuinfo");
    for (const std::string_view line : split(facts, '\n')) {
        const auto parts = split(line, ':');
        if (parts.size() > 1 && toLower(parts[0]).find(name) != std::string::npos)
            return std::string(trimmed(parts[1]));
    }
    return {};
}

std::string firstNetworkAddress() {
    const std::string cards = "/sys/class/net";
    std::error_code ignored;
    std::string first;
    for (const auto& card : std::filesystem::directory_iterator(cards, ignored)) {
        std::string address = contentOf(card.path().string() + "/address");
        std::erase(address, ':');
        const bool isEmpty = address.find_first_not_of('0') == address.npos;
        if (!isEmpty && (first.empty() || address < first)) first = toUpper(address);
    }
    return first;
}

// Where the user's settings say that such files belong, else at the usual place below the home folder.
std::string userFolder(const char* setting, std::string_view usual, std::string_view appId) {
    const char* chosen = std::getenv(setting);
    const char* home = std::getenv("HOME");
    const std::string parent = chosen && *chosen ? chosen : format("{0}/{1}", home ? home : "", usual);
    return format("{0}/{1}", parent, appId);
}

// Such as "zh_CN.UTF-8". The first one that is set counts; "C" and what else names no language say nothing of the
// user's.
std::string languageOfUser(std::string usual) {
    for (const char* setting : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* const chosen = std::getenv(setting);
        if (!chosen || !*chosen) continue;
        const std::string_view name = chosen;
        try {
            return languageName(replaced(name.substr(0, name.find_first_of(".@")), "_", "-"));
        } catch (const ArgumentError&) { break; }
    }
    return usual;
}

} // namespace

DeviceFacts DeviceFacts::ofThisMachine(std::string_view appId) {
    DeviceFacts facts;
    utsname system;
    if (::uname(&system) == 0) facts.system = format("{0} {1}", system.sysname, system.release);
    facts.model = contentOf("/sys/class/dmi/id/product_name");
    facts.processor = processorFact("model name");
    facts.chip = processorFact("hardware");
    facts.processorCount = int(std::thread::hardware_concurrency());
    facts.memory = int(::sysconf(_SC_PHYS_PAGES) / 1024 * ::sysconf(_SC_PAGESIZE) / 1024);
    // The machine's own number is not for strangers.
    facts.deviceId = md5(asBytes(format("{0} {1}", appId, contentOf("/etc/machine-id"))));
    facts.networkAddress = firstNetworkAddress();
    facts.language = languageOfUser(facts.language);

    facts.appId = appId;
    facts.persistentFolder = userFolder("XDG_DATA_HOME", ".local/share", appId);
    facts.cacheFolder = userFolder("XDG_CACHE_HOME", ".cache", appId);
    facts.installFolder = programFolder();
    facts.packageFolder = facts.installFolder + "/package";
    return facts;
}

} // namespace stage
