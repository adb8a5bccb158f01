/*
 * Turns the type text of a table column into an object that parses the column's cells and writes
 * the declarations its field needs. DataTypeFactory splits the text into a prefix and a nested
 * part, then returns a shared base type or builds a nested one, which may wrap another. When a
 * cell is read, the outer type cuts it into pieces and hands them inwards, with a stage::Type
 * describing the field to fill. The factory remembers nested types by column name, so a column
 * must be processed before a ref to it. Malformed cells throw; a false result means the field is
 * of another kind.
 */
#include "foundation/tables/data_types.h"
#include "foundation/tables/action_type.h"
#include <cstring>

namespace CSVDataUtility {

using namespace CSVConstant;
using stage::split;
using stage::trimmed;
using stage::Type;

// Pairs the first '<' with the last '>', so "array<enum<a;b>>" gives "array" and "enum<a;b>", and
// a further call can open the next level. Both results are views into typeInfo and live no longer
// than its text.
void Helper::AnalyzeNestingTypeInfo(std::string_view typeInfo, std::string_view& prefix, std::string_view& nesting) {
    prefix = typeInfo;
    nesting = {};
    const std::size_t open = typeInfo.find('<'), close = typeInfo.rfind('>');
    // Without a usable pair the whole text stays in prefix and nesting stays empty, which callers
    // take as the sign of a plain type.
    if (open == typeInfo.npos || open + 1 == typeInfo.size() || close == typeInfo.npos || close == 0) return;
    if (close < open) throw stage::ArgumentError("brackets the wrong way round: " + std::string(typeInfo));
    prefix = typeInfo.substr(0, open);
    nesting = typeInfo.substr(open + 1, close - open - 1);
}

int Helper::GetKeyColumnIndex(const CSVFile::Record& csvTypes) {
    // Runs from the right, so with several matching columns the last one is the key. The
    // identifier may stand anywhere in the type text.
    for (std::size_t i = csvTypes.size(); i-- > 0;)
        if (csvTypes[i].find(KEY_IDENTIFIER) != std::string::npos) return int(i);
    throw CSVParseException("cannot find key column!");
}

// Trims first, so blanks at the ends vanish while inner ones become underscores: "2nd item " gives
// "_2nd_item". Different raw names can end up equal, as "a b" and "a-b" both give "a_b".
std::string Helper::GetValidScriptVariableName(std::string_view rawName, bool toLower) {
    std::string name(trimmed(rawName));
    if (name.empty()) throw stage::IndexError("a column or member without a name");
    for (char& c : name)
        if (!isWordCharacter(c)) c = '_';
    if (toLower) name = stage::toLower(name);
    return name[0] >= '0' && name[0] <= '9' ? "_" + name : name;
}

bool Helper::isWordCharacter(char c) {
    // In UTF-8 the bytes of a character beyond ASCII have the top bit set, so testing that bit
    // keeps such characters whole.
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || (c & 0x80);
}

namespace {

template <class Number> Number parseNumber(std::string_view item, std::string_view type) {
    // An empty cell counts as zero and is no error, so number columns may be left blank.
    if (item.empty()) return 0;
    try {
        return stage::parse<Number>(item);
    } catch (const stage::FormatError&) { throw CSVParseException("Item parse error for type: " + std::string(type)); }
}

std::int32_t parseInt(std::string_view item) { return parseNumber<std::int32_t>(item, INT_TYPE); }
float parseFloat(std::string_view item) { return parseNumber<float>(item, FLOAT_TYPE); }
std::string parseString(std::string_view item) { return std::string(item); }

bool parseBool(std::string_view item) {
    const std::string text = stage::toLower(item);
    // Looks for the word inside the text, in lower case, so " TRUE " passes too. A text holding
    // both words is true because this test comes first.
    if (text.find(BOOL_TRUE) != text.npos) return true;
    if (text.empty() || text.find(BOOL_FALSE) != text.npos) return false;
    throw CSVParseException("Unrecognized input for bool type: " + std::string(item));
}

// Missing parts are 0, further ones ignored.
stage::Vector3 parseVector3(std::string_view item) {
    std::vector<float> parts;
    // Parts beyond the third are parsed as well before resize drops them, so a malformed fourth
    // part still throws. "1,2" becomes 1, 2, 0.
    for (std::string_view part : split(item, ARRAY_DELIMITER)) parts.push_back(parseFloat(part));
    parts.resize(3);
    return {parts[0], parts[1], parts[2]};
}

template <class T> class BaseDataType : public SingleDataTypeBase {
public:
    BaseDataType(std::string_view name, T (*parse)(std::string_view)) : SingleDataTypeBase(name), m_parse(parse) {}
    stage::Value Parse(std::string_view item) const override { return m_parse(item); }
    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        // Parsing comes before the type check, so a malformed cell throws even where the field
        // would be refused. The check must stay ahead of the cast, which is valid only for a field
        // of exactly T.
        T value = m_parse(item);
        if (*expectedType.id != typeid(T)) return false;
        *static_cast<T*>(field) = std::move(value);
        return true;
    }

private:
    T (*const m_parse)(std::string_view);
};
// T follows from the parser's return type, so a parser and the field type it accepts cannot drift
// apart.
template <class T> SingleDataType baseType(std::string_view name, T (*parse)(std::string_view)) {
    return std::make_shared<BaseDataType<T>>(name, parse);
}

// A list of one element type. The writer methods pass the variable name on unchanged, so an enum
// inside an array is declared just as it would be for a plain column.
class ArrayDataType : public IDataType {
public:
    explicit ArrayDataType(DataType baseDataType) : baseDataType(std::move(baseDataType)) {}

