// The resource files that the server offers.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/describe.h"

namespace app {

struct AssetFileInfo {
    stage::OptText m_fileName;
    stage::OptText m_filePath; // from the storage folder and from the server's prefix; "\" may separate
    std::int32_t m_fileVersion = 0;
    stage::OptText m_md5;
    std::int32_t m_size = 0;
    bool IsDownLoadFinish = false;
    DESCRIBE(AssetFileInfo, m_fileName, m_filePath, m_fileVersion, m_md5, m_size, IsDownLoadFinish)
};

class FileMgr : public foundation::Singleton<FileMgr> {
public:
    static constexpr const char* fileListName = "filelist.txt";

    // Absent until it was fetched.
    std::optional<std::vector<AssetFileInfo>> ServerFileList;

    // As the host shell counts it; plenty when that does not tell.
    static std::int64_t GetFreeDiskSpace();
};

} // namespace app
