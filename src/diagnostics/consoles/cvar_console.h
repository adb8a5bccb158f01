// Calls functions and sets variables by hand: a tab for each group of them, and in it a panel for each kind.
#pragma once
#include "diagnostics/consoles/cvar_entries.h"
#include "diagnostics/quick_taps.h"
#include "stage/ui/dropdown.h"
#include <array>
#include <deque>

namespace diagnostics {

class cVarDebugConsoleManager : public foundation::BehaviourSingleton<cVarDebugConsoleManager> {
public:
    enum Kind { functions, switches, values };
    // Stays where it is.
    struct Group {
        std::string name;
        stage::Ref<stage::Button> tab;
        std::array<stage::Ref<stage::SceneObject>, 3> panels; // by kind
    };

    void showDebugCanvas();
    void showPanel(Group& group, Kind kind);
    void onDropdownChanged(int value) { showPanel(*m_currentGroup, Kind(value)); }
    void onCloseButtonClicked();

    const stage::Ref<stage::SceneObject>& canvas() const { return m_cVarDebugCanvas; }
    const std::deque<Group>& groups() const { return m_groups; }

protected:
    void OnInitialize() override;

private:
    Group& groupOf(const std::string& name);
    void addControl(const cVarEntry& entry);

    stage::Ref<stage::SceneObject> m_cVarDebugCanvas, m_window, m_mainPanel, m_currentActivePanel;
    stage::Ref<stage::Dropdown> m_dropDown;
    stage::Ref<stage::Text> m_indicateTextBox;
    std::deque<Group> m_groups;
    Group* m_currentGroup = nullptr;
};

struct cVarDebugTrigger : QuickTaps {
    void onStart() override;
    void Open() override { cVarDebugConsoleManager::Instance()->showDebugCanvas(); }
};

void addCVarConsole();

} // namespace diagnostics
