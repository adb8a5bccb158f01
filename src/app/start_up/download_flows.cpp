/*
 * Fetches the file list and then the files, as steps run by FlowControl. DldFilesFlow downloads in
 * a coroutine that fills a shared progress trace, while Update turns that trace into the bar, the
 * speed and the file names on each frame.
 */
#include "app/start_up/download_flows.h"
#include "app/texts/localization_manager.h"

namespace app {
namespace {

std::string text(const char* key) { return LocalizationManager::Instance()->getInternalValue(key).value_or(""); }

} // namespace

void DldFileListFlow::Start() {
    ReportStart();
    m_context.run(DownloadFileList(FileMgr::fileListName));
    Progress = 1;
}

std::string DldFileListFlow::Tips() const { return text("key_validating_files"); }

void DldFilesFlow::Start() {
    ReportStart();
    m_lastSpeedTime = stage::platform().clock.realTime();
    m_downloadCoroutine = m_context.run(download());
}

stage::Routine<> DldFilesFlow::download() {
    std::int64_t wanted = 0;
    try {
        co_await DownloadMgr::Instance()->StartDownload(ServerFileInfos(), m_progressTrace);
    } catch (const NoRoom& full) { wanted = full.wanted; }
    stage::platform().services.keepsScreenOn = false; // which the downloads had kept on
    // Leaves without End, so FlowControl stays at this step.
    if (wanted) co_return stopWithoutRoom(wanted);
    ReportSuccess();
    End();
}

void DldFilesFlow::Update() {
    constexpr double speedPeriod = 2;

    FileDownloading.clear();
    m_totalSize = 0;
    double done = 0;
    // Totals are rebuilt from the whole trace on each call. A negative percentage marks a failed
    // file, whose size counts in the total but not as done. Files of 300 and 100 bytes at 50 and
    // 100 percent give 250 of 400, so 0.625.
    for (const auto& [file, percent] : *m_progressTrace) {
        m_totalSize += file.m_size;
        if (percent < 0) FileDownloadFailed = file.m_fileName.value_or("");
        if (percent < 0) continue;
        done += double(percent) * file.m_size / 100;
        if (percent < 100 && FileDownloading.empty()) FileDownloading = file.m_fileName.value_or("");
    }
    if (m_totalSize > 0) Progress = std::max(Progress, float(done / m_totalSize)); // the bar never moves back

    const double now = stage::platform().clock.realTime();
    if (now - m_lastSpeedTime < speedPeriod) return;
    // An average over at least two seconds: 3000 bytes more after 2 seconds give 1500.
    m_curSpeed = (done - m_lastDownloadedSize) / (now - m_lastSpeedTime);
    m_lastSpeedTime = now;
    m_lastDownloadedSize = done;
}

std::string DldFilesFlow::Speed() const { return DownloadMgr::formatSpeed(m_curSpeed, text("key_mb"), text("key_kb")); }

std::string DldFilesFlow::Tips() const {
    constexpr double slow = 100;
    return text("key_downloading") + (m_curSpeed < slow ? "" : "(" + Speed() + ")");
}

void DldFilesFlow::ReportSuccess() const { report("success", {{"total_size", stage::format("{0:0}", m_totalSize)}}); }

} // namespace app
