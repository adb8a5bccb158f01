// A plain stack of reusable objects, and the lists that are borrowed from one for a moment. Main thread only.
#pragma once
#include "stage/core/error.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace kestrevan::platform {

template <class T> class ObjectPool {
public:
    using Action = std::function<void(T&)>;

    explicit ObjectPool(Action onGet = {}, Action onRelease = {})
        : m_ActionOnGet(std::move(onGet))
        , m_ActionOnRelease(std::move(onRelease)) {}

    // The element given back last, or a new one.
    std::shared_ptr<T> Get() {
        std::shared_ptr<T> element;
        if (m_Stack.empty()) {
            element = std::make_shared<T>();
            ++m_countAll;
        } else {
            element = std::move(m_Stack.back());
            m_Stack.pop_back();
        }
        if (m_ActionOnGet) m_ActionOnGet(*element);
        return element;
    }

    // None at all is a null reference.
    void Release(const std::shared_ptr<T>& element) {
        if (!element) throw stage::NullReference("there is no element to take into the pool");
        if (std::find(m_Stack.begin(), m_Stack.end(), element) != m_Stack.end()) {
            stage::logError("Internal error. Trying to destroy object that is already released to pool.");
            return;
        }
        if (m_ActionOnRelease) m_ActionOnRelease(*element);
        m_Stack.push_back(element);
    }

    // How many this pool has made.
    int countAll() const { return m_countAll; }
    int countActive() const { return m_countAll - countInactive(); }
    int countInactive() const { return int(m_Stack.size()); }

private:
    std::vector<std::shared_ptr<T>> m_Stack;
    Action m_ActionOnGet;
    Action m_ActionOnRelease;
    int m_countAll = 0;
};

template <class T> class ListPool {
public:
    using List = std::vector<T>;

    // An empty list, with the room that its last user gave it.
    static std::shared_ptr<List> Get() { return s_ListPool().Get(); }
    static void Release(const std::shared_ptr<List>& list) { s_ListPool().Release(list); }

private:
    struct Pool : ObjectPool<List> {
        Pool() : ObjectPool<List>(nullptr, [](List& list) { list.clear(); }) {}
    };
    static Pool& s_ListPool() { return stage::ofApp<Pool>(); }
};

} // namespace kestrevan::platform
