/*
 * Starts a fixed number of worker routines that share one waiting list and take one task after
 * another from it. The blocking work, fetching and unpacking, goes to stage::background, and the
 * routine waits for its result. The lists have no lock, so StartDownLoad() belongs on the thread
 * that runs the routines.
 */
#include "app/downloads/http_download_coroutine.h"
#include "app/downloads/download_mgr.h"
#include "app/shell/reporter_manager.h"
#include "stage/core/background.h"
#include "stage/core/log.h"

namespace app {

HttpDownloadCoroutine::HttpDownloadCoroutine(std::int32_t maxThreadNum) {
    while (maxThreadNum-- > 0) m_workers.push_back(DownloadMgr::Instance()->run(DownloadCoroutine()));
}

HttpDownloadCoroutine::~HttpDownloadCoroutine() {
    // The routines use m_waiting of this object, so they stop first; then none takes another task
    // while end() waits for the work in the background.
    for (stage::Running& worker : m_workers) worker.stop();
    HttpDownTask::end(m_tasks);
}

std::int64_t HttpDownloadCoroutine::StartDownLoad(const FileToFetch& file, bool highPriority) {
    FileToFetch always = file;
    always.erase = true;
    const auto& task = m_tasks.emplace_back(std::make_shared<HttpDownTask>(std::move(always), timeOut));
    m_waiting.add(task, highPriority);
    // The id is the index in m_tasks, so nothing may be removed from that list.
    return std::int64_t(m_tasks.size()) - 1;
}

double HttpDownloadCoroutine::GetDownloadProgress(std::int64_t taskId) const {
    const bool known = taskId >= 0 && taskId < std::int64_t(m_tasks.size());
    return known ? m_tasks[std::size_t(taskId)]->GetDownloadProgress() : 0;
}

stage::Routine<> HttpDownloadCoroutine::DownloadCoroutine() {
    for (;;) {
        while (m_waiting.empty()) co_await stage::seconds(1);
        // Nothing is awaited between the test for empty and this line, so no other routine can
        // have taken the task.
        const HttpDownTaskPtr task = m_waiting.take();
        try {
            co_await download(task);
        } catch (const std::exception&) {
            // What is no stage::Error passes the retries of download() and ends here; the routine
            // survives it and takes the next file.
            stage::reportException("a download");
            task->downloadState = HttpDownTask::FAIL;
        }
    }
}

stage::Routine<> HttpDownloadCoroutine::download(HttpDownTaskPtr task) {
    constexpr int retryTimes = 15;
    bool fetched = false;
    int otherFiles = 0;
    // Up to 15 attempts, but the second AnotherFile ends them early.
    for (int attempt = 0; !fetched && attempt < retryTimes && otherFiles < HttpDownTask::mostOtherFiles; ++attempt) {
        std::string failure;
        try {
            // The lambda holds its own pointer, which keeps the task alive if the routine is
            // stopped meanwhile.
            fetched = co_await stage::background([task] { return task->fetch(); });
        } catch (const stage::Error& error) {
            failure = error.what();
            otherFiles += dynamic_cast<const AnotherFile*>(&error) != nullptr;
        }
        if (!fetched) ReporterManager::Instance()->ReportImmediate("csdownload", {"fail", failure});
    }
    const bool done = fetched && (!task->isArchive() || co_await unpack(task));
    task->downloadState = done ? HttpDownTask::FINISHED : HttpDownTask::FAIL;
}

stage::Routine<bool> HttpDownloadCoroutine::unpack(HttpDownTaskPtr task) {
    int result = 0;
    for (int attempt = 0; attempt < HttpDownTask::mostUnpackings; ++attempt) {
        if (attempt) co_await stage::nextFrame();
        result = co_await stage::background([task] { return task->unpack(); });
        ReporterManager::Instance()->Report(ClientMonitorData(result ? "unzip_failed" : "unzip_success"));
        if (result == 0) co_return true;
    }
    stage::logError("UnZip failed Error {0}", result);
    co_return false;
}

} // namespace app
