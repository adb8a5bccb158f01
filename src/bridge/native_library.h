// The native libraries beside the program. Each is loaded by the first call that needs it, each entry found by its own
// first call. What is missing fails that call only and is looked for again at the next.
#pragma once
#include <atomic>
#include <string>
#include <typeinfo>

namespace bridge {

class NativeLibrary {
public:
    explicit constexpr NativeLibrary(const char* name) : m_name(name) {}
    NativeLibrary(const NativeLibrary&) = delete;
    // Throws the not-found error.
    void* find(const std::string& entry);
    // Where the libraries lie; empty for the program's own folder.
    static void setFolder(std::string folder);

private:
    const char* m_name;
    void* m_handle = nullptr;
};

// The sandbox engine.
extern constinit NativeLibrary binding;

// One entry of the sandbox engine, by its plain name or by a type that the compiler names after it: a type local to a
// function that is declared exactly as the engine's member, so that its own name contains the member's mangled name.
// Those of other libraries have plain names.
class Entry {
public:
    explicit constexpr Entry(const char* name) : m_name(name) {}
    constexpr Entry(NativeLibrary& library, const char* name) : m_library(&library), m_name(name) {}
    explicit constexpr Entry(const std::type_info& type) : m_type(&type) {}

    std::string name() const;

    template <class R, class... A> R call(A... arguments) {
        void* address = m_address.load(std::memory_order_relaxed);
        if (!address) [[unlikely]]
            address = find();
        return reinterpret_cast<R (*)(A...)>(address)(arguments...);
    }

private:
    void* find();

    NativeLibrary* m_library = &binding;
    const char* m_name = nullptr;
    const std::type_info* m_type = nullptr;
    std::atomic<void*> m_address{nullptr};
};

} // namespace bridge
