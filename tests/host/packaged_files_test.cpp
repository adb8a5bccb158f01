/*
 * Releases the files of a package into the storage folder and checks what is there after one or
 * more starts. A record of the version, SAInfo, decides whether a start copies: it is written when
 * everything has arrived, and a start that finds it missing, unreadable or of another version
 * copies again. The tests damage the package or the storage between starts and read the outcome
 * from the files and the log.
 */
#include "host/sandbox_test.h"
#include "host/streaming_assets_info.h"
#include "stage/core/object_stream.h"
#include "support/archive.h"

namespace {

using host::StreamingAssetsInfo;
using testing::Contains;
using testing::HasSubstr;

// The package that the build makes, with a few files more.
class PackagedFiles : public SandboxTest {
protected:
    PackagedFiles() {
        // Works on a copy of the built package, to which files are added. Those ending in .saraw
        // are released without that ending; note.txt lacks it and stays behind.
        stage::copyFolder(stage::programFolder() + "/package", package);
        stage::writeText(package + "/store_resources/a/b.txt.saraw", "store");
        stage::writeText(package + "/PackageFiles/c.txt.saraw", "package");
        stage::writeText(package + "/PackageFiles/note.txt", "stays in the package");
    }

    // What a start does with the files.
    void start() {
        lines.clear();
        // Adding the manager does the copying at once, and the object is destroyed again, so a
        // test can start as often as it likes.
        stage::destroy(stage::newObject("host")->add<host::SandboxManager>()->object());
    }
    // Judged by the log alone: without the line about skipping, the start counts as a copy. The
    // lines must therefore be cleared before a start, as start() does.
    bool copied() const { return !said("Resources copy skipped ..."); }
    // A missing file reads as "none", so one comparison covers both its presence and its content.
    std::string stored(const std::string& name) const {
        const std::string path = storage + "/" + name;
        return stage::hasFile(path) ? stage::readText(path) : "none";
    }
    void writeRecord(const std::string& folder, const char* version) const {
        // In the package the record bears the .saraw ending like the other files, in storage it
        // does not.
        const bool inPackage = folder == package;
        stage::writeFile(folder + (inPackage ? "/SAInfo.saraw" : "/SAInfo"),
                         stage::writeObject(StreamingAssetsInfo{version}));
    }

