/*
 * Builds the monitor's window in code: each helper makes a block, adds the script that runs it and
 * hands that script its widgets. Panels either stand in one of two fixed columns or are placed by
 * BesideColumns in the room that is left. Many object names matter, as MonitorManager and the
 * views look up panels, rows and texts by them. The lists of details are made before the toggles
 * that open them, and the manager gets its buttons as the blocks with them are built.
 */
#include "diagnostics/monitor/window.h"
#include "diagnostics/look.h"
#include "diagnostics/monitor/debug_view.h"
#include "diagnostics/monitor/detail_panel_view.h"
#include "diagnostics/monitor/device_views.h"
#include "diagnostics/monitor/fps_view.h"
#include "diagnostics/monitor/heatmap.h"
#include "diagnostics/monitor/hud_drag.h"
#include "diagnostics/monitor/memory_view.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "diagnostics/monitor/network_view.h"
#include "diagnostics/monitor/occlusion_buffer.h"
#include "diagnostics/monitor/render_info.h"
#include "diagnostics/monitor/render_model.h"
#include "diagnostics/profiler/info_views.h"
#include "diagnostics/profiler/seperate_profile_view.h"

namespace diagnostics {
namespace {

using namespace stage;
using look::Parent;

// The second column begins at 12 + 344 + 8 = 364, and what stands beside both at 716.
constexpr float edge = 12, gap = 8, columnWidth = 344, padding = 12;
constexpr float columnsHeight = 700; // what a phone that lies on its side has room for
constexpr float leastWidth = 540;    // of what stands beside the columns

// Beside the two columns on a screen that lies, over the second where that leaves too little room, and below them on a
// screen that stands: above those of its kind that show.
class BesideColumns : public Script {
public:
    float height = 0; // 0: all that is left
    // Each of these lifts this panel by its height and a gap while it is on, so they need a fixed
    // height, not 0.
    std::vector<Ref<BesideColumns>> below;

    void onEnable() override { place(); }
    void onUpdate() override { // else it stays where it was dragged
        // Dragging changes neither of the two values, so a panel snaps back only when its parent
        // is resized or a panel below it appears or goes.
        if (m_room != room() || m_bottom != bottom()) place();
    }

private:
    Vector2 room() const { return object()->parent()->component<RectTransform>()->size(); }
    // With only the device panel of 256 on, this is 12 + 256 + 8 = 276; the heat map's 60 and a
    // gap raise it to 344. Only heights count, so a lower panel that was dragged away still keeps
    // its place free.
    float bottom() const {
        float bottom = edge;
        for (const auto& other : below)
            if (other->on()) bottom += other->height + gap;
        return bottom;
    }
    void place() {
        // Both are noted here because onUpdate compares with them; if they were not, it would
        // place the panel again in each frame and undo any drag.
        m_room = room();
        m_bottom = bottom();
        const bool lies = m_room.x > m_room.y;
        // Two columns need 2 * 364 + 540 = 1268. A lying screen 1280 wide keeps both free, one
        // 1200 wide gives up the second, and a standing one uses the full width.
        const int columns = !lies ? 0 : m_room.x < 2 * (edge + columnWidth + gap) + leastWidth ? 1 : 2;
        // Two free columns give the corner (716, 12); a standing screen gives (12, 712), just
        // below the room kept for the columns.
        const Vector2 corner{edge + float(columns) * (columnWidth + gap), edge + (lies ? 0 : columnsHeight)};
        // With a height, both edges are tied to the bottom: 60 over a bottom of 276 reaches up to
        // 336. Without one, the upper edge is tied to the top and the panel stretches with the
        // screen.
        look::place(*object()->component<RectTransform>(), {0, 0}, {corner.x, m_bottom}, {1, height > 0 ? 0.0f : 1},
                    {-edge, height > 0 ? m_bottom + height : -corner.y});
    }

    Vector2 m_room;
    float m_bottom = 0;

