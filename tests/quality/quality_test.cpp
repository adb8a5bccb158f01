/*
 * Sets up device facts, tables and cache files, then checks which QualityLevel the benchmark finds
 * and what setting a level does to the picture. The fixture makes a temporary folder the
 * persistent one, so a test prepares a start by writing files there and sees what was saved by
 * reading them back. Facts and files must be in place before MorwentBenchmark::Init, which levelOf
 * calls. The later tests go through DeviceQualityMgr, which turns a level into pipeline settings
 * and a shader keyword.
 */
#include "quality/device_quality_mgr.h"
#include "quality/device_tables.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/shader_globals.h"
#include "support/picture.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

namespace {

using namespace quality;
using enum QualityLevel;
using stage::pipelineRenderers;
using testing::ElementsAre;

class Quality : public PictureTest {
protected:
    Quality() {
        platform.facts.persistentFolder = folder.path();
        platform.facts.model = "Phone";
    }
    // A file that does not exist reads as "", so the tables of cases can write "no file" as an
    // empty text.
    std::string file(const std::string& name) const {
        return stage::hasFile(folder / name) ? stage::readText(folder / name) : "";
    }
    void write(const std::string& name, const std::string& text) const { stage::writeText(folder / name, text); }
    void writeTable(const std::string& name, const std::string& text) const {
        write("resources/common/performance/" + name + ".csv", text);
    }
    // As if the app was started anew.
    QualityLevel levelOf(const std::string& chip) {
        // Set before Init, which looks the device up by it.
        platform.facts.chip = chip;
        MorwentBenchmark::Init();
        return MorwentBenchmark::DeviceLevel();
    }

