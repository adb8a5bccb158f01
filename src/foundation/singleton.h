// The two bases of the client's managers, both made on first use: scene scripts and plain objects.
#pragma once
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include <mutex>

namespace foundation {

class ISingletonDispose {
public:
    virtual ~ISingletonDispose() = default;
    virtual bool IsCreatedByUser() const = 0;
    virtual void OnDispose() = 0;
};

// A singleton class derives from the marks that it bears.
struct SignletonIDEOnlyAttribute {};     // belongs to the desktop editor: there is none in this client
struct SignletonPlayhubOnlyAttribute {}; // belongs to the player hub, which this client is
struct SignletonInitOnLoadAttribute {};  // made by `SingletonCreator` when the client starts

// All singletons that were made.
namespace SignletonManager {

void Add(const std::shared_ptr<ISingletonDispose>& singleton);
// Ends them in the order in which they were made. An error ends the round and leaves all of them registered.
void Dispose();

template <class T> constexpr bool CheckSignletonLegal() { return !std::is_base_of_v<SignletonIDEOnlyAttribute, T>; }
template <class T> constexpr bool CheckSignletonInitOnLoad() {
    return std::is_base_of_v<SignletonInitOnLoadAttribute, T>;
}

} // namespace SignletonManager

// Whoever fails because of this may be made later.
struct StillBeingMade : stage::NullReference {
    using NullReference::NullReference;
};

// Base of the plain ones: `class TextCache : public Singleton<TextCache>`.
template <class T> class Singleton : public ISingletonDispose {
public:
    // For any thread. A null reference while T is being constructed, and for good when that failed.
    static T& Instance() {
        State& own = stage::ofApp<State>();
        const std::lock_guard lock(own.Lock);
        if (own.m_Instance) return *own.m_Instance;
        if (own.beingMade) throw StillBeingMade(stage::typeName(typeid(T)) + " is still being made");
        if (own.m_IsInitialized || !SignletonManager::CheckSignletonLegal<T>())
            throw stage::NullReference("there is no " + stage::typeName(typeid(T)));
        own.make();
        return *own.m_Instance;
    }

    bool IsCreatedByUser() const override { return true; }
    // The next use of `Instance` makes a new one.
    void OnDispose() override {
        OnFinalize();
        State& own = stage::ofApp<State>();
        const std::lock_guard lock(own.Lock);
        own.m_IsInitialized = false;
        own.m_Instance = nullptr;
    }

protected:
    virtual void OnInitialize() {}
    virtual void OnFinalize() {}

private:
    struct State {
        std::recursive_mutex Lock;
        std::shared_ptr<T> m_Instance;
        bool m_IsInitialized = false; // or it failed
        bool beingMade = false;

        void make() {
            m_IsInitialized = beingMade = true;
            try {
                m_Instance = std::make_shared<T>();
            } catch (const StillBeingMade&) {
                m_IsInitialized = beingMade = false;
                throw;
            } catch (...) {
                beingMade = false;
                throw;
            }
            beingMade = false;
            static_cast<Singleton&>(*m_Instance).OnInitialize();
            SignletonManager::Add(m_Instance);
        }
    };
};

// Base of those that are scene scripts: `class ToastMsgMgr : public BehaviourSingleton<ToastMsgMgr>`. One that stands
// in a scene is taken; else it gets an object of its own, which stays when scenes change. Once destroyed, it never
// comes back while the app runs.
template <class T> class BehaviourSingleton : public stage::Script, public ISingletonDispose {
public:
    // None once it is over, when it is first asked for while the app closes, and for a class that this client does not
    // have.
    static stage::Ref<T> Instance() {
        State& own = state();
        if (own.s_applicationIsQuitting) return {};
        if (!own.m_Instance && !own.m_IsInitialized && !stage::App::closing()) own.m_Instance = CreateComp();
        return own.m_Instance;
    }
    static bool HasInstance() { return !state().s_applicationIsQuitting && state().m_Instance; }

    // Whether it stood in a scene.
    bool IsCreatedByUser() const override { return state().m_IsCreatedByUser; }
    void OnDispose() override {
        if (!IsCreatedByUser() && state().m_Instance) stage::destroy(object());
    }

    // A subclass that overrides one of these calls it as well.
    void onWake() override {
        State& own = state();
        if (own.m_Instance && !isInstance()) return stage::destroy(object()); // the newcomer gives way
        own.m_Instance = static_cast<T*>(this); // or already, when somebody asked for it before it woke
        SignletonManager::Add(stage::hold(own.m_Instance));
        OnInitialize();
        own.m_IsInitialized = true;
    }
    void onDestroy() override {
        if (isInstance()) Destroyed();
    }
    void onQuit() override {
        if (IsCreatedByUser() && isInstance()) Destroyed();
    }

protected:
    virtual void OnInitialize() {}
    virtual void OnFinalize() {}

private:
    struct State {
        stage::Ref<T> m_Instance;
        bool m_IsInitialized = false;
        bool m_IsCreatedByUser = true;
        bool s_applicationIsQuitting = false;
    };
    static State& state() { return stage::ofApp<State>(); }

    static stage::Ref<T> CreateComp() {
        state().m_IsInitialized = true;
        if (!SignletonManager::CheckSignletonLegal<T>()) return {};
        if (const stage::Ref<T> present = stage::findComponent<T>()) return present;
        state().m_IsCreatedByUser = false;
        const auto object = stage::newObject("(singleton) " + stage::typeName(typeid(T)));
        const auto created = object->template add<T>();
        object->staysLoaded = true;
        return created;
    }
    bool isInstance() const { return state().m_Instance.get() == this; }
    void Destroyed() {
        OnFinalize();
        State& own = state();
        own.m_Instance = nullptr;
        own.m_IsInitialized = false;
        own.s_applicationIsQuitting = true;
    }
};

// Stands in the first scene and makes what is to be there from the start.
class SingletonCreator : public stage::Script {
public:
    // The program names its singleton classes here, before it starts; the marked ones are made in this order.
    template <class... Classes> static void declare() { (declareOne<Classes>(), ...); }

    void onStart() override;
    void TestRemove() { SignletonManager::Dispose(); }

private:
    template <class T> static void declareOne() {
        if (SignletonManager::CheckSignletonInitOnLoad<T>() && SignletonManager::CheckSignletonLegal<T>())
            initOnLoad().push_back([] { T::Instance(); });
    }
    static std::vector<void (*)()>& initOnLoad();
};

} // namespace foundation
