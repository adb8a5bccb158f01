// What the windows with a log have in common: levels to choose, a search, and a title by which they are moved.
#pragma once
#include "diagnostics/consoles/log_list.h"
#include "stage/ui/button.h"
#include "stage/ui/input_field.h"
#include <functional>

namespace diagnostics {

class LogWindow : public stage::Script {
public:
    stage::Ref<stage::RectTransform> m_window;
    stage::Ref<stage::SceneObject> m_titleBar, m_tools;
    stage::Ref<stage::Button> m_closeButton, m_searchButton, m_clearButton;
    stage::Ref<stage::InputField> m_searchInput;
    std::vector<stage::Ref<stage::Button>> m_levelButtons; // info, warning, error

    void onWake() override;

    void OnDrag(stage::PointerData& data);
    void OnCloseClicked() { object()->setActive(false); }
    void OnSearchClicked();
    void OnClearClicked() { Clear(); }
    void SwitchLogLevelFilter(LogLevel level);

    const LogFilter& filter() const { return m_filter; }

protected:
    // The list that is shown.
    virtual LogList& shown() const = 0;
    virtual void Clear() { shown().Clear(); }

private:
    LogFilter m_filter;

    DESCRIBE(LogWindow, m_window, m_titleBar, m_tools, m_closeButton, m_searchButton, m_clearButton, m_searchInput,
             m_levelButtons)
};

// When the player ends the text with the return key.
void onReturn(const stage::Ref<stage::InputField>& field, std::function<void()> action);

// A column on dark glass in the middle of the screen.
stage::Ref<stage::SceneObject> addConsole(const stage::Ref<stage::SceneObject>& root);
// Fills what the window needs into the root of its template. What follows is put below its tools.
void buildLogWindow(LogWindow& window, const char* title);
// Takes the room that the window has left.
stage::Ref<LogList> addLogList(const stage::Ref<stage::SceneObject>& parent);

} // namespace diagnostics
