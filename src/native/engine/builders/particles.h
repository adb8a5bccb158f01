// Makes the engine's particle objects with all that belongs to them, for tests and demo worlds.
#pragma once
#include "native/engine/control.h"
#include <array>
#include <map>

namespace standin {

// An object and all its parts by path: "" is the object, "mainModule.startSpeed.curve.at.0" the first key of a curve.
// Each list has three elements. Every other value is 0 until it is set, so that all modules are off.
using Particles = std::map<std::string, void*>;

namespace particles {

template <class> inline constexpr eSandboxType typeOf = kType_unknown;
#define ENGINE_CLASS(Name, Base) template <> inline constexpr eSandboxType typeOf<native::Name*> = kType_##Name;
#include "engine_api/classes/particles.def"

void* add(Control& engine, Particles& parts, eSandboxType type, const std::string& path);

// Members that answer an object get one, those with an index one for each element of the list.
template <class T, class Parameters>
void addPart(Control& engine, Particles& parts, void* owner, const std::string& path, std::string_view name) {
    const std::string partPath = path.empty() ? std::string(name) : path + '.' + std::string(name);
    if constexpr (typeOf<T> != kType_unknown && std::is_same_v<Parameters, void(int)>) {
        std::array<void*, 3> list;
        for (std::size_t i = 0; i < list.size(); ++i)
            list[i] = add(engine, parts, typeOf<T>, partPath + '.' + std::to_string(i));
        engine.set(owner, std::string(name), [list](const Arguments& arguments) {
            const auto index = arguments[0].as<std::size_t>();
            return index < list.size() ? list[index] : nullptr;
        });
    } else if constexpr (typeOf<T> != kType_unknown) {
        engine.set(owner, std::string(name), add(engine, parts, typeOf<T>, partPath));
    } else if constexpr (std::is_same_v<T, int>) { // `length`, `sizeLength` and the like
        if (name.ends_with("ength") || name == "burstCount" || name == "vectorComponentCount")
            engine.set(owner, std::string(name), 3);
    }
}

inline void* add(Control& engine, Particles& parts, eSandboxType type, const std::string& path) {
    void* const object = parts[path] = engine.create(type);
#define ENGINE_CLASS(Name, Base) if (type == kType_##Name) {
#define ENGINE_END }
#define ENGINE_MEMBER(T, host, entry, params, args) addPart<T, void params>(engine, parts, object, path, #host);
#include "engine_api/classes/particles.def"
    return object;
}

} // namespace particles

// `type` is that of any class of the family, such as kType_sVorkoParticleComponent or kType_sParticleRenderComponent.
inline Particles createParticles(Control& engine, eSandboxType type) {
    Particles parts;
    particles::add(engine, parts, type, "");
    return parts;
}

} // namespace standin
