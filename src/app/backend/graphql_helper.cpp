#include "app/backend/graphql_helper.h"
#include "stage/core/json.h"
#include "stage/core/log.h"

namespace app::GraphQLHelper {

using stage::Base;
using stage::Class;
using stage::Described;
using stage::Field;
using stage::Type;

namespace {

// What is asked for when the answer may hold a value, a list of it, or none.
const Type& content(const Type& type) {
    return type.kind == Type::optional || type.kind == Type::list ? content(type.element()) : type;
}

void writeFields(std::string& query, const Described& record);

void writeValue(std::string& query, const Type& type, void* at) {
    switch (type.kind) {
    case Type::text:
        query += quoted(*static_cast<const std::string*>(at)) + ' ';
        break;
    case Type::enumeration:
        query += nameOf(type.names(), stage::toJson(type, at).as<std::int64_t>());
        query += ' ';
        break;
    case Type::boolean:
    case Type::whole:
    case Type::floating:
        query += stage::toJson(type, at).write() + ' ';
        break;
    case Type::record:
        query += ToGraphQL(Described{&type.described(), at}, true);
        break;
    case Type::optional:
        if (type.count(at))
            writeValue(query, type.element(), type.item(at, 0));
        else
            query += type.element().kind == Type::text ? "\"\" " : "null ";
        break;
    case Type::list:
        query += '[';
        for (std::size_t i = 0; i < type.count(at); ++i) writeValue(query, type.element(), type.item(at, i));
        query += ']';
        break;
    default:
        stage::logWarning("Not implement type {0}", stage::typeName(*type.id));
    }
}

void writeFields(std::string& query, const Described& record) {
    for (const Field& field : record.type->fields) {
        if (field.obsolete) continue;
        query += std::string(field.name) + ": ";
        writeValue(query, field.type(), field.in(record.object));
    }
    for (const Base& base : record.type->bases) writeFields(query, {&base.described(), base.in(record.object)});
}

void selectFields(std::string& query, const Class& type) {
    for (const Field& field : type.fields) {
        if (field.obsolete) continue;
        query += field.name;
        const Type& inner = content(field.type());
        if (inner.kind == Type::record) query += BuildGraphQL(inner.described());
        query += ' ';
    }
    for (const Base& base : type.bases) selectFields(query, base.described());
}

} // namespace

std::string quoted(std::string_view text) { return stage::Json(text).write(); }

std::string idLiteral(std::string_view id) {
    try {
        const stage::Json literal = stage::Json::parse(id);
        if (literal.kind() == stage::Json::Kind::Number) return std::string(id);
        if (literal.kind() == stage::Json::Kind::String) return literal.write();
    } catch (const stage::FormatError&) {
        // plain text
    }
    return quoted(id);
}

std::string ToGraphQL(const Described& record, bool hasBrace) {
    std::string query;
    writeFields(query, record);
    return hasBrace ? "{" + query + "}" : query;
}

std::string BuildGraphQL(const Class& type) {
    std::string query = "{";
    selectFields(query, type);
    return query + "}";
}

} // namespace app::GraphQLHelper
