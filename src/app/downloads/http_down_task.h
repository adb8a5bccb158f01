// One resource file on its way from the server to its place.
#pragma once
#include "app/downloads/http_download.h"
#include "stage/core/error.h"
#include <atomic>
#include <deque>
#include <mutex>
#include <vector>

namespace stage {
class HttpStream;
}

namespace app {

// The server has a file that is not the one of the list: that will hardly change.
struct AnotherFile : stage::Error {
    using stage::Error::Error;
};

class HttpDownTask {
public:
    enum DownloadState { FAIL = -1, DOWNLOADING = 1, FINISHED = 2 };
    static constexpr int mostUnpackings = 3, mostOtherFiles = 2;

    HttpDownTask(FileToFetch file, double timeOut) : m_file(std::move(file)), m_timeOut(timeOut) {}

    // For a worker thread: one attempt. The file takes its place when all of it has arrived and is what the list says;
    // anything else is an error and leaves the old one. False when nothing is to be written.
    bool fetch();
    bool isArchive() const { return m_file.fileUrl.ends_with(".zip"); }
    // The same: 0 when all that the archive holds lies in the storage folder.
    int unpack();

    // From any thread.
    std::atomic<DownloadState> downloadState = DOWNLOADING;
    double GetDownloadProgress() const;
    double GetDownloadSpeed() const { return speedTracker; } // bytes in a millisecond
    // Lets nothing begin any more, ends what is being done and waits for that.
    static void end(const std::vector<std::shared_ptr<HttpDownTask>>& tasks);

private:
    bool isThere() const;
    bool hasRoomForBoth() const;
    void abort();
    std::shared_ptr<stage::HttpStream> ask();

    const FileToFetch m_file;
    const double m_timeOut;

    std::mutex m_working; // held by the worker
    std::mutex m_asking;
    std::weak_ptr<stage::HttpStream> m_body;
    std::atomic<bool> m_ended = false;
    std::atomic<std::int64_t> currentLength = 0, totalLength = 0;
    std::atomic<double> speedTracker = 0;
};
using HttpDownTaskPtr = std::shared_ptr<HttpDownTask>;

// Those of high priority go first.
class HttpDownQueue {
public:
    void add(HttpDownTaskPtr task, bool highPriority) { (highPriority ? m_high : m_normal).push_back(std::move(task)); }
    bool empty() const { return m_high.empty() && m_normal.empty(); }
    HttpDownTaskPtr take() {
        auto& queue = m_high.empty() ? m_normal : m_high;
        HttpDownTaskPtr task = std::move(queue.front());
        queue.pop_front();
        return task;
    }

private:
    std::deque<HttpDownTaskPtr> m_high, m_normal;
};

} // namespace app