    std::string TypeName() const override { return "array<" + baseDataType->TypeName() + ">"; }
    std::string GetTypeNameForWriter(const std::string& variableName) const override {
        return "List<" + baseDataType->GetTypeNameForWriter(variableName) + ">";
    }
    std::string GetAdditionalInfoForWriter(const std::string& variableName) const override {
        return baseDataType->GetAdditionalInfoForWriter(variableName);
    }
    std::string GetExtensionMethodForWriter(const std::string& dataEntryName,
                                            const std::string& variableName) const override {
        return baseDataType->GetExtensionMethodForWriter(dataEntryName, variableName);
    }

    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        if (expectedType.kind != Type::list)
            throw CSVParseException(stage::format("Cannot init reflection for array type: List+{0}, expected type: {1}",
                                                  baseDataType->TypeName(), stage::typeName(*expectedType.id)));
        // An empty cell is an empty list, not a list with one empty element.
        const auto pieces = item.empty() ? std::vector<std::string_view>() : split(item, ARRAY_DELIMITER);
        // The list gets its final size before items are addressed. If a piece fails later, the
        // exception leaves the field resized and partly filled.
        expectedType.resize(field, pieces.size());
        for (std::size_t i = 0; i < pieces.size(); ++i)
            if (!baseDataType->Deserialize(pieces[i], expectedType.element(), expectedType.item(field, i)))
                throw CSVParseException("Failure when adding value to array");
        return true;
    }

private:
    const DataType baseDataType;
};

// Keeps the names from the type text for the generator only. Cells are looked up in the names of
// the field's own type, so the generated enumeration must match the table for names to be found.
class EnumDataType : public IDataType {
public:
    EnumDataType(std::string_view typeInfo, std::string_view nesting) : typeInfo(typeInfo) {
        for (std::string_view value : split(nesting, ';')) {
            // The first blank piece ends the list: "a;b;" gives two names, and names after a gap
            // such as "a;;b" are not read.
            if (trimmed(value).empty()) break;
            values.emplace_back(trimmed(value));
        }
    }