    DESCRIBE(BesideColumns, height, below)
};

// A panel that can be dragged away.
Ref<SceneObject> panel(const char* name, const Parent& parent) {
    const auto panel = look::panel(name, parent)->object();
    panel->add<HUDDrag>();
    return panel;
}

// Pivot and anchor both lie in the upper left corner, so the upper edge stays put whatever height
// the panel gets. Column 1 with down 372 begins at (364, -384).
Ref<SceneObject> columnPanel(const char* name, const Parent& parent, int column, float down) {
    const auto made = panel(name, parent);
    RectTransform& rect = *made->component<RectTransform>();
    rect.setPivot({0, 1});
    rect.setAnchor({0, 1});
    rect.setSizeDelta({columnWidth, 0});
    rect.setAnchoredPosition({edge + float(column) * (columnWidth + gap), -edge - down});
    return look::column(made, int(padding), 2);
}

using Below = std::vector<Ref<BesideColumns>>;
Ref<SceneObject> besideColumns(const char* name, const Parent& parent, float height, const Below& below) {
    const auto made = panel(name, parent);
    const auto place = made->add<BesideColumns>();
    place->height = height;
    place->below = below;
    return made;
}

void addFrameRate(const Parent& parent) {
    const auto block = look::column(look::part("FPS", parent));
    const auto view = block->add<FPSView>();
    const auto line = look::row("Now", block);
    view->FPSText = look::text("FPS", line);
    view->FPSText->set(&TextSettings::size, 40);
    view->FPSText->setColor(look::accent);
    look::wish(view->FPSText->object(), 96, 46);
    look::text("Unit", line, "FPS", look::quietInk);
    view->SPFText = look::text("SPF", line, "", look::ink, TextAnchor::middleRight);
    look::wish(look::text("Milliseconds", line, "ms", look::quietInk)->object(), 28, look::lineHeight);
    view->FPSGraph = look::part("Graph", block)->add<Image>();
    // The graph lets the pointer through, so it does not get in the way of dragging the panel
    // under it.
    view->FPSGraph->setRaycastTarget(false);
    look::wish(view->FPSGraph->object(), -1, 72);
    const auto limits = look::row("Limits", block, 4);
    // The caption is also the name of the text that holds the value.
    const auto add = [&](const char* caption) {
        look::text("Caption", limits, caption, look::quietInk);
        return look::text(caption, limits);
    };
    view->MinFPSText = add("min");
    view->MaxFPSText = add("max");
    view->TargetFPS = add("target");
    view->VSync = add("vsync");
}

// "label", then five numbers.
Ref<SceneObject> memoryRow(const Parent& parent) {
    const auto row = look::row("Row", parent, 4);
    // A negative width marks the label, which is aligned left; the numbers have a fixed width and
    // are aligned right, so their digits line up from row to row.
    const auto add = [&](const char* name, float width) {
        const auto text =
            look::text(name, row, name, look::ink, width < 0 ? TextAnchor::middleLeft : TextAnchor::middleRight);
        text->set(&TextSettings::size, 17);
        look::wish(text->object(), width, 25);
        return text;
    };
    const auto item = row->add<MemoryDetailItem>();
    item->Label = add("Label", -1);
    app::look::shrinkToFit(item->Label, 10); // the engine's names can be long
    item->Usage = add("MB", 66);
    item->UsagePeak = add("Peak", 66);
    item->MallocSize = add("Alloc", 66);
    item->MallocCount = add("Count", 66);
    item->FreeCount = add("Freed", 66);
    return row;
}

Ref<SceneObject> addMemoryList(const Parent& parent, const Below& below) {
    const auto panel = besideColumns("MemoryDetailPanel", parent, 0, below);
    const auto view = panel->add<MemoryDetailView>();
    const auto bar = look::row("Bar", panel);
    // The bar takes the strip from 12 to 52 below the top, the head that from 56 to 82, and the
    // list begins at 84. A change to one height must be carried on to the others.
    look::place(*bar->component<RectTransform>(), {0, 1}, {padding, -padding - 40}, {1, 1}, {-padding, -padding});
    look::title("Memory", bar);
    view->ToggleSInterval = look::toggle("Growth", bar, "Growth over");
    look::wish(view->ToggleSInterval->object(), 150, 40);
    view->InputField = look::inputField("Interval", bar, "10");
    view->InputField->contentType = ContentType::integer;
    look::wish(view->InputField->object(), 60, 36);
    // The head is an ordinary row, so its columns match those of the list; memoryRow writes each
    // column's name as its first text, and that serves as the caption.
    const auto head = memoryRow(panel);
    look::place(*head->component<RectTransform>(), {0, 1}, {padding, -padding - 70}, {1, 1},
                {-padding - 14, -padding - 44});
    for (const auto& text : head->componentsBelow<Text>(true)) text->setColor(look::quietInk);
    // The head is not an entry of the list, so it must not keep the script of one.
    destroy(Ref<Component>(head->component<MemoryDetailItem>()));
    view->ScrollRect = look::list("List", panel);
    look::place(*view->ScrollRect->object()->component<RectTransform>(), {0, 0}, {padding, padding}, {1, 1},
                {-padding, -padding - 72});
    const auto templates = look::part("Templates", panel);
    // Hiding the parent and not the row itself keeps the row's own flag on, so a copy of it put
    // elsewhere can show.
    templates->setActive(false);
    view->DetailItem = memoryRow(templates)->component<MemoryDetailItem>();
    panel->setActive(false);
    return panel;
}

// fillNetworkStat finds the texts by these names, so a name changed here must be changed there
// too. The captions may change freely.
constexpr struct {
    const char *name, *caption;
    float width;
} networkColumns[] = {{"type", "Message", 245}, {"rpc", "Call", 75}, {"count", "Count", 110},
                      {"size", "Bytes", 200},   {"max", "Max", 100}, {"avg", "Average", 130},
                      {"avgPerSec", "B/s", 150}};
// The widths above add up to 1010: 245 + 75 + 110 + 200 + 100 + 130 + 150. At half scale the table
// takes 505.
constexpr float networkWidth = 1010, networkScale = 0.5f; // its rows are high, so they are shown smaller

Ref<SceneObject> networkRow(const char* name, const Parent& parent, const Color& color = look::ink) {
    const auto row = look::part(name, parent);
    RectTransform& rect = *row->component<RectTransform>();
    // The pivot is the lower left corner, so a row placed at -65 covers the strip from there up to
    // 0. The offsets in NetworkDetailView count on this.
    rect.setPivot({0, 0});
    rect.setSizeDelta({networkWidth, NetworkDetailView::ITEM_HEIGHT});
    float from = 0;
    for (const auto& [column, caption, width] : networkColumns) {
        const auto text =
            look::text(column, row, caption, color, from > 0 ? TextAnchor::middleRight : TextAnchor::middleLeft);
        text->set(&TextSettings::size, 30);
        // A text too long for its column runs on in one line and does not break into a second one.
        text->set(&TextSettings::horizontal, HorizontalWrap::overflow);
        // Each column starts where the last one ended: "count" runs from 245 + 75 = 320 to 430.
        look::place(text->rect(), {0, 0}, {from, 0}, {0, 1}, {from + width, 0});
        from += width;
    }
    return row;
}

// By so many rows.
void placeBelowTop(const Ref<SceneObject>& part, int rows) {
    // As a row hangs above its position, 1 puts it into the topmost strip, and 2 means -130, the
    // lower edge of the second strip.
    RectTransform& rect = *part->component<RectTransform>();
    rect.setAnchor({0, 1});
    rect.setAnchoredPosition({0, -float(rows) * NetworkDetailView::ITEM_HEIGHT});
}

// Its title stands above its place, the rows below.
void addNetworkSection(const char* name, const char* caption, const Parent& parent) {
    const auto section = look::part(name, parent);
    // Without a size, the section is just a point from which its title, summary and details are
    // measured.
    section->component<RectTransform>()->setSizeDelta({});
    // All four sections start out at the same place. The first refresh takes it from "totalSend"
    // and moves the others below.
    placeBelowTop(section, 2);
    const auto toggle = look::toggle("ShowDetailToggle", section, caption);
    // Details are listed only while this toggle is on, so they show from the start.
    toggle->setOn(true);
    RectTransform& rect = toggle->rect();
    rect.setPivot({0, 0});
    rect.setAnchoredPosition({});
    rect.setSizeDelta({networkWidth / 2, look::controlHeight});
    // The content is drawn at half size; 1 / 0.5 * 0.8 = 1.6 makes up for it, and the title ends
    // at 0.8 of its normal size.
    toggle->object()->setLocalScale(Vector3::one / networkScale * 0.8f);
    networkRow("Summary", section);
    // The rows are placed from the same point as the summary, as this holder has no size either.
    // updateOneDetailNetworkStat finds it by name.
    look::part("detail", section)->component<RectTransform>()->setSizeDelta({});
}

Ref<SceneObject> addNetworkList(const Parent& parent, const Below& below) {
    const auto panel = besideColumns("NetworkDetailPanel", parent, 0, below);
    const auto list = look::list("List", panel);
    look::place(*list->object()->component<RectTransform>(), {0, 0}, {padding, padding}, {1, 1}, {-padding, -padding});
    // The list's own content gives way to a clear image, which serves both as the part that
    // scrolls and as the view's Bg. The new height that each refresh gives to Bg is thus the
    // height that can be scrolled.
    destroy(list->content->object());
    const auto ground = look::part("Content", list->viewport->object())->add<Image>();
    ground->setColor({0, 0, 0, 0});
    // Must follow the destroy above, or the list would go on holding the content that is gone.
    list->content = &ground->rect();
    RectTransform& rect = ground->rect();
    // With the pivot at the top, a new height moves only the lower edge, and the rows already in
    // view stay where they are.
    rect.setPivot({0, 1});
    rect.setAnchor({0, 1});
    rect.setSizeDelta({networkWidth, 0});
    const auto object = ground->object();
    object->setLocalScale(Vector3::one * networkScale);
    const auto view = object->add<NetworkDetailView>();
    view->Bg = ground;
    placeBelowTop(networkRow("Captions", object, look::quietInk), 1);
    // The names must be those in the table of updateDetailNetworkStat, which looks each one up
    // below this object.
    for (const auto& [name, caption] : {std::pair("totalSend", "Sent since the start"),
                                        {"totalRev", "Received since the start"},
                                        {"tenSecSend", "Sent in ten seconds"},
                                        {"tenSecRev", "Received in ten seconds"}})
        addNetworkSection(name, caption, object);
    view->PoolRoot = look::part("Pool", object);
    view->PoolRoot->setActive(false);
    // The template lies in the pool, so the first rent takes it as a row. Later copies are made of
    // it wherever it then is, which works because rows are moved and never destroyed.
    view->NetworkItem = networkRow("Row", view->PoolRoot);
    panel->setActive(false);
    return panel;
}

void addNetwork(const Parent& parent, const Ref<ToggleGroup>& lists, const Ref<SceneObject>& details) {
    const auto block = look::column(look::part("Network", parent));
    const auto view = block->add<NetworkView>();
    view->UploadSpeed = look::figure("Upload", block);
    view->DownloadSpeed = look::figure("Download", block);
    view->HttpuploadSpeed = look::figure("HTTP upload", block);
    view->HttpdownloadSpeed = look::figure("HTTP download", block);
    view->ToggleNetworkDetail = look::toggle("Details", block, "Messages");
    // The group lets only one toggle be on. Opening the other list turns this one off, and its
    // handler then hides the panel.
    view->ToggleNetworkDetail->setGroup(lists);
    view->DetailPanel = details;
}

void addMemory(const Parent& parent, const Ref<ToggleGroup>& lists, const Ref<SceneObject>& details) {
    const auto view = look::column(look::part("Memory", parent))->add<MemoryView>();
    view->ToggleDetail = look::toggle("Details", view->object(), "Memory by label");
    view->ToggleDetail->setGroup(lists);
    view->DetailPanel = details;
}

void addGeometry(const Parent& parent) {
    const auto block = look::column(look::part("Render", parent));
    const auto view = block->add<RenderView>();
    view->CloseUpdateToggle = look::toggle("Count", block, "Count geometry");
    // These captions say what is counted: the first two cover the whole scene, the next two only
    // what the edit camera sees.
    view->SceneVertex = look::figure("Scene vertices", block);
    view->SceneTriangle = look::figure("Scene triangles", block);
    view->ScreenVertex = look::figure("Vertices in view", block);
    view->ScreenTriangle = look::figure("Triangles in view", block);
    // The caption only stands until the first update, when RenderView writes the one that fits the
    // device panel's state.
    view->ShowDeviceButton = look::button("ShowDevice", block, "Show Device Info");
}

void addDebugViews(const Parent& parent) {
    const auto tabs = look::row("Tabs", parent);
    const auto group = tabs->add<ToggleGroup>();
    const auto panels = look::column(look::part("Panels", parent));
    // The script sits on the parent and not in one of the tabs' panels, so hiding a panel does not
    // stop it.
    const auto view = parent->add<DetailPanelView>();
    // Makes a toggle and the panel that belongs to it, enters both as a pair in the view's list,
    // and returns the panel for the caller to fill.
    const auto tab = [&](const char* caption, float width) {
        const auto toggle = look::toggle(caption, tabs, caption);
        look::wish(toggle->object(), width, look::controlHeight);
        toggle->setGroup(group);
        const auto panel = look::column(look::part(caption, panels));
        view->DetailItemList.push_back({toggle, panel});
        return panel;
    };
    const auto debug = tab("View", 84);
    const auto surfaces = debug->add<DebugView>();
    surfaces->debugMode = look::dropdown("Mode", debug);
    // The name is passed only where the view needs the caption's text as well as the slider, as
    // for the three sizes below.
    const auto slider = [&](const char* caption, float from, float to, Ref<Text>* name = nullptr) {
        const auto line = look::row(caption, debug);
        const auto text = look::text("Name", line, caption, look::quietInk);
        look::wish(text->object(), 124, look::lineHeight);
        if (name) *name = text;
        const auto slider = look::slider("Slider", line, from, to);
        look::wish(slider->object(), -1, 34);
        return slider;
    };
    surfaces->clampMax = slider("White at", 0, 1);
    surfaces->clampMax->setValue(1);
    surfaces->clampMin = slider("Black at", 0, 1);
    surfaces->screenSize = slider("Screen", 240, 1440, &surfaces->screenSizeName);
    surfaces->renderScale = slider("Render", 240, 1440, &surfaces->renderScaleName);
    surfaces->taaScale = slider("Taa", 0, 1440, &surfaces->taaScaleName);

    const auto occlusion = tab("Occlusion", 130)->add<OcclusionBuffer>();
    // OcclusionBuffer gives its texture to the image in onEnable, so this must be set before the
    // tab is first shown.
    occlusion->image = look::part("Picture", occlusion->object())->add<RawImage>();
    // The panel's 344 less 12 on both sides leaves 320, for which 160 keeps the 2 to 1 shape of
    // the buffer's first size, 360 by 180.
    look::wish(occlusion->image->object(), -1, 160);

    addDebugSwitches(tab("Parts", 90));
}

void addRecording(const Parent& parent, MonitorManager& manager) {
    const auto records = look::row("Records", parent);
    // The first captions match the manager's flags, which begin as false, and are the texts it
    // writes when it stops something.
    manager.m_btnRecord = look::button("BtnRecord", records, "StartRecord");
    manager.m_btnExport = look::button("BtnExport", records, "Export");
    const auto scripts = look::row("Scripts", parent);
    manager.m_btnLuaProfiler = look::button("BtnLuaProfiler", scripts, "Start Lua Profiler");
    // Left empty here, as the manager fills in the modes when it is enabled.
    manager.m_luaProfileMode = look::dropdown("LuaProfileMode", scripts);
    look::wish(manager.m_luaProfileMode->object(), 110, look::controlHeight);
}

void addRenderInfo(const Parent& root) {
    // The labels are placed by the camera's viewport times this panel's size, so it has to cover
    // the whole window.
    const auto panel = look::filling("RenderInfoPanel", root);
    const auto view = panel->add<RenderInfoView>();
    const auto templates = look::part("Templates", panel);
    templates->setActive(false);
    const auto label = look::panel("Label", templates)->object();
    RectTransform& rect = *label->component<RectTransform>();
    // Anchored in the lower left corner, from which EnsureRenderInfoPosition counts.
    rect.setAnchor({});
    rect.setSizeDelta({124, 2 * look::lineHeight});
    // Each line takes half of the label's height, beginning at the given share: 0.5 is the upper
    // half and 0 the lower. A caption and its number share one line, aligned to opposite sides.
    const auto line = [&](const char* name, const char* content, float from, const Color& color, TextAnchor anchor) {
        look::place(look::text(name, label, content, color, anchor)->rect(), {0, from}, {8, 0}, {1, from + 0.5f},
                    {-8, 0});
    };
    line("Vertices", "verts", 0.5f, look::quietInk, TextAnchor::middleLeft);
    // makeItems finds this text and "txtTriangleCount" by name to write the numbers; the captions
    // are never looked up.
    line("txtVertexCount", "", 0.5f, look::ink, TextAnchor::middleRight);
    line("Triangles", "tris", 0, look::quietInk, TextAnchor::middleLeft);
    line("txtTriangleCount", "", 0, look::ink, TextAnchor::middleRight);
    view->m_renderInfoItemPrefab = label;
}

// Nothing lies below this panel, so it covers 12 to 268 from the bottom. The returned script lets
// the other panels make room for it.
Ref<BesideColumns> addDeviceInfo(const Parent& root) {
    const auto panel = besideColumns("DeviceInfoPanel", root, 256, {});
    const auto facts = look::text("Text", panel);
    look::place(facts->rect(), {0, 0}, {padding, 0}, {1, 1}, {-padding, 0});
    facts->set(&TextSettings::lineSpacing, 1.15f);
    panel->add<DeviceInfoView>();
    return panel->component<BesideColumns>();
}

Ref<BesideColumns> addHeatMap(const Parent& root, const Below& below) {
    // Stands at the bottom by itself, and from 276 to 336 while the device panel shows.
    const auto panel = besideColumns("HeatmapIndicator", root, 60, below);
    const auto line = look::row("Scale", panel);
    look::place(*line->component<RectTransform>(), {0, 0}, {padding, 0}, {1, 1}, {-padding, 0});
    const auto view = panel->add<HeatmapView>();
    look::text("Caption", line, "Heat map", look::quietInk);
    view->HeatmapSlider = look::slider("HeatmapSlider", line, 0, 2);
    // The slider runs from 0 to 2, so it starts in the middle.
    view->HeatmapSlider->setValue(1);
    look::wish(view->HeatmapSlider->object(), 260, look::controlHeight);
    view->PercentageSlider = look::text("Percentage", line, "", look::ink, TextAnchor::middleRight);
    return panel->component<BesideColumns>();
}

void build(const Ref<SceneObject>& root) {
    const auto manager = root->add<MonitorManager>();
    addRenderInfo(root);
    const auto hud = look::filling("HUDPanel", root);
    // The device panel must come first, as the heat map refers to it. Both lie on the root and not
    // in the HUD, so they can show while the HUD is hidden.
    const auto device = addDeviceInfo(root), heatMap = addHeatMap(root, {device});

    // MonitorManager reaches the columns by paths such as "HUDPanel/QualitySettingPanel", so their
    // names and this parent must stay as they are.
    const auto quality = columnPanel("QualitySettingPanel", hud, 1, 0);
    look::title("Quality", quality);
    const auto level = quality->add<QualityView>();
    level->QualityLevel = look::figure("Level", quality);
    level->Benchmark = look::figure("Benchmark", quality);
    addDebugViews(quality);

    // The distance is fixed and does not follow the panel above, so a Quality panel higher than
    // 372 would run into this one.
    const auto server = columnPanel("ServerPanel", hud, 1, 372);
    look::title("Server", server);
    addServerInfo(look::column(look::part("Facts", server)));

    const auto now = columnPanel("RealTimeInfoPanel", hud, 0, 0);
    const auto bar = look::row("Bar", now);
    look::title("Performance", bar);
    manager->m_btnClose = look::button("BtnClose", bar, "Close");
    look::wish(manager->m_btnClose->object(), 76, 34);
    addFrameRate(now);
    const auto lists = now->add<ToggleGroup>(); // of which one shows
    // Without this one list would have to stay open, and the room beside the columns could not be
    // cleared.
    lists->setAllowSwitchOff(true);
    // Both lists have no height of their own and the same panels below, so they fill the same
    // place. That is why they share a group.
    addMemory(now, lists, addMemoryList(hud, {device, heatMap}));
    addNetwork(now, lists, addNetworkList(hud, {device, heatMap}));
    addGeometry(now);
    addRecording(now, *manager);
}

} // namespace

void addPerformanceMonitor() { look::addWindow("PerformanceMonitorCanvas", build); }

} // namespace diagnostics
