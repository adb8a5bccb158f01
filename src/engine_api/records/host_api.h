// Records and enumerations of the general host API and of the plain entries.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

enum class eApplicationMode : std::int32_t { kPlayer, kEditor, kElectronEditor, kStandalone };
enum class ePlatform : std::int32_t {
    kPlatformUnknown,
    kPlatformWindows,
    kPlatformMacOS,
    kPlatformLinux,
    kPlatformAndroid,
    kPlatformIOS,
    kPlatformAll = 10
};

enum class eTouchPhase : std::int32_t { kBegan, kMoved, kStationary, kEnded }; // 4, cancelled, crosses as well
enum class eTouchType : std::int32_t { kDirect, kIndirect, kStylus };
struct sTouch {
    float position_x, position_y, deltaPosition_x, deltaPosition_y, rawPosition_x, rawPosition_y;
    eTouchPhase phase;
    float deltaTime;
    std::int32_t tapCount, touchId;
    float pressure, maximumPossiblePressure;
    eTouchType type;
    float altitudeAngle, azimuthAngle, radius, radiusVariance;
};
struct sGyroscope {
    sQuaternion attribute;
    sVector3 gravity, rotationRate, rotationRateUnbiased;
    float updateInterval;
    sVector3 userAcceleration;
};

struct CircleStruct { // what a sight view sees from
    sVector3 circleOrigin;
    std::int32_t numSegments;
    float unobscuredRadius, circleRadius, visionHeight, maskRadius;
};

// Functions of ours that a plain entry takes. The engine may call them until it is quit.
using PlayGameDelegate = void (*)(int result, int argument, const char* gameId);
using BoolCallback = void (*)(int success, int callType);
using StringNetCallback = void (*)(const char* jsonData, int callType, int result);
using StringDelage = void (*)(const char* serverConfig);
using SandboxVoidDelegate = void (*)();

} // namespace kestrevan::sandbox::binding
