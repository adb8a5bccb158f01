// The profiler's full window: three tabs, of which the first has a headline and sections of figures.
#pragma once
#include "diagnostics/fps_model.h"
#include "diagnostics/profiler/profiler_figures.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"

namespace diagnostics {

class FrameStatsDrag;

// By their order in the lists.
using FigureTexts = std::vector<stage::Ref<stage::Text>>;

class ProfilerMainView : public stage::Script {
public:
    enum class ContentType { ProfilerInfo = 1, ServerInfo, DeviceInfo };

    stage::Ref<stage::Button> m_btnProfilerInfo, m_btnServerInfo, m_btnDeviceInfo, m_btnShowMoreOrLess;
    stage::Asset<stage::Sprite> spriteSelected, spriteNotSelected; // of the tabs
    stage::Asset<stage::Sprite> spriteShowMore, spriteShowLess;
    stage::Ref<stage::Image> FPSGraph;
    stage::Ref<FrameStatsDrag> m_drag;

    // Fetched from the engine while the window shows, for all that is in it.
    ProfilerData m_profilerData;
    bool isShowMore = false;

    ContentType GetContentType() const { return m_contentType; }
    void OnProfilerInfoClicked() { choose(ContentType::ProfilerInfo); }
    void OnServerInfoClicked() { choose(ContentType::ServerInfo); }
    void OnDeviceInfoClicked() { choose(ContentType::DeviceInfo); }
    void OnShowMoreBtnClicked();

    // From the lower left corner, in pixels.
    static stage::Rect GetWorldRect(const stage::RectTransform& rect);
    static bool IsPointerOverUIObject();

    void onWake() override;
    void onUpdate() override;
    void onDisable() override;

private:
    void choose(ContentType type);
    void showSections() const;
    void placeGraph() const;
    void handOverPointer(bool isOnProfiler);

    ContentType m_contentType = ContentType::ProfilerInfo;
    stage::Ref<stage::RectTransform> m_profilerContent;
    stage::Ref<stage::SceneObject> m_serverInfoContent, m_deviceInfoContent, m_profilerBottomBar;
    std::vector<stage::Ref<stage::SceneObject>> m_contentCartList; // the headline, then the sections
    bool m_isOnProfiler = false;                                   // then the engine hears nothing of the mouse
    float m_curTime = 0;

    DESCRIBE(ProfilerMainView, m_btnProfilerInfo, m_btnServerInfo, m_btnDeviceInfo, m_btnShowMoreOrLess, spriteSelected,
             spriteNotSelected, spriteShowMore, spriteShowLess, FPSGraph, m_drag)
};

// The headline: the most important figures, and the frame rate as a graph.
class ProfilerMainContentView : public IView<FPSModel> {
public:
    stage::Ref<ProfilerMainView> m_main;
    stage::Ref<stage::Text> FPS;
    FigureTexts m_texts;

    void Init(const Models& models) override;
    void onEnable() override;
    void onDisable() override;
    void onUpdate() override;

private:
    DESCRIBE(ProfilerMainContentView, m_main, FPS, m_texts)
};

// One of `profilerSections()`. Closed, it costs nothing.
class ProfilerSectionView : public stage::Script {
public:
    static constexpr float closedHeight = 54.6f;

    stage::Ref<ProfilerMainView> m_main;
    std::int32_t m_section = 0; // its place in the list
    stage::Ref<stage::Button> ShowContent;
    stage::Ref<stage::SceneObject> m_ContentBar;
    stage::Asset<stage::Sprite> isShowContent, isNotShowContent;
    FigureTexts m_texts;

    void OnShowContentClicked();

    void onStart() override { ShowContent->clicked.add({this, &ProfilerSectionView::OnShowContentClicked}); }
    void onUpdate() override;

private:
    bool m_isShowContent = true;

    DESCRIBE(ProfilerSectionView, m_main, m_section, ShowContent, m_ContentBar, isShowContent, isNotShowContent,
             m_texts)
};

} // namespace diagnostics
