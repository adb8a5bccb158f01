/*
 * Runs the profiler's full window: picks one of three tabs, refreshes the figures and places the
 * frame rate graph. ProfilerMainView copies the engine's figures into m_profilerData, and the
 * headline and section views read that one copy in their own updates, so they need m_main to be
 * set. A section may also write further figures into it before showing them. The graph's material
 * is shared too: the window writes its position, the headline view its curve. While the pointer is
 * over the UI or drags the window, the engine is told to leave the mouse alone.
 */
#include "diagnostics/profiler/profiler_main_view.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/profiler/frame_stats_drag.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/scene/app.h"
#include "stage/ui/event_system.h"

namespace diagnostics {

using stage::Image;
using stage::RectTransform;
using stage::Text;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

// The width is read back and kept, so that only the height changes.
void setHeight(RectTransform& rect, float height) { rect.setSizeDelta({rect.sizeDelta().x, height}); }

template <class Part> stage::Ref<Part> partOf(const stage::Ref<stage::Button>& button) {
    return button->object()->componentBelow<Part>(true);
}

} // namespace

// The window

void ProfilerMainView::onWake() {
    // These lookups come before choose and showSections below, which use what is found here
    // without checking it.
    m_profilerContent = object()->find("ProfilerContent")->component<RectTransform>();
    m_serverInfoContent = object()->find("ServerInfoContent");
    m_deviceInfoContent = object()->find("DeviceInfoContent");
    m_profilerBottomBar = object()->find("ProfilerBottomBar");
    m_contentCartList = object()->find("ProfilerContent/Viewport/ScrollContent")->children();
    m_btnProfilerInfo->clicked.add({this, &ProfilerMainView::OnProfilerInfoClicked});
    m_btnServerInfo->clicked.add({this, &ProfilerMainView::OnServerInfoClicked});
    m_btnDeviceInfo->clicked.add({this, &ProfilerMainView::OnDeviceInfoClicked});
    m_btnShowMoreOrLess->clicked.add({this, &ProfilerMainView::OnShowMoreBtnClicked});
    // Set before the first update, since placeGraph and the headline view write their values into
    // the material they get back from FPSGraph.
    FPSGraph->setMaterial(graphMaterial());
    choose(m_contentType);
    showSections();
}

// The time of the frames is added up and starts again from 0 after each fetch, without carrying
// over the rest. With frames of 0.016 s the seventh reaches 0.112 and fetches. Until then the
// figures keep their initial zeros.
void ProfilerMainView::onUpdate() {
    constexpr float m_sampleIntervalTime = 0.1f;
    m_curTime += stage::platform().clock.delta;
    if (m_curTime >= m_sampleIntervalTime) {
        SandboxDLL::getProfilerDataAll(&m_profilerData.all);
        m_curTime = 0;
    }
    placeGraph();
    // A drag counts by itself, since a fast pointer can leave the window while it still holds it.
    handOverPointer(m_drag->m_isDragging || IsPointerOverUIObject());
}

// Hidden under the pointer, it gives the game its mouse back. When the app closes, the engine has ended before.
void ProfilerMainView::onDisable() {
    if (!stage::App::closing()) handOverPointer(false);
}

void ProfilerMainView::handOverPointer(bool isOnProfiler) {
    // The exchange stores the new state and yields the former one, so the engine is called on a
    // change and not in each frame. Both sides must start from the same state: m_isOnProfiler is
    // false at first, while the game has the mouse.
    if (std::exchange(m_isOnProfiler, isOnProfiler) != isOnProfiler)
        SandboxDLL::sendMouseProcessEnableForProfiler(!isOnProfiler);
}

// It ends where the content that it scrolls with ends.
void ProfilerMainView::placeGraph() const {
    // Both are measured anew in each frame, because the window can be dragged and its content
    // changes height in showSections.
    const stage::Rect content = GetWorldRect(*m_profilerContent), graph = GetWorldRect(FPSGraph->rect());
    const auto material = FPSGraph->material();
    // The rectangle counts from its lower left corner, so y plus height is the upper edge.
    material->set("FPSUperBound", content.y + content.height);
    material->set("FPSGraphHight", graph.height);
    material->set("FPSGraphPos", graph.y);
}

