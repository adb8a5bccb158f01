// Finds out, once, how good a picture this device can afford, and keeps what the player chose.
#pragma once
#include "stage/core/describe.h"
#include <optional>

namespace quality {

// `Unknow` as a choice leaves it to the device.
ENUMERATION(QualityLevel, Unknow = -1, VeryLow, Low, Medium, High, Ultra)

namespace MorwentBenchmark {

struct Finding {
    QualityLevel level = QualityLevel::Unknow;
    int hardwareLevel = 0; // the number that the tables give a device
    float timeInMS = 0;    // of the drawn benchmark; 0 unless a file of the device says more
};

// The device's own level is read from the files of an earlier start. Without them it is looked up in the tables, where
// a device that they do not know is `Low`, and the player's choice is forgotten.
void Init();
// From now on somebody plays, and needs many pictures a second: without a graphics card the device is `VeryLow` then.
// Pictures that are only saved may take their time.
void expectPlayer();
// What `Init` has found.
QualityLevel DeviceLevel();
int HardwareLevel();
float TimeScore();

void WriteUserConfig(QualityLevel level);
QualityLevel ReadUserConfig();

} // namespace MorwentBenchmark
} // namespace quality
