// The engine without frames: a worker that is done with a file takes the next one.
#pragma once
#include "app/downloads/http_down_task.h"
#include <condition_variable>
#include <map>
#include <vector>

namespace app {

class HttpDownMgr {
public:
    explicit HttpDownMgr(std::int32_t threadNum) : maxThreadNum(threadNum) {}
    ~HttpDownMgr(); // ends what is going on

    std::int64_t DownLoadOneFile(HttpDownTaskPtr task, bool highPriority);
    // Whoever was never given, or is finished with, has come to 100.
    double GetDownloadProgress(std::int64_t taskId) const;
    double GetDownloadSpeed(std::int64_t taskId) const;
    void FinishDownLoad(std::int64_t taskId);
    bool IsBusy() const;

private:
    void DownloadCheck(); // a worker's way from file to file
    HttpDownTaskPtr find(std::int64_t taskId) const;

    const std::int32_t maxThreadNum;
    mutable std::mutex m_lock; // of all that follows
    std::map<std::int64_t, HttpDownTaskPtr> allTaskMap;
    std::int64_t TaskId = 0; // the last one
    HttpDownQueue m_waiting;
    std::vector<HttpDownTaskPtr> m_running;
    std::int32_t m_workers = 0;
    std::condition_variable m_changed;
};

class HttpDownloadNative : public IHttpDownload {
public:
    explicit HttpDownloadNative(std::int32_t maxThreadNum) : downloadMgr(std::make_unique<HttpDownMgr>(maxThreadNum)) {}

    std::int64_t StartDownLoad(const FileToFetch& file, bool highPriority) override {
        return downloadMgr ? downloadMgr->DownLoadOneFile(std::make_shared<HttpDownTask>(file, timeOut), highPriority)
                           : -1;
    }
    double GetDownloadProgress(std::int64_t taskId) const override {
        return downloadMgr ? downloadMgr->GetDownloadProgress(taskId) : 0;
    }
    double GetDownloadSpeed(std::int64_t taskId) const {
        return downloadMgr ? downloadMgr->GetDownloadSpeed(taskId) : 0;
    }
    void FinishDownLoad(std::int64_t taskId) {
        if (downloadMgr) downloadMgr->FinishDownLoad(taskId);
    }
    void Destroy() override { downloadMgr = nullptr; }

private:
    std::unique_ptr<HttpDownMgr> downloadMgr;
};

} // namespace app
