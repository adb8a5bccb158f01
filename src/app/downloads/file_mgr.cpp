/*
 * Holds two lists of files, what the server offers and what has been fetched, and compares them by
 * name to tell what must be downloaded. The server's list loses its entries without a place of
 * their own as soon as it is taken. The local list is read from storage at the start and saved
 * again by FileDownloadFinish. ValidateAsset joins the checks on both lists and on storage, and
 * MakePlace clears the way before a file is written.
 */
#include "app/downloads/file_mgr.h"
#include "app/shell/platform_channel.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/background.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/core/object_stream.h"
#include "stage/net/address.h"
#include <algorithm>
#include <cctype>
#include <set>

namespace app {
namespace {

const std::string& storage() { return settings::runtimeValue().StoragePath; }
std::string localList() { return storage() + "/" + FileMgr::fileListName; }

// The answer points into the list, so it holds only until that list is changed or replaced.
template <class Files> auto* find(Files& files, const OptText& name) {
    const auto found = std::find_if(files.begin(), files.end(), [&](auto& file) { return file.m_fileName == name; });
    return found == files.end() ? nullptr : &*found;
}

bool hasPlace(const AssetFileInfo& file) {
    try {
        const std::string path = FileMgr::GetLocalPath(file);
        // A list may name itself. That place is the local list's.
        return file.m_fileName != FileMgr::fileListName && path != localList() && path != storage();
    } catch (const stage::ArgumentError& error) {
        stage::logError("{0}", error.what());
        return false;
    }
}

// Servers may list a path as an address has it: "%20" stays.
std::string asAddress(std::string_view path) {
    constexpr std::string_view forbidden = " \"#<>[\\]^`{|}";
    const auto isHex = [&](std::size_t at) {
        return at < path.size() && std::isxdigit(static_cast<unsigned char>(path[at]));
    };
    std::string address;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const char c = path[i];
        // A "%" stays when two hex digits follow, as in "a%20b", and is escaped otherwise, as in
        // "50% off". Bytes from 128 on are escaped whether char is signed or not: they are either
        // negative or above 126.
        const bool isPlain = c > ' ' && c < 127 && forbidden.find(c) == forbidden.npos;
        address += (c == '%' ? isHex(i + 1) && isHex(i + 2) : isPlain) ? std::string(1, c) : stage::escaped({&c, 1});
    }
    return address;
}

std::string withoutDashes(const OptText& digest) { return stage::replaced(digest.value_or(""), "-", ""); }

} // namespace

// The lists

bool FileMgr::TakeServerFileList(stage::BytesView content) {
    // The result is stored before it is tested, so an answer that is no list also drops the former
    // list, while an exception from reading leaves that in place. Pointers from
    // GetServerAssetFileInfo end with the former list.
    m_serverFiles = stage::readObject<AssetFiles>(content);
    if (!m_serverFiles) return false;
    for (AssetFileInfo& file : *m_serverFiles) // "/a.txt" is "a.txt"
        if (file.m_filePath) file.m_filePath->erase(0, file.m_filePath->find_first_not_of("/\\"));
    std::erase_if(*m_serverFiles, [](const AssetFileInfo& file) { return !hasPlace(file); });
    return true;
}

void FileMgr::ReadFileList(const AssetFileInfo& info) { TakeServerFileList(stage::readFile(GetLocalPath(info))); }

void FileMgr::ReadLocalFileList() {
    // Cleared first, so that after a failed read nothing counts as fetched.
    m_localFiles.clear();
    stage::guard("the list of local files", [&] {
        if (!stage::hasFile(localList())) stage::writeFile(localList(), {});
        const stage::Bytes content = stage::readFile(localList());
        if (!content.empty()) m_localFiles = stage::readObject<AssetFiles>(content).value_or(AssetFiles());
    });
}

void FileMgr::SaveFileList() {
    RemoveFromLocalList(fileListName);
    stage::guard("the list of local files", [&] {
        stage::writeFile(localList(), stage::writeObject(m_localFiles));
        stage::log("LocalFileList save finished.");
    });
}

void FileMgr::FileDownloadFinish(const AssetFiles& files) {
    for (const AssetFileInfo& file : files) {
        AssetFileInfo* known = find(m_localFiles, file.m_fileName);
        if (!known) known = &m_localFiles.emplace_back();
        *known = file;
        known->IsDownLoadFinish = true;
    }
    SaveFileList();
}

void FileMgr::RemoveFromLocalList(const OptText& assetName) {
    std::erase_if(m_localFiles, [&](const AssetFileInfo& file) { return file.m_fileName == assetName; });
}

const AssetFileInfo* FileMgr::GetServerAssetFileInfo(const OptText& assetName) const {
    return m_serverFiles ? find(*m_serverFiles, assetName) : nullptr;
}
const AssetFileInfo* FileMgr::GetLocalAssetFileInfo(const OptText& assetName) const {
    return find(m_localFiles, assetName);
}

// What must be fetched

