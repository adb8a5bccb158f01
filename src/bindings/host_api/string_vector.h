#pragma once
#include "bridge/wrapper.h"

namespace engine {

// Names an object that is there only during the call that brings it.
class Unbound {
public:
    explicit Unbound(void* address) : m_address(address) {}

protected:
    void* self() const { return m_address; }

private:
    void* m_address;
};

} // namespace engine

#define ENGINE_LIST "engine_api/string_vector.def"
#include "bindings/declare.h"
