/*
 * Checks that checkProcessById finds another listed process only if both its number and its start
 * time match, and does not count the calling process itself.
 */
#include "host/storage_path_manager.h"
#include <gtest/gtest.h>

namespace {

using namespace host;

TEST(StoragePath, OtherProcessesAreKnownByNumberAndStart) {
    using StoragePathManager::checkProcessById;
    const std::vector<StoragePathManager::Process> processes{{getpid(), " 9:30"}, {7, " 9:31"}};
    EXPECT_TRUE(checkProcessById(processes, "7 9:31"));
    EXPECT_FALSE(checkProcessById(processes, "7 9:30")) << "its number was given again";
    EXPECT_FALSE(checkProcessById(processes, std::to_string(getpid()) + " 9:30")) << "this one";
}

} // namespace
