/*
 * Exercises paths, files, folders, child programs and the lock between processes on a real file
 * system. Most cases work in a `TemporaryFolder` of their own, write through the library and then
 * look at the result through it or straight through the system. Where a process has to die or lose
 * its rights, the case forks, so that the test process itself goes on unchanged. The lock case
 * joins a child, a pipe and a background task, and there the order of steps matters.
 */
#include "stage/core/background.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "support/temporary_folder.h"
#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace stage;
using testing::ElementsAre;

TEST(Files, PathsFromOutsideStayBelowTheirRoot) {
    // A backslash separates like a slash, and empty or `.` parts vanish. Two dots climb only as a
    // whole part, so `..a` and `b..` are plain names.
    const std::pair<std::string, std::string> good[] = {
        {"", "/root"},
        {"a/b.txt", "/root/a/b.txt"},
        {"a\\b\\c", "/root/a/b/c"},
        {"./a//b/", "/root/a/b"},
        {"..a/b..", "/root/..a/b.."},
    };
    for (const auto& [path, expected] : good) EXPECT_EQ(below("/root", path), expected) << path;
    // `a/../../x` goes down one level and up two, which ends above the root. The last text needs
    // its length of 3, as a plain literal would end at the zero byte and pass as `a`.
    const std::string bad[] = {"..",          "../x", "a/../../x", "a\\..\\..\\x",
                               "/etc/passwd", "\\x",  "C:\\x",     std::string("a\0b", 3)};
    for (const std::string& path : bad) EXPECT_THROW(below("/root", path), ArgumentError) << path;
}

TEST(Files, AreWrittenWholeAndReadBack) {
    const TemporaryFolder folder;
    const std::string path = folder / "new/folders/a.txt";
    EXPECT_THROW(readFile(path), NotFound);
    writeText(path, "first");
    // The three bytes of the mark at the front are dropped by `readText` but kept by `readFile`: 3
    // + 6 = 9. Writing over the first file must also leave it with the rights 0600.
    writeText(path, "\xEF\xBB\xBFsecond", Readers::owner);
    EXPECT_EQ(readText(path), "second");
    EXPECT_EQ(readFile(path).size(), 9u);
    struct stat facts;
    ASSERT_EQ(::stat(path.c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u);

    // A folder with something in it can't be replaced by a file, so the write fails late, when a
    // draft may already exist.
    makeFolder(folder / "occupied/inside");
    EXPECT_THROW(writeText(folder / "occupied", "x"), Error);
    EXPECT_THAT(filesIn(folder.path(), Depth::tree), ElementsAre("new/folders/a.txt")) << "no draft is left behind";
}

TEST(Files, LongOnesTakeTheirRoomFirstAndTheirNameAtTheEnd) {
    const TemporaryFolder folder;
    const std::string path = folder / "long";
    writeText(path, "old");
    {
        // Left without `finish`, so the old text must survive both the writing and the end of this
        // scope.
        FileWriter writer(path, 1000);
        writer.write(asBytes("new"));
        EXPECT_THAT(filesIn(folder.path()), ElementsAre("long"));
        EXPECT_EQ(readText(path), "old");
    }
    EXPECT_EQ(std::filesystem::directory_iterator(folder.path())->path().filename(), "long") << "a dropped one is gone";
    const pid_t killed = ::fork();
    if (killed == 0) {
        // `_exit` runs no destructors, so the writer can't tidy up after itself here.
        FileWriter writer(path, 1000);
        ::_exit(0);
    }
    ::waitpid(killed, nullptr, 0);
    // The 1000 bytes are only room taken in advance: after `finish` the file holds the 5 bytes of
    // "newer".
    FileWriter writer(path, 1000);
    writer.write(asBytes("new"));
    writer.write(asBytes("er"));
    writer.finish();
    EXPECT_EQ(readFile(path).size(), 5u);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1) << "nor does a killed one stay";
    // 2 to the power of 60 bytes is more than the disk has, and the constructor is what must fail,
    // before a single write.
    EXPECT_THROW(FileWriter(folder / "huge", std::int64_t(1) << 60), Error);
}

