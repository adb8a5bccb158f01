// The package's files are read-only, and the engine wants plain ones: the first start of each version copies them into
// the storage folder and lets the engine unpack the archives among them.
#include "host/archives.h"
#include "host/sandbox_manager.h"
#include "host/streaming_assets_info.h"
#include "settings/app_log.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/core/object_stream.h"
#include "stage/core/stopwatch.h"

namespace host {
namespace {

constexpr std::string_view ending = ".saraw"; // marks the files that are to be released

// Every message goes to the stage log and to the settings log, so the course of a release can be
// followed in either.
template <class... Arguments> void DoubleLog(std::string_view format, const Arguments&... arguments) {
    const std::string message = "Init Resources Control: " + stage::format(format, arguments...);
    stage::log("[MirelLog] : {0}", message);
    settings::Log::i(settings::Log::DefautChannel, "[SandboxLog] : {0}", message);
}
void DoubleLogError(std::string_view format, const std::string& file) {
    const std::string message = "Init Resources Control: " + stage::format(format, file);
    stage::logError("[MirelLog] : {0}", message);
    settings::Log::e(settings::Log::DefautChannel, "[SandboxLog] : {0}", message);
}

// Fractions are cut off: 1.2349 seconds become 1234.
std::int64_t milliseconds(const stage::Stopwatch& stopwatch) { return std::int64_t(stopwatch.seconds() * 1000); }

// A record that cannot be read is as good as none, and so is one of resources that somebody has deleted since.
bool checkSAUpdate(const std::string& infoPath) {
    // Under kZipOnCloud a missing resource folder is no reason to release, since the package is
    // then not where the resources come from. Under the other policies it forces a release,
    // whatever the record says.
    if (settings::setting().InitResourcesPolicy != settings::Setting::eInitResPolicy::kZipOnCloud &&
        !stage::hasFolder(settings::runtimeValue().StartupResPath()))
        return true;
    std::optional<StreamingAssetsInfo> released;
    // Stays empty when the file is absent or cannot be parsed. The guard keeps a damaged record
    // from ending the start; it only leads to a new release.
    if (stage::hasFile(infoPath))
        stage::guard("the record of released files",
                     [&] { released = stage::readObject<StreamingAssetsInfo>(stage::readFile(infoPath)); });
    // Compares for equality, not for age: a record of "2.1" under a build "2.0" also causes a
    // release.
    return !released || released->version != settings::Build::VERSION_STRING;
}

// Tries up to three times and stops at the first result of 0. The elapsed time is logged for
// success and failure alike and includes all tries.
bool unzipFile(const std::string& filePath) {
    const stage::Stopwatch stopwatch;
    bool unpacked = false;
    for (int tries = 3; !unpacked && tries > 0; --tries) {
        unpacked = unpackArchive(filePath) == 0;
        if (!unpacked) DoubleLog("unzip streaming asset file failed! retrying ...");
    }
    if (!unpacked) DoubleLogError("UnZip failed for zip file: {0}", filePath);
    DoubleLog("unzip single zip file [{0}] time elapsed : {1}", filePath, milliseconds(stopwatch));
    return unpacked;
}

// One pass over the package. Call run once, then read the two counts. The old record is removed
// first and the new one written last, so a pass that breaks off in between is repeated at the next
// start.
class Release {
public:
    void run() {
        const std::string record = std::string(settings::Setting::StreamingAssetsInfoName).append(ending);
        // Leaves the storage folder as it is, with both counts at 0.
        if (!package.hasFile(record)) return DoubleLog("should update SA files but no SA info found in package.");
        stage::removeFile(storage + "/" + settings::Setting::StreamingAssetsInfoName); // nothing is complete any more

        using enum settings::Setting::eInitResPolicy;
        bool complete = true;
        // The policy decides only about zips and resources. The two folders after this branch are
        // released under every policy.
        if (settings::setting().InitResourcesPolicy == kZipEmbedded) {
            stage::removeFolder(storage + "/zips"); // an archive that is no more would come back
            ReleaseStreamingAssets("zips", true);
            // Cleared before the archives are unpacked, so that resources of a former version do
            // not linger beside the new ones.
            stage::removeFolder(storage + "/resources");
            // A failed archive does not stop the rest of the release; it only withholds the record
            // at the end.
            complete = unpackZipFiles(storage + "/zips");
        } else if (settings::setting().InitResourcesPolicy == kSeperateFilesEmbedded) {
            ReleaseStreamingAssets("resources", true);
        }
        // Files that already exist in the storage folder are kept here, unlike in the other
        // folders.
        ReleaseStreamingAssets("store_resources", false);
        ReleaseStreamingAssets("PackageFiles", true);

        // Last, and only when nothing is missing: without it the next start begins anew.
        if (complete) ReleaseStreamingAssetFiles({record}, true);
    }

    // fileCount takes in every path looked at, filesReleased only those copied. Of 10 paths, 7
    // with the ending and 2 of these kept because they exist, the counts grow by 10 and 5.
    std::uint32_t fileCount = 0, filesReleased = 0;

private:
    void ReleaseStreamingAssets(std::string_view subDirectory, bool overwriteExistingFiles) {
        DoubleLog("now started releasing StreamingAssets directory: {0}", subDirectory);
        if (package.hasFolder(subDirectory))
            ReleaseStreamingAssetFiles(package.filesBelow(subDirectory), overwriteExistingFiles);
        DoubleLog("finished releasing StreamingAssets directory: {0}", subDirectory);
    }

    void ReleaseStreamingAssetFiles(const std::vector<std::string>& paths, bool overwriteExistingFiles) {
        std::uint32_t released = 0;
        for (const std::string& path : paths) {
            if (!path.ends_with(ending)) continue;
            // The path within the package is kept and only the ending goes:
            // "PackageFiles/a.txt.saraw" lands in the storage folder as "PackageFiles/a.txt".
            const std::string target = storage + "/" + path.substr(0, path.size() - ending.size());
            if (!overwriteExistingFiles && stage::hasFile(target)) continue;
            if (overwriteExistingFiles) stage::removeFolder(stage::obstacleTo(target)); // of a former version
            package.copy(path, target);
            ++released;
        }
        fileCount += std::uint32_t(paths.size());
        filesReleased += released;
        DoubleLog("files released file count: {0}", released);
    }

    static bool unpackZipFiles(const std::string& directoryPath) {
        // A missing folder counts as complete, as there is nothing to unpack. After a failure the
        // loop goes on, so each archive gets its own tries.
        bool complete = true;
        if (stage::hasFolder(directoryPath))
            for (const std::string& path : stage::filesIn(directoryPath))
                if (path.ends_with(".zip")) complete &= unzipFile(directoryPath + "/" + path);
        return complete;
    }

    const stage::PackagedFiles package{stage::platform().facts.packageFolder};
    // A reference to the setting, not a copy.
    const std::string& storage = settings::runtimeValue().StoragePath;
};

} // namespace

void SandboxManager::HandleFilesInStreamingAssets() {
    DoubleLog("handling files in streaming assets begins");
    if (checkSAUpdate(settings::runtimeValue().StoragePath + "/" + settings::Setting::StreamingAssetsInfoName)) {
        const stage::Stopwatch stopwatch;
        Release release;
        release.run();
        DoubleLog("all embeded file count: {0}", release.fileCount);
        DoubleLog("released file count: {0}", release.filesReleased);
        DoubleLog("release file time elapsed : {0}", milliseconds(stopwatch));
    } else {
        DoubleLog("Resource version on device matches latest version. Resources copy skipped ...");
    }
    DoubleLog("handling files in streaming assets ends");
}

} // namespace host
