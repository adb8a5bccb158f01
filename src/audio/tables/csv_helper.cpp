/*
 * Reads, changes and writes keyed tables. Load cuts a text into lines and cells, sets up the
 * columns through AddHeader and passes each record to Add, which keeps the records in order and
 * notes the place of each by its keys. Lookups and changes go through these places, while toText
 * and the dictionaries walk the records in order. Columns must be there before records, because
 * Add checks the number of keys against them.
 */
#include "audio/tables/csv_helper.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include <algorithm>
#include <utility>

namespace audio {

void CsvHeader::setKey(bool key) {
    // Without this a second call would put another K in front, or cut a letter off a kind that has
    // none. "int" becomes "Kint" and back.
    if (key == isKey()) return;
    if (key)
        type.insert(0, "K");
    else
        type.erase(0, 1);
}

// The path is remembered even if there is no such file, so Save can create it later.
CsvHelper::CsvHelper(const std::string& path, bool ignoresHeaders)
    : USE_HEADER_IGNORE(ignoresHeaders)
    , _storagePath(path) {
    if (stage::hasFile(path)) Load(stage::readText(path));
}

// Reading

namespace {

std::vector<std::string_view> linesOf(std::string_view text) {
    std::vector<std::string_view> lines;
    for (std::size_t begin = 0;;) {
        const std::size_t end = text.find_first_of("\r\n", begin);
        // After the last break the length is far too big, and substr cuts it to what is left. A
        // text that ends with a break gives an empty last line.
        lines.push_back(text.substr(begin, end - begin));
        if (end == std::string_view::npos) return lines;
        // A pair of \r\n counts as one break, while a single \r or \n is one too: "a\r\nb" goes on
        // at 3, with b.
        begin = end + (text.substr(end, 2) == "\r\n" ? 2 : 1);
    }
}

// Quotes may stand anywhere. Within them a comma belongs to the cell.
std::vector<std::string> cellsOf(std::string_view line) {
    // Starts with one cell, so even an empty line has one. The quotes themselves are dropped:
    // a,"b,c",d gives the cells a, then b,c, then d. As lines are cut first, a quoted cell cannot
    // hold a line break.
    std::vector<std::string> cells(1);
    bool quoted = false;
    for (const char letter : line) {
        if (letter == '"')
            quoted = !quoted;
        else if (letter == ',' && !quoted)
            cells.emplace_back();
        else
            cells.back() += letter;
    }
    return cells;
}

} // namespace

void CsvHelper::Load(std::string_view text) {
    const auto lines = linesOf(text);
    // Without both header lines nothing is loaded, and nothing is reported.
    if (lines.size() < 2) return;
    // The header lines are split at each comma, quoted or not. Names beyond the last kind are
    // ignored.
    const auto kinds = stage::split(lines[0], ','), names = stage::split(lines[1], ',');
    if (names.size() < kinds.size()) throw stage::FormatError("some columns have no names");
    std::vector<std::size_t> kept; // places of the columns: a name that comes again is left out
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        if (AddHeader(std::string(kinds[i]), std::string(names[i]))) kept.push_back(i);
        // If the newest column is a key but not all columns are, a plain one came before it. With
        // the kinds K, O, K the third gives 2 keys among 3 columns, and fails.
        if (m_headers.back().isKey() && keyCount() < m_headers.size())
            throw stage::FormatError("Table Key should be in front of all");
    }
    for (std::size_t line = 2; line < lines.size(); ++line) {
        if (lines[line].empty()) continue;
        const auto cells = cellsOf(lines[line]);
        Row row;
        KeyPath keys;
        // Pairs kept[column] with m_headers[column], which fits only if the table had no columns
        // before Load.
        for (std::size_t column = 0; column < kept.size(); ++column) {
            // A record may be short: the cells it lacks are empty, keys included. Cells beyond the
            // columns are ignored.
            const std::string& cell = kept[column] < cells.size() ? cells[kept[column]] : "";
            row[m_headers[column].name] = cell;
            if (m_headers[column].isKey()) keys.push_back(cell);
        }
        if (keys.empty()) throw stage::FormatError("a table without keys has no records");
        Add(row, keys);
    }
}