    std::string TypeName() const override { return typeInfo; }
    std::string GetTypeNameForWriter(const std::string& variableName) const override { return "e" + variableName; }
    std::string GetAdditionalInfoForWriter(const std::string& variableName) const override {
        std::string items;
        // Each item brings its own leading comma, so the list can follow the enumeration's name
        // directly: "red;green" in column Color gives "eColor, red = 0, green = 1". The numbers
        // come from the virtual numberOf, which flags override.
        for (std::size_t i = 0; i < values.size(); ++i) items += stage::format(", {0} = {1}", values[i], numberOf(i));
        return stage::format("    MEMBER_ENUMERATION(e{0}{1})\n", variableName, items);
    }

    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        const std::int32_t number = parse(item, expectedType);
        std::memcpy(field, &number, sizeof number);
        return true;
    }

protected:
    virtual int numberOf(std::size_t position) const { return int(position); }

    // A name, a number, or several names between commas.
    std::int32_t parse(std::string_view item, const Type& expectedType) const {
        // The size must be that of an int32, since Deserialize copies exactly that many bytes into
        // the field.
        if (expectedType.names && expectedType.size == sizeof(std::int32_t)) {
            if (trimmed(item).empty()) return 0;
            // A number is taken as it is, without asking whether a name exists for it. Otherwise
            // the names are looked up and their values joined by OR, so names worth 1 and 4 give
            // 5.
            if (const auto number = stage::tryParse<std::int32_t>(item)) return *number;
            try {
                std::int64_t number = 0;
                for (std::string_view name : split(item, FLAG_DELIMITER))
                    number |= stage::valueOf(expectedType.names(), trimmed(name));
                return std::int32_t(number);
            } catch (const stage::ArgumentError&) {}
        }
        throw CSVParseException(stage::format("Unrecognized enum value: {0}, expected: {1}", item, typeInfo));
    }

private:
    const std::string typeInfo;
    std::vector<std::string> values;
};

// Its values are bits: 0, 1, 2, 4, 8 ...
class FlagDataType : public EnumDataType {
public:
    using EnumDataType::EnumDataType;

    std::string GetExtensionMethodForWriter(const std::string& dataEntryName,
                                            const std::string& variableName) const override {
        // Doubled braces are format escapes and come out as single ones. The generated test asks
        // for all bits of flag, so it holds for the flag 0 whatever the value.
        return stage::format("inline bool ContainsFlag({0}::e{1} value, {0}::e{1} flag) {{\n"
                             "    return (int(value) & int(flag)) == int(flag);\n"
                             "}}\n",
                             dataEntryName, variableName);
    }
    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        std::int32_t number = 0;
        // Splitting before parse lets numbers and names mix in one cell: "1,b" with b worth 2
        // gives 3. Parsed as a whole, that text would be neither a number nor a list of names.
        for (std::string_view piece : split(item, FLAG_DELIMITER)) number |= parse(piece, expectedType);
        std::memcpy(field, &number, sizeof number);
        return true;
    }

protected:
    int numberOf(std::size_t position) const override {
        // Position 0 is the empty set and position n is bit n - 1, so position 3 gives 4. Position
        // 32 reaches the top bit, which is why the shift is unsigned; one more would shift by the
        // full width.
        if (position > 32) throw CSVParseException("a column has room for 32 flags");
        return position ? int(1u << (position - 1)) : 0;
    }
};

// A record of base types only, since each member's type goes through GetBaseDataType. Cell pieces
// are matched to members by position, and members to the field's parts by name.
class StructDataType : public IDataType {
public:
    explicit StructDataType(std::string_view nesting) : nesting(nesting) {
        for (std::string_view member : split(nesting, ',')) {
            std::string_view type, name;
            // Empty tokens from repeated spaces are skipped. The first token is the type and each
            // later one overwrites the name, so the last one stays.
            for (std::string_view token : split(member, STRUCT_DELIMITER))
                if (!token.empty()) (type.empty() ? type : name) = token;
            if (type.empty())
                throw CSVParseException(
                    stage::format("Error type def when parsing struct: {0}, type: {1}", TypeName(), member));
            // A nameless member is named by its position, counted before it is added: the first is
            // member_0. Given names are put in lower case, and fill looks them up in that form.
            members.push_back({DataTypeFactory::GetBaseDataType(type),
                               name.empty() ? stage::format("member_{0}", members.size())
                                            : Helper::GetValidScriptVariableName(name, true)});
        }
    }

