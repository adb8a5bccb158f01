// What belongs to the running app, one object of a class: made when it is first asked for, ended with the app.
#pragma once
#include <atomic>
#include <memory>
#include <typeinfo>

namespace stage {

// The place of one class among them.
class AppPart {
public:
    using Make = std::shared_ptr<void> (*)();

    void* get(const std::type_info& type, Make make) {
        void* const there = m_object.load(std::memory_order_acquire);
        return there ? there : made(type, make);
    }

private:
    friend class App;
    enum class State { none, beingMade, there, over };

    void* made(const std::type_info& type, Make make);

    std::atomic<void*> m_object = nullptr;
    State m_state = State::none;
};

// From any thread. A null reference without an app, while T is being made, and once the app has ended it: they end
// after the scene, last made first.
template <class T> T& ofApp() {
    static constinit AppPart part;
    return *static_cast<T*>(
        part.get(typeid(T), []() -> std::shared_ptr<void> { return std::make_shared<T>(); }));
}

} // namespace stage
