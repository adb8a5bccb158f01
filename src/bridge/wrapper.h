// Wrappers: how our code holds the engine's objects. A wrapper is a small value, copied freely. It never keeps its
// object alive, reads as none once the engine has deleted it, and throws the null-reference error when it is used then.
// All wrappers of one address share one record, whatever their class.
#pragma once
#include "bridge/native_library.h"
#include "engine_api/records.h"
#include "stage/core/text.h"
#include <memory>

namespace engine {

using namespace native; // the records; our wrappers hide the engine's classes
using Text = stage::OptText;

struct EngineObject {
    std::atomic<void*> address; // null once the object is gone
    void** ownTable;
};
[[noreturn]] void throwNoObject(bool deleted);

class sBindingBase {
public:
    sBindingBase() = default;
    explicit sBindingBase(void* address);
    static sBindingBase __CreateInstance(void* address) { return sBindingBase(address); }

    void* __Instance() const { return m_object ? m_object->address.load(std::memory_order_acquire) : nullptr; }
    explicit operator bool() const { return __Instance(); }
    // Whether both name the same object.
    bool operator==(const sBindingBase&) const = default;
    // Asks the engine. The class of a wrapper says nothing about its object.
    eSandboxType type() const;

protected:
    void* self() const {
        void* const address = __Instance();
        if (!address) [[unlikely]]
            throwNoObject(m_object != nullptr);
        return address;
    }

private:
    std::shared_ptr<EngineObject> m_object;
};

// How many objects are bound now.
std::size_t boundObjects();
// Binds the object that calls us, so that we hear of its end.
void bindCaller(void* address);

template <class> inline constexpr bool isWrapper = false;
#define ENGINE_CLASS_TYPE(Name)                                                                                        \
    class Name;                                                                                                        \
    template <> inline constexpr bool isWrapper<Name> = true;
#include "engine_api/types.def"

// How a value crosses. T is what a list says, Host what our code sees, Wire what the engine's entry has.
template <class T> struct Cross {
    using Host = T;
    using Wire = T;
};
template <> struct Cross<bool> {
    using Host = bool;
    using Wire = std::uint8_t;
};
template <> struct Cross<bool*> {
    using Host = std::uint8_t*;
    using Wire = std::uint8_t*;
};
template <> struct Cross<Text> {
    using Host = Text;
    using Wire = const char*;
};
template <class T>
requires isWrapper<std::remove_const_t<T>>
struct Cross<T*> {
    using Host = std::remove_const_t<T>;
    using Wire = void*;
};
template <class T> using Host = typename Cross<T>::Host;
template <class T> using Wire = typename Cross<T>::Wire;

// Copies a text of the engine. Bytes that are no UTF-8 give a warning and "".
Text textFrom(const char* text);

// From the engine. Result is Host<T>, named by the caller so that a wrapper may still be incomplete where T is used.
template <class T, class Result = Host<T>> Result in(Wire<T> value) {
    if constexpr (std::is_same_v<T, Text>)
        return textFrom(value);
    else if constexpr (std::is_same_v<T, bool>)
        return value != 0;
    else
        return static_cast<Result>(value);
}

// Towards the engine: a text as its bytes, a wrapper (given by address, null for none) as its object.
inline const char* out(const Text& text) { return text ? text->c_str() : nullptr; }
template <class T> auto out(T value) {
    if constexpr (isWrapper<std::remove_const_t<std::remove_pointer_t<T>>>)
        return value ? value->__Instance() : nullptr;
    else
        return value;
}

template <class T, class Result = Host<T>, class... A> Result call(bridge::Entry& entry, const A&... arguments) {
    if constexpr (std::is_void_v<T>)
        entry.call<void>(out(arguments)...);
    else
        return in<T, Result>(entry.call<Wire<T>>(out(arguments)...));
}

} // namespace engine
