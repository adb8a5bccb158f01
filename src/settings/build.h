// This build, and what it can play with.
#pragma once
#include "stage/device/platform.h"

namespace settings::Build {

inline constexpr const char* VERSION_STRING = "0.43.0.254482";
inline constexpr const char* BRANCH = "release";
inline bool isDebug = false; // with what is for developers alone; tests and demos choose it
inline constexpr int H5_VERSION = 0;
inline constexpr int SANDBOX_ARCHIVE_VERSION = 94; // newer games cannot be played
inline constexpr int NETWORK_COMPATIBLE_VERSION = 14;
inline constexpr int AVATAR_TARGET_VERSION_MAJOR = 3;
inline constexpr int AVATAR_TARGET_VERSION_MINOR = 0;
inline constexpr int AVATAR_MIN_VERSION_MAJOR = 3;
inline constexpr int MOBILE_NATIVE_TARGET_VERSION_MAJOR = 0;
inline constexpr int MOBILE_NATIVE_TARGET_VERSION_MINOR = 1;
inline constexpr int MOBILE_NATIVE_TARGET_VERSION_PATCH = 163565;
inline constexpr int MOBILE_NATIVE_MIN_VERSION_MAJOR = 0;
inline constexpr int MOBILE_NATIVE_MIN_VERSION_MINOR = 1;
inline constexpr int MOBILE_NATIVE_MIN_VERSION_PATCH = 0;

// As the package says.
inline const std::string& appVersion() { return stage::platform().facts.appVersion; }

} // namespace settings::Build
