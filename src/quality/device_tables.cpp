/*
 * Finds the device in CSV tables by comparing the names of its chip, graphics device or model with
 * one column, row by row. A `Table` is read anew for each search, a loose word comparison picks
 * the first row that fits, and the words in its columns become a `Finding`. An empty result means
 * that no row fitted or that the file is not there.
 */
#include "quality/device_tables.h"
#include "foundation/tables/csv.h"
#include "settings/app_log.h"
#include "settings/runtime_value.h"
#include "stage/core/files.h"
#include <algorithm>

namespace quality::MorwentBenchmark {

namespace Log = settings::Log;
using enum QualityLevel;

namespace {

constexpr const char *PERFORMANCE_ROOT = "resources/common/performance/Performance.csv",
                     *ANDROID_GPU_ROOT = "resources/common/performance/AndroidGPU.csv",
                     *ANDROID_SOC_ROOT = "resources/common/performance/AndroidSoC.csv",
                     *IOS_ROOT = "resources/common/performance/iOS.csv";

const stage::DeviceFacts& facts() { return stage::platform().facts; }

// A table with columns by name. What a line lacks reads as empty.
class Table {
public:
    explicit Table(const char* file) {
        const std::string path = settings::runtimeValue().StoragePath + "/" + file;
        // Without the file there are no rows, so the searches, which start at row 1, end at once
        // and find nothing.
        if (stage::hasFile(path))
            m_rows = CSVDataUtility::CSVReader(stage::readText(path)).Read();
        else
            Log::i(LogChannel, "Performance: no such file : {0}", path);
    }
    // The first row is that of the names.
    std::size_t rows() const { return m_rows.size(); }
    std::string_view cell(std::size_t row, std::string_view column) const {
        // An unknown column gives the number of names as its position, which fails the check below
        // just as a short line does. With three names and a line of two cells, the third column is
        // position 2, not below 2, and reads as empty. The table must have its first row.
        const auto at = std::size_t(std::ranges::find(m_rows[0], column) - m_rows[0].begin());
        return at < std::min(m_rows[0].size(), m_rows[row].size()) ? stage::trimmed(m_rows[row][at])
                                                                   : std::string_view();
    }

private:
    std::vector<CSVFile::Record> m_rows;
};

bool hasPattern(std::string_view text, const std::string& pattern) {
    try {
        return stage::found(text, pattern, stage::Case::ignored);
    } catch (const stage::FormatError&) { // then it is a plain text, as in "llvmpipe (LLVM 15)"
        return stage::toLower(text).find(stage::toLower(pattern)) != std::string::npos;
    }
}

// The order of the words does not count, and the source may have more of them. Each is looked for
// anywhere in the text, also inside a longer word: "gpu 64" fits "GPU X 640".
bool PerformanceCompare(std::string_view matcher, std::string_view source) {
    return std::ranges::all_of(stage::split(matcher, ' '),
                               [&](std::string_view word) { return hasPattern(source, std::string(word)); });
}

// All words of one occur in the other.
bool PerformanceCompareOneItem(std::string_view csvItem, std::string_view hardwareItem) {
    // An empty text has no word that could fail and would fit every device. Lines without the cell
    // and devices that do not tell their chip both come here with one.
    if (csvItem.empty() || hardwareItem.empty()) return false;
    // Tried both ways, since either the table or the device may give the longer name.
    return PerformanceCompare(csvItem, hardwareItem) || PerformanceCompare(hardwareItem, csvItem);
}

QualityLevel parseLevel(std::string_view text) {
    const std::string words = stage::toLower(text);
    const auto has = [&](const char* word) { return words.find(word) != words.npos; };
    // The first word that occurs decides, so the order of these tests matters: "High-End" is
    // Ultra, "high" alone is High, and "mid-low" is Medium. The case is ignored.
    if (has("high")) return has("end") ? Ultra : High;
    if (has("mid")) return Medium;
    if (has("low")) return has("end") ? VeryLow : Low;
    Log::w(LogChannel, "Performance: wrong level string");
    return Unknow;
}

// The first fitting row wins, so in the file a line for a particular device has to stand above a
// more general one that would fit it too.
std::optional<Finding> MatchChipInfo(const char* file, const char* keyColumn, std::string_view hardware) {
    const Table table(file);
    for (std::size_t row = 1; row < table.rows(); ++row) {
        if (!PerformanceCompareOneItem(table.cell(row, keyColumn), hardware)) continue;
        const std::string_view level = table.cell(row, "level"), config = table.cell(row, "config");
        Log::i(LogChannel, "Performance: match success : line {0} : level {1}, config {2}", row, level, config);
        // `Unknow` is -1 and is raised to VeryLow, so a row that fits never gives `Unknow`, even
        // with a config that cannot be read. A level that is no number counts as 0.
        return Finding{std::max(parseLevel(config), VeryLow), stage::tryParse<std::int32_t>(level).value_or(0)};
    }
    return {};
}

} // namespace

std::optional<Finding> CheckHardwareInfoSoC() {
    Log::i(LogChannel, "Soc Info {0}, GPU Info : {1}", facts().chip, facts().graphics.name);
    const auto byChip = MatchChipInfo(ANDROID_SOC_ROOT, "soc_model", facts().chip);
    // An empty chip name fits no row, and the graphics device decides then.
    return byChip ? byChip : MatchChipInfo(ANDROID_GPU_ROOT, "gpu_model", facts().graphics.name);
}

std::optional<Finding> CheckHardwareInfoGPU() {
    Log::i(LogChannel, "GPU Info : {0}", facts().graphics.name);
    return MatchChipInfo(ANDROID_GPU_ROOT, "gpu_model", facts().graphics.name);
}

std::optional<Finding> CheckHardwareModelIOS() {
    Log::i(LogChannel, "Device Model : {0}", facts().model);
    return MatchChipInfo(IOS_ROOT, "model", facts().model);
}

std::optional<Finding> CheckHardwareInfoSOCGPU() {
    const std::string &chip = facts().chip, &gpu = facts().graphics.name;
    if (chip.empty()) return {};
    Log::i(LogChannel, "HardWare Info : {0}:{1}", chip, gpu);
    // Written before the search, so the names are kept whether or not a row fits.
    stage::writeText(facts().persistentFolder + "/HardwareInfo", chip + "\n" + gpu);
    const Table table(PERFORMANCE_ROOT);
    for (std::size_t row = 1; row < table.rows(); ++row) {
        // Both names have to fit in the same row; a row for the chip with another graphics device
        // is passed over.
        if (!PerformanceCompareOneItem(table.cell(row, "soc_model"), chip) ||
            !PerformanceCompareOneItem(table.cell(row, "gpu_model"), gpu))
            continue;
        const std::string_view config = table.cell(row, "config");
        Log::i(LogChannel, "Performance: match success : line {0} :{1}", row, config);
        // The lower of the two counts: "high" with a display of "mid" gives Medium. If either
        // cannot be read, it is -1 and brings the result down to VeryLow.
        const QualityLevel level =
            std::max(std::min(parseLevel(config), parseLevel(table.cell(row, "display-config"))), VeryLow);
        Log::i(LogChannel, "Performance: quality level :  {0}", level);
        return Finding{level};
    }
    return {};
}

} // namespace quality::MorwentBenchmark
