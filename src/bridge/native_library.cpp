/*
 * Loads native libraries on demand and looks up their entries by name. One mutex guards the folder
 * and the library handles, while each entry keeps its found address in an atomic.
 */
#include "bridge/native_library.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include <dlfcn.h>
#include <mutex>

namespace bridge {

constinit NativeLibrary binding("binding");

namespace {
std::mutex guard;
std::string& folder() {
    static std::string chosen;
    return chosen;
}
} // namespace

// A library that is loaded already keeps its handle, so a new folder counts only for later loads.
void NativeLibrary::setFolder(std::string chosen) {
    std::lock_guard lock(guard);
    folder() = std::move(chosen);
}

void* NativeLibrary::find(const std::string& entry) {
    std::unique_lock lock(guard);
    if (!m_handle) {
        const std::string& place = folder().empty() ? stage::programFolder() : folder();
        m_handle = dlopen((place + "/lib" + m_name + ".so").c_str(), RTLD_NOW | RTLD_LOCAL);
    }
    if (!m_handle) {
        // Copied at once, as a later dl call may replace the text.
        const std::string reason = dlerror();
        lock.unlock(); // a log handler may write through a native library
        stage::logWarning("{0}", reason);
        throw stage::NotFound(std::string("Unable to load DLL '") + m_name +
                              "': The specified module could not be found.");
    }
    if (void* address = dlsym(m_handle, entry.c_str())) return address;
    throw stage::NotFound("Unable to find an entry point named '" + entry + "' in '" + m_name + "'.");
}

std::string Entry::name() const {
    if (m_name) return m_name;
    const std::string_view type = m_type->name(); // Z, the member's mangled name, E5Entry
    // The type name ZN3Foo3barEvE5Entry gives _ZN3Foo3barEv: the leading Z and everything from the
    // last E5Entry on are cut off.
    return "_Z" + std::string(type.substr(1, type.rfind("E5Entry") - 1));
}

void* Entry::find() {
    void* address = m_library->find(name());
    m_address.store(address, std::memory_order_relaxed);
    return address;
}

} // namespace bridge
