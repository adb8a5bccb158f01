// Who takes the client's reports of what happens.
#pragma once
#include "stage/core/text.h"

namespace app {

using stage::OptText;

// The interface through which ReporterManager passes reports on. Calls with an empty body are
// optional, and a receiver that does not override them ignores them silently; the pure ones must
// be answered by every receiver.
class IReporter {
public:
    // ReporterManager owns its receiver as a unique_ptr to this base, so deleting it needs the
    // virtual destructor.
    virtual ~IReporter() = default;
    virtual void Init() {}
    virtual void ReportImmediate(const std::string& /*eventName*/, const std::vector<OptText>& /*vars*/) {}
    // The second text must be valid JSON for NativeReporter, which parses it; DummyReporter logs
    // it as it stands.
    virtual void ReportJson(const std::string& eventName, const std::string& json) = 0;
    virtual void ReportActivate() {}
    virtual void ReportRoleCreate() = 0;
    virtual void ReportRoleInfo(const OptText& /*serverId*/, const OptText& /*roleId*/) {}
    virtual void ReportTutorialComplete() {}
    virtual void ReportPlayIndeed() = 0;
    virtual void SetNickname(const OptText& /*nickname*/) {}
};

// The host shell, which has use for some of them.
class NativeReporter : public IReporter {
public:
    // With this receiver only these three calls have an effect; the role info, the nickname and
    // the others end in the empty bodies above.
    void ReportJson(const std::string& eventName, const std::string& json) override;
    void ReportRoleCreate() override;
    void ReportPlayIndeed() override;
};

// The app's log.
class DummyReporter : public IReporter {
public:
    void Init() override;
    void ReportImmediate(const std::string& eventName, const std::vector<OptText>& vars) override;
    void ReportJson(const std::string& eventName, const std::string& json) override;
    void ReportActivate() override;
    void ReportRoleCreate() override;
    void ReportRoleInfo(const OptText& serverId, const OptText& roleId) override;
    void ReportTutorialComplete() override;
    void ReportPlayIndeed() override;
    void SetNickname(const OptText& nickname) override;
};

} // namespace app