    const std::string text = "resources/common/localization/en/application.csv";
};

TEST_F(PackagedFiles, AreReleasedOnceAVersion) {
    stage::writeText(storage + "/resources/old.txt", "old");
    start();
    EXPECT_TRUE(copied());
    EXPECT_TRUE(said("[MirelLog] : Init Resources Control: all embeded file count: 5"));
    EXPECT_TRUE(said("[SandboxLog] : Init Resources Control: released file count: 4"));
    EXPECT_THAT(stored(text), testing::StartsWith("locKey,"));
    EXPECT_EQ(stored("resources/old.txt"), "none");
    EXPECT_EQ(stored("store_resources/a/b.txt"), "store");
    EXPECT_EQ(stored("PackageFiles/c.txt"), "package");
    EXPECT_EQ(stored("PackageFiles/note.txt"), "none");

    start();
    EXPECT_FALSE(copied());
    // The record still matches here, yet the missing resources folder is enough to bring the files
    // back.
    stage::removeFolder(storage + "/resources");
    start();
    EXPECT_THAT(stored(text), testing::StartsWith("locKey,"));

    // Another version brings its own files, but leaves the store's as the player has them.
    writeRecord(storage, "0.42.0.1");
    for (const char* path : {"/store_resources/a/b.txt", "/PackageFiles/c.txt", "/resources/old.txt", "/zips/old.zip"})
        stage::writeText(storage + path, "old");
    start();
    EXPECT_TRUE(copied());
    EXPECT_EQ(stored("store_resources/a/b.txt"), "old");
    EXPECT_EQ(stored("PackageFiles/c.txt"), "package");
    EXPECT_EQ(stored("resources/old.txt"), "none");
    // The old.zip in storage is no archive, so an attempt to unpack it would have shown up as a
    // retry.
    EXPECT_FALSE(said("retrying"));
}

TEST_F(PackagedFiles, ADamagedRecordIsNone) {
    // Whatever cannot be read as a record leads to a copy, which writes a good record, so the
    // start after it skips.
    for (const char* garbage : {"", "garbage", "\x01"}) {
        stage::writeText(storage + "/SAInfo", garbage);
        start();
        EXPECT_TRUE(copied());
        start();
        EXPECT_FALSE(copied());
    }
}

TEST_F(PackagedFiles, AnArchiveThatCannotBeUnpackedIsTriedAgainAtTheNextStart) {
    const std::string archive = package + "/zips/more.zip.saraw";
    stage::writeText(archive, "no archive");
    start();
    // The broken archive is tried several times within one start, which leaves six such lines,
    // before it is given up.
    EXPECT_THAT(lines, Contains(HasSubstr("retrying ...")).Times(2 * 3));
    EXPECT_TRUE(said("0 [MirelLog] : Init Resources Control: UnZip failed for zip file:"));
    EXPECT_NE(stored(text), "none"); // of the other one
    // No record is left after a failure, although the other archive was unpacked. That is what
    // makes the next start try again.
    EXPECT_EQ(stored("SAInfo"), "none");

    stage::writeFile(archive, stage::readFile(package + "/zips/resources.zip.saraw"));
    start();
    EXPECT_TRUE(copied());
    start();
    EXPECT_FALSE(copied());
}

TEST_F(PackagedFiles, DeletedResourcesThatComeBackInPartAreTriedAgainAtTheNextStart) {
    start();
    const std::string archive = package + "/zips/more.zip.saraw";
    stage::writeText(archive, "no room for this one");
    stage::removeFolder(storage + "/resources");
    start();
    // The text is back, so the resources folder exists again and cannot by itself show that
    // something is still missing. The start after this one has to copy all the same.
    EXPECT_NE(stored(text), "none");
    stage::removeFile(archive);
    start();
    EXPECT_TRUE(copied());
}

// Old files and folders stand in each other's way in both directions: c.txt is a folder where a
// file must go, while d and e are files where folders must go. Both copied and unpacked files have
// to get past them.
TEST_F(PackagedFiles, WhatIsOldGivesWay) {
    stage::writeText(storage + "/PackageFiles/c.txt/old.txt", "was a folder");
    stage::writeText(storage + "/PackageFiles/d", "was a file");
    stage::writeText(package + "/PackageFiles/d/new.txt.saraw", "new");
    stage::writeText(storage + "/e", "was a file");
    stage::writeText(package + "/zips/more.zip.saraw", archiveOf({{"e/new.txt", "new"}}));
    start();
    EXPECT_EQ(stored("e/new.txt"), "new");
    EXPECT_EQ(stored("PackageFiles/c.txt"), "package");
    EXPECT_EQ(stored("PackageFiles/d/new.txt"), "new");
}

TEST_F(PackagedFiles, AFileThatCannotBeWrittenIsTriedAgainAtTheNextStart) {
    // A file bearing the name of a needed folder makes the writing fail. It is not cleared away,
    // unlike those below PackageFiles, so the record has to stay out until the test removes it.
    stage::writeText(storage + "/store_resources", "in the folder's way");
    start();
    EXPECT_EQ(stored("SAInfo"), "none");
    stage::removeFile(storage + "/store_resources");
    start();
    EXPECT_EQ(stored("store_resources/a/b.txt"), "store");
    EXPECT_NE(stored("SAInfo"), "none");
}

// Without a record there is no version to compare with, so the start gives up before it even
// creates the storage folder.
TEST_F(PackagedFiles, APackageWithoutRecordReleasesNothing) {
    stage::removeFile(package + "/SAInfo.saraw");
    start();
    EXPECT_TRUE(said("no SA info found in package."));
    EXPECT_FALSE(stage::hasFolder(storage));
}

} // namespace
