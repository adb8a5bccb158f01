// The resource files that the server offers, and those of them that are here. Paths in a list count from the storage
// folder; "\" may separate.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/bytes.h"
#include "stage/core/describe.h"
#include "stage/core/routine.h"

namespace app {

using stage::OptText;

struct AssetFileInfo {
    OptText m_fileName{}; // by which it is found
    OptText m_filePath{};
    std::int32_t m_fileVersion = 0;
    OptText m_md5{};
    std::int32_t m_size = 0;
    bool IsDownLoadFinish = false;
    DESCRIBE(AssetFileInfo, m_fileName, m_filePath, m_fileVersion, m_md5, m_size, IsDownLoadFinish)

    auto operator<=>(const AssetFileInfo&) const = default;
};
using AssetFiles = std::vector<AssetFileInfo>;

class FileMgr : public foundation::Singleton<FileMgr> {
public:
    static constexpr const char* fileListName = "filelist.txt"; // of both lists

    // Absent until it was fetched.
    const std::optional<AssetFiles>& ServerFileList() const { return m_serverFiles; }
    // Answers whether it is a list; damage is an error. Entries that have no place of their own below the storage
    // folder are left out.
    bool TakeServerFileList(stage::BytesView content);
    // The same from a file that the entry names.
    void ReadFileList(const AssetFileInfo& info);

    // What was fetched so far.
    const AssetFiles& localFiles() const { return m_localFiles; }
    void ReadLocalFileList();
    void SaveFileList();
    // Takes them into the local list and saves that.
    void FileDownloadFinish(const AssetFiles& files);
    void RemoveFromLocalList(const OptText& assetName);

    // Whether the file need not be fetched: it is here as the server lists it, or the server doesn't list it.
    bool ValidateAsset(const OptText& assetName) const;
    bool CheckFileExistInList(const OptText& assetName) const;
    bool CheckFileExist(const OptText& assetName) const;
    bool CheckFileMD5(const OptText& assetName) const;
    bool CheckFileVersion(const OptText& assetName) const;
    // 0: all of the server's files are here; 1: less than half of them; -1: most.
    int CheckNeckFiles() const;

    const AssetFileInfo* GetServerAssetFileInfo(const OptText& assetName) const;
    const AssetFileInfo* GetLocalAssetFileInfo(const OptText& assetName) const;
    static std::string GetRemotePath(std::string_view relativePath);
    // An argument error when that leaves the storage folder.
    static std::string GetLocalPath(const AssetFileInfo& info);

    // Whether two digests are the same, whatever their letter case and with "-" between the bytes or without.
    static bool sameDigest(std::string_view one, std::string_view other);

    // For a file of the server's list: a folder where it belongs, or a file in place of one of its folders, gives way
    // if all of that was fetched. False when it was not.
    bool MakePlace(const AssetFileInfo& info);

    static void SaveFile(stage::BytesView data, const std::string& fullPath);
    // Has a program unpack an archive, and fails when that does. One at a time.
    stage::Routine<> Decompress(std::string exePath, std::string zipPath, std::string outPath);
    bool getDecompressFlag() const { return decompressFlag; } // whether that is over

    // As the host shell counts it; plenty when that does not tell.
    static std::int64_t GetFreeDiskSpace();

protected:
    void OnInitialize() override { ReadLocalFileList(); }

private:
    std::optional<AssetFiles> m_serverFiles;
    AssetFiles m_localFiles;
    bool decompressFlag = false;
};

} // namespace app
