// The steps that fetch the resource files from their server.
#pragma once
#include "app/downloads/download_mgr.h"
#include "app/start_up/flow_control.h"

namespace app {

class DldFileListFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    void Start() override;
    std::string Tips() const override;
};

// Fetches what is missing or old of a list, and shows how that goes.
class DldFilesFlow : public FlowBase {
public:
    using FlowBase::FlowBase;
    void Start() override;
    void Update() override;
    void interrupt() override { m_downloadCoroutine.stop(); }
    std::string Tips() const override;
    std::string Speed() const;

protected:
    virtual AssetFiles ServerFileInfos() const = 0;
    void ReportSuccess() const override;

    // Filled by the download manager.
    const std::shared_ptr<DownloadMgr::ProgressTrace> m_progressTrace = std::make_shared<DownloadMgr::ProgressTrace>();

private:
    stage::Routine<> download();

    stage::Running m_downloadCoroutine;
    double m_totalSize = 0, m_curSpeed = 0; // bytes, in a second
    double m_lastSpeedTime = 0, m_lastDownloadedSize = 0;
};

class DldResourceFlow : public DldFilesFlow {
public:
    using DldFilesFlow::DldFilesFlow;

protected:
    AssetFiles ServerFileInfos() const override { return FileMgr::Instance().ServerFileList().value_or(AssetFiles()); }
};

} // namespace app