    std::size_t ParameterCount() const { return members.size(); }
    std::string TypeName() const override { return "struct<" + nesting + ">"; }
    std::string GetTypeNameForWriter(const std::string& variableName) const override {
        return variableName + "_struct";
    }
    std::string GetAdditionalInfoForWriter(const std::string& variableName) const override {
        std::string fields, names;
        // Builds the member lines and the DESCRIBE list from the same names. For "int id,float
        // rate" in column Drop, the struct is Drop_struct and its last line is
        // DESCRIBE(Drop_struct, id, rate).
        for (const auto& [type, name] : members) {
            fields += stage::format("        {0} {1}{{}};\n", type->GetTypeNameForWriter(variableName), name);
            names += ", " + name;
        }
        return stage::format("    struct {0}_struct {{\n{1}        DESCRIBE({0}_struct{2})\n    }};\n", variableName,
                             fields, names);
    }

    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        return fill(split(item, ARRAY_DELIMITER), expectedType, field);
    }
    bool fill(std::span<const std::string_view> pieces, const Type& expectedType, void* record) const {
        // Too few pieces are an error, while surplus ones are ignored because the loop below stops
        // at the last member.
        if (pieces.size() < members.size())
            throw CSVParseException(
                stage::format("Struct params number mismatch, type: {0}, expected: {1}, actual: {2}", TypeName(),
                              members.size(), pieces.size()));
        if (expectedType.kind != Type::record) return false;
        for (std::size_t i = 0; i < members.size(); ++i) {
            const auto& [type, name] = members[i];
            const stage::Found member = stage::find({&expectedType.described(), record}, name);
            if (!member.type || !type->Deserialize(pieces[i], *member.type, member.at))
                throw stage::CastError("the record takes no " + type->TypeName() + " as " + name);
        }
        return true;
    }

private:
    struct Member {
        SingleDataType type;
        std::string name;
    };
    const std::string nesting;
    std::vector<Member> members;
};

// The values of all records in one row.
class StructArrayDataType : public ArrayDataType {
public:
    explicit StructArrayDataType(std::shared_ptr<const StructDataType> type) : ArrayDataType(type), m_struct(type) {}

    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        // The base method throws for a field that is no list, which keeps the message the same for
        // both kinds of array.
        if (expectedType.kind != Type::list) return ArrayDataType::Deserialize(item, expectedType, field);
        const std::vector<std::string_view> pieces = split(item, ARRAY_DELIMITER);
        // Rounds up so that a leftover is not lost unnoticed: 5 pieces for records of 2 make 3
        // runs, and the last, with a single piece, is refused by fill.
        const std::size_t size = m_struct->ParameterCount(), count = (pieces.size() + size - 1) / size;
        expectedType.resize(field, count);
        for (std::size_t i = 0; i < count; ++i) {
            const auto run = std::span(pieces).subspan(i * size, std::min(size, pieces.size() - i * size));
            if (!m_struct->fill(run, expectedType.element(), expectedType.item(field, i)))
                throw CSVParseException("Failure when adding value to array");
        }
        return true;
    }

private:
    const std::shared_ptr<const StructDataType> m_struct;
};

// Takes the type of an earlier column, with its declarations.
class RefDataType : public IDataType {
public:
    // Keeps the name of the column referred to, because the declared type is named after that
    // column: a ref to the enum column Color is written as eColor.
    RefDataType(std::string_view refCsvFieldName, DataType refType)
        : refVariableName(Helper::GetValidScriptVariableName(refCsvFieldName))
        , refType(std::move(refType)) {}

