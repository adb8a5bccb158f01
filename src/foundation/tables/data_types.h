// Column types of the data tables. The second row of a table names one for each column; it parses the column's cells,
// and tells the class generator how to declare the column's field.
#pragma once
#include "foundation/tables/csv.h"
#include "stage/core/describe.h"
#include "stage/core/value.h"
#include <map>

namespace CSVDataUtility {

namespace CSVConstant {
// clang-format off
inline constexpr std::string_view
    KEY_IDENTIFIER = "key", // in the type text of the key column
    INT_TYPE = "int", FLOAT_TYPE = "float", BOOL_TYPE = "bool", STRING_TYPE = "string", VECTOR3_TYPE = "vector3",
    ARRAY_TYPE = "array", ENUM_TYPE = "enum", FLAG_TYPE = "flag", ACTION_TYPE = "action", REF_TYPE = "ref", STRUCT_TYPE = "struct",
    BOOL_TRUE = "true", BOOL_FALSE = "false",
    IDENTIFIER_OMIT_COLUMN = "(x)"; // in the name of a column that gets no field
// clang-format on
inline constexpr char ARRAY_DELIMITER = ',', FLAG_DELIMITER = ',', ACTION_DELIMITER = ',', STRUCT_DELIMITER = ' ';
inline constexpr int INTERNAL_INDEX_OFFSET = -2; // from a record's number to its entry's position
} // namespace CSVConstant

namespace Helper {

// "array<int>" is "array" with "int" nested in it.
void AnalyzeNestingTypeInfo(std::string_view typeInfo, std::string_view& prefix, std::string_view& nesting);
int GetKeyColumnIndex(const CSVFile::Record& csvTypes);
// A letter of any script, a digit or an underscore.
bool isWordCharacter(char c);
// The name as an identifier. An empty one is an index error.
std::string GetValidScriptVariableName(std::string_view rawName, bool toLower = false);

} // namespace Helper

class IDataType {
public:
    virtual ~IDataType() = default;
    virtual std::string TypeName() const = 0;
    // Parses a cell into a field of that type. False when the field takes no values of this kind.
    virtual bool Deserialize(std::string_view item, const stage::Type& expectedType, void* field) const = 0;

    // For the class generator: the field's type, what must be declared beside the field, and functions for the table's
    // extension class.
    virtual std::string GetTypeNameForWriter(const std::string& variableName) const = 0;
    virtual std::string GetAdditionalInfoForWriter(const std::string& /*variableName*/) const { return {}; }
    virtual std::string GetExtensionMethodForWriter(const std::string& /*dataEntryName*/,
                                                    const std::string& /*variableName*/) const {
        return {};
    }
    // What must be declared beside a column that refers to this type's column.
    virtual std::string GetAdditionalInfoForRefType(const std::string& /*variableName*/,
                                                    const std::string& /*refVariableName*/) const {
        return {};
    }
};

using DataType = std::shared_ptr<const IDataType>;

// Int, float, bool, string and vector3. Their values are of their own type, whatever the field is.
class SingleDataTypeBase : public IDataType {
public:
    explicit SingleDataTypeBase(std::string_view name) : m_name(name) {}
    std::string TypeName() const override { return std::string(m_name); }
    std::string GetTypeNameForWriter(const std::string&) const override { return TypeName(); }
    bool IsType(std::string_view csvTypeField) const { return csvTypeField.find(m_name) != csvTypeField.npos; }
    virtual stage::Value Parse(std::string_view item) const = 0;

private:
    const std::string_view m_name;
};
using SingleDataType = std::shared_ptr<const SingleDataTypeBase>;

// One for each table that is read or generated: columns may refer to those before them.
class DataTypeFactory {
public:
    DataType GetDataType(std::string_view csvTypeField, const std::string& csvFieldName);
    static SingleDataType GetBaseDataType(std::string_view csvTypeField);

private:
    DataType GetNestedDataType(std::string_view typeInfo, std::string_view prefix, std::string_view nesting,
                               const std::string& csvFieldName);

    std::map<std::string, DataType, std::less<>> historyDataTypes; // by column, the first made for it
};

} // namespace CSVDataUtility
