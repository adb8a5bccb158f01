// Three ways to hold things: Ref names something that the scene owns, hold keeps its C++ object callable, Asset shares.
#pragma once
#include "stage/core/error.h"
#include <compare>
#include <cstdint>
#include <functional>
#include <memory>

namespace stage {

// What a Ref can name. The owner keeps it in a shared pointer and retires it when it leaves the scene.
class Referable : public std::enable_shared_from_this<Referable> {
public:
    Referable();
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;
    virtual ~Referable();

    // A number that no other object of this run has or gets.
    std::uint64_t identity() const { return std::uint64_t(m_generation) << 32 | m_slot; }
    bool retired() const { return generations[m_slot] != m_generation; }
    // Every Ref to this reads as none from here on.
    void retire();

private:
    template <class> friend class Ref;
    static std::uint32_t* generations; // by slot

    std::uint32_t m_slot;
    std::uint32_t m_generation;
};

// Never keeps its object alive, and reads as none once it is destroyed. A small value: any thread may copy it, only the
// main thread looks behind it.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_object(object) {
        if (!object) return;
        const Referable* named;
        if constexpr (std::is_base_of_v<Referable, T>)
            named = object;
        else
            named = dynamic_cast<const Referable*>(object); // an interface of something in the scene
        m_slot = named->m_slot;
        m_generation = named->m_generation;
    }
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
        : m_object(other.m_object)
        , m_slot(other.m_slot)
        , m_generation(other.m_generation) {}

    explicit operator bool() const { return get(); }
    T* get() const { return m_object && Referable::generations[m_slot] == m_generation ? m_object : nullptr; }
    T* operator->() const {
        if (T* object = get()) return object;
        throw NullReference(m_object ? "the object has been destroyed" : "there is no object");
    }
    T& operator*() const { return *operator->(); }
    // None when the object is of another class.
    template <class U> Ref<U> as() const { return dynamic_cast<U*>(get()); }

    // Two are equal when they name the same thing, be it destroyed; only `== nullptr` asks whether it is there.
    template <class U> bool operator==(const Ref<U>& other) const { return identity() == other.identity(); }
    bool operator==(std::nullptr_t) const { return !get(); }
    std::uint64_t identity() const { return std::uint64_t(m_generation) << 32 | m_slot; }

    // From a part of `original` to the same part of its copy, which is of the same class. T need not be complete.
    void redirect(const Referable& original, Referable& copy) {
        const auto part = reinterpret_cast<std::intptr_t>(m_object) - reinterpret_cast<std::intptr_t>(&original);
        m_object = reinterpret_cast<T*>(reinterpret_cast<std::intptr_t>(&copy) + part);
        m_slot = copy.m_slot;
        m_generation = copy.m_generation;
    }

private:
    template <class> friend class Ref;
    T* m_object = nullptr;
    std::uint32_t m_slot = 0;
    std::uint32_t m_generation = 0;
};

// Keeps the C++ object callable, not its place in the scene. None when it is gone already.
template <class T> std::shared_ptr<T> hold(const Ref<T>& ref) {
    T* object = ref.get();
    if (!object) return nullptr;
    if constexpr (std::is_base_of_v<Referable, T>)
        return {object->shared_from_this(), object};
    else
        return {dynamic_cast<Referable*>(object)->shared_from_this(), object};
}

// What several holders share: meshes, textures, sounds. It goes with its last holder, or for all of them once
// destroyed.
class SharedAsset {
public:
    SharedAsset() = default;
    SharedAsset(const SharedAsset&) = delete;
    SharedAsset& operator=(const SharedAsset&) = delete;
    virtual ~SharedAsset() = default;

    bool destroyed() const { return m_destroyed; }
    void destroy() {
        if (m_destroyed) return;
        m_destroyed = true;
        release();
    }

protected:
    // Gives back what is large, while holders still keep the object.
    virtual void release() {}

private:
    bool m_destroyed = false;
};

template <class T> class Asset {
public:
    Asset() = default;
    Asset(std::nullptr_t) {}
    explicit Asset(std::shared_ptr<T> asset) : m_asset(std::move(asset)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Asset(const Asset<U>& other) : m_asset(other.m_asset) {}

    explicit operator bool() const { return get(); }
    T* get() const { return m_asset && !m_asset->destroyed() ? m_asset.get() : nullptr; }
    T* operator->() const {
        if (T* asset = get()) return asset;
        throw NullReference(m_asset ? "the asset has been destroyed" : "there is no asset");
    }
    T& operator*() const { return *operator->(); }
    template <class U> Asset<U> as() const { return Asset<U>(get() ? std::dynamic_pointer_cast<U>(m_asset) : nullptr); }

    template <class U> bool operator==(const Asset<U>& other) const { return m_asset == other.m_asset; }
    bool operator==(std::nullptr_t) const { return !get(); }
    // How many hold it, this one included.
    long holders() const { return m_asset.use_count(); }
    std::size_t hash() const { return std::hash<std::shared_ptr<T>>()(m_asset); }

private:
    template <class> friend class Asset;
    std::shared_ptr<T> m_asset;
};

template <class T, class... Arguments> Asset<T> makeAsset(Arguments&&... arguments) {
    return Asset<T>(std::make_shared<T>(std::forward<Arguments>(arguments)...));
}

} // namespace stage

template <class T> struct std::hash<stage::Ref<T>> {
    std::size_t operator()(const stage::Ref<T>& ref) const { return std::hash<std::uint64_t>()(ref.identity()); }
};
template <class T> struct std::hash<stage::Asset<T>> {
    std::size_t operator()(const stage::Asset<T>& asset) const { return asset.hash(); }
};