TEST(Files, FoldersAreListedCopiedAndRemoved) {
    const TemporaryFolder folder;
    for (const char* name : {"from/b", "from/a.zip", "from/deep/c"}) writeText(folder / name, name);
    // Without `Depth::tree` only the files directly in the folder are listed, so `deep/c` is
    // missing.
    EXPECT_THAT(filesIn(folder / "from"), ElementsAre("a.zip", "b"));
    copyFolder(folder / "from", folder / "to/there");
    EXPECT_THAT(filesIn(folder / "to/there", Depth::tree), ElementsAre("a.zip", "b", "deep/c"));
    EXPECT_EQ(readText(folder / "to/there/deep/c"), "from/deep/c");
    // The target exists by now, and a copy doesn't merge into it.
    EXPECT_THROW(copyFolder(folder / "from", folder / "to/there"), Error);

    // Paths are taken from this root even with a leading slash, but are listed without one.
    const PackagedFiles packaged(folder / "to");
    EXPECT_TRUE(packaged.hasFolder("/there/deep"));
    EXPECT_FALSE(packaged.hasFile("/there/deep"));
    EXPECT_THAT(packaged.filesBelow("/there"), ElementsAre("there/a.zip", "there/b", "there/deep/c"));
    // The odd 5 bytes make a copy in blocks end with a partial one. The content varies with the
    // position, for example 32 * 32 >> 8 = 4 at index 32.
    Bytes large((3 << 20) + 5);
    for (std::size_t i = 0; i < large.size(); ++i) large[i] = std::uint8_t(i * i >> 8);
    writeFile(folder / "to/large", large);
    packaged.copy("/large", folder / "new/large");
    EXPECT_EQ(readFile(folder / "new/large"), large);
    // The source has to be found before the target is created, or an empty file would stay behind.
    EXPECT_THROW(packaged.copy("missing", folder / "new/missing"), NotFound);
    EXPECT_FALSE(hasFile(folder / "new/missing"));
    EXPECT_THROW(packaged.copy("/../from/b", folder / "b"), ArgumentError);

    removeFolder(folder / "from");
    // Removing a folder that is already gone is no error.
    removeFolder(folder / "from");
    EXPECT_FALSE(hasFolder(folder / "from"));
    EXPECT_THROW(filesIn(folder / "from"), NotFound);
}

// As an installed app finds them. Root, who may write everywhere, becomes nobody for it.
TEST(Files, ReadOnlyFoldersAreCopiedAndRemoved) {
    // A process that gave up root can't take it back, so only a child does.
    const pid_t user = ::fork();
    if (user == 0) {
        const bool became = ::getuid() != 0 || ::setuid(65534) == 0;
        const bool well = became && guard("read-only folders", [] {
                              // Lives inside the lambda so that its destructor runs before
                              // `_exit`, which would skip it.
                              const TemporaryFolder folder;
                              const std::string from = folder / "from", to = folder / "to";
                              writeText(from + "/deep/a", "installed");
                              std::filesystem::permissions(from + "/deep/a", std::filesystem::perms(0444));
                              // Comes last, since nothing can be created in the folder afterwards.
                              // Neither can anything be deleted from it, so `removeFolder` has to
                              // restore the right to write, and `b` can be added only if the copy
                              // didn't keep 0555.
                              std::filesystem::permissions(from + "/deep", std::filesystem::perms(0555));
                              copyFolder(from, to);
                              writeText(to + "/deep/a", "changed");
                              writeText(to + "/deep/b", "added");
                              removeFolder(from);
                              if (hasFolder(from)) throw Error("it is still there");
                          });
        ::_exit(well ? 0 : 1);
    }
    // Starts as a failure, so that a `waitpid` that fails doesn't pass for a good end.
    int status = -1;
    ::waitpid(user, &status, 0);
    EXPECT_EQ(status, 0);
}

TEST(Files, ProgramsGetTheirArgumentsAsTheyAre) {
    // The script exits with 7 only if its `$1` is the exact text. A shell in between would have
    // run `$(x)`, eaten the quotes and expanded the star.
    EXPECT_EQ(runProgram("/bin/sh", {"-c", R"([ "$1" = '$(x) "y" *' ] && exit 7)", "sh", R"($(x) "y" *)"}), 7);
    // A program ended by a signal has no exit code and gives -1.
    EXPECT_EQ(runProgram("/bin/sh", {"-c", "kill -9 $$"}), -1);
    EXPECT_THROW(runProgram("/no/such/program", {}), NotFound);
}

TEST(FileLock, ExcludesAndIsFreeWhenItsHolderDies) {
    const TemporaryFolder folder;
    ::setenv("TMPDIR", folder.path().c_str(), true); // the file of a lock stays there
    int ready[2];
    ASSERT_EQ(::pipe(ready), 0);
    const pid_t holder = ::fork();
    if (holder == 0) {
        const FileLock lock("name");
        // The byte tells the parent that the lock is held. The child then sleeps with it until it
        // is killed.
        if (::write(ready[1], "!", 1) == 1) ::pause();
        ::_exit(0);
    }
    char signal;
    ASSERT_EQ(::read(ready[0], &signal, 1), 1);

    std::atomic<bool> begun = false;
    std::atomic<bool> killed = false;
    // Returns what `killed` was at the moment the lock was obtained, so false means that the lock
    // let two in at once.
    auto waiting = background([&] {
        begun = true;
        const FileLock lock("name");
        return killed.load();
    });
    while (!begun) {}
    runProgram("/bin/true", {}); // long enough to take a lock that doesn't hold
    // Must be set before the kill: the waiter may get the lock right after it and would otherwise
    // still read false.
    killed = true;
    ::kill(holder, SIGKILL);
    EXPECT_TRUE(waiting.get());
    ::close(ready[0]);
    ::close(ready[1]);
    ::waitpid(holder, nullptr, 0);
    ::unsetenv("TMPDIR");
}
