// Callbacks that can be told apart, and events that call them.
#pragma once
#include "stage/core/ref.h"
#include <algorithm>
#include <vector>

namespace stage {

// An object with one of its operations, or a function. Two are equal when both agree; a function equals only its
// copies.
template <class... Arguments> class Callback {
public:
    Callback() = default;
    // Does nothing once the object is destroyed.
    template <class T, class Owner>
    Callback(const Ref<T>& object, void (Owner::*operation)(Arguments...))
        : m_target(std::make_shared<Method<Ref<T>, Owner>>(object, operation)) {}
    // Calls the object even after its destruction.
    template <class T, class Owner>
    Callback(std::shared_ptr<T> object, void (Owner::*operation)(Arguments...))
        : m_target(std::make_shared<Method<std::shared_ptr<T>, Owner>>(std::move(object), operation)) {}
    // `this` of a script is a Ref from here on. Any other object lives as long as the callback may be called.
    template <class T, class Owner> Callback(T* object, void (Owner::*operation)(Arguments...)) {
        using Held = std::conditional_t<std::is_base_of_v<Referable, T>, Ref<T>, T*>;
        m_target = std::make_shared<Method<Held, Owner>>(object, operation);
    }
    template <class Function>
        requires std::is_invocable_v<Function&, Arguments...>
    Callback(Function function) : m_target(std::make_shared<Free<Function>>(std::move(function))) {}

    explicit operator bool() const { return m_target && m_target->alive(); }
    void operator()(Arguments... arguments) const {
        if (*this) m_target->call(arguments...);
    }
    bool operator==(const Callback& other) const {
        return m_target == other.m_target || (m_target && other.m_target && m_target->equals(*other.m_target));
    }

private:
    struct Target {
        virtual ~Target() = default;
        virtual bool alive() const { return true; }
        virtual void call(Arguments... arguments) = 0;
        virtual bool equals(const Target&) const { return false; }
    };
    template <class Object, class Owner> struct Method : Target {
        Method(Object object, void (Owner::*operation)(Arguments...))
            : object(std::move(object))
            , operation(operation) {}
        bool alive() const override { return bool(object); }
        void call(Arguments... arguments) override { (static_cast<Owner&>(*object).*operation)(arguments...); }
        bool equals(const Target& other) const override {
            auto same = dynamic_cast<const Method*>(&other);
            return same && same->object == object && same->operation == operation;
        }
        Object object;
        void (Owner::*operation)(Arguments...);
    };
    template <class Function> struct Free : Target {
        explicit Free(Function function) : function(std::move(function)) {}
        void call(Arguments... arguments) override { function(arguments...); }
        Function function;
    };

    std::shared_ptr<Target> m_target;
};

// Calls in order of adding. A round walks the listeners that it began with; one that throws ends it, and the raiser
// gets the error.
template <class... Arguments> class Event {
public:
    using Listener = Callback<Arguments...>;

    void add(Listener listener) { m_listeners.push_back(std::move(listener)); }
    // Takes out the last equal one; a miss is harmless.
    void remove(const Listener& listener) {
        auto last = std::find(m_listeners.rbegin(), m_listeners.rend(), listener);
        if (last != m_listeners.rend()) m_listeners.erase(std::next(last).base());
    }
    void removeAll(const Listener& listener) { std::erase(m_listeners, listener); }
    void clear() { m_listeners.clear(); }
    bool empty() const { return m_listeners.empty(); }
    const std::vector<Listener>& listeners() const { return m_listeners; }

    void operator()(Arguments... arguments) {
        std::erase_if(m_listeners, [](const Listener& listener) { return !listener; });
        const std::vector<Listener> round = m_listeners;
        for (const Listener& listener : round) listener(arguments...);
    }

private:
    std::vector<Listener> m_listeners;
};

} // namespace stage
