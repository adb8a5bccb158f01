// Keyed tables as text: a line with the kinds of the columns, one with their names, then the records. Columns whose
// kind begins with K come first and are the keys.
#pragma once
#include "audio/tables/bgm_data_table.h"
#include <set>

namespace audio {

struct CsvHeader {
    std::string type, name;

    bool isKey() const { return type.starts_with('K'); }
    void setKey(bool key);
};

// What is wrong with a table is a format error, a key that is there already or missing a key error.
class CsvHelper {
public:
    using Row = BGMDataTable::Row;
    using KeyPath = std::vector<std::string>;

    // Saves no column of the kind "O" unless told otherwise.
    explicit CsvHelper(bool ignoresHeaders = true) : USE_HEADER_IGNORE(ignoresHeaders) {}
    // A missing file is an empty table.
    explicit CsvHelper(const std::string& path, bool ignoresHeaders = true);
    static BGMDataTable::Rows GetTable(const std::string& path) { return CsvHelper(path).ToDictionary(); }

    void Load(std::string_view text);
    bool AddHeader(const std::string& type, const std::string& headerName); // false for a name that is there
    void Add(const Row& row, const KeyPath& keys);
    void SetValue(const std::string& value, const std::string& headerName, const KeyPath& keys);
    void UpdateRowData(const Row& row, const KeyPath& keys); // what it lacks becomes empty
    const Row& find(const KeyPath& keys) const;

    std::string toText() const;
    void Save(const std::string& path = {}) const; // where it was read from

    // For `BGMDataTable`, of a table with one key or two.
    BGMDataTable::Rows ToDictionary() const;
    std::map<std::string, BGMDataTable::Rows> ToDictionary2Key() const;
    // Of the first key.
    std::set<std::string> Keys() const;
    bool ContainsKey(const std::string& key) const { return Keys().contains(key); }
    const std::vector<CsvHeader>& headers() const { return m_headers; }
    std::size_t rows() const { return m_rows.size(); }

private:
    const bool USE_HEADER_IGNORE;
    const std::string _storagePath;
    std::vector<CsvHeader> m_headers;
    std::vector<std::pair<KeyPath, Row>> m_rows; // in their order
    std::map<KeyPath, std::size_t> m_places;

    std::size_t keyCount() const;
};

} // namespace audio
