// Unpacks archives, also before the engine is initialised: the packaged files are released first. Archives are
// downloaded, too, so nothing in them is trusted.
#include "native/engine/object.h"
#include <filesystem>
#include <fstream>
#include <span>
#include <zlib.h>

using namespace standin;
namespace fs = std::filesystem;

namespace {

// Reads a whole zip archive into memory, lists its files from the directory at its end and writes
// them below a folder. The constructor of `Archive` does the listing, `unpackTo` the checks of
// names and the writing. Every read of the archive's bytes goes through `slice`, which throws
// `Damaged` when a range leaves the file. `unzipHelperFunc` turns the outcome into a number: 0 for
// success, 1 for null arguments or `Damaged`, 2 for other standard exceptions.
struct Damaged {};

class Archive {
public:
    explicit Archive(const fs::path& file) {
        std::ifstream stream(file, std::ios::binary);
        m_bytes.assign(std::istreambuf_iterator(stream), {});
        // The directory's place stands in the last record, behind which only a comment may follow.
        constexpr std::size_t recordSize = 22;
        // Also catches a file that could not be opened, which reads as empty, and keeps the
        // subtraction below from wrapping.
        if (m_bytes.size() < recordSize) throw Damaged();
        std::size_t last = m_bytes.size() - recordSize;
        // Searches backwards for the record's signature. With a comment of 5 bytes it is found
        // after 5 steps; at place 0 the search gives up.
        while (number(last, 4) != 0x06054b50)
            if (last-- == 0) throw Damaged();
        std::size_t at = number(last + 16, 4);
        for (std::size_t left = number(last + 10, 2); left > 0; --left) {
            if (number(at, 4) != 0x02014b50) throw Damaged();
            const std::size_t nameSize = number(at + 28, 2);
            const auto name = slice(at + 46, nameSize);
            // The numbers follow the order of the members of `File`.
            m_files.push_back({std::string(name.begin(), name.end()), number(at + 8, 2), number(at + 10, 2),
                               number(at + 16, 4), number(at + 20, 4), number(at + 24, 4), number(at + 42, 4)});
            // An entry has 46 fixed bytes, then the name, an extra field and a comment: with a
            // name of 5 and neither of the others, the next is 51 bytes on.
            at += 46 + nameSize + number(at + 30, 2) + number(at + 32, 2);
        }
    }

    void unpackTo(const fs::path& folder) const {
        // All names are checked before anything is created, so one bad name leaves the disk
        // untouched.
        for (const File& file : m_files)
            if (leavesFolder(file.name)) throw Damaged();
        fs::create_directories(folder);
        for (const File& file : m_files) {
            const fs::path path = folder / file.name;
            fs::create_directories(path.parent_path());
            if (path.has_filename()) unpack(file, path);
        }
    }

private:
    struct File {
        std::string name; // ends with a slash for a folder
        std::size_t flags, method, checksum, packedSize, size, place;
    };

    static bool leavesFolder(const fs::path& name) {
        // Normalised first, so that steps up in the middle count: "a/../b" becomes "b" and may
        // stay, "a/../../b" becomes "../b" and is refused.
        const fs::path path = name.lexically_normal();
        return path.is_absolute() || path.empty() || *path.begin() == "..";
    }

    std::span<const unsigned char> slice(std::size_t at, std::size_t size) const {
        // Compared in two steps, as `at + size` could overflow for numbers taken from the archive.
        if (at > m_bytes.size() || size > m_bytes.size() - at) throw Damaged();
        return {m_bytes.data() + at, size};
    }
    std::size_t number(std::size_t at, int size) const {
        std::size_t value = 0;
        const auto bytes = slice(at, size);
        // The lowest byte comes first in the file, so the loop starts at the last: the bytes 34 12
        // give 0x1234.
        for (int i = size; i-- > 0;) value = value << 8 | bytes[i];
        return value;
    }

    void unpack(const File& file, const fs::path& path) const {
        constexpr std::size_t encrypted = 1, stored = 0, deflated = 8;
        if (file.flags & encrypted || (file.method != stored && file.method != deflated)) throw Damaged();
        // The file's own header may be longer than what the directory says of it.
        const std::size_t start = file.place + 30 + number(file.place + 26, 2) + number(file.place + 28, 2);
        const auto packed = slice(start, file.packedSize);

        std::ofstream stream(path, std::ios::binary);
        std::size_t written = 0, checksum = 0;
        const auto write = [&](const unsigned char* bytes, std::size_t size) {
            written += size;
            // Checked before each piece is written, so that a small packed file cannot fill the
            // disk beyond the size the directory gives.
            if (written > file.size) throw Damaged();
            checksum = crc32_z(checksum, bytes, size);
            stream.write(reinterpret_cast<const char*>(bytes), std::streamsize(size));
        };
        if (file.method == stored)
            write(packed.data(), packed.size());
        else
            inflateTo(write, packed);
        // Closing flushes what is still buffered, so a late write error shows in the check below.
        stream.close();
        if (!stream || written != file.size || checksum != file.checksum) throw Damaged();
    }

    static void inflateTo(const auto& write, std::span<const unsigned char> packed) {
        z_stream state{};
        if (inflateInit2(&state, -MAX_WBITS) != Z_OK) throw Damaged(); // without a header
        // Frees zlib's state on every way out, also when `write` throws.
        const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&state, inflateEnd);
        state.next_in = const_cast<unsigned char*>(packed.data());
        state.avail_in = unsigned(packed.size());
        Bytes buffer(1 << 16);
        for (int status = Z_OK; status != Z_STREAM_END;) {
            state.next_out = buffer.data();
            state.avail_out = unsigned(buffer.size());
            status = inflate(&state, Z_NO_FLUSH);
            // Input that ends too early lands here as well: `inflate` then reports that it can
            // make no progress, which ends the loop.
            if (status != Z_OK && status != Z_STREAM_END) throw Damaged();
            write(buffer.data(), buffer.size() - state.avail_out);
        }
    }

    Bytes m_bytes;
    std::vector<File> m_files;
};

} // namespace

extern "C" EXPORT int unzipHelperFunc(Text zipPath, Text folder) {
    note("unzipHelperFunc", zipPath, folder);
    try {
        if (!zipPath || !folder) return 1;
        Archive(zipPath).unpackTo(folder);
        return 0;
    } catch (const Damaged&) { return 1; } catch (const std::exception&) {
        return 2; // the folder cannot be written
    }
}
