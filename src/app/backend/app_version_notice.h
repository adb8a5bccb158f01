// What is new in a version of the app. The backend is asked once; everybody who wants to know hears the same.
#pragma once
#include "app/backend/graphql_result.h"
#include "records/social_records.h"
#include "stage/scene/script.h"

namespace app {

class AppVersionNotice : public stage::Script {
public:
    using VersionNoticeInput = records::VersionNoticeInput;
    using VersionNoticePayload = records::VersionNoticePayload;
    using Callback = std::function<void(const std::optional<VersionNoticePayload>&)>; // none when it failed
    enum class Status { kIdle, kRunning, kCompletion };

    void Run(const VersionNoticeInput& versionNoticeInput, Callback callback);
    // Asks again after two seconds.
    stage::Routine<> GetVersionNotice();

    std::optional<VersionNoticePayload> versionNotice;
    Status status = Status::kIdle;

private:
    void ask();
    void OnVersionNoticeResult(const GraphQLResult<VersionNoticePayload>* result);

    VersionNoticeInput input;
    std::vector<Callback> onVersionNotice;
    double startTime = 0;
};

} // namespace app