    // A member, so the folder exists before the constructor's body asks for its path.
    const TemporaryFolder folder;
};

TEST_F(Quality, ADeviceIsLookedUpOnce) {
    // The lines are model, level, time score and hardware level. A device that no table lists
    // leaves "null" as the model in BenchmarkConfigCache, and its usual level, Low, goes to
    // BenchmarkCache under the real model.
    const std::string listed = "Phone\nHigh\n0\n4", unlisted = "null\nUnknow\n0\n0", usual = "Phone\nLow\n0\n0";
    const struct {
        const char *what, *chip;
        // A stored result is used only if it is whole and belongs to this model. "again" shows
        // that it then wins over the tables: chip "Other" is in none, yet High and 4 come from the
        // file. Three lines, "low" in small letters, "soon" as a time or 1.5 as a hardware level
        // all lead to a new look-up, in which "Good" gives High and 4.
        std::string listBefore, usualBefore;
        QualityLevel level;
        int hardwareLevel;
        // The player's choice is "Ultra" before each case. It survives when a stored result is
        // used and is reset to Unknow when the device had to be looked up anew.
        std::string listAfter, usualAfter, choice;
    } cases[]{
        {"listed", "Good One", "", "", High, 4, listed, "", "Unknow"},
        {"not listed", "Other", "", "", Low, 0, unlisted, usual, "Unknow"},
        {"no number", "Odd", "", "", Medium, 0, "Phone\nMedium\n0\n0", "", "Unknow"},
        {"cells are missing", "Short", "", "", VeryLow, 1, "Phone\nVeryLow\n0\n1", "", "Unknow"},
        {"again", "Other", listed, "", High, 4, listed, "", "Ultra"},
        {"again, not listed", "Good", unlisted, "Phone\nMedium\n12.5\n2", Medium, 2, unlisted, "Phone\nMedium\n12.5\n2",
         "Ultra"},
        {"another model", "Good", "Old\nLow\n0\n1", "", High, 4, listed, "", "Unknow"},
        {"another model, not listed", "Other", unlisted, "Old\nMedium\n0\n0", Low, 0, unlisted, usual, "Unknow"},
        {"too few lines", "Good", "Phone\nLow\n0", "", High, 4, listed, "", "Unknow"},
        {"no such level", "Good", "Phone\nlow\n0\n1", "", High, 4, listed, "", "Unknow"},
        {"no time", "Good", "Phone\nLow\nsoon\n1", "", High, 4, listed, "", "Unknow"},
        {"no hardware level", "Good", "Phone\nLow\n0\n1.5", "", High, 4, listed, "", "Unknow"},
    };
    // "Good One" matches by containing "Good". "best" is no number and becomes hardware level 0,
    // while "mid" still gives Medium. The row of "Short" has no config cell, which counts as
    // VeryLow.
    writeTable("AndroidSoC", "level,soc_model,config\n4,Good,high\nbest,Odd,mid\n1,Short\n");
    for (const auto& start : cases) {
        SCOPED_TRACE(start.what);
        // The cases share one folder, so an empty text has to remove what the case before has
        // left.
        for (const auto& [name, text] : {std::pair("BenchmarkConfigCache", start.listBefore),
                                         {"BenchmarkCache", start.usualBefore},
                                         {"BenchmarkUserConfig", "Ultra"}})
            text.empty() ? stage::removeFile(folder / name) : write(name, text);
        // Must come first, since this call runs the look-up that fills the values and files
        // checked below.
        EXPECT_EQ(levelOf(start.chip), start.level);
        EXPECT_EQ(MorwentBenchmark::HardwareLevel(), start.hardwareLevel);
        EXPECT_EQ(file("BenchmarkConfigCache"), start.listAfter);
        EXPECT_EQ(file("BenchmarkCache"), start.usualAfter);
        EXPECT_EQ(file("BenchmarkUserConfig"), start.choice);
    }
}

TEST_F(Quality, WordsOfATableDescribeDevices) {
    const struct {
        // A cell is taken as a pattern that ignores case and the "(TM)" of a device: 6\d0 fits 640
        // but not 540. One that is no valid pattern, like "Chip (3", is compared as plain text. An
        // empty cell or device name fits nothing. In config, "High END" gives Ultra, "mid range"
        // Medium, "low" Low, and both "Low-End" and an unknown word VeryLow.
        const char *cell, *device, *config;
        // Empty where the row must not match at all, which differs from a match with the lowest
        // level.
        std::optional<QualityLevel> level;
    } cases[]{
        {"Adreno 6\\d0", "ADRENO (TM) 640", "High END", Ultra},
        {"Adreno 6\\d0", "Adreno (TM) 540", "high", {}},
        {" Maker Chip 3 ", "chip 3", "mid range", Medium}, // the longer text may be the table's
        {"Chip (3", "The Chip (3", "low", Low},            // no pattern
        {"Chip", "Chip", "Low-End", VeryLow},
        {"Chip", "Chip", "best", VeryLow},
        {"", "Chip", "high", {}},
        {"Chip", "", "high", {}},
    };
    for (const auto& [cell, device, config, level] : cases) {
        writeTable("AndroidGPU", stage::format("gpu_model,level,config\n{0},1,{1}\n", cell, config));
        platform.facts.graphics.name = device;
        const auto found = MorwentBenchmark::CheckHardwareInfoGPU();
        EXPECT_EQ(found ? std::optional(found->level) : std::nullopt, level) << cell << " for " << device;
    }
}

TEST_F(Quality, TheTablesOfThePackageKnowDevices) {
    // Copies the tables of the package to where the look-up reads them, so an edit of a packaged
    // table can change the results below.
    for (const char* name : {"AndroidSoC", "AndroidGPU", "iOS", "Performance"})
        writeTable(name, stage::readText(stage::format("{0}/package/resources/common/performance/{1}.csv",
                                                       platform.facts.assetFolder, name)));
    const struct {
        const char *chip, *gpu;
        QualityLevel level;
    } cases[]{{"", "llvmpipe (LLVM 15.0.6, 256 bits)", High}, // every picture that we look at is drawn by it
              {"Qualcomm Technologies, Inc SM8150", "Adreno (TM) 640", High},
              {"Hisilicon Kirin970", "Mali-G72", Medium},
              {"Unisoc", "PowerVR Rogue GE8322", VeryLow},
              {"", "Mali-G710", Ultra},
              // Of computers: what is a part of the processor draws more slowly than a card.
              {"", "Mesa Intel(R) HD Graphics 4400 (HSW GT2)", Low},
              {"", "Mesa Intel(R) HD Graphics 520 (SKL GT2)", Low},
              {"", "Mesa Intel(R) UHD Graphics 620 (KBL GT2)", Medium},
              {"", "Mesa Intel(R) Graphics (ADL GT2)", Medium},
              {"", "Mesa Intel(R) Iris(R) Xe Graphics (TGL GT2)", High},
              {"", "Mesa Intel(R) Arc(tm) A770 Graphics (DG2)", Ultra},
              {"", "AMD KAVERI (DRM 2.50.0 / 6.1.0-18-amd64, LLVM 15.0.6)", Low},
              {"", "AMD Radeon R5 Graphics (carrizo, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Low},
              {"", "AMD Radeon Vega 8 Graphics (raven, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Medium},
              {"", "AMD Radeon Graphics (renoir, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Medium},
              {"", "AMD Radeon 780M Graphics (radeonsi, gfx1103_r1, LLVM 17.0.6, DRM 3.57, 6.8.0)", High},
              {"", "AMD Radeon RX 6600M (navi23, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Ultra},
              {"", "AMD Radeon RX Vega 11 Graphics (raven, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Medium},
              {"", "AMD Radeon RX 480 Graphics (polaris10, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Ultra},
              {"", "AMD Radeon Pro WX 7100 Graphics (polaris10, LLVM 15.0.6, DRM 3.49, 6.1.0-18-amd64)", Ultra},
              {"", "GeForce 9400M/integrated/SSE2", Medium},
              {"", "NVIDIA Tegra", Medium},
              {"", "NVIDIA GeForce RTX 3060/PCIe/SSE2", Ultra},
              {"", "SVGA3D; build: RELEASE;  LLVM;", Unknow}, // of a virtual machine, and not listed
              {"", "virgl", Unknow}};
    for (const auto& [chip, gpu, level] : cases) {
        platform.facts.chip = chip;
        platform.facts.graphics.name = gpu;
        // Many cases have no chip, so this look-up has to reach their level by the name of the
        // graphics.
        const auto found = MorwentBenchmark::CheckHardwareInfoSoC();
        // No finding is read as a default Finding, whose level is Unknow. That is what the last
        // two cases expect.
        EXPECT_EQ(found.value_or(MorwentBenchmark::Finding()).level, level) << chip << ", " << gpu;
    }
    // This look-up goes by the model alone; the chip and graphics left from the loop do not matter
    // to it.
    platform.facts.model = "iPhone11,2";
    EXPECT_EQ(MorwentBenchmark::CheckHardwareModelIOS().value().level, High);
    platform.facts.chip = "SM7250";
    platform.facts.graphics.name = "Adreno (TM) 620";
    EXPECT_EQ(MorwentBenchmark::CheckHardwareInfoSOCGPU().value().level, Medium);
    // The look-up by chip and graphics also saves the pair it was made for, one name to a line.
    EXPECT_EQ(file("HardwareInfo"), "SM7250\nAdreno (TM) 620");
}

TEST_F(Quality, APlayerWithoutAGraphicsCardGetsMorePicturesInPlaceOfGoodOnes) {
    // A complete result for this model, so without a special case each start below would give
    // High.
    write("BenchmarkConfigCache", "Phone\nHigh\n0\n4");
    platform.facts.graphics.name = "llvmpipe (LLVM 15.0.6, 256 bits)";
    EXPECT_EQ(levelOf(""), High) << "they are only saved";
    // From here on a software renderer gets VeryLow in spite of the stored High. The expectation
    // lasts over later starts, but a graphics card is not affected by it, as the last check shows.
    MorwentBenchmark::expectPlayer();
    EXPECT_EQ(levelOf(""), VeryLow);
    EXPECT_EQ(file("BenchmarkConfigCache"), "Phone\nHigh\n0\n4") << "the next ones may be saved again";
    platform.facts.graphics.name = "GeForce";
    EXPECT_EQ(levelOf(""), High);
}

TEST_F(Quality, ALevelIsSetUnlessTheDeviceIsWeakerThanItSays) {
    const struct {
        const char *model, *found;
        // wanted is what the call asks for, set what becomes current, own the level held for the
        // device and kept the saved choice. With Unknow as wanted, the device's own level is set,
        // but Unknow is what is saved. "meizu 16s" with Medium stored counts as Low, and there
        // every wish, even VeryLow, ends as Low and is saved so. With VeryLow stored, or with a
        // capital M in the model, the rule does not apply.
        QualityLevel wanted, set, own, kept;
        // VeryLow and Low share the settings named "Low", so only the keyword tells them apart.
        const char *settings, *keyword;
    } cases[]{
        {"Phone", "High", VeryLow, VeryLow, High, VeryLow, "Low", "_VORKO_HARDWARE_VERY_LOW"},
        {"Phone", "High", Unknow, High, High, Unknow, "High", "_VORKO_HARDWARE_HIGH"},
        {"Phone", "Low", Ultra, Ultra, Low, Ultra, "Ultra", "_VORKO_HARDWARE_ULTRA"},
        {"Phone", "Low", Medium, Medium, Low, Medium, "Medium", "_VORKO_HARDWARE_MED"},
        {"meizu 16s", "Medium", High, Low, Low, Low, "Low", "_VORKO_HARDWARE_LOW"},
        {"meizu 16s", "Medium", VeryLow, Low, Low, Low, "Low", "_VORKO_HARDWARE_LOW"},
        {"meizu 16s", "Medium", Unknow, Low, Low, Low, "Low", "_VORKO_HARDWARE_LOW"},
        {"meizu 16s", "VeryLow", High, High, VeryLow, High, "High", "_VORKO_HARDWARE_HIGH"},
        {"Meizu 16s", "Medium", High, High, Medium, High, "High", "_VORKO_HARDWARE_HIGH"},
    };
    DeviceQualityMgr& quality = DeviceQualityMgr::Instance();
    for (const auto& [model, found, wanted, set, own, kept, settings, keyword] : cases) {
        SCOPED_TRACE(stage::format("{0}, {1}: {2}", model, found, wanted));
        platform.facts.model = model;
        // Init is not called in this loop, so setQualityLevel itself has to take up the new model
        // and file.
        write("BenchmarkConfigCache", stage::format("{0}\n{1}\n0\n0", model, found));
        quality.setQualityLevel(wanted, true);
        EXPECT_EQ(std::pair(quality.m_currentLevel, quality.m_benchMarkLevel), std::pair(set, own));
        EXPECT_EQ(MorwentBenchmark::ReadUserConfig(), kept);
        EXPECT_EQ(stage::qualityLevel(), int(set));
        EXPECT_EQ(stage::PipelineSettings::active()->name, settings);
        // Gathers all keywords of this family, because the one of the case before must have been
        // switched off when the new one went on.
        std::vector<std::string> on;
        for (const std::string& each : stage::globalKeywords())
            if (each.starts_with("_VORKO_HARDWARE")) on.push_back(each);
        EXPECT_THAT(on, ElementsAre(keyword));
    }
    // The manager is shared by all cases. The login level keeps what the first call set, and the
    // eight calls after it leave it alone.
    EXPECT_EQ(quality.m_loginLevel, VeryLow) << "the first one";
}

TEST_F(Quality, WhatRoomsAddToThePictureStays) {
    struct Feature : stage::RendererFeature {
        int pictures = 0;
        void addPasses(stage::CameraTurn&) override { ++pictures; }
    };
    const auto feature = std::make_shared<Feature>();
    // Added to the first renderer only once, before the levels change. The test keeps its own
    // share of the feature to read the count.
    pipelineRenderers()[0].features.push_back(feature);
    // These two levels use different settings, "Low" and "Ultra", so the pipeline really changes
    // between the pictures. One picture for each step makes 2.
    for (const QualityLevel level : {VeryLow, Ultra}) {
        DeviceQualityMgr::Instance().setQualityLevel(level, false);
        step();
    }
    EXPECT_EQ(feature->pictures, 2);
}

} // namespace
