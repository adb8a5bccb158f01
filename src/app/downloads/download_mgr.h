// Fetches the resource files that are missing or old.
#pragma once
#include "app/downloads/file_mgr.h"
#include "app/downloads/http_download.h"
#include <functional>
#include <map>

namespace app {

// The phone is too full for the files that are missing.
struct NoRoom : stage::Error {
    explicit NoRoom(std::int64_t megabytes);
    std::int64_t wanted; // megabytes
};

class DownloadMgr : public foundation::BehaviourSingleton<DownloadMgr> {
public:
    static constexpr std::int32_t MAX_DOWNLOAD_LINE = 5;
    enum class ErrorType { None, NetWorkError };
    using ProgressTrace = std::map<AssetFileInfo, int>; // percent; -1 when it has failed

    std::unique_ptr<IHttpDownload> httpDownload;
    ErrorType Error = ErrorType::None;
    bool isOffline() const { return m_offline; }                  // the server's list cannot be had for now
    const AssetFiles& FinishList() const { return m_finishList; } // since the start

    // The server's list, into `FileMgr`. Tries again for as long as it takes, and tells of each failure: how many went
    // before, and whether it looks as if this will not work.
    using ListFailure = std::function<void(const std::string& address, int failuresBefore, bool hopeless)>;
    stage::Routine<> DownloadFileList(std::string fileName, ListFailure failed = {});
    // All of these files that are not valid. Ends when the last one is there, however long that takes; without room for
    // them it fails.
    stage::Routine<> StartDownload(AssetFiles _fileList, std::shared_ptr<ProgressTrace> progressTrace);
    // Whatever the server lists and is not valid, once and after everything else.
    stage::Routine<> StartBackgroundDownload();
    // One file, once.
    stage::Routine<> StartDownload(AssetFileInfo info);
    void StopAllDownload() { httpDownload->Destroy(); }

    double GetDownloadProgress() const { return m_currentDownloadProgress; } // of the set of files, percent
    double GetDownloadProgress(const AssetFileInfo& info) const;             // 100 unless it is being fetched
    std::string Speed() const;                                               // "1.50MB/s"
    static std::string formatSpeed(double bytesPerSecond, std::string_view megabytes, std::string_view kilobytes);

    void PrintDownloadStat() const;
    static void Close(); // the app

protected:
    void OnInitialize() override;
    void OnFinalize() override { httpDownload = nullptr; }

private:
    using Tasks = std::map<AssetFileInfo, std::int64_t>;

    std::int64_t start(const AssetFileInfo& info, bool highPriority);
    stage::Routine<AssetFiles> fetchOnce(AssetFiles files, std::shared_ptr<ProgressTrace> trace);
    void noteProgress(const ProgressTrace& trace);
    void finish(const AssetFiles& files);

    bool m_offline = false;
    AssetFiles m_finishList;
    Tasks m_waitingList, m_downloadingList;
    double m_windowTime = 0, m_curSpeed = 1, m_currentDownloadProgress = 0;
};

} // namespace app
