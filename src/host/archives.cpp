#include "host/archives.h"
#include "bridge/sandbox_dll.h"
#include "settings/runtime_value.h"
#include "stage/core/files.h"

namespace host {

int unpackArchive(const std::string& archive) {
    const auto unpackTo = [&](const std::string& folder) {
        return engine::SandboxDLL::unzipHelperFunc(archive, folder + "/");
    };
    const std::string &storage = settings::runtimeValue().StoragePath, apart = archive + ".unpacked";
    if (unpackTo(storage) == 0) return 0;
    // Only the engine reads archives. What this one holds is seen where nothing is in its way.
    if (unpackTo(apart) == 0)
        for (const std::string& file : stage::filesIn(apart, stage::Depth::tree))
            stage::removeFolder(stage::obstacleTo(storage + "/" + file));
    stage::removeFolder(apart);
    return unpackTo(storage);
}

} // namespace host
