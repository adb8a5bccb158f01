/*
 * Loads the player's choice of servers from a JSON file under the storage path and writes it back
 * on Save, with separate files for the player and the editor.
 */
#include "app/shell/player_hub_archive.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/files.h"

namespace app {

std::string PlayerHubUtil::archivePath() {
    return stage::format("{0}/archive/{1}/config_custom.json", settings::runtimeValue().StoragePath,
                         settings::setting().OnlyPlayer ? "playerhub" : "editor");
}

void PlayerHubArchive::OnInitialize() {
    const std::string path = PlayerHubUtil::archivePath();
    if (stage::hasFile(path))
        stage::guard(path, [&] {
            archive = stage::Json::parse(stage::readText(path)).as<Archive>();
            // Before version 1 a single id in web served both clients, so both take it over.
            if (archive.version < 1) archive.playerhub = archive.editor = archive.web;
        });
    // Marks the archive as current, so that after the next Save the ids are not overwritten from
    // web again.
    archive.version = Archive::ARCHIVE_VERSION;
}

void PlayerHubArchive::Save() const { stage::writeText(PlayerHubUtil::archivePath(), stage::toJson(archive).write()); }

} // namespace app
