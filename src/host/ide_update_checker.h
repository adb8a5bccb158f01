// What the release directory of the desktop editor says.
#pragma once
#include "stage/core/describe.h"

namespace host::IdeUpdateChecker {

inline constexpr const char* Platform = "unsupported";

struct Release {
    stage::OptText version, file;
    std::int64_t byte_size = 0;
    stage::OptText sha256sum;
    DESCRIBE(Release, version, file, byte_size, sha256sum)
};

struct Patch {
    stage::OptText from, to, file;
    std::int64_t byte_size = 0;
    stage::OptText sha256sum;
    DESCRIBE(Patch, from, to, file, byte_size, sha256sum)
};

struct EditorDirJsonVersion {
    stage::OptText dirVersion;
    DESCRIBE(EditorDirJsonVersion, dirVersion)
};

struct ReleaseDir {
    stage::OptText name, id;
    std::vector<std::string> servers;
    Release latestVersion;
    EditorDirJsonVersion latestEditor;

    // Where the latest version can be had.
    std::vector<std::string> addresses() const {
        std::vector<std::string> all;
        for (const std::string& server : servers) all.push_back(server + '/' + latestVersion.file.value_or(""));
        return all;
    }
    const stage::OptText& EditorJsonVersion() const { return latestEditor.dirVersion; }
    DESCRIBE(ReleaseDir, name, id, servers, latestVersion, latestEditor)
};

struct EditorReleaseDir {
    std::vector<std::string> servers;
    std::vector<Patch> patches;
    std::vector<Release> releases; // the latest last

    stage::OptText LatestVersion() const { return releases.empty() ? std::nullopt : releases.back().version; }
    DESCRIBE(EditorReleaseDir, servers, patches, releases)
};

// The browser that opens the editor's pages: "" where there is no registry that names one.
inline std::string CheckExplorer() { return ""; }

} // namespace host::IdeUpdateChecker
