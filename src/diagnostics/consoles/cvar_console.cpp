/*
 * Turns the entries of cVarDebugFuncSheet into a window of buttons, switches and text fields that
 * call them. addCVarConsole has to register the template before the manager initializes, as
 * OnInitialize loads it by its path and finds its parts by name. OnInitialize then passes both
 * lists of the sheet through addControl, which gets the tab from groupOf and picks the panel by
 * the kind of the entry's call. From then on a tab, the dropdown and showDebugCanvas all lead to
 * showPanel, which keeps one panel visible and m_currentGroup in step with it.
 */
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/consoles/log_window.h"
#include "diagnostics/look.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/ui_runtime.h"

namespace diagnostics {
namespace {

constexpr const char* canvasPath = "cVarDebugConsoleCanvas";

// Value has to be exactly one of the variant's argument types: a std::string fits, a string
// literal would not compile. If the entry holds another of them, std::get throws, and does so
// inside the guard.
template <class... Value> void perform(const cVarEntry& entry, const Value&... value) {
    stage::guard(entry.meta.Name, [&] { std::get<cVarCall<Value...>>(entry.call)(value...); });
}

// The action runs when the edit ends, so text that is half typed calls nothing.
void addField(const cVarEntry& entry, const stage::Ref<stage::SceneObject>& panel, stage::ContentType content,
              std::function<void(const std::string&)> act) {
    const auto field = look::inputField(entry.meta.Name.c_str(), panel, entry.meta.Name.c_str());
    field->contentType = content;
    field->endEdit.add(std::move(act));
}

} // namespace

void cVarDebugConsoleManager::OnInitialize() {
    const auto canvas = stage::loadAsset<stage::Template>(canvasPath)->root.get();
    m_cVarDebugCanvas = stage::copy(canvas, ui::UiRuntime::Instance()->UiRoot);
    m_window = m_cVarDebugCanvas->find("Window");
    m_mainPanel = m_window->find("mainPanel");
    const auto title = m_window->find("Title");
    m_indicateTextBox = title->find("cVarIndicateText")->component<stage::Text>();
    m_dropDown = title->find("cVarTypeDropdown")->component<stage::Dropdown>();
    m_dropDown->valueChanged.add({this, &cVarDebugConsoleManager::onDropdownChanged});
    title->find("cVarDebugClose")
        ->component<stage::Button>()
        ->clicked.add({this, &cVarDebugConsoleManager::onCloseButtonClicked});

    closeWithGame(*this, [](cVarDebugConsoleManager& console) { console.onCloseButtonClicked(); });

    // Makes "Common" the first group, the one showDebugCanvas opens, even if no entry belongs to
    // it. It has to be set before the first showPanel, which recolours the tab of m_currentGroup.
    m_currentGroup = &groupOf("Common");
    // The sheet is read this once: an entry added to it later gets no control.
    const auto& sheet = cVarDebugFuncSheet::Instance();
    for (const auto* source : {&sheet.m_allTaggedMethods, &sheet.m_allMethodsFromCpp})
        for (const cVarEntry& entry : *source) addControl(entry);
}

// Finds a group by its exact name or makes it. The tab's handler and m_currentGroup keep a group's
// address, so groups must not move: a deque that grows at its end leaves them in place, a vector
// would not.
cVarDebugConsoleManager::Group& cVarDebugConsoleManager::groupOf(const std::string& name) {
    for (Group& group : m_groups)
        if (group.name == name) return group;
    Group& group = m_groups.emplace_back(Group{name, look::button(name.c_str(), m_mainPanel, name.c_str()), {}});
    group.tab->clicked.add([this, &group] {
        // This goes first: should setValue report a change, onDropdownChanged works on
        // m_currentGroup, which has to be this group by then.
        showPanel(group, functions);
        m_dropDown->setValue(functions);
    });
    for (auto& panel : group.panels) {
        const auto list = look::list("cVarDebugTabPanel", m_window, 8);
        look::wish(list->object(), -1, 0);
        list->object()->component<stage::LayoutElement>()->set(&stage::LayoutElementValues::flexibleHeight, 1);
        panel = list->object();
        panel->setActive(false);
    }
    return group;
}

// An engine's entry "Physics/gravity" that takes a float has index 4: it gets a decimal field
// among the values of the tab "Physics", and "9.5" written there calls it with 9.5f. The handlers
// hold copies of the entry, so they do not depend on the sheet's vectors.
void cVarDebugConsoleManager::addControl(const cVarEntry& entry) {
    const Group& group = groupOf(entry.meta.Group);
    const char* const name = entry.meta.Name.c_str();
    const auto panel = [&](Kind kind) { return group.panels[kind]->component<stage::ScrollView>()->content->object(); };
    // Of the text that was written; one that is no number calls nothing.
    const auto number = [&]<class Number>(stage::ContentType content, Number) {
        addField(entry, panel(values), content, [entry](const std::string& text) {
            if (const auto value = stage::tryParse<Number>(text)) perform(entry, *value);
        });
    };
    // The cases follow the order of the types in cVarEntry::call, so a type inserted there shifts
    // the numbers here.
    switch (entry.call.index()) {
    case 0:
        return look::button(name, panel(functions), name)->clicked.add([entry] { perform(entry); });
    case 1:
        return look::toggle(name, panel(switches), name)->valueChanged.add([entry](bool on) { perform(entry, on); });
    case 2:
        return addField(entry, panel(values), stage::ContentType::standard,
                        [entry](const std::string& text) { perform(entry, text); });
    case 3:
        // The second argument only names the type to parse; its value is not used.
        return number(stage::ContentType::integer, std::int32_t());
    case 4:
        return number(stage::ContentType::decimal, float());
    }
}

void cVarDebugConsoleManager::showDebugCanvas() {
    m_cVarDebugCanvas->setActive(true);
    showPanel(m_groups.front(), functions);
    m_dropDown->setValue(functions);
}

void cVarDebugConsoleManager::showPanel(Group& group, Kind kind) {
    if (m_currentActivePanel) m_currentActivePanel->setActive(false);
    m_currentActivePanel = group.panels[kind];
    m_currentActivePanel->setActive(true);
    // The old tab loses its colour before the new one gets it, so choosing the current group again
    // leaves its tab marked.
    m_currentGroup->tab->targetGraphic()->setColor(look::raised);
    m_currentGroup = &group;
    group.tab->targetGraphic()->setColor(look::chosen);
    m_indicateTextBox->setText(group.name);
}

// Only hides the canvas: groups and controls stay for the next showDebugCanvas.
void cVarDebugConsoleManager::onCloseButtonClicked() {
    m_cVarDebugCanvas->setActive(false);
    stage::log("close canvas");
}

void cVarDebugTrigger::onStart() {
    QuickTaps::onStart();
    button->clicked.add([] { stage::log("cvar click"); });
}

void addCVarConsole() {
    look::addWindow(canvasPath, [](const auto& root) {
        const auto window = addConsole(root);
        const auto title = look::row("Title", window);
        look::title("Variables", title);
        look::text("cVarIndicateText", title, "", look::quietInk);
        const auto kinds = look::dropdown("cVarTypeDropdown", title);
        // In the order of Kind, because onDropdownChanged casts the chosen index to it: 2 becomes
        // values.
        kinds->setOptions({{"Functions", {}}, {"Switches", {}}, {"Values", {}}});
        look::wish(kinds->object(), 160, look::controlHeight);
        const auto close = app::look::closeButton(title, look::ink);
        // OnInitialize looks for the button by this name.
        close->object()->name = "cVarDebugClose";
        look::wish(close->object(), look::controlHeight, look::controlHeight);
        const auto tabs = look::part("mainPanel", window)->template add<stage::GridLayout>();
        tabs->set(&stage::GridLayoutValues::cellSize, {150, look::controlHeight});
        tabs->set(&stage::GridLayoutValues::spacing, {8, 8});
    });
    offerTrigger<cVarDebugTrigger>("Variables");
}

} // namespace diagnostics