    std::string TypeName() const override { return refType->TypeName(); }
    std::string GetTypeNameForWriter(const std::string&) const override {
        return refType->GetTypeNameForWriter(refVariableName);
    }
    std::string GetAdditionalInfoForWriter(const std::string& variableName) const override {
        return refType->GetAdditionalInfoForRefType(variableName, refVariableName);
    }
    bool Deserialize(std::string_view item, const Type& expectedType, void* field) const override {
        return refType->Deserialize(item, expectedType, field);
    }

private:
    const std::string refVariableName;
    const DataType refType;
};

} // namespace

SingleDataType DataTypeFactory::GetBaseDataType(std::string_view csvTypeField) {
    static const SingleDataType baseTypes[] = {baseType(INT_TYPE, parseInt), baseType(FLOAT_TYPE, parseFloat),
                                               baseType(BOOL_TYPE, parseBool), baseType(STRING_TYPE, parseString),
                                               baseType(VECTOR3_TYPE, parseVector3)};
    // IsType only asks whether the name occurs in the text, so a type text may carry extra words
    // such as the key mark. If two type names occur, the earlier entry in the array wins.
    for (const SingleDataType& type : baseTypes)
        if (type->IsType(csvTypeField)) return type;
    throw CSVParseException("Unknown data type in csv: " + std::string(csvTypeField));
}

DataType DataTypeFactory::GetDataType(std::string_view csvTypeField, const std::string& csvFieldName) {
    std::string_view prefix, nesting;
    Helper::AnalyzeNestingTypeInfo(csvTypeField, prefix, nesting);
    // Base types leave here without being remembered, so a ref can find only columns with a nested
    // type. Refs are not remembered either.
    if (nesting.empty()) return GetBaseDataType(csvTypeField);
    if (trimmed(prefix) == REF_TYPE) {
        const std::string_view name = trimmed(nesting);
        const auto referenced = historyDataTypes.find(name);
        if (referenced == historyDataTypes.end())
            throw CSVParseException(
                stage::format("Cannot find ref variable. raw: {0}, simplified: {1}", nesting, name));
        return std::make_shared<RefDataType>(name, referenced->second);
    }
    const DataType type = GetNestedDataType(csvTypeField, prefix, nesting, csvFieldName);
    // For an array the inner type may already have been stored under this name by the recursive
    // call, and try_emplace keeps it. After "array<enum<a;b>>", a ref to that column therefore
    // means the enum, not the array.
    historyDataTypes.try_emplace(csvFieldName, type);
    return type;
}

DataType DataTypeFactory::GetNestedDataType(std::string_view typeInfo, std::string_view prefix,
                                            std::string_view nesting, const std::string& csvFieldName) {
    const std::string_view kind = trimmed(prefix);
    if (kind == ARRAY_TYPE) {
        std::string_view innerPrefix, innerNesting;
        Helper::AnalyzeNestingTypeInfo(nesting, innerPrefix, innerNesting);
        // Arrays of structs need their own type because commas separate both members and records.
        // This path makes no recursive GetDataType call, so a ref to such a column yields the
        // whole array.
        if (trimmed(innerPrefix) == STRUCT_TYPE)
            return std::make_shared<StructArrayDataType>(std::make_shared<StructDataType>(innerNesting));
        return std::make_shared<ArrayDataType>(GetDataType(nesting, csvFieldName));
    }
    if (kind == ENUM_TYPE) return std::make_shared<EnumDataType>(typeInfo, nesting);
    if (kind == FLAG_TYPE) return std::make_shared<FlagDataType>(typeInfo, nesting);
    if (kind == ACTION_TYPE) return std::make_shared<Action::ActionDataType>(prefix, nesting);
    if (kind == STRUCT_TYPE) return std::make_shared<StructDataType>(nesting);
    throw CSVParseException(stage::format("Unknown data type in csv: {0}+{1}", prefix, nesting));
}

} // namespace CSVDataUtility
