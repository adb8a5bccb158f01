/*
 * Writes a ZIP archive in memory: each file adds a local header with its data to one string and an
 * entry to the directory, which follows at the end.
 */
#include "support/archive.h"
#include "stage/core/compress.h"
#include <zlib.h>

std::string archiveOf(const std::vector<Packed>& files) {
    std::string archive, directory;
    // Lowest byte first: number(20, 2) gives the bytes 20 and 0.
    const auto number = [](std::size_t value, int size) {
        std::string bytes;
        for (; size > 0; --size, value >>= 8) bytes += char(value);
        return bytes;
    };
    for (const auto& [name, content, deflated] : files) {
        const auto plain = stage::asBytes(content);
        const auto packed =
            deflated ? stage::compress(plain, stage::Wrapping::none) : stage::Bytes(plain.begin(), plain.end());
        // Both headers share these fields. Method 8 is deflate and 0 is stored; the checksum is
        // that of the unpacked content.
        const std::string facts = number(deflated ? 8 : 0, 2) + number(0, 4) +
                                  number(crc32_z(0, plain.data(), plain.size()), 4) + number(packed.size(), 4) +
                                  number(plain.size(), 4) + number(name.size(), 2);
        // Has to come before the archive grows, as its size is still the offset of this file's
        // header.
        directory += "PK\x01\x02" + number(20, 2) + number(20, 2) + number(0, 2) + facts + number(0, 12) +
                     number(archive.size(), 4) + name;
        archive += "PK\x03\x04" + number(20, 2) + number(0, 2) + facts + number(0, 2) + name;
        archive.append(packed.begin(), packed.end());
    }
    return archive + directory + "PK\x05\x06" + number(0, 4) + number(files.size(), 2) + number(files.size(), 2) +
           number(directory.size(), 4) + number(archive.size(), 4) + number(0, 2);
}
