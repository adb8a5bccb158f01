// What the phone keeps of a login on the web, so that the next start needs no questions: one file for each backend,
// which only its owner may read.
#pragma once
#include "stage/core/text.h"

namespace app {

using stage::OptText;

struct SavedLogin {
    OptText token, name, userId, account, password;

    // Without the keys in the settings, token and password are left out.
    void write(const std::string& path) const;
    // Nothing where there is no such file, or none that can be understood.
    static SavedLogin read(const std::string& path);
};

// Of players, or of creators.
std::string GetCookiePath(const std::string& apiSvr, bool onlyPlayer);

} // namespace app
