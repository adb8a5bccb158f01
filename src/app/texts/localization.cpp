/*
 * Reads tables of texts from CSV and looks texts up by key. A reader walks the folders for a
 * culture, takes the first file or asset it finds, and picks the text column named like that
 * folder. Keys are put in lower case both when stored and when sought, so their case does not
 * matter.
 */
#include "app/texts/localization.h"
#include "foundation/tables/csv.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/scene/resources.h"
#include <algorithm>
#include <cmath>

namespace app {
namespace {

constexpr const char* KEY = "locKey";
constexpr const char* KEY_OLD = "ID";

// "zh-CN" gives "zh_CN", "zh" and "en". A culture without a dash, such as "fr", is its own first
// part and is simply tried twice.
std::vector<std::string> languageFolders(const std::string& culture) {
    return {stage::replaced(culture, "-", "_"), culture.substr(0, culture.find('-')), "en"};
}

using Rows = std::vector<CSVFile::Record>;

std::optional<std::size_t> columnNamed(const Rows& rows, std::string_view name) {
    if (rows.empty()) return {};
    const auto found = std::find(rows[0].begin(), rows[0].end(), name);
    if (found == rows[0].end()) return {};
    return found - rows[0].begin();
}

// The first row holds the column names, so fewer than two rows mean no texts.
std::optional<Localization::KeyValues> deserialize(const Rows& rows, std::size_t keyColumn, std::string_view language) {
    if (rows.size() < 2) return {};
    const auto textColumn = columnNamed(rows, language);
    if (!textColumn) {
        stage::logWarning("column not find : {0}", language);
        return {};
    }
    Localization::KeyValues texts;
    // Rows too short to reach both columns are skipped. Of a key that occurs twice, the later row
    // wins.
    for (auto row = rows.begin() + 1; row != rows.end(); ++row)
        if (row->size() > std::max(keyColumn, *textColumn))
            texts[stage::toLower((*row)[keyColumn])] = (*row)[*textColumn];
    return texts;
}

} // namespace

OptText Localization::GetText(const OptText& key) const {
    if (!key || !keyValues) return key;
    const auto found = keyValues->find(stage::toLower(*key));
    return found == keyValues->end() ? key : found->second;
}

// Lengths count UTF-16 units and are cut to whole ones: 10 units at 1.25 want 12, so two letters
// are added; 3 units at 1.2 stay 3. A scale of 1 or less changes nothing. A second call builds on
// the padded text, so load the table afresh before scaling it again.
void Localization::resetScale(double scale) {
    if (!keyValues) return;
    for (auto& [key, text] : *keyValues) {
        const auto length = double(stage::toUtf16(text).size());
        if (const double wanted = std::trunc(length * scale); wanted > length)
            text.append(std::size_t(wanted - length), 'a');
    }
}

std::optional<Localization> LocalizationHelper::ReadFromCSVString(std::string_view content, std::string_view language) {
    const Rows rows = CSVDataUtility::CSVReader(std::string(content)).Read();
    // "locKey" wins over "ID" where a table has both. A table with keys but no column for the
    // language is still returned, and then answers each key with itself.
    for (const char* key : {KEY, KEY_OLD})
        if (const auto column = columnNamed(rows, key)) return Localization(deserialize(rows, *column, language));
    return {};
}

std::optional<Localization> LocalizationHelper::ReadFromCSVFile(const std::string& root, const std::string& filename,
                                                                const std::string& culture) {
    std::optional<Localization> table;
    stage::guard("a table of texts", [&] {
        for (const std::string& folder : languageFolders(culture)) {
            const std::string path = stage::format("{0}/{1}/{2}", root, folder, filename);
            stage::log("{0}", path);
            if (!stage::hasFile(path)) continue;
            // The first file that exists ends the search, even if it yields no table. The folder's
            // name is also the column sought: a file in "zh" needs a column "zh".
            table = ReadFromCSVString(stage::readText(path), folder);
            return;
        }
    });
    return table;
}

std::optional<Localization> LocalizationHelper::ReadFromTextAsset(const std::string& root, const std::string& filename,
                                                                  const std::string& culture) {
    for (const std::string& folder : languageFolders(culture)) {
        const std::string path = stage::format("{0}/{1}/{2}", root, folder, filename);
        const auto asset = stage::loadAsset<stage::TextAsset>(path);
        if (!asset) continue;
        stage::log("{0}", path);
        return ReadFromCSVString(asset->text, folder);
    }
    stage::log("LocalizationHelper : GetTextAsset not find localization, root : {0}, filename : {1}, culture: {2}",
               root, filename, culture);
    return {};
}

} // namespace app
