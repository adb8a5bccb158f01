// A developer's window is made of models, which gather figures, and views, which show those of one of them.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace diagnostics {

class IModel {
public:
    virtual ~IModel() = default;

    // Whether somebody looks: what is dear to gather waits for that.
    bool Enable() const { return m_isEnable; }
    void setEnable(bool enable) {
        if (std::exchange(m_isEnable, enable) != enable) enable ? OnEnable() : OnDisable();
    }

    virtual void OnEnable() {}
    virtual void OnDisable() {}
    virtual void Init() {}
    virtual void Update() {}

private:
    bool m_isEnable = false;
};

// Those of one window, one of each class.
class Models {
public:
    // Made in this order; after that, all of them begin.
    template <class... Made> void make() {
        (m_allModels.push_back(std::make_shared<Made>()), ...);
        for (const auto& model : m_allModels) model->Init();
    }
    // None when the window has no such model.
    template <class T> std::shared_ptr<T> GetModel() const {
        for (const auto& model : m_allModels)
            if (typeid(*model) == typeid(T)) return std::static_pointer_cast<T>(model);
        return nullptr;
    }
    void Update() const {
        for (const auto& model : m_allModels) model->Update();
    }
    // Gives every view below the window's root its model, also those that are hidden.
    void initViews(const stage::SceneObject& root) const;

private:
    std::vector<std::shared_ptr<IModel>> m_allModels;
};

class IViewInit {
public:
    virtual ~IViewInit() = default;
    virtual void Init(const Models& models) = 0;
};

// Reads its model from its first frame on. One that already stands in a window when it is made has none when it wakes.
template <class TModel> class IView : public stage::Script, public IViewInit {
public:
    std::shared_ptr<TModel> Model;

    void Init(const Models& models) override { Model = models.GetModel<TModel>(); }
};

inline void Models::initViews(const stage::SceneObject& root) const {
    for (const auto& view : root.componentsBelow<IViewInit>(true)) view->Init(*this);
}

} // namespace diagnostics
