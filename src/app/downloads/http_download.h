// The engines that fetch resource files. Both do it on worker threads, with `HttpDownTask`; they differ in who hands
// out the work.
#pragma once
#include "stage/core/text.h"
#include <memory>

namespace app {

struct FileToFetch {
    std::string fileUrl, savePath;
    std::int64_t totallength = -1; // below 0: the one that the server states
    stage::OptText digest{};       // MD5
    bool erase = true;             // without it the native engine writes nothing of which the server states no length
};

class IHttpDownload {
public:
    virtual ~IHttpDownload() = default;

    // Answers the task's id, below 0 when there is none.
    virtual std::int64_t StartDownLoad(const FileToFetch& file, bool highPriority) = 0;
    // Percent: 100 when the file is in its place and, if it is an archive, unpacked; -1 when that has failed for good.
    virtual double GetDownloadProgress(std::int64_t taskId) const = 0;
    virtual void Destroy() = 0;

    double timeOut = 60; // seconds without a byte that end an attempt
};

namespace HttpDownload {

enum class DownloadMechanic { Native, Coroutine };
// With at most so many files at a time.
std::unique_ptr<IHttpDownload> GetHttpDownload(DownloadMechanic mechanic, std::int32_t thread);

} // namespace HttpDownload
} // namespace app