// Changing

std::size_t CsvHelper::keyCount() const { return std::size_t(std::ranges::count_if(m_headers, &CsvHeader::isKey)); }

bool CsvHelper::AddHeader(const std::string& type, const std::string& headerName) {
    if (std::ranges::find(m_headers, headerName, &CsvHeader::name) != m_headers.end()) return false;
    m_headers.push_back({type, headerName});
    return true;
}

void CsvHelper::Add(const Row& row, const KeyPath& keys) {
    if (keys.empty()) return;
    if (keys.size() != keyCount())
        throw stage::ArgumentError(
            stage::format("table has {0} keys, but input keys length is {1}", keyCount(), keys.size()));
    // The size before the append is the index the new record gets. A taken key throws before
    // anything is stored, and the error names just the last key.
    if (!m_places.try_emplace(keys, m_rows.size()).second) throw stage::KeyTaken(keys.back());
    m_rows.emplace_back(keys, row);
}

const CsvHelper::Row& CsvHelper::find(const KeyPath& keys) const {
    const auto place = m_places.find(keys);
    if (place == m_places.end()) throw stage::KeyMissing(keys.empty() ? "" : keys.back());
    // Points into the vector of records, so a later Add may leave the reference dangling.
    return m_rows[place->second].second;
}
void CsvHelper::SetValue(const std::string& value, const std::string& headerName, const KeyPath& keys) {
    // The record itself is not const, as this method is not. Only the cell changes: after a write
    // to a key column the record is still found by its old keys.
    const_cast<Row&>(find(keys))[headerName] = value;
}
void CsvHelper::UpdateRowData(const Row& row, const KeyPath& keys) {
    for (const CsvHeader& header : m_headers) {
        const auto cell = row.find(header.name);
        // Key columns are overwritten too, so the row should bring their cells along.
        SetValue(cell == row.end() ? "" : cell->second, header.name, keys);
    }
}

// Writing

std::string CsvHelper::toText() const {
    std::string text;
    const auto writeLine = [&](auto&& cellOf) {
        bool first = true;
        for (const CsvHeader& header : m_headers) {
            if (USE_HEADER_IGNORE && header.type == "O") continue;
            // Asks whether a cell has been written, not whether this is the first column, so a
            // skipped first column leaves no comma behind.
            if (!std::exchange(first, false)) text += ',';
            text += cellOf(header);
        }
        text += '\n';
    };
    writeLine([](const CsvHeader& header) { return header.type; });
    writeLine([](const CsvHeader& header) { return header.name; });
    for (const auto& [keys, row] : m_rows)
        writeLine([&row = row](const CsvHeader& header) {
            const auto cell = row.find(header.name);
            const std::string value = cell == row.end() ? "" : cell->second;
            // Quotes keep the comma within the cell when cellsOf reads it again.
            return value.find(',') == std::string::npos ? value : '"' + value + '"';
        });
    return text;
}
void CsvHelper::Save(const std::string& path) const { stage::writeText(path.empty() ? _storagePath : path, toText()); }

BGMDataTable::Rows CsvHelper::ToDictionary() const {
    BGMDataTable::Rows rows;
    for (const auto& [keys, row] : m_rows) {
        // Checked by record, so a table without records gives an empty map however many keys it
        // has. The first key is there, since Add stores nothing without keys.
        if (keys.size() > 1) throw stage::CastError("this table has more than one key");
        rows[keys[0]] = row;
    }
    return rows;
}
std::map<std::string, BGMDataTable::Rows> CsvHelper::ToDictionary2Key() const {
    std::map<std::string, BGMDataTable::Rows> rows;
    for (const auto& [keys, row] : m_rows) {
        if (keys.size() != 2) throw stage::CastError("this table does not have two keys");
        rows[keys[0]][keys[1]] = row;
    }
    return rows;
}

std::set<std::string> CsvHelper::Keys() const {
    std::set<std::string> all;
    for (const auto& [keys, row] : m_rows) all.insert(keys[0]);
    return all;
}

} // namespace audio
