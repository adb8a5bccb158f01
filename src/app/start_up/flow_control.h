// The steps between the client's first frame and the start of the sandbox, one after the other.
#pragma once
#include "settings/setting.h"
#include "stage/core/routine.h"
#include "stage/device/platform.h"
#include "stage/scene/script.h"

namespace app {

class DownloadSlider;
class FlowControl;

class FlowBase {
public:
    explicit FlowBase(FlowControl& context) : m_context(context) {}
    virtual ~FlowBase() = default;
    static constexpr std::int64_t MIN_DISK_SPACE = 200; // megabytes, without which nothing begins

    virtual void Start() = 0;
    virtual bool IsEnd() const { return m_isEnd; }
    virtual void Update() {} // each frame until it has ended
    virtual void interrupt() {}

    // For the download screen. It shows the steps that have something to say.
    float Progress = 0;
    virtual std::string Tips() const { return {}; }
    std::string FileDownloading, FileDownloadFailed; // "" for none

    std::string name() const; // that of its class

protected:
    void End();
    void ReportStart() const;
    virtual void ReportSuccess() const { report("success"); }
    void ReportFailed(const std::string& failReason) const;
    // The client goes no further: the player must make room, and start it again.
    void stopWithoutRoom(std::int64_t wanted = MIN_DISK_SPACE) const;
    // Fetches the server's list into `FileMgr` and ends the step. Tries again for as long as it takes.
    stage::Routine<> DownloadFileList(std::string fileName);

    using Texts = std::vector<std::pair<std::string, stage::OptText>>;
    void report(std::string_view outcome, const Texts& more = {}) const;

    FlowControl& m_context;

private:
    const double m_beginTime = stage::platform().clock.realTime();
    bool m_isEnd = false;
};

class FlowControl : public stage::Script {
public:
    void onWake() override; // loads the engine
    void onStart() override;
    void onUpdate() override;
    // Nothing goes on after this.
    void interruptFlows();

    double beginTime() const { return m_beginTime; }
    stage::Ref<DownloadSlider> FlowUI; // none where the scene has no such screen

private:
    using Make = std::unique_ptr<FlowBase> (*)(FlowControl& context);
    template <class Flow> static std::unique_ptr<FlowBase> make(FlowControl& context) {
        return std::make_unique<Flow>(context);
    }
    static std::vector<Make> InitFlows();
    void begin();

    std::vector<Make> m_flowDefines;
    std::vector<std::unique_ptr<FlowBase>> m_flows; // begun so far
    double m_beginTime = 0;
    bool m_interrupt = false;
};

} // namespace app
