// Gives an engine object a list: a member that tells its length and one that takes an index.
#pragma once
#include "native/engine/control.h"

namespace standin {

inline void setList(Control& engine, void* object, std::string length, std::string element, std::vector<Value> list) {
    engine.set(object, std::move(length), list.size());
    engine.set(object, std::move(element), [list = std::move(list)](const Arguments& arguments) {
        const auto index = arguments[0].as<std::size_t>();
        return index < list.size() ? list[index] : Value();
    });
}

} // namespace standin
