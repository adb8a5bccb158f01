/*
 * Turns the records of a table text into the fields of entries, and finds where a table's text or
 * data asset lies. The constructor takes the names and types from the first two records;
 * `DeserializeRow` then goes through the described fields of an entry, looks up the column of each
 * by name and lets that column's type parse the cell. Types are made on first use and shared by
 * all rows of the serializer.
 */
#include "foundation/tables/data_table.h"
#include "stage/core/log.h"

namespace CSVDataUtility {

DataTableSerializer::DataTableSerializer(const std::string& csvContentText)
    : splitContent(CSVReader(csvContentText).Read()) {
    if (splitContent.size() < 2) throw stage::IndexError("a table needs a row of names and a row of types");
    csvFields = splitContent[0];
    csvTypes = splitContent[1];
    keyIndex = std::size_t(Helper::GetKeyColumnIndex(csvTypes));
    // A column found in `csvFields` is used as an index into `csvTypes`, so both must have the
    // same length.
    if (csvFields.size() != csvTypes.size())
        throw CSVParseException(stage::format("Field and types count dont match, fields: {0}types: {1}",
                                              csvFields.size(), csvTypes.size()));
    // Field names are compared exactly, so a blank around a name in the table would hide its
    // column.
    for (CSVFile::Record* header : {&csvFields, &csvTypes})
        for (std::string& text : *header) text = stage::trimmed(text);
    columnTypes.resize(csvTypes.size());
}

const std::string& DataTableSerializer::cell(int row, std::size_t column) const {
    // `at` throws for a row outside the table, a negative one included, since that turns into a
    // huge index.
    const CSVFile::Record& record = splitContent.at(std::size_t(row));
    if (column >= record.size()) throw stage::IndexError(stage::format("record {0} of the table is too short", row));
    return record[column];
}

void DataTableSerializer::DeserializeRow(int row, const stage::Described& entry) {
    const auto textOf = [](const std::exception& error) {
        return stage::format("{0}: {1}", stage::typeName(typeid(error)), error.what());
    };
    // Counts the described fields, not the columns of the table; this is the second number in the
    // error coordinates.
    int position = -1;
    stage::eachField(entry, [&](const stage::Field& field, void* in) {
        if (field.name == "m_internal_dataEntryIndex") return; // no column, the table knows it
        ++position;
        const auto name = std::find(csvFields.begin(), csvFields.end(), field.name);
        if (name == csvFields.end()) {
            // A field without a column keeps the value it had, and the row goes on. A column
            // without a field is never looked at, so its type and cells go unchecked.
            stage::logError("Cannot find csv field for class: {0}, {1}, {2}, {3}, {4}", entry.type->name, field.name,
                            field.name, row, position);
            return;
        }
        const std::size_t column = std::size_t(name - csvFields.begin());
        DataType& type = columnTypes[column];
        if (!type) type = dataTypeFactory.GetDataType(csvTypes[column], *name);
        const std::string_view item = stage::trimmed(cell(row, column));
        bool taken;
        try {
            taken = type->Deserialize(item, field.type(), field.in(in));
        } catch (const CSVParseException& error) {
            throw CSVParseException(textOf(error), row, position);
        } catch (const std::exception& error) {
            throw CSVParseException("Unknown exception: " + textOf(error), row, position);
        }
        // Thrown outside the `try`, so the handlers above don't wrap the message a second time.
        if (!taken)
            throw CSVParseException(stage::format("Class Field type dismatch with csv field type. class: {0}, Class "
                                                  "field type: {1}, Csv field type: {2}",
                                                  entry.type->name, stage::typeName(*field.type().id),
                                                  type->TypeName()),
                                    row, position);
    });
}

namespace {

std::string joined(std::string_view folder, std::string_view name) {
    // A folder that ends in a slash would give two in a row: "Tables/" and "Weapon" become
    // "Tables/Weapon".
    return stage::replaced(stage::format("{0}/{1}", folder, name), "//", "/");
}

} // namespace

stage::Asset<stage::TextAsset> findTableText(std::string_view csvFilename, std::string_view className) {
    const std::string folder = Helper::GetRelativePathToResourcesFolder(MirelImportSetting::Instance().csvFolderPath);
    // `joined` would put a slash before the name if the folder were empty.
    const std::string path = folder.empty() ? std::string(csvFilename) : joined(folder, csvFilename);
    if (path.empty()) {
        stage::logWarning("Not a valid csv data class format: {0}", className);
        return {};
    }
    auto text = stage::loadAsset<stage::TextAsset>(path);
    // A missing text is only a warning; the empty asset goes back to the caller, and
    // `DataTable::ReadFromCsv` then leaves its table as it was.
    if (!text) stage::logWarning("Cannot find expected csv: {0}", path);
    return text;
}

std::string dataAssetPath(std::string_view dataTableName) {
    return Helper::GetRelativePathToResourcesFolder(
        joined(MirelImportSetting::Instance().dataAssetFolderPath, dataTableName));
}

} // namespace CSVDataUtility
