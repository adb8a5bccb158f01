// The servers that the player put together last, kept for the next time.
#pragma once
#include "app/shell/server_config.h"
#include "foundation/singleton.h"

namespace app {

struct Archive {
    static constexpr std::int32_t ARCHIVE_VERSION = 1;
    OptText web;                              // of both kinds of client, before version 1
    OptText playerhub, editor, backend, vs;   // ids
    std::optional<VirtualServerConfig> input; // written by hand
    bool useInput = false;
    std::int32_t version = 0;
    OptText m_a_area_name;
    DESCRIBE(Archive, web, playerhub, editor, backend, vs, input, useInput, version, m_a_area_name)
};

namespace PlayerHubUtil {

std::string archivePath();

} // namespace PlayerHubUtil

class PlayerHubArchive : public foundation::BehaviourSingleton<PlayerHubArchive> {
public:
    Archive archive;

    void Save() const;

protected:
    void OnInitialize() override;
};

} // namespace app
