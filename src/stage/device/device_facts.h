// What the client may know of the phone and of itself.
#pragma once
#include "stage/core/files.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

enum class PlatformKind { android, iOS, desktop, other };
enum class Reachability { none, carrier, localNetwork };

struct DeviceFacts {
    // Never read from the machine: the client behaves as on the phone wherever it runs, unless it is told otherwise.
    PlatformKind platform = PlatformKind::android;
    std::string model;
    std::string system;
    std::string processor;
    std::string chip; // phones name the one that holds everything
    int processorCount = 1;
    int memory = 0; // megabytes, like the graphics memory
    std::string deviceId;
    std::string networkAddress; // of the first network card, as hexadecimal digits
    std::string language = "en-US";
    Reachability reachability = Reachability::localNetwork;

    // Filled in by the renderer.
    struct Graphics {
        std::string name;
        std::string version;
        int memory = 0;
        int shaderLevel = 0;
        int maxTextureSize = 0;
    } graphics;

    std::string appId;
    std::string appVersion;
    std::vector<std::string> arguments; // the program's own, without its name

    std::string persistentFolder;
    std::string installFolder;
    std::string assetFolder = programFolder() + "/assets";
    std::string packageFolder; // what the app's package carries; read it through PackagedFiles
    std::string cacheFolder;

    static DeviceFacts ofThisMachine(std::string_view appId);
};

// The name as it is written: "zh-cn" gives "zh-CN". One that names no language is an argument error: names come from
// outside and become folders.
std::string languageName(std::string_view name);

} // namespace stage
