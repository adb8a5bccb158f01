// The engine whose work is handed out frame by frame, in routines of the download manager.
#pragma once
#include "app/downloads/http_down_task.h"
#include "stage/core/routine.h"
#include "stage/scene/running.h"

namespace app {

class HttpDownloadCoroutine : public IHttpDownload {
public:
    explicit HttpDownloadCoroutine(std::int32_t maxThreadNum);
    ~HttpDownloadCoroutine() override;

    std::int64_t StartDownLoad(const FileToFetch& file, bool highPriority) override;
    double GetDownloadProgress(std::int64_t taskId) const override; // 0 for an id that was never given
    void Destroy() override {}                                      // what was begun goes on

private:
    stage::Routine<> DownloadCoroutine();
    static stage::Routine<> download(HttpDownTaskPtr task);
    static stage::Routine<bool> unpack(HttpDownTaskPtr task);

    std::vector<stage::Running> m_workers;
    std::vector<HttpDownTaskPtr> m_tasks; // by id
    HttpDownQueue m_waiting;
};

} // namespace app
