/*
 * Brings the files that FileMgr finds missing or outdated, by polling transfers that httpDownload
 * carries out under numeric ids. The server's list has to be in FileMgr before a set of files or
 * the background download begins. A set runs in rounds of fetchOnce until nothing fails, the
 * background download passes once over the whole list, and a single file gets one transfer. What
 * arrives goes through finish into FileMgr's local list. The routines share m_waitingList and
 * m_downloadingList, so that one can find what another has begun.
 */
#include "app/downloads/download_mgr.h"
#include "app/downloads/http_download_coroutine.h"
#include "app/downloads/http_download_native.h"
#include "app/shell/common_headers.h"
#include "app/shell/platform_channel.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "settings/util.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include <algorithm>
#include <cmath>

namespace app {
namespace {

// Answers why there is none.
std::string takeFileList(const stage::HttpResult& result) {
    if (!result.error().empty()) return result.error();
    try {
        return FileMgr::Instance().TakeServerFileList(result.body) ? "" : "the answer is no file list";
    } catch (const stage::Error& error) { return error.what(); }
}

const char* nameOfReachability() {
    switch (stage::platform().facts.reachability) {
    case stage::Reachability::none:
        return "NotReachable";
    case stage::Reachability::carrier:
        return "ReachableViaCarrierDataNetwork";
    case stage::Reachability::localNetwork:
        return "ReachableViaLocalAreaNetwork";
    }
    return "";
}

// The new ones need the room, and nothing may keep them from replacing what was unpacked before.
void giveWayToStartupResources() {
    try {
        const settings::RuntimeValue& paths = settings::runtimeValue();
        stage::removeFile(paths.StoragePath + "/" + paths.StartupResZipFileName);
        const std::string folder = paths.StartupResPath();
        if (stage::hasFolder(folder)) stage::makeWritable(folder);
    } catch (const stage::Error& error) { stage::logError("Delete old resource files failed : {0}", error.what()); }
}

double now() { return stage::platform().clock.realTime(); }
bool isValid(const AssetFileInfo& file) { return FileMgr::Instance().ValidateAsset(file.m_fileName); }
// It is here, or has no place: nobody waits for it.
bool isSettled(const AssetFileInfo& file) { return isValid(file) || !FileMgr::Instance().MakePlace(file); }

// Files fail for many reasons; out of this one only the player can help. What an archive holds takes at least as much
// room as the archive, so one that cannot be unpacked counts like one that is missing.
void checkRoomFor(const AssetFiles& files) {
    const auto megabytes = [](double bytes) { return std::int64_t(std::ceil(bytes / 1'000'000)); };
    double all = 0, largest = 0;
    for (const AssetFileInfo& file : files) {
        all += file.m_size;
        largest = std::max(largest, double(file.m_size));
    }
    // Each takes the place of its former version: they need not all fit beside those.
    const auto free = AndroidSandboxSDK::knownDiskSpace();
    // Take files of 3.2 and 1.5 MB with 3 MB free: the largest rounds up to 4, which is more than
    // 3, and NoRoom names the rounded sum of 4.7, which is 5. With 4 free nothing is thrown. Where
    // the free space is not known, the check is left out.
    if (free && megabytes(largest) > *free) throw NoRoom(megabytes(all));
}

} // namespace

NoRoom::NoRoom(std::int64_t megabytes) : Error(stage::format("no room for {0} MB", megabytes)), wanted(megabytes) {}

std::unique_ptr<IHttpDownload> HttpDownload::GetHttpDownload(DownloadMechanic mechanic, std::int32_t thread) {
    if (mechanic == DownloadMechanic::Coroutine) return std::make_unique<HttpDownloadCoroutine>(thread);
    return std::make_unique<HttpDownloadNative>(thread);
}

void DownloadMgr::OnInitialize() {
    httpDownload = HttpDownload::GetHttpDownload(HttpDownload::DownloadMechanic::Coroutine, MAX_DOWNLOAD_LINE);
    stage::platform().services.keepsScreenOn = true;
}

// The list

stage::Routine<> DownloadMgr::DownloadFileList(std::string fileName, ListFailure failed) {
    constexpr int mostTries = 5;
    constexpr double pause = 2;

    const std::string address = settings::setting().InternalListRemotePrefix() + fileName;
    for (int failures = 0;; ++failures) {
        stage::HttpRequest request{.address = address, .timeOut = httpDownload->timeOut};
        AppUtil::AddDeviceHeader(request);
        const std::string failure = takeFileList(co_await stage::send(std::move(request)));
        if (failure.empty()) break;
        // With a network, failures 0 to 4 count as passing trouble and the sixth in a row, where
        // failures is 5, sets m_offline; without a network the first one does. That does not end
        // the loop: it goes on until a list can be read, and then the flag and Error are cleared.
        m_offline = failures >= mostTries || !settings::Util::CheckNetwork();
        if (m_offline) {
            Error = ErrorType::NetWorkError;
            stage::log("download file error, type ServerDataFile, {0}, NetworkReachability {1}", address,
                       nameOfReachability());
        }
        if (failed) failed(address, failures, m_offline);
        stage::log("{0}", failure);
        co_await stage::seconds(pause);
    }
    m_offline = false;
    Error = ErrorType::None;
}

// Sets of files

// None where something stands that the app has not put there.
std::int64_t DownloadMgr::start(const AssetFileInfo& info, bool highPriority) {
    FileMgr& files = FileMgr::Instance();
    if (!files.MakePlace(info)) return -1;
    // What an archive holds may come in part only: the next start must not take that for all.
    if (info.m_filePath.value_or("").ends_with(".zip")) {
        files.RemoveFromLocalList(info.m_fileName);
        files.SaveFileList();
    }
    return httpDownload->StartDownLoad({.fileUrl = FileMgr::GetRemotePath(info.m_filePath.value_or("")),
                                        .savePath = FileMgr::GetLocalPath(info),
                                        .totallength = info.m_size,
                                        .digest = info.m_md5},
                                       highPriority);
}

void DownloadMgr::finish(const AssetFiles& files) {
    FileMgr::Instance().FileDownloadFinish(files);
    for (const AssetFileInfo& file : files) // which the prefetch may bring too
        if (std::ranges::find(m_finishList, file) == m_finishList.end()) m_finishList.push_back(file);
}

stage::Routine<> DownloadMgr::StartDownload(AssetFiles _fileList, std::shared_ptr<ProgressTrace> progressTrace) {
    constexpr double pause = 2;

    m_windowTime = now();
    // isSettled does more than ask: for a file that is not valid, MakePlace may remove fetched
    // files that stand in its way. What has no place is dropped, as waiting would not bring it.
    std::erase_if(_fileList, isSettled);
    for (const AssetFileInfo& file : _fileList) {
        if (file.m_fileName == settings::RuntimeValue::StartupResZipFileName) giveWayToStartupResources();
        (*progressTrace)[file] = 0;
    }
    // Each round leaves only the failed files. When some remain the room is checked first, as
    // NoRoom ends the whole routine; otherwise it pauses, fetches the list anew and goes on with
    // the entries as the server has them now.
    while (!_fileList.empty()) {
        _fileList = co_await fetchOnce(_fileList, progressTrace);
        if (_fileList.empty()) break;
        checkRoomFor(_fileList);
        Error = ErrorType::NetWorkError;
        co_await stage::seconds(pause);
        co_await DownloadFileList(FileMgr::fileListName); // the server may have other files by now
        for (AssetFileInfo& file : _fileList) {
            // The trace is keyed by whole entries, so the old key has to go before the entry is
            // replaced; left in, a file with a new digest would count twice in the total and hold
            // the progress below 100. Files that have arrived stay in the trace at 100.
            progressTrace->erase(file);
            const AssetFileInfo* const listed = FileMgr::Instance().GetServerAssetFileInfo(file.m_fileName);
            file = listed ? *listed : AssetFileInfo();
        }
        std::erase_if(_fileList, [](auto& file) { return file == AssetFileInfo() || isSettled(file); });
        for (const AssetFileInfo& file : _fileList) (*progressTrace)[file] = 0;
    }
    Error = ErrorType::None;
}

// Answers those that have failed.
stage::Routine<AssetFiles> DownloadMgr::fetchOnce(AssetFiles files, std::shared_ptr<ProgressTrace> trace) {
    constexpr double pause = 0.1;

    AssetFiles failed;
    Tasks tasks;
    for (const AssetFileInfo& file : files) {
        if (isValid(file)) {
            (*trace)[file] = 100;
            continue;
        }
        // Joins a transfer that has already brought something, such as one of the background
        // download. One still at 0, or failed, is started again with high priority, and its new id
        // takes the place of the old one in m_waitingList.
        const auto begun = m_waitingList.find(file);
        if (begun != m_waitingList.end() && httpDownload->GetDownloadProgress(begun->second) > 0) {
            tasks.insert(*begun);
            continue;
        }
        const std::string address = FileMgr::GetRemotePath(file.m_filePath.value_or(""));
        stage::log("准备下载(列表里) : {0}", address);
        const std::int64_t id = start(file, true);
        if (id >= 0) {
            tasks[file] = m_waitingList[file] = id;
        } else {
            stage::logError("下载错误 : {0}", address);
            failed.push_back(file);
        }
    }
    while (!tasks.empty()) {
        AssetFiles arrived;
        // A negative percentage is a failure, 0 to 99 still runs, and 100 has arrived. Ended tasks
        // leave the shared list too, so that a later round starts a failed file afresh instead of
        // asking after its old id.
        std::erase_if(tasks, [&](const auto& task) {
            const auto& [file, id] = task;
            const int percent = (*trace)[file] = int(std::nearbyint(httpDownload->GetDownloadProgress(id)));
            if (percent >= 0 && percent < 100) return false;
            const bool there = percent > 0;
            stage::log(there ? "下载完成 File : {0}, Size:{1}" : "下载失败 File : {0}, Size:{1}", file.m_fileName,
                       file.m_size);
            (there ? arrived : failed).push_back(file);
            m_waitingList.erase(file);
            return true;
        });
        if (!arrived.empty()) finish(arrived);
        noteProgress(*trace);
        if (!tasks.empty()) co_await stage::seconds(pause);
    }
    co_return failed;
}

void DownloadMgr::noteProgress(const ProgressTrace& trace) {
    // Weighs each percentage by file size. With 3,000,000 bytes at 50 and 1,000,000 at 100, done
    // is 250,000,000 and total 4,000,000, which makes 62.5 percent. A failed file, at -1, counts
    // as 0, and an empty trace gives 0 instead of a division by zero.
    double total = 0, done = 0;
    for (const auto& [file, percent] : trace) {
        total += file.m_size;
        done += double(std::max(0, percent)) * file.m_size;
    }
    m_currentDownloadProgress = total > 0 ? done / total : 0;
    // done / 100 is in bytes, 2,500,000 in that example; 5 seconds after m_windowTime the speed is
    // 500,000 bytes a second. It is the average since StartDownload began, not the speed of the
    // moment.
    if (const double time = now() - m_windowTime; time > 0) m_curSpeed = done / 100 / time;
}

stage::Routine<> DownloadMgr::StartBackgroundDownload() {
    if (!settings::setting().UseRemoteInternalRes()) co_return;
    for (const AssetFileInfo& file : FileMgr::Instance().ServerFileList().value_or(AssetFiles())) {
        if (isValid(file) || m_waitingList.contains(file)) continue;
        const std::int64_t id = start(file, false);
        if (id >= 0)
            m_waitingList[file] = id;
        else
            stage::logError("下载错误 : {0}", FileMgr::GetRemotePath(file.m_filePath.value_or("")));
    }
    // m_waitingList also holds what fetchOnce has begun, so this loop and that one may both report
    // the same file. FileMgr then replaces the entry of that name, and finish skips one that
    // m_finishList has.
    while (!m_waitingList.empty()) {
        co_await stage::seconds(1);
        AssetFiles arrived;
        std::erase_if(m_waitingList, [&](const auto& task) {
            const auto& [file, id] = task;
            const double percent = httpDownload->GetDownloadProgress(id);
            // Only from here on does StartDownload for a single file find the transfer and wait
            // for it; one still at 0 it starts itself, with high priority. An id that is already
            // there is left as it is.
            if (percent > 0 && percent < 100) m_downloadingList.insert(task);
            if (percent >= 0 && percent < 100) return false;
            const bool there = percent > 0;
            stage::log(there ? "背景下载完成 File : {0}, Size:{1}" : "背景下载失败 File : {0}, Size:{1}",
                       file.m_fileName, file.m_size);
            if (there) arrived.push_back(file);
            m_downloadingList.erase(file);
            return true;
        });
        if (!arrived.empty()) finish(arrived);
    }
    stage::log("背景下载结束。");
}

stage::Routine<> DownloadMgr::StartDownload(AssetFileInfo info) {
    constexpr int mostTries = 10, mostFrames = 100;
    constexpr double pause = 0.2;

    if (!settings::setting().UseRemoteInternalRes()) co_return;
    if (m_downloadingList.contains(info)) { // somebody else waits for it
        // Waits 100 frames at most and then returns, whether the file has come or not, so the end
        // of this routine does not prove that it is here.
        for (int frame = 0; frame < mostFrames && m_downloadingList.contains(info); ++frame)
            co_await stage::nextFrame();
        co_return;
    }
    if (std::any_of(m_finishList.begin(), m_finishList.end(),
                    [&](const AssetFileInfo& file) { return file.m_fileName == info.m_fileName; }))
        co_return;

    const std::string address = FileMgr::GetRemotePath(info.m_filePath.value_or(""));
    stage::log("准备下载 : {0}", address);
    const double begin = now();
    std::int64_t id = -1;
    // The ten tries are for beginning a transfer and follow each other at once. One that has begun
    // and then fails is logged and not repeated.
    for (int attempt = 0; id < 0 && attempt < mostTries; ++attempt) {
        id = start(info, true);
        if (id < 0) stage::logError("预下载错误 : {0} 尝试 {1}", address, attempt);
    }
    if (id < 0) {
        stage::logError("下载错误 : {0}", address);
        co_return;
    }
    m_downloadingList[info] = id;
    double percent;
    while ((percent = httpDownload->GetDownloadProgress(id)) >= 0 && percent < 100) co_await stage::seconds(pause);
    const bool there = percent > 0;
    m_downloadingList.erase(info);
    const auto milliseconds = std::int64_t((now() - begin) * 1000);
    if (!there) {
        stage::logError("下载失败 : {0} 耗时 ：{1}ms", address, milliseconds);
        co_return;
    }
    stage::log("下载完成 : {0} 耗时 ：{1}ms", address, milliseconds);
    finish({info});
}

// How it goes

double DownloadMgr::GetDownloadProgress(const AssetFileInfo& info) const {
    const auto found = m_downloadingList.find(info);
    return found == m_downloadingList.end() ? 100 : httpDownload->GetDownloadProgress(found->second);
}

std::string DownloadMgr::Speed() const { return formatSpeed(m_curSpeed, "MB/s", "KB/s"); }

std::string DownloadMgr::formatSpeed(double bytesPerSecond, std::string_view megabytes, std::string_view kilobytes) {
    constexpr double much = 1'000'000;
    // The unit changes above 1,000,000 bytes, while the division goes by powers of two: 1,000,000
    // gives 976.56 with the kilobyte unit, and 1,572,864 gives 1.50 with the megabyte unit.
    return bytesPerSecond > much ? stage::format("{0:0.00}{1}", bytesPerSecond / (1 << 20), megabytes)
                                 : stage::format("{0:0.00}{1}", bytesPerSecond / (1 << 10), kilobytes);
}

void DownloadMgr::PrintDownloadStat() const {
    std::int64_t size = 0;
    for (const AssetFileInfo& file : m_finishList) size += file.m_size;
    stage::log("总下载量：{0};下载文件数：{1}", size, m_finishList.size());
}

void DownloadMgr::Close() { stage::App::current().quit(); }

} // namespace app
