/*
 * Checks what NativeLibrary::find does when the library or the entry is missing, and that neither
 * failure is remembered. The same library object is asked again after the folder has changed and
 * after a failed lookup.
 */
#include "bridge/native_library.h"
#include "stage/core/error.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"
#include <filesystem>
#include <gtest/gtest.h>

using bridge::NativeLibrary;

namespace {

// Gives the message of the failure, or an empty string if the entry was found. Exceptions other
// than NotFound pass through and fail the test.
std::string failureOf(NativeLibrary& library, const char* entry) {
    try {
        library.find(entry);
    } catch (const stage::NotFound& error) { return error.what(); }
    return "";
}

} // namespace

TEST(NativeLibrary, WhatIsMissingFailsUntilItIsThere) {
    const TemporaryFolder folder;
    const LogRecorder log;
    NativeLibrary::setFolder(folder.path());
    NativeLibrary library("binding");
    const std::string missing = "Unable to load DLL 'binding': The specified module could not be found.";
    EXPECT_EQ(failureOf(library, "updateSandboxes"), missing);
    // Asking again tries to load again, which is why the log holds two lines and not one.
    EXPECT_EQ(failureOf(library, "updateSandboxes"), missing);
    ASSERT_EQ(log.lines.size(), 2u);
    // The message names just the library; the path that was tried stands in the log.
    EXPECT_NE(log.lines[0].find(folder / "libbinding.so"), std::string::npos) << "the reason is not told";

    NativeLibrary::setFolder("");
    EXPECT_EQ(failureOf(library, "updateSandboxes"), "");
    EXPECT_EQ(failureOf(library, "noSuchEntry"), "Unable to find an entry point named 'noSuchEntry' in 'binding'.");
    // A missing entry does not spoil the library for entries that exist.
    EXPECT_EQ(failureOf(library, "updateSandboxes"), "");
}
