/*
 * Keeps the player's level as the name of its enumerator in one text file and finds it again by
 * comparing whole names. Renaming an enumerator therefore turns choices written earlier into
 * `Unknow`, as a missing file does.
 */
#include "graphics/quality/morwent_benchmark.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include <filesystem>

namespace graphics::MorwentBenchmark {
namespace {

std::string userConfig() { return stage::platform().facts.persistentFolder + "/BenchmarkUserConfig"; }

} // namespace

void WriteUserConfig(QualityLevel level) { stage::writeText(userConfig(), nameOf(level)); }

QualityLevel ReadUserConfig() {
    const std::string written = std::filesystem::exists(userConfig()) ? stage::readText(userConfig()) : "";
    for (const stage::Enumerator& level : enumerationOf(QualityLevel()).all)
        if (level.name == written) return QualityLevel(level.value);
    return QualityLevel::Unknow; // also for a damaged file
}

} // namespace graphics::MorwentBenchmark
