// For stand-ins that answer 0 and note the calls for tests.
#pragma once
#include "engine_api/records.h"
#include <sstream>
#include <utility>

namespace {

std::string& noted() {
    static std::string calls;
    return calls;
}

auto shown(auto argument) { return argument; }
native::Text shown(native::Text text) { return text ? text : "none"; }

template <class... A> void note(const char* name, A... arguments) {
    std::ostringstream line;
    line << name;
    ((line << ' ' << shown(arguments)), ...);
    noted() += line.str() + '\n';
}

} // namespace

// The calls since it was asked last, a line each.
extern "C" const char* takeCalls() {
    static std::string taken;
    taken = std::exchange(noted(), "");
    return taken.c_str();
}
