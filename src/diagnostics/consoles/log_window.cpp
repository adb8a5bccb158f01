/*
 * Builds the windows that show a log and handles their clicks, searches and drags. buildLogWindow
 * fills the public members and onWake connects handlers to them, so they must be set by the time
 * the window wakes. The level buttons and the search change m_filter, then have the list that
 * shown() returns hide or show its rows by it. A subclass supplies that list, for which addLogList
 * makes the scroll view below the tools.
 */
#include "diagnostics/consoles/log_window.h"
#include "diagnostics/look.h"
#include "stage/ui/canvas.h"

namespace diagnostics {
namespace {

// buildLogWindow adds a button for each row in this order, and onWake and SwitchLogLevelFilter
// pair rows and buttons by index.
constexpr struct {
    LogLevel level;
    const char* name;
    stage::Color color;
} levels[] = {{LogLevel::Info, "Info", {0.5f, 0.62f, 0.75f, 1}},
              {LogLevel::Warning, "Warnings", {1, 0.68f, 0, 1}},
              {LogLevel::Error, "Errors", {0.99f, 0.16f, 0.33f, 1}}};

} // namespace

void LogWindow::onWake() {
    m_titleBar->add<stage::EventTrigger>()->on(stage::PointerEvent::drag).add({this, &LogWindow::OnDrag});
    m_closeButton->clicked.add({this, &LogWindow::OnCloseClicked});
    m_searchButton->clicked.add({this, &LogWindow::OnSearchClicked});
    onReturn(m_searchInput, [this] { OnSearchClicked(); });
    m_clearButton->clicked.add({this, &LogWindow::OnClearClicked});
    for (std::size_t i = 0; i < m_levelButtons.size(); ++i)
        m_levelButtons[i]->clicked.add([this, i] { SwitchLogLevelFilter(levels[i].level); });
}

// The pointer moves in pixels of the screen, the window in units of the canvas: at a scale factor
// of 2, a drag of 10 pixels moves it by 5 units, which keeps it under the finger.
void LogWindow::OnDrag(stage::PointerData& data) {
    m_window->setAnchoredPosition(m_window->anchoredPosition() +
                                  data.delta / stage::Canvas::rootOf(*object())->scaleFactor());
}

// Text takes effect here, not while it is typed. An empty one ends the search, and rows depend on
// their level alone again.
void LogWindow::OnSearchClicked() {
    m_filter.m_textFilter = m_searchInput->text();
    shown().Refresh(m_filter);
}

void LogWindow::SwitchLogLevelFilter(LogLevel level) {
    // erase returns how many it removed. With all levels on, the first click on "Warnings" removes
    // 1, so shows is false; the next removes 0, so shows is true and the level goes back in.
    const bool shows = !m_filter.m_levelFilter.erase(level);
    if (shows) m_filter.m_levelFilter.insert(level);
    for (std::size_t i = 0; i < m_levelButtons.size(); ++i)
        if (levels[i].level == level) m_levelButtons[i]->object()->find("Mask")->setActive(shows);
    shown().Refresh(m_filter);
}

void onReturn(const stage::Ref<stage::InputField>& field, std::function<void()> action) {
    field->submitted.add([field, action = std::move(action)](const std::string&) {
        action();
        field->beginEdit(); // the next may follow at once
    });
}

// The margin at either end of a side is 0.35 of its length less 230: 120 for a side of 1000 units,
// 330 for one of 1600.
stage::Ref<stage::SceneObject> addConsole(const stage::Ref<stage::SceneObject>& root) {
    const auto panel = look::panel("Window", root);
    // The longer side of the screen leaves more room beside it.
    look::place(panel->rect(), {0.35f, 0.35f}, {-230, -230}, {0.65f, 0.65f}, {230, 230});
    const auto column = panel->object()->add<stage::VerticalLayout>();
    column->setPadding({14, 14, 10, 14});
    column->set(&stage::LineLayoutValues::spacing, 8);
    // Otherwise the title and the tools would take a share of the spare height, which is meant for
    // the list.
    column->set(&stage::LineLayoutValues::childForceExpandHeight, false);
    return panel->object();
}

void buildLogWindow(LogWindow& window, const char* title) {
    const auto console = addConsole(window.object());
    window.m_window = console->component<stage::RectTransform>();

    window.m_titleBar = look::row("Title", console);
    window.m_titleBar->add<stage::Image>()->setColor(stage::Color::clear); // where a finger takes the window
    look::title(title, window.m_titleBar);
    window.m_closeButton = app::look::closeButton(window.m_titleBar, look::ink);
    look::wish(window.m_closeButton->object(), look::controlHeight, look::controlHeight);

    window.m_tools = look::row("Tools", console);
    window.m_searchInput = look::inputField("ConsoleSearchInput", window.m_tools, "Text or pattern");
    window.m_searchButton = look::button("Search", window.m_tools, "Search");
    look::wish(window.m_searchButton->object(), 76, look::controlHeight);
    for (const auto& [level, name, color] : levels) {
        const auto button = look::button(name, window.m_tools, name);
        look::wish(button->object(), level == LogLevel::Info ? 60 : 92, look::controlHeight);
        // SwitchLogLevelFilter finds the plate by this name. It starts out visible, as a new
        // LogFilter shows all levels.
        const auto mask = app::look::plate("Mask", button->object(), {color.r, color.g, color.b, 0.3f}, 5);
        mask->rect().stretch();
        // The plate covers the whole button and would take its clicks.
        mask->setRaycastTarget(false);
        mask->object()->setSiblingIndex(0); // behind the name
        window.m_levelButtons.push_back(button);
    }
    window.m_clearButton = look::button("Clear", window.m_tools, "Clear");
    look::wish(window.m_clearButton->object(), 66, look::controlHeight);
}

stage::Ref<LogList> addLogList(const stage::Ref<stage::SceneObject>& parent) {
    const auto view = look::list("Lines", parent, LogList::spacing);
    view->object()->component<stage::Image>()->setColor({0.03f, 0.04f, 0.06f, 0.85f}); // red letters on a red house
    view->content->object()->component<stage::VerticalLayout>()->setPadding({10, 4, 6, 8});
    const auto room = view->object()->add<stage::LayoutElement>();
    // However many rows there are, the list asks for no height of its own and grows into what is
    // left.
    room->set(&stage::LayoutElementValues::preferredHeight, 0);
    room->set(&stage::LayoutElementValues::flexibleHeight, 1);
    return view->object()->add<LogList>();
}

} // namespace diagnostics
