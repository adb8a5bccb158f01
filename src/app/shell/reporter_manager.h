// Reports of what happens in the app: a key, and a JSON object of what there is to say.
#pragma once
#include "app/shell/reporter.h"
#include "foundation/singleton.h"
#include "stage/core/event.h"
#include "stage/core/json.h"

namespace app {

struct IReportEvent {
    virtual ~IReportEvent() = default;
    virtual OptText getEventKey() const = 0;
    virtual std::string toJson() const = 0;
};

// How the start, the login and the like go on.
struct ClientMonitorData : IReportEvent {
    static constexpr const char* eventKey = "avatar_client_monitor";
    using Texts = std::vector<std::pair<std::string, OptText>>;

    OptText action, has_avatar, time_cost;
    Texts more; // what this action has to say beside that

    explicit ClientMonitorData(std::string action) : action(std::move(action)), has_avatar(HasAvatar()) {}
    ClientMonitorData(std::string action, double timeCost, Texts more = {});

    static std::string HasAvatar(); // "1", "0", or "-1" before anybody has signed in
    static std::string GetTimeCost(double seconds);

    OptText getEventKey() const override { return eventKey; }
    std::string toJson() const override;
};

// The same with values of any kind.
class ReportBuilder : public IReportEvent {
public:
    explicit ReportBuilder(OptText eventKey) : eventKey(std::move(eventKey)) {}

    ReportBuilder& setEventKey(OptText key);
    ReportBuilder& SetAction(const std::string& action) { return Add("action", action); }
    ReportBuilder& SetTimeCost(double seconds) { return Add("time_cost", ClientMonitorData::GetTimeCost(seconds)); }
    ReportBuilder& Add(std::string_view key, stage::Json value);

    OptText getEventKey() const override { return eventKey; }
    std::string toJson() const override;

private:
    OptText eventKey;
    stage::Json node = stage::Json::object();
};

class ReporterManager : public foundation::BehaviourSingleton<ReporterManager> {
public:
    // Never fail: reports are not worth it.
    void Report(const IReportEvent& event);
    void ReportJson(const OptText& eventKey, const std::string& eventJson);
    void ReportImmediate(const std::string& eventName, const std::vector<OptText>& vars = {});

    // These wait for the first 1.2 seconds to pass.
    void ReportActivate();
    void ReportPlayIndeed();
    void ReportRoleCreate();
    void ReportRoleInfo();
    void ReportTutorialComplete();

    void SetNickname(const OptText& nickname) { reporter->SetNickname(nickname); }

    std::unique_ptr<IReporter> reporter;
    OptText serverId;
    static OptText roleId();
    double appOpenTime = 0, startLoadingTime = 0; // seconds since the start
    bool isReportActive = false;

protected:
    void OnInitialize() override;

private:
    stage::Routine<> activateLater();
    void whenActive(std::function<void()> report);
    void send(const OptText& eventKey, const std::string& json, std::string_view where);

    stage::Event<> reportActions;
};

} // namespace app
