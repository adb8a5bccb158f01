/*
 * Loads and saves one list of key and value texts as a JSON file, whose path is built anew for
 * each access.
 */
#include "foundation/json_reader.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/core/log.h"

namespace foundation {
namespace {

std::string path() {
    return JsonReader::sysPath.empty() ? JsonReader::fileName : JsonReader::sysPath + "/" + JsonReader::fileName;
}

} // namespace

void JsonReader::LoadJsonDateText() {
    // Emptied first, so a missing file or a failed parse leaves no entries from an earlier load.
    loadedData = {};
    if (!stage::hasFile(path())) return stage::log("There is no file {0}", path());
    loadedData = stage::Json::parse(stage::readText(path())).as<MyData>();
    stage::log("Data loaded, dictionary contains: {0} entries", loadedData.items.size());
}

void JsonReader::WriteJsonDateText() { stage::writeText(path(), stage::toJson(loadedData).write()); }

} // namespace foundation
