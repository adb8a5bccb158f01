/*
 * Turns a finished HTTP request into a reply that is read by key, and finds the words for its
 * errors. The constructor parses the body once into jsonData and errors; error() and read() work
 * on those two and never touch the body again.
 */
#include "app/backend/graphql_result.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "settings/app_log.h"

namespace app {

using stage::Json;
using stage::Type;

namespace {

// Lists and objects are read as whatever is asked for. Of the rest only texts, numbers and bools are, as themselves.
bool fits(const Json& value, const Type& type) {
    switch (value.kind()) {
    case Json::Kind::Object:
    case Json::Kind::Array:
        return true;
    case Json::Kind::String:
        return type.kind == Type::text;
    case Json::Kind::Number:
        // Only 32-bit integer targets take a number; any other numeric type is refused, whatever
        // the value.
        return *type.id == typeid(std::int32_t);
    case Json::Kind::Bool:
        return type.kind == Type::boolean;
    default:
        return false;
    }
}

} // namespace

std::string Extensions::ToString() const {
    return stage::format("errcode : {0}, retryable : {1}, trace_id : {2}", errcode, retryable, trace_id);
}

OptText GraphQLError::textOfCode(const OptText& name) const {
    const std::string key = AppLocalizationKey::getErrorCodeKey(extensions.value_or(Extensions()).errcode);
    const std::string text = localized(key.c_str());
    // Getting the key back means that there is no text for this code.
    if (text == key) return {};
    if (stage::hasText(name)) return stage::replaced(text, "{0}", *name);
    // With no name to put in, a text with a gap is passed over for the error's own message, so no
    // bare `{0}` is returned.
    return text.find("{0}") == text.npos ? text : message;
}

GraphQLReply::GraphQLReply(stage::HttpResult request, const OptText& key) : mirelWebRequest(std::move(request)) {
    if (const std::string error = mirelWebRequest.error(); !error.empty())
        stage::log("ParseGraphData request error:{0},key:{1}", error, key);
    if (mirelWebRequest.networkError()) return; // nothing to read
    stage::guard("a reply of the backend", [&] {
        const Json root = Json::parse(mirelWebRequest.text());
        jsonData = root["data"];
        errors = root.as<ErrorWrapper>().errors;
    });
}

const GraphQLError* GraphQLReply::error() const {
    // Only the first error counts, and its entry may itself be empty.
    return errors && !errors->empty() && errors->front() ? &*errors->front() : nullptr;
}

bool GraphQLReply::read(std::string_view key, const Type& type, void* to) const {
    const Json& value = jsonData[key];
    return fits(value, type) && stage::guard("a reply of the backend", [&] { value.read(type, to); });
}

void GraphQLReply::logFailure(const std::type_info& wanted) {
    settings::Log::i(settings::Log::DefautChannel, "{0} : get<{1}> failed.", "GraphQLResult", stage::typeName(wanted));
}

} // namespace app
