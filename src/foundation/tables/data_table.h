// Tables of typed entries, read from a CSV text: row 0 names the columns, row 1 gives their types, each further row is
// an entry. Entry and table classes are written by the class generator:
//
//     struct WeaponDataEntry : CSVDataUtility::IDataEntry {
//         static constexpr const char *csvFilename = "Weapon", *dataTableName = "WeaponDataTable";
//         string id;
//         float fire_rate{};
//         string internal_dataEntryID() const override { return id; }
//         DESCRIBE(WeaponDataEntry, base(IDataEntry), named(id, "id"), named(fire_rate, "fire rate"))
//     };
//
// A column fills the field that is described under its name.
#pragma once
#include "foundation/tables/action_type.h"
#include "foundation/tables/import_setting.h"
#include "stage/scene/resources.h"
#include <deque>
#include <unordered_map>

namespace CSVDataUtility {

class IDataEntry {
public:
    // What the column types are called in generated classes.
    using string = std::string;
    using vector3 = stage::Vector3;
    // A vector of bools has no elements that a description could name.
    template <class T> using List = std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>;

    virtual ~IDataEntry() = default;
    virtual string internal_dataEntryID() const = 0; // its key
    int internal_dataEntryIndex() const { return m_internal_dataEntryIndex; }

    std::int32_t m_internal_dataEntryIndex = 0; // its row
    DESCRIBE(IDataEntry, m_internal_dataEntryIndex)
};

// Entries by key, in the order of the table.
template <class T> class EntryMap {
public:
    using Entry = std::shared_ptr<T>;

    // False when the key is there already.
    bool add(const std::string& key, Entry entry) {
        if (!m_positions.try_emplace(key, m_items.size()).second) return false;
        m_items.emplace_back(key, std::move(entry));
        return true;
    }
    // None on a miss.
    Entry find(const std::string& key) const {
        const auto found = m_positions.find(key);
        return found == m_positions.end() ? nullptr : m_items[found->second].second;
    }
    // In place of the one of that key, or behind the others.
    void set(const std::string& key, const Entry& entry) {
        if (!add(key, entry)) m_items[m_positions[key]].second = entry;
    }
    std::size_t size() const { return m_items.size(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::vector<std::pair<std::string, Entry>> m_items;
    std::unordered_map<std::string, std::size_t> m_positions;
};

// Reads the records of one table text. Errors name the record and the field's position.
class DataTableSerializer {
public:
    explicit DataTableSerializer(const std::string& csvContentText);

    int recordCount() const { return int(splitContent.size()); }
    void DeserializeRow(int row, const stage::Described& entry);
    // As written.
    const std::string& GetKeyStringForRow(int row) const { return cell(row, keyIndex); }

private:
    const std::string& cell(int row, std::size_t column) const;

    std::vector<CSVFile::Record> splitContent;
    CSVFile::Record csvFields, csvTypes;
    std::size_t keyIndex;
    DataTypeFactory dataTypeFactory;
    std::vector<DataType> columnTypes; // by column, once its first cell was read
};

namespace Serializer {

template <class T> EntryMap<T> Deserialize(const std::string& csvContent) {
    DataTableSerializer serializer(csvContent);
    EntryMap<T> entries;
    for (int row = -CSVConstant::INTERNAL_INDEX_OFFSET; row < serializer.recordCount(); ++row) {
        const auto entry = std::make_shared<T>();
        entry->m_internal_dataEntryIndex = row + CSVConstant::INTERNAL_INDEX_OFFSET;
        serializer.DeserializeRow(row, {&stage::classOf<T>(), entry.get()});
        const std::string& key = serializer.GetKeyStringForRow(row);
        if (!entries.add(key, entry)) throw CSVParseException("The Datatable contains duplicate key: " + key);
    }
    return entries;
}

} // namespace Serializer

// The entries of a table, ready made: a packaged asset.
template <class T> struct DataAsset {
    std::vector<T> data;
    DESCRIBE(DataAsset, data)

    // From the table's text.
    void Read();
};

// The packaged text of a table; none, with a warning, when it is missing.
stage::Asset<stage::TextAsset> findTableText(std::string_view csvFilename, std::string_view className);
// Where the data asset of a table lies, as a path of the resources.
std::string dataAssetPath(std::string_view dataTableName);

// Empty until it is read. A read that fails leaves it as it was.
template <class T> class DataTable {
public:
    using Entry = std::shared_ptr<T>;

    virtual ~DataTable() = default;

    // From the source that the import settings name.
    void Read() {
        if (!MirelImportSetting::Instance().useScriptableObject || !ReadFromDataAsset()) ReadFromCsv();
    }
    void ReadFromCsv() {
        if (const auto text = findTableText(T::csvFilename, T::describedName)) ReadFromTextAsset(text->text);
    }
    // False when there is no such asset.
    bool ReadFromDataAsset() {
        const auto asset = stage::loadData<DataAsset<T>>(dataAssetPath(T::dataTableName));
        if (!asset) return false;
        EntryMap<T> read;
        for (const T& entry : asset->data.data)
            if (!read.add(entry.internal_dataEntryID(), std::make_shared<T>(entry)))
                throw stage::KeyTaken("two entries have the key " + entry.internal_dataEntryID());
        take(std::move(read));
        return true;
    }
    void ReadFromTextAsset(const std::string& text) {
        EntryMap<T> read;
        for (const auto& [key, entry] : Serializer::Deserialize<T>(text))
            if (!SpecialAddData(entry)) read.set(std::string(stage::trimmed(key)), entry);
        take(std::move(read));
    }

    // None for a key that the table has not, for "" and for "__Expired".
    Entry GetEntry(const std::string& key) const {
        return key.empty() || key == "__Expired" ? nullptr : data.find(key);
    }
    bool ExistKey(const std::string& key) const { return data.find(key) != nullptr; }
    const EntryMap<T>& GetAllEntry() const { return data; }
    int dataCount() const { return int(data.size()); }
    // By row; none where a row's entry is not in the table.
    const std::vector<Entry>& ValueArray() const { return valueArray; }

protected:
    // Whether the entry was taken care of, and is not for the table.
    virtual bool SpecialAddData(const Entry& /*dataValue*/) { return false; }

private:
    void take(EntryMap<T> read) {
        std::vector<Entry> byRow;
        for (const auto& [key, entry] : read) {
            const int row = entry->internal_dataEntryIndex();
            if (row < 0 || row > highestRow) throw stage::IndexError(stage::format("no table has a row {0}", row));
            if (std::size_t(row) >= byRow.size()) byRow.resize(std::size_t(row) + 1);
            byRow[std::size_t(row)] = entry;
        }
        data = std::move(read);
        valueArray = std::move(byRow);
    }

    static constexpr int highestRow = 10'000'000; // a data asset may say anything

    EntryMap<T> data;
    std::vector<Entry> valueArray;
};

template <class T> void DataAsset<T>::Read() {
    DataTable<T> table;
    table.ReadFromCsv();
    data.clear();
    for (const auto& [key, entry] : table.GetAllEntry()) data.push_back(*entry);
}

} // namespace CSVDataUtility
