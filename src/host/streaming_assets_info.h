// Tells which version's packaged files lie in the storage folder; the package carries the same record.
#pragma once
#include "stage/core/describe.h"

namespace host {

struct StreamingAssetsInfo {
    stage::OptText version;
    DESCRIBE(StreamingAssetsInfo, version)
};

} // namespace host
