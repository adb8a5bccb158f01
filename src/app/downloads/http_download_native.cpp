/*
 * Hands files to at most maxThreadNum workers, which are started on demand and end when nothing
 * waits. m_lock guards the lists and the count of workers, and is released while a file is
 * fetched, so progress can be asked for at any time.
 */
#include "app/downloads/http_download_native.h"
#include "stage/core/background.h"
#include "stage/core/log.h"

namespace app {
namespace {

bool unpack(HttpDownTask& task) {
    for (int attempt = 0; attempt < HttpDownTask::mostUnpackings; ++attempt)
        if (task.unpack() == 0) return true;
    return false;
}

bool download(HttpDownTask& task) {
    constexpr int mostFailures = 10;
    int otherFiles = 0;
    // Counts from 0 to 10, so there are eleven attempts at most, or two when both find another
    // file.
    for (int failures = 0; failures <= mostFailures && otherFiles < HttpDownTask::mostOtherFiles; ++failures) {
        try {
            // Only an exception leads to another attempt; a false from fetch(), or an unpacking
            // that failed three times, is final.
            return task.fetch() && (!task.isArchive() || unpack(task));
        } catch (const std::exception& error) {
            stage::log("FileDownload Exception : {0}", error.what());
            otherFiles += dynamic_cast<const AnotherFile*>(&error) != nullptr;
        }
    }
    return false;
}

} // namespace

HttpDownMgr::~HttpDownMgr() {
    std::unique_lock lock(m_lock);
    m_waiting = {};
    // A copy, because the workers erase their tasks from m_running while end() goes through them
    // without the lock.
    const auto running = m_running;
    lock.unlock();
    HttpDownTask::end(running);
    lock.lock();
    // Workers use the members until they have counted themselves down, so the object has to
    // outlast them.
    m_changed.wait(lock, [this] { return m_workers == 0; });
}

std::int64_t HttpDownMgr::DownLoadOneFile(HttpDownTaskPtr task, bool highPriority) {
    const std::lock_guard lock(m_lock);
    allTaskMap[++TaskId] = task;
    m_waiting.add(std::move(task), highPriority);
    if (m_workers < maxThreadNum) {
        ++m_workers;
        stage::runOnWorker([this] { DownloadCheck(); });
    }
    return TaskId;
}

void HttpDownMgr::DownloadCheck() {
    std::unique_lock lock(m_lock);
    // This test and the count below share one hold of the lock: a new task is either seen here or
    // finds m_workers lowered and starts a worker.
    while (!m_waiting.empty()) {
        const HttpDownTaskPtr task = m_running.emplace_back(m_waiting.take());
        lock.unlock();
        task->downloadState = download(*task) ? HttpDownTask::FINISHED : HttpDownTask::FAIL;
        lock.lock();
        std::erase(m_running, task);
    }
    --m_workers;
    m_changed.notify_all();
}

HttpDownTaskPtr HttpDownMgr::find(std::int64_t taskId) const {
    const std::lock_guard lock(m_lock);
    const auto found = allTaskMap.find(taskId);
    return found == allTaskMap.end() ? nullptr : found->second;
}

double HttpDownMgr::GetDownloadProgress(std::int64_t taskId) const {
    const HttpDownTaskPtr task = find(taskId);
    return task ? task->GetDownloadProgress() : 100;
}

double HttpDownMgr::GetDownloadSpeed(std::int64_t taskId) const {
    const HttpDownTaskPtr task = find(taskId);
    return task ? task->GetDownloadSpeed() : 0;
}

void HttpDownMgr::FinishDownLoad(std::int64_t taskId) {
    const std::lock_guard lock(m_lock);
    // Forgets the id and no more: a task that waits or runs is held by the other lists and goes
    // on.
    allTaskMap.erase(taskId);
}

bool HttpDownMgr::IsBusy() const {
    const std::lock_guard lock(m_lock);
    return m_workers > 0;
}

} // namespace app
