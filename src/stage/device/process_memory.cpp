/*
 * Works out the process's memory from the page counts that Linux gives; if they cannot be read,
 * both results are 0.
 */
#include "stage/device/process_memory.h"
#include <fstream>
#include <unistd.h>

namespace stage {

ProcessMemory processMemory() {
    std::size_t all = 0, resident = 0, shared = 0, code = 0, libraries = 0, data = 0; // pages
    // The order is fixed, so unused counts are read too.
    std::ifstream("/proc/self/statm") >> all >> resident >> shared >> code >> libraries >> data;
    const auto page = std::size_t(::sysconf(_SC_PAGESIZE));
    return {.used = (resident - shared) * page, .reserved = data * page};
}

} // namespace stage
