/*
 * Builds the profiler's window as a tree of objects and hands the views and managers the parts
 * they work with: buttons, texts, sprites and images. build starts with the scripts on the root,
 * as later steps store parts in them, and then makes two panels, the full one and a small one with
 * a title and two buttons. The helpers that lay out figures answer their texts in the figures'
 * order, and the views keep these in m_texts.
 */
#include "diagnostics/profiler/window.h"
#include "diagnostics/look.h"
#include "diagnostics/profiler/info_views.h"
#include "diagnostics/profiler/profiler_main_view.h"
#include "diagnostics/profiler/profiler_monitor_manager.h"
#include "diagnostics/value_bars.h"
#include "stage/scene/resources.h"

namespace diagnostics {
namespace {

using namespace stage;
using look::Parent;

// Inside its margins the window has 664 - 2 * 12 = 640 for bars and pages. lessHeight is the
// headline's height as well as the list's, so the list shows just the headline until it grows or
// is scrolled.
constexpr float width = 664, margin = 12, gap = 8, inner = width - 2 * margin, lessHeight = 392;

Asset<Sprite> sprite(const char* name) { return loadAsset<Sprite>(std::string("Textures/") + name); }

// A slider only for show, over the part of the ground between from and to, which are shares of its
// width.
Ref<Slider> addSlider(const Parent& ground, float from, float to, Direction direction) {
    const auto slider = look::part("Slider", ground)->add<Slider>();
    look::place(slider->rect(), {from, 0}, {}, {to, 1}, {});
    const auto fill = look::part("Fill", slider->object())->add<Image>();
    fill->setRaycastTarget(false);
    slider->setInteractable(false);
    slider->setDirection(direction);
    slider->setFillRect(&fill->rect());
    return slider;
}

// Between the caption and the value of a row.
void addValueBar(const Parent& row, int variant) {
    // 140 wide and 6 high, ending 210 before the row's right edge to leave room for the value and
    // the standard.
    const auto ground = app::look::plate("Bar", row, look::raised, 3);
    ground->setRaycastTarget(false);
    look::place(ground->rect(), {1, 0.5f}, {-350, -3}, {1, 0.5f}, {-210, 3});
    const auto object = ground->object();
    // Finds the texts by name among the row's children, so addFigure must have made them before; a
    // figure without a standard has no such child and must not come here.
    const auto begin = [&](ValueBar& bar) {
        bar.m_contentValue = row->find("Value");
        bar.m_standardValue = row->find("Standard");
        bar.progress_fill_green = sprite("Ui/progress_fill_green");
        bar.progress_fill_red = sprite("Ui/progress_fill_red");
    };
    // The other kind divides by its variant, so 0 has to take this one: a single slider that fills
    // from the left.
    if (!variant) {
        const auto bar = object->add<profilerProgressScript>();
        begin(*bar);
        const auto slider = addSlider(object, 0, 1, Direction::leftToRight);
        bar->m_slider = slider->object();
        bar->m_fill = slider->fillRect()->object();
        return;
    }
    const auto bar = object->add<profilerProgressScriptMiddleType>();
    begin(*bar);
    bar->variant = variant;
    // The halves meet in the middle and fill away from it, the left one towards the left.
    const auto left = addSlider(object, 0, 0.5f, Direction::rightToLeft),
               right = addSlider(object, 0.5f, 1, Direction::leftToRight);
    bar->m_slider_left = left->object();
    bar->m_fill_left = left->fillRect()->object();
    bar->m_slider_right = right->object();
    bar->m_fill_right = right->fillRect()->object();
}

// Answers the text of its value.
Ref<Text> addFigure(const Parent& row, const ProfilerFigure& figure, bool besideStandards) {
    // All cells stretch over the whole row and are kept apart by their alignment alone: the
    // caption at the left, value and standard at the right.
    const auto cell = [&](const char* name, const char* content, const Color& color, TextAnchor anchor) {
        const auto text = look::text(name, row, content, color, anchor);
        text->rect().stretch();
        text->set(&TextSettings::horizontal, HorizontalWrap::overflow);
        return text;
    };
    cell("Caption", figure.caption, look::quietInk, TextAnchor::middleLeft);
    if (*figure.standard) cell("Standard", figure.standard, look::quietInk, TextAnchor::middleRight);
    // The dash stands until a figure is written; ValueBar::onLateUpdate skips it, so it gets no
    // colour.
    const auto value = cell("Value", "-", look::ink, TextAnchor::middleRight);
    // Ends 88 short of the right edge, where the standard has its place.
    if (besideStandards) value->rect().setOffsetMax({-88, 0});
    return value;
}

// One below the other in columns, which fill the parent.
FigureTexts addFigures(const Parent& parent, const ProfilerFigures& figures, int columns, bool bars = false) {
    // Rounded up: 5 figures in 2 columns make (5 + 2 - 1) / 2 = 3 rows, three figures in the first
    // column and two in the second. Without figures rows may be 0, but then nothing divides by it.
    const int rows = (int(figures.size()) + columns - 1) / columns;
    // The index comes from the address, so the argument must be an element of figures itself and
    // not a copy; the loops below go by reference for this.
    const auto columnOf = [&](const ProfilerFigure& figure) { return int(&figure - figures.data()) / rows; };
    FigureTexts texts;
    for (const ProfilerFigure& figure : figures) {
        const int column = columnOf(figure), line = int(texts.size()) % rows;
        const auto row = look::part(figure.name, parent);
        look::place(*row->component<RectTransform>(),
                    {float(column) / float(columns), 1 - float(line + 1) / float(rows)}, {margin, 0},
                    {float(column + 1) / float(columns), 1 - float(line) / float(rows)}, {-margin, 0});
        // Asked for the whole column, so that values stand in line even in rows that have no
        // standard of their own.
        const bool besideStandards = std::ranges::any_of(
            figures, [&](const ProfilerFigure& other) { return *other.standard && columnOf(other) == column; });
        texts.push_back(addFigure(row, figure, besideStandards));
        if (bars && *figure.standard) addValueBar(row, figure.variant);
    }
    return texts;
}

void addHeadline(const Parent& content, const Ref<ProfilerMainView>& main) {
    const auto headline = look::part("ProfilerMainContentView", content);
    headline->component<RectTransform>()->setSizeDelta({0, lessHeight});
    const auto view = headline->add<ProfilerMainContentView>();
    view->m_main = main;
    const auto graph = look::part("FPSGraph", headline)->add<Image>();
    look::place(graph->rect(), {0, 1}, {166, -130}, {1, 1}, {0, 0});
    main->FPSGraph = graph;
    view->FPS = look::text("FPS", headline, "0", look::accent, TextAnchor::middleCenter);
    view->FPS->set(&TextSettings::size, 48);
    look::place(view->FPS->rect(), {0, 1}, {0, -90}, {0, 1}, {150, -10});
    const auto unit = look::text("Unit", headline, "frames a second", look::quietInk, TextAnchor::middleCenter);
    look::place(unit->rect(), {0, 1}, {0, -120}, {0, 1}, {150, -84});
    const auto figures = look::part("Figures", headline);
    // Starts 142 below the top, 12 under the graph. It is wider than the headline by a margin at
    // each side, which takes back the margin that addFigures leaves beside each row.
    look::place(*figures->component<RectTransform>(), {0, 0}, {-margin, 0}, {1, 1}, {margin, -142});
    view->m_texts = addFigures(figures, headlineFigures(), 2);
}

// The number is an index into profilerSections() and must lie within it. The section is built
// open, with its full height and the arrow for shown content.
void addSection(const Parent& content, const Ref<ProfilerMainView>& main, int number) {
    const ProfilerSection& section = profilerSections()[std::size_t(number)];
    const auto object = app::look::plate(section.name, content, {1, 1, 1, 0.02f}, 10)->object();
    object->component<RectTransform>()->setSizeDelta({0, section.height});
    const auto view = object->add<ProfilerSectionView>();
    view->m_main = main;
    view->m_section = number;
    view->isShowContent = sprite("builtin_images/DropdownArrow");
    view->isNotShowContent = sprite("Ui/Dir_arrow");

    const auto header = look::part("Header", object);
    look::place(*header->component<RectTransform>(), {0, 1}, {0, -ProfilerSectionView::closedHeight}, {1, 1}, {});
    const auto arrow = look::part("Arrow", header)->add<Image>();
    arrow->setSprite(view->isShowContent);
    arrow->setColor(look::accent);
    look::place(arrow->rect(), {0, 0.5f}, {margin, -12}, {0, 0.5f}, {margin + 24, 12});
    const auto title = look::text("Title", header, section.title);
    title->rect().stretch();
    title->rect().setOffsetMin({margin + 34, 0});
    // The header has no picture of its own, so the title takes the taps for the button.
    title->setRaycastTarget(true);
    view->ShowContent = header->add<Button>();
    view->ShowContent->setTargetGraphic(title);

    view->m_ContentBar = look::part("Content", object);
    look::place(*view->m_ContentBar->component<RectTransform>(), {0, 0}, {0, 4}, {1, 1},
                {0, -ProfilerSectionView::closedHeight + 4});
    view->m_texts = addFigures(view->m_ContentBar, section.figures, 1, section.bars);
}

void addProfilerContent(const Parent& window, const Ref<ProfilerMainView>& main) {
    const auto list = look::list("ProfilerContent", window, gap);
    list->rect().setSizeDelta({inner, lessHeight});
    const auto content = list->content->object();
    content->name = "ScrollContent";
    content->component<VerticalLayout>()->set(&LineLayoutValues::childControlHeight, false);
    addHeadline(content, main);
    for (int i = 0; i < int(profilerSections().size()); ++i) addSection(content, main, i);
}

// As high as the headline with the bar below it.
void addInfo(const char* name, const Parent& window, void (*add)(const Parent& column)) {
    const auto info = look::part(name, window);
    info->component<RectTransform>()->setSizeDelta({inner, lessHeight + gap + look::controlHeight});
    const auto column = look::part("Facts", info);
    // No height at first, and hung from the top by the pivot below, so that the facts grow
    // downwards.
    look::place(*column->component<RectTransform>(), {0, 1}, {}, {1, 1}, {});
    column->component<RectTransform>()->setPivot({0.5f, 1});
    add(look::column(column, int(margin), 16));
    // Hidden, as addMainView marks the first tab, that of the profiler's list, as selected.
    info->setActive(false);
}

Ref<SceneObject> addBar(const char* name, const Parent& parent) {
    const auto bar = look::row(name, parent, gap);
    bar->component<RectTransform>()->setSizeDelta({inner, look::controlHeight});
    return bar;
}

Ref<Button> addSmallButton(const char* name, const Parent& bar, const char* sign) {
    const auto button = look::button(name, bar, sign);
    app::look::labelOf(button)->set(&TextSettings::maxSize, 30);
    look::wish(button->object(), look::controlHeight, look::controlHeight);
    return button;
}

Ref<Button> addTab(const char* name, const Parent& bar, const Asset<Sprite>& ground) {
    const auto tab = look::button(name, bar, "");
    const auto image = tab->object()->component<Image>();
    image->setColor(look::accent);
    image->setSprite(ground);
    image->setPixelsPerUnitMultiplier(4);
    return tab;
}

// The manager must have its m_drag already, which is passed on here. The window's column lays the
// children out in the order they are added: tabs, list, pages, bottom bar.
void addMainView(const Parent& window, const Ref<ProfilerMonitorManager>& manager) {
    const auto main = window->add<ProfilerMainView>();
    main->m_drag = manager->m_drag;
    main->spriteSelected = sprite("Ui/Plate");
    main->spriteNotSelected = sprite("Ui/PlateRim");
    main->spriteShowMore = sprite("builtin_images/DropdownArrow");
    main->spriteShowLess = sprite("Ui/Dir_arrow");

    const auto tabs = addBar("Tabs", window);
    main->m_btnProfilerInfo = addTab("BtnProfilerInfo", tabs, main->spriteSelected);
    main->m_btnServerInfo = addTab("BtnServerInfo", tabs, main->spriteNotSelected);
    main->m_btnDeviceInfo = addTab("BtnDeviceInfo", tabs, main->spriteNotSelected);
    manager->m_btnShrink = addSmallButton("BtnShrink", tabs, "–");
    manager->m_btnClose = addSmallButton("BtnClose", tabs, "×");

    addProfilerContent(window, main);
    addInfo("ServerInfoContent", window, addServerInfo);
    addInfo("DeviceInfoContent", window, addDeviceInfo);

    const auto bottom = addBar("ProfilerBottomBar", window);
    main->m_btnShowMoreOrLess = look::button("BtnShowMoreOrLess", bottom, "More");
    const auto arrow = look::part("Arrow", main->m_btnShowMoreOrLess->object())->add<Image>();
    arrow->setRaycastTarget(false);
    arrow->object()->setSiblingIndex(0);
    look::place(arrow->rect(), {0, 0.5f}, {margin, -11}, {0, 0.5f}, {margin + 22, 11});
    manager->m_btnStartLuaProfiler = look::button("BtnStartLuaProfiler", bottom, "Start Lua Profiler");
    manager->m_btnExportData = look::button("BtnExportData", bottom, "Export Data");
    manager->m_btnRevealFolder = look::button("BtnRevealFolder", bottom, "Reveal Folder");
}

// What is below a corner of the screen.
void fromUpperLeft(RectTransform& rect, Vector2 pivot, Vector2 place) {
    rect.setAnchor({0, 1});
    rect.setPivot(pivot);
    rect.setAnchoredPosition(place);
}

void build(const Ref<SceneObject>& root) {
    const auto manager = root->add<ProfilerMonitorManager>();
    const auto drag = root->add<FrameStatsDrag>();
    manager->m_drag = drag;
    drag->m_canvasTransform = root->component<RectTransform>();
    const auto profiler = look::filling("Profiler", root);

    const auto main = look::panel("ProfilerMain", profiler)->object();
    drag->m_profilerMain = main->component<RectTransform>();
    drag->m_profilerMain->setSizeDelta({width, 0});
    // The pivot is the middle of the upper edge, so x is 664 / 2 + 12 = 344 for a left edge at 12,
    // where the small panel has its own.
    fromUpperLeft(*drag->m_profilerMain, {0.5f, 1}, {width / 2 + margin, -margin});
    look::column(main, int(margin), gap);
    // Tabs, pages and bar set their own heights, which the layout must leave as they are.
    main->component<VerticalLayout>()->set(&LineLayoutValues::childControlHeight, false);
    addMainView(main, manager);

    const auto shrink = look::panel("ProfilerShrink", profiler)->object();
    drag->m_profilerShrink = shrink->component<RectTransform>();
    drag->m_profilerShrink->setSizeDelta({240, look::controlHeight + 2 * margin});
    fromUpperLeft(*drag->m_profilerShrink, {0, 1}, {margin, -margin});
    const auto bar = look::row("Bar", shrink);
    look::place(*bar->component<RectTransform>(), {0, 0}, {margin, margin}, {1, 1}, {-margin, -margin});
    look::text("Title", bar, "Profiler", look::accent);
    manager->m_btnFullScreen = addSmallButton("BtnFullScreen", bar, "+");
    manager->m_btnClose_shrinkView = addSmallButton("BtnClose", bar, "×");
}

} // namespace

void addProfilerWindow() { look::addWindow("FrameStatsNewCanvas", build); }

} // namespace diagnostics
