// The application around the client: its classes, found by name, and the messages that it sends to the scene.
#pragma once
#include "stage/core/value.h"
#include <functional>
#include <map>

namespace stage {

// An object of the host shell, or a class with what is static in it. Whoever stands in for the shell fills the tables.
// What is missing is a not-found error, and a method may throw anything.
struct HostObject {
    using Method = std::function<Value(const Value::List& arguments)>;

    std::map<std::string, Value, std::less<>> fields;
    std::map<std::string, Method, std::less<>> methods; // of a class, "new" makes an object

    Value call(std::string_view method, const Value::List& arguments = {}) const;
    const Value& get(std::string_view field) const;
    void set(std::string_view field, Value value);
};

struct HostShell {
    std::map<std::string, std::shared_ptr<HostObject>, std::less<>> classes; // by full name
    std::shared_ptr<HostObject> activity; // the running one, which some methods ask for

    std::shared_ptr<HostObject> find(std::string_view className) const;
};

// A text for an operation of a scene object, from the host shell or a web page. Comes from any thread and arrives
// between frames.
void sendToScene(std::string object, std::string operation, std::string text);

} // namespace stage
