#include "stage/device/host_shell.h"
#include "stage/core/background.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace stage {
namespace {

template <class Table> auto& entry(Table& table, std::string_view what, std::string_view name) {
    const auto found = table.find(name);
    if (found == table.end()) throw NotFound(format("the host shell has no {0} {1}", what, name));
    return found->second;
}

} // namespace

Value HostObject::call(std::string_view method, const Value::List& arguments) const {
    return entry(methods, "method", method)(arguments);
}

const Value& HostObject::get(std::string_view field) const { return entry(fields, "field", field); }

void HostObject::set(std::string_view field, Value value) { entry(fields, "field", field) = std::move(value); }

std::shared_ptr<HostObject> HostShell::find(std::string_view className) const {
    return entry(classes, "class", className);
}

void sendToScene(std::string object, std::string operation, std::string text) {
    toMainThread([=] {
        if (const auto& deliver = platform().sceneMessage)
            deliver(object, operation, text);
        else
            logWarning("Nobody takes the message {0}.{1}.", object, operation);
    });
}

} // namespace stage
