/*
 * Turns comma-separated files into tables and answers lookups of single cells. The first lookup in
 * a file reads its bytes, decodes them to UTF-8, cuts them into rows and sorts these by first
 * cell; later lookups use the table kept for the app, so changes to the file go unseen. Quotes
 * have no meaning here: a comma parts cells wherever it stands.
 */
#include "audio/tables/bgm_csv_helper.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <map>

namespace audio {
namespace {

// Lead bytes of five and six are taken too, and nobody asks what the characters are.
bool IsUTF8Bytes(stage::BytesView bytes) {
    // How many following bytes the current character still needs. 0xe4 begins with three ones, so
    // it sets 2, and each of the next two bytes must begin with exactly one.
    int expected = 0;
    for (const std::uint8_t byte : bytes) {
        const int ones = std::countl_one(byte);
        if (expected > 0 ? ones != 1 : ones == 1 || ones > 6) return false;
        expected = expected > 0 ? expected - 1 : std::max(ones - 1, 0);
    }
    if (expected > 0) throw stage::FormatError("·ÇÔ¤ÆÚµÄbyte¸ñÊ½");
    return true;
}

std::string decoded(stage::BytesView content) {
    const TextEncoding encoding = Common::GetType(content);
    if (encoding == TextEncoding::utf8 || encoding == TextEncoding::unknown) return std::string(stage::textOf(content));
    std::u16string units;
    const bool bigFirst = encoding == TextEncoding::utf16BigEndian;
    // Starts behind the two bytes of the mark, and leaves out an odd last byte. For fe ff 00 41
    // the unit is 0x00 << 8 | 0x41, an A.
    for (std::size_t i = 2; i + 1 < content.size(); i += 2)
        units += char16_t(content[i + !bigFirst] << 8 | content[i + bigFirst]);
    return stage::toUtf8(units);
}

} // namespace

// UTF-16 marks cannot pass the first check, as 0xfe and 0xff begin with seven and eight ones and
// six is the most allowed.
TextEncoding Common::GetType(stage::BytesView content) {
    if (IsUTF8Bytes(content)) return TextEncoding::utf8;
    const auto begins = [&](std::initializer_list<std::uint8_t> mark) {
        return content.size() >= mark.size() && std::ranges::equal(content.first(mark.size()), mark);
    };
    if (begins({0xfe, 0xff, 0})) return TextEncoding::utf16BigEndian;
    if (begins({0xff, 0xfe, 0x41})) return TextEncoding::utf16LittleEndian;
    return begins({0xef, 0xbb, 0xbf}) ? TextEncoding::utf8 : TextEncoding::unknown;
}

ColumnTable BGMCSVHelper::LoadCSV(const std::string& filePath) {
    const std::string text = stage::replaced(decoded(stage::readFile(filePath)), "\r\n", "\n");
    std::string_view rest = text;
    ColumnTable table;
    const auto cells = [&] {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        const auto pieces = stage::split(rest.substr(0, end), ',');
        // Takes the line break away too, but no more than is left, so a last line without one ends
        // the loop.
        rest.remove_prefix(std::min(end + 1, rest.size()));
        return std::vector<std::string>(pieces.begin(), pieces.end());
    };
    table.columns = cells();
    while (!rest.empty()) {
        auto row = cells();
        // Longer rows are cut to the width of the header, shorter ones refused, so a column's
        // place is valid in each row.
        if (row.size() < table.columns.size()) throw stage::IndexError("a row of " + filePath + " is too short");
        row.resize(table.columns.size());
        table.rows.push_back(std::move(row));
    }
    // Brings equal keys next to each other, which the search for doubles in getRowByKey relies on.
    std::ranges::stable_sort(table.rows, {}, [](const auto& row) { return row.front(); });
    return table;
}

stage::OptText BGMCSVHelper::getRowByKey(const std::string& filePath, std::string_view columnName,
                                         std::string_view key) {
    struct Tables {
        std::map<std::string, ColumnTable> tableDict;
    };
    auto& tables = stage::ofApp<Tables>().tableDict;
    auto known = tables.find(filePath);
    if (known == tables.end()) {
        ColumnTable table = LoadCSV(filePath);
        const auto twice = std::ranges::adjacent_find(table.rows, {}, [](const auto& row) { return row.front(); });
        if (twice != table.rows.end()) throw stage::KeyTaken(twice->front() + " stands twice in " + filePath);
        // Kept only once the doubles are ruled out: a file that fails is read again at the next
        // call.
        known = tables.emplace(filePath, std::move(table)).first;
    }
    const auto& [columns, rows] = known->second;
    const auto column = std::ranges::find(columns, columnName);
    const auto row = std::ranges::find(rows, key, [](const auto& row) -> std::string_view { return row.front(); });
    if (column == columns.end() || row == rows.end()) return {};
    return (*row)[std::size_t(column - columns.begin())];
}

} // namespace audio
