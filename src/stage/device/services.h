// What the client asks of the phone, as notes that the phone takes up. Without a phone they stay notes.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace stage {

struct Services {
    // By the system's names, such as "android.permission.RECORD_AUDIO". Whoever requests one goes on and looks later.
    std::set<std::string> permissions;
    std::vector<std::string> requestedPermissions;

    struct Haptic {
        float amplitude = 0;
        float frequency = 0;
        float duration = 0; // seconds; 0: a short knock
    };
    std::optional<Haptic> haptic; // what is to be felt; none stops it

    bool keepsScreenOn = false; // else it goes dark when the player has set it to

    std::string clipboard;
    std::vector<std::string> openedAddresses; // in the phone's browser
};

} // namespace stage
