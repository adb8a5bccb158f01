// Stands in for the libraries of the two editors, `editor` and `ide`. It answers 0 and notes the calls for tests.
#include "engine_api/records.h"
#include <sstream>
#include <utility>

using namespace native;

namespace {

std::string& noted() {
    static std::string calls;
    return calls;
}

auto shown(auto argument) { return argument; }
Text shown(Text text) { return text ? text : "none"; }

template <class... A> void note(const char* name, A... arguments) {
    std::ostringstream line;
    line << name;
    ((line << ' ' << shown(arguments)), ...);
    noted() += line.str() + '\n';
}

} // namespace

#define ENGINE_FLAT(R, name, params, args)                                                                             \
    extern "C" R name params {                                                                                         \
        note ENGINE_JOIN((#name), args);                                                                               \
        return R();                                                                                                    \
    }
#define ENGINE_MANY_LISTS
#include "engine_api/editor.def"
#include "engine_api/ide.def"

// The calls since it was asked last, a line each.
extern "C" const char* takeCalls() {
    static std::string taken;
    taken = std::exchange(noted(), "");
    return taken.c_str();
}
