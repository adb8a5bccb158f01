/*
 * Settles the device's own level and keeps it in small text files in the persistent folder. `Init`
 * takes the first answer from four sources: the kept result of the tables, the tables themselves,
 * the kept fallback, and `Low`. The outcome lies in one `Finding` that the getters read, so they
 * give its defaults until `Init` has run. The player's choice has a file of its own and has no
 * part in the finding.
 */
#include "quality/morwent_benchmark.h"
#include "quality/device_tables.h"
#include "settings/app_log.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/graphics/gpu.h"
#include "stage/scene/of_app.h"

namespace quality::MorwentBenchmark {

namespace Log = settings::Log;

namespace {

constexpr const char *m_configCacheFileName = "BenchmarkConfigCache", // what the tables say
    *m_cacheFileName = "BenchmarkCache",                              // what counts when they say nothing
        *m_userConfigName = "BenchmarkUserConfig";
constexpr std::string_view unlisted = "null"; // in place of the device's name

std::string pathOf(const char* file) { return stage::platform().facts.persistentFolder + "/" + file; }

// A level that cannot be kept is found anew at the next start: no reason to stop this one.
void keep(const char* file, std::string_view text) {
    stage::guard("keeping the quality", [&] { stage::writeText(pathOf(file), text); });
}

// The reverse of writing a level by its name: the text has to be exactly that, as in "Medium".
// Another case or a line break at the end gives none.
std::optional<QualityLevel> levelNamed(std::string_view name) {
    for (const stage::Enumerator& level : enumerationOf(QualityLevel()).all)
        if (level.name == name) return QualityLevel(level.value);
    return {};
}

// None when it cannot be read, or tells of another device; `Unknow` for one that is not listed.
std::optional<Finding> ReadCache(const char* file) {
    const std::string path = pathOf(file);
    Log::i(LogChannel, "Read cache file : {0}", path);
    if (!stage::hasFile(path)) {
        Log::i(LogChannel, "Benchmark cache file doesn't exist");
        return {};
    }
    const auto refuse = [](const auto&... message) {
        Log::e(LogChannel, message...);
        return std::nullopt;
    };
    const std::string text = stage::readText(path);
    const auto fields = stage::split(text, '\n');
    // `WriteCache` puts the device, level, time and hardware level on four lines, with no line
    // break after the last.
    if (fields.size() != 4) return refuse("Benchmark cache file parse error");
    // The two results differ for `classify`: an empty `Finding` says that the tables were searched
    // in vain, none says that they have to be searched. So files that name another model are not
    // used.
    if (fields[0] != stage::platform().facts.model)
        return fields[0] == unlisted ? std::optional(Finding()) : std::nullopt;
    const auto level = levelNamed(fields[1]);
    if (!level) return refuse("Benchmark cache level info parse error");
    const auto time = stage::tryParse<float>(fields[2]);
    if (!time) return refuse("Benchmark cache timeMS info parse error - {0}", fields[2]);
    const auto hardwareLevel = stage::tryParse<std::int32_t>(fields[3]);
    if (!hardwareLevel) return refuse("Benchmark cache hardware level parse error - {0}", fields[3]);
    Log::i(LogChannel, "Benchmark cache read success");
    return Finding{*level, *hardwareLevel, *time};
}

void WriteCache(const char* file, std::string_view device, const Finding& finding) {
    keep(file, stage::format("{0}\n{1}\n{2}\n{3}", device, finding.level, finding.timeInMS, finding.hardwareLevel));
}

Finding classify() {
    const std::string& device = stage::platform().facts.model;
    const auto listed = ReadCache(m_configCacheFileName);
    // A level from an earlier search ends it here. Changed tables are therefore not noticed as
    // long as this file can be read and names this model.
    if (listed && listed->level != QualityLevel::Unknow) return *listed;
    if (!listed) {
        const auto found = CheckHardwareInfoSoC();
        // A failed search is kept too, under "null" with the level `Unknow`; the next start then
        // skips the tables and goes on to the other file.
        WriteCache(m_configCacheFileName, found ? device : unlisted, found.value_or(Finding()));
        if (found) {
            // Reached only after a new search. A start that takes its level from a file returns
            // before this and leaves the player's choice alone.
            WriteUserConfig(QualityLevel::Unknow);
            return *found;
        }
    }
    const auto former = ReadCache(m_cacheFileName);
    if (former && former->level != QualityLevel::Unknow) return *former;
    Log::i(LogChannel, "Benchmark not run");
    constexpr Finding usual{QualityLevel::Low};
    // Kept under the model's name, so that the next start returns `Low` from the file above and
    // does not reset the choice again.
    WriteCache(m_cacheFileName, device, usual);
    WriteUserConfig(QualityLevel::Unknow);
    return usual;
}

Finding& own() { return stage::ofApp<Finding>(); }

struct Player {
    bool expected = false;
};

} // namespace

void Init() {
    // Each call replaces the whole finding, so the lowering below has to be done again each time.
    own() = classify();
    // The flag is read here, so `expectPlayer` has to be called before `Init` to count. The files
    // are already written by now and keep the level that was found, not this VeryLow.
    if (stage::ofApp<Player>().expected && stage::drawsOnProcessor(stage::platform().facts.graphics.name))
        own().level = QualityLevel::VeryLow;
}
void expectPlayer() { stage::ofApp<Player>().expected = true; }
QualityLevel DeviceLevel() { return own().level; }
int HardwareLevel() { return own().hardwareLevel; }
float TimeScore() { return own().timeInMS; }

// `Unknow` is written out by name as well; it replaces the former choice and does not remove the
// file.
void WriteUserConfig(QualityLevel level) { keep(m_userConfigName, nameOf(level)); }

QualityLevel ReadUserConfig() {
    const std::string path = pathOf(m_userConfigName);
    Log::i(LogChannel, "Read user config file : {0}", path);
    // A name that is not a level reads like a missing file: no choice.
    if (stage::hasFile(path)) return levelNamed(stage::readText(path)).value_or(QualityLevel::Unknow);
    Log::i(LogChannel, "Benchmark user config file doesn't exist");
    return QualityLevel::Unknow;
}

} // namespace quality::MorwentBenchmark