// Goes over all three tabs, not just the old and the new one, so the result is right whatever was
// active before. Choosing ServerInfo hides both the profiler's content and its bottom bar, and
// shows m_serverInfoContent.
void ProfilerMainView::choose(ContentType type) {
    m_contentType = type;
    const struct {
        ContentType type;
        stage::Ref<stage::Button> button;
        const char* name;
        std::vector<stage::Ref<stage::SceneObject>> content;
    } tabs[] = {
        {ContentType::ProfilerInfo, m_btnProfilerInfo, "Profiler", {m_profilerContent->object(), m_profilerBottomBar}},
        {ContentType::ServerInfo, m_btnServerInfo, "ServerInfo", {m_serverInfoContent}},
        {ContentType::DeviceInfo, m_btnDeviceInfo, "DeviceInfo", {m_deviceInfoContent}},
    };
    for (const auto& tab : tabs) {
        const bool chosen = tab.type == type;
        partOf<Image>(tab.button)->setSprite(chosen ? spriteSelected : spriteNotSelected);
        // The colour is written into the text as a tag: the chosen server tab reads
        // <color=#000000>ServerInfo</color>.
        partOf<Text>(tab.button)
            ->setText(stage::format("<color={0}>{1}</color>", chosen ? "#000000" : "#2BF6D2", tab.name));
        for (const auto& part : tab.content) part->setActive(chosen);
    }
}

void ProfilerMainView::OnShowMoreBtnClicked() {
    isShowMore = !isShowMore;
    showSections();
}

// Brings button and content in line with isShowMore without changing it, so onWake can call it for
// the initial state as well.
void ProfilerMainView::showSections() const {
    const auto button = m_btnShowMoreOrLess;
    button->object()->child(0)->component<Image>()->setSprite(isShowMore ? spriteShowLess : spriteShowMore);
    partOf<Text>(button)->setText(isShowMore ? "Less" : "More");
    setHeight(*m_profilerContent, isShowMore ? 446.77f : 392);
    // Starts at 1, because entry 0 is the headline, which stays in the short form too.
    for (std::size_t i = 1; i < m_contentCartList.size(); ++i) m_contentCartList[i]->setActive(isShowMore);
}

stage::Rect ProfilerMainView::GetWorldRect(const RectTransform& rect) {
    // Corner 0 is the lower left and corner 2 the one opposite. Corners (10, 20) and (110, 70)
    // give x 10, y 20, width 100 and height 50.
    const auto corners = rect.worldCorners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

bool ProfilerMainView::IsPointerOverUIObject() {
    const auto events = stage::EventSystem::current();
    // Whatever the raycast hits counts, not just parts of this window. Without an event system the
    // answer is false, and the game keeps the mouse.
    return events && !events->raycast(stage::platform().input.pointer()).empty();
}

// The headline

void ProfilerMainContentView::Init(const Models& models) {
    IView::Init(models);
    // If the view was enabled before it had a model, onEnable passed over it, so that is made up
    // for here. Between them the two cover either order.
    if (on()) Model->setEnable(true);
}

void ProfilerMainContentView::onEnable() {
    if (Model) Model->setEnable(true);
}

// The next time, the graph begins anew.
void ProfilerMainContentView::onDisable() {
    if (!Model) return;
    Model->setEnable(false);
    // The reset must come before showOnGraph, so that the material receives the emptied model and
    // not the last curve.
    Model->Reset();
    showOnGraph(*m_main->FPSGraph->material(), *Model);
}

void ProfilerMainContentView::onUpdate() {
    FPS->setText(stage::toText(Model->FPS, "N1"));
    // Text and figure are matched by their index alone, so m_texts must follow the order of
    // headlineFigures() and must not be longer.
    for (std::size_t i = 0; i < m_texts.size(); ++i)
        m_texts[i]->setText(headlineFigures()[i].text(m_main->m_profilerData));
    showOnGraph(*m_main->FPSGraph->material(), *Model);
}

// Sections

void ProfilerSectionView::onUpdate() {
    if (!m_isShowContent) return;
    // m_section is used as an index unchecked and must be a place in profilerSections().
    const ProfilerSection& section = profilerSections()[std::size_t(m_section)];
    ProfilerData& data = m_main->m_profilerData;
    // Must run before the texts are made, since they read what it puts into the shared data.
    if (section.ask) section.ask(data);
    // With ofGame 2 and three texts, the first two show "-" while no game runs and the third its
    // figure. While one runs, this is 0 and all are filled.
    const std::size_t without = settings::runtimeValue().isRunning() ? 0 : std::size_t(section.ofGame);
    for (std::size_t i = 0; i < m_texts.size(); ++i)
        m_texts[i]->setText(i < without ? "-" : section.figures[i].text(data));
}

void ProfilerSectionView::OnShowContentClicked() {
    // Flipped first, because the sprite, the bar and the height below follow the new state, as
    // does the next onUpdate.
    m_isShowContent = !m_isShowContent;
    partOf<Image>(ShowContent)->setSprite(m_isShowContent ? isShowContent : isNotShowContent);
    m_ContentBar->setActive(m_isShowContent);
    setHeight(*object()->component<RectTransform>(),
              m_isShowContent ? profilerSections()[std::size_t(m_section)].height : closedHeight);
}

} // namespace diagnostics
