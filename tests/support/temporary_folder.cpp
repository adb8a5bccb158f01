/*
 * Creates a uniquely named folder in the system's temporary directory and deletes it with its
 * contents.
 */
#include "support/temporary_folder.h"
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

TemporaryFolder::TemporaryFolder() : m_path((std::filesystem::temp_directory_path() / "client-test-XXXXXX").string()) {
    // mkdtemp replaces the X's inside m_path itself.
    if (!::mkdtemp(m_path.data())) throw std::runtime_error("no temporary folder");
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
}