bool FileMgr::ValidateAsset(const OptText& assetName) const {
    return !settings::setting().UseRemoteInternalRes() ||
           (CheckFileExistInList(assetName) && CheckFileExist(assetName) && CheckFileMD5(assetName));
}

bool FileMgr::CheckFileExistInList(const OptText& assetName) const {
    if (GetServerAssetFileInfo(assetName)) return GetLocalAssetFileInfo(assetName);
    stage::logError("{0} does not exit in Server", assetName);
    return true;
}

bool FileMgr::CheckFileExist(const OptText& assetName) const {
    // Until a server list is there, this is the check that makes ValidateAsset answer no; the
    // other two let a name pass that the server does not list.
    if (!m_serverFiles) return false;
    const AssetFileInfo* const listed = GetServerAssetFileInfo(assetName);
    if (!listed) return true;
    const settings::RuntimeValue& paths = settings::runtimeValue();
    // The startup archive counts as here only when its unpacked folder exists as well, so a lost
    // folder makes the archive be fetched again.
    const bool isUnpacked = assetName != paths.StartupResZipFileName || stage::hasFolder(paths.StartupResPath());
    return isUnpacked && stage::hasFile(GetLocalPath(*listed));
}

bool FileMgr::CheckFileMD5(const OptText& assetName) const {
    const AssetFileInfo* const listed = GetServerAssetFileInfo(assetName);
    if (!listed) return true;
    const AssetFileInfo* const local = GetLocalAssetFileInfo(assetName);
    return local && (local->m_md5 == listed->m_md5 || withoutDashes(local->m_md5) == listed->m_md5);
}

bool FileMgr::CheckFileVersion(const OptText& assetName) const {
    const AssetFileInfo* const listed = GetServerAssetFileInfo(assetName);
    if (!listed) return true;
    const AssetFileInfo* const local = GetLocalAssetFileInfo(assetName);
    return local && local->m_fileVersion == listed->m_fileVersion;
}

int FileMgr::CheckNeckFiles() const {
    if (!m_serverFiles) return 0;
    const std::size_t count = m_serverFiles->size();
    const auto valid = std::size_t(std::count_if(m_serverFiles->begin(), m_serverFiles->end(),
                                                 [&](auto& file) { return ValidateAsset(file.m_fileName); }));
    // Of 10 files, 10 valid ones answer 0, 4 answer 1 and 5 answer -1. An empty list answers 0, as
    // does the lack of a list above.
    return valid == count ? 0 : valid < count / 2 ? 1 : -1;
}

// The files

std::string FileMgr::GetRemotePath(std::string_view relativePath) {
    // The separators change first, as asAddress would escape a "\".
    return settings::setting().InternalResRemotePrefix() + asAddress(stage::replaced(relativePath, "\\", "/"));
}

std::string FileMgr::GetLocalPath(const AssetFileInfo& info) {
    return stage::below(storage(), info.m_filePath.value_or(""));
}

bool FileMgr::sameDigest(std::string_view one, std::string_view other) {
    return stage::sameText(withoutDashes(std::string(one)), withoutDashes(std::string(other)));
}

bool FileMgr::MakePlace(const AssetFileInfo& info) {
    const std::string obstacle = stage::obstacleTo(GetLocalPath(info));
    if (obstacle.empty()) return true;
    std::set<std::string> fetched;
    // GetLocalPath throws for a path that leaves the storage folder, and the local list, which is
    // read from a file, is not filtered the way the server's is.
    for (const AssetFileInfo& file : m_localFiles)
        if (hasPlace(file)) fetched.insert(GetLocalPath(file));
    std::vector<std::string> files{obstacle};
    if (stage::hasFolder(obstacle)) {
        files = stage::filesIn(obstacle, stage::Depth::tree);
        for (std::string& file : files) file = obstacle + "/" + file;
    }
    // Nothing is removed until every file in the way is known to be fetched: a single other file
    // keeps the whole folder as it is. An empty folder has no file that could object, so it goes.
    for (const std::string& file : files)
        if (!fetched.contains(file)) {
            stage::logError("{0} cannot be fetched: {1} is in its way", info.m_fileName, file);
            return false;
        }
    stage::removeFolder(obstacle);
    return true;
}

void FileMgr::SaveFile(stage::BytesView data, const std::string& fullPath) {
    stage::writeFile(stage::replaced(fullPath, "\\", "/"), data);
}

stage::Routine<> FileMgr::Decompress(std::string exePath, std::string zipPath, std::string outPath) {
    decompressFlag = false;
    auto unpacking =
        stage::background([=] { return stage::runProgram(exePath, {"x", zipPath, "-o" + outPath, "-r", "-aoa"}); });
    co_await stage::until([&] { return unpacking.done(); });
    // Set before the status is looked at, so the flag tells that unpacking is over, not that it
    // worked; a failure shows only in the exception.
    decompressFlag = true;
    if (const int status = unpacking.get())
        throw stage::Error(stage::format("{0} cannot unpack {1}: status {2}", exePath, zipPath, status));
}

std::int64_t FileMgr::GetFreeDiskSpace() { return AndroidSandboxSDK::GetFreeDiskSpace(); }

} // namespace app
