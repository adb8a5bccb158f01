// The two bases of the client's managers, both made on first use: scene scripts and plain objects.
#pragma once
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

// A number for each app of this process.
int currentApp();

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

// Base of the plain ones: `class TextCache : public Singleton<TextCache>`.
template <class T> class Singleton : public ISingletonDispose {
public:
    // For any thread. A null reference while T is being constructed, and for good when that failed.
    static T& Instance() {
        const std::lock_guard lock(Lock);
        if (!m_Instance && !m_IsInitialized) {
            m_IsInitialized = true;
            if (SignletonManager::CheckSignletonLegal<T>()) {
                m_Instance = std::make_shared<T>();
                static_cast<Singleton&>(*m_Instance).OnInitialize();
                SignletonManager::Add(m_Instance);
            }
        }
        if (!m_Instance) throw stage::NullReference("there is no such singleton");
        return *m_Instance;
    }

    bool IsCreatedByUser() const override { return true; }
    // The next use of `Instance` makes a new one.
    void OnDispose() override {
        OnFinalize();
        const std::lock_guard lock(Lock);
        m_IsInitialized = false;
        m_Instance = nullptr;
    }

protected:
    virtual void OnInitialize() {}
    virtual void OnFinalize() {}

private:
    inline static std::recursive_mutex Lock;
    inline static std::shared_ptr<T> m_Instance;
    inline static bool m_IsInitialized = false;
};

// Base of those that are scene scripts: `class ToastMsgMgr : public BehaviourSingleton<ToastMsgMgr>`. One that stands
// in a scene is taken; else it gets an object of its own, which stays when scenes change. Once destroyed, it never
// comes back while the app runs.
template <class T> class BehaviourSingleton : public stage::Script, public ISingletonDispose {
public:
    // None once it is over, and for a class that this client does not have.
    static stage::Ref<T> Instance() {
        State& own = state();
        if (own.s_applicationIsQuitting) return {};
        if (!own.m_Instance && !own.m_IsInitialized) own.m_Instance = CreateComp();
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
        int app = 0;
        stage::Ref<T> m_Instance;
        bool m_IsInitialized = false;
        bool m_IsCreatedByUser = true;
        bool s_applicationIsQuitting = false;
    };
    static State& state() {
        static State state;
        if (state.app != currentApp()) {
            state = State();
            state.app = currentApp();
        }
        return state;
    }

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
            initOnLoad.push_back([] { T::Instance(); });
    }
    static std::vector<void (*)()> initOnLoad;
};

} // namespace foundation
