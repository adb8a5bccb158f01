/*
 * Packs and unpacks byte streams, finds relative paths and makes files writable before they are
 * written over. Compressing and decompressing both pour their bytes through one Output, which
 * holds the size limit and counts what was written. The routines do the same work in slices: a
 * TimeMarker adds up the time that the slices take, and once a frame's share is used up they yield
 * their progress.
 */
#include "graphics/path_tracing/misc_util.h"
#include "stage/core/compress.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include <algorithm>
#include <limits>

namespace PathTracing {

void TimeMarker::BeginMark() { m_StartTime = stage::platform().clock.wallTime(); }

bool TimeMarker::EndMark() {
    // Time between EndMark and the next BeginMark is not counted, so waiting for a frame costs
    // nothing. At 30 fps the interval is about 33.3 ms: three slices of 12 ms make 36 and end the
    // turn.
    m_Elapsed += float(stage::platform().clock.wallTime() - m_StartTime);
    if (m_Elapsed <= m_Interval) return false;
    m_Elapsed = 0;
    return true;
}

namespace MiscUtil {
namespace {

stage::Wrapping wrapping(bool hasHeader) { return hasHeader ? stage::Wrapping::gzip : stage::Wrapping::none; }

// Where output goes: into the room that there is, or into room that grows.
class Output {
public:
    // Bytes that already have a size set the limit themselves; `limit` matters for empty ones. The
    // cap at the largest int keeps count() from overflowing, as the default of 1u << 31 is one too
    // many.
    Output(stage::Bytes& bytes, std::size_t limit)
        : m_bytes(bytes)
        , m_fixed(!bytes.empty())
        , m_limit(std::min<std::size_t>(m_fixed ? bytes.size() : limit, std::numeric_limits<int>::max())) {}

    void add(stage::BytesView more) {
        // m_count stays within m_limit, so the subtraction cannot wrap. The check comes before the
        // copy: a piece that does not fit leaves the output as it was.
        if (more.size() > m_limit - m_count) throw stage::OverflowError("the output has no room for what comes");
        if (m_fixed)
            std::copy(more.begin(), more.end(), m_bytes.begin() + std::ptrdiff_t(m_count));
        else
            stage::append(m_bytes, more);
        m_count += more.size();
    }
    int count() const { return int(m_count); }

private:
    stage::Bytes& m_bytes;
    const bool m_fixed;
    // Must be declared after m_fixed, which its first value reads: members are set up in the order
    // of declaration.
    const std::size_t m_limit;
    std::size_t m_count = 0;
};

// False at the end.
bool inflateBlock(stage::Decompressor& source, Output& output) {
    std::uint8_t block[DECOMPRESS_BUFFER_SIZE];
    const std::size_t size = source.read(block);
    output.add({block, size});
    // A full block means that more may come: 16384 bytes take a third read, which brings 0 bytes
    // and ends the loop.
    return size == sizeof block;
}

} // namespace

std::string GetRelativePath(const std::string& fullPath, const std::string& root) {
    // What follows the last slash of `root` is dropped. Root "a/b/c.txt" and path "a/d/e.txt"
    // share "a/"; the "b/" left over becomes "../", which gives "../d/e.txt".
    const std::string from = root.substr(0, root.rfind('/') + 1);
    // Up from the root's folder to what both share, then down.
    std::size_t shared = 0;
    for (std::size_t i = 0; i < std::min(from.size(), fullPath.size()) && from[i] == fullPath[i]; ++i)
        if (from[i] == '/') shared = i + 1;
    std::string path;
    for (std::size_t i = shared; i < from.size(); ++i)
        if (from[i] == '/') path += "../";
    return path + fullPath.substr(shared);
}

bool GetRelativePath(const std::string& fullPath, const std::string& root, std::string& relative) {
    std::string start = root;
    // Without the closing slash, "a/bc" would pass as lying below "a/b".
    if (!start.ends_with('/') && !start.ends_with('\\')) start += '/';
    const bool inside = stage::sameText(std::string_view(fullPath).substr(0, start.size()), start);
    relative = inside ? fullPath.substr(start.size()) : "";
    return inside;
}

std::string GetRelativePath(const std::string& fullPath, int lastMaxFolder) {
    std::size_t at = fullPath.size();
    // One slash is passed for the file name and one more for each folder asked for. With 1,
    // "a/b/c.txt" goes back to the slash at 3, then to the one at 1, and gives "/b/c.txt".
    for (int found = 0; found <= lastMaxFolder; ++found) {
        const std::size_t before = at ? fullPath.find_last_of("/\\", at - 1) : fullPath.npos;
        if (before == fullPath.npos) return found == lastMaxFolder ? fullPath.substr(at) : fullPath;
        at = before;
    }
    return fullPath.substr(at);
}

void RemoveReadOnly(const std::string& path) {
    if (stage::hasFile(path)) stage::makeWritable(path);
}
void RemoveReadOnlyInFolder(const std::string& folder, bool recursive) {
    if (!stage::hasFolder(folder)) return;
    for (const std::string& file : stage::filesIn(folder, recursive ? stage::Depth::tree : stage::Depth::folder))
        RemoveReadOnly(file);
}
bool CheckOutFile(const std::string& path) {
    RemoveReadOnly(path);
    return true;
}
bool CheckOutFolder(const std::string& path, bool recursive) {
    RemoveReadOnlyInFolder(path, recursive);
    return true;
}

int Compress(stage::BytesView input, stage::Bytes& output, bool hasHeader) {
    Output target(output, input.size() * 2 + 1024);
    target.add(stage::compress(input, wrapping(hasHeader)));
    return target.count();
}

int Decompress(stage::BytesView input, stage::Bytes& output, bool hasHeader, std::size_t limit) {
    Output target(output, limit);
    // The target lives outside the try, so its count still holds the blocks from before the
    // damage. An overflow is not caught here and reaches the caller.
    try {
        stage::Decompressor source(input, wrapping(hasHeader));
        while (inflateBlock(source, target)) {}
    } catch (const stage::FormatError& error) { stage::logError(error.what()); }
    return target.count();
}

stage::Routine<> Compress(stage::BytesView input, SerializedDataProxy* output, float asyncFps, bool hasHeader) {
    constexpr std::size_t chunk = 1 << 20;
    const std::size_t chunks = (input.size() + chunk - 1) / chunk;
    TimeMarker marker(asyncFps);
    stage::Compressor compressor(wrapping(hasHeader));
    Output target(output->data, std::numeric_limits<int>::max());
    stage::Bytes packed;
    for (std::size_t i = 0; i < chunks; ++i) {
        marker.BeginMark();
        compressor.add(input.subspan(i * chunk, std::min(chunk, input.size() - i * chunk)), packed);
        target.add(packed);
        packed.clear();
        if (marker.EndMark()) co_yield float(i + 1) / float(chunks);
    }
    // Needed for empty input too, where the loop has no turn: the end of the stream is written
    // here.
    compressor.finish(packed);
    target.add(packed);
    output->size = target.count();
    co_yield 1;
}

stage::Routine<> Decompress(stage::BytesView input, SerializedDataProxy* output, float asyncFps, bool hasHeader,
                            std::size_t limit) {
    // Guesses that data unpacks to four times its size: 1 MiB gives 512 blocks. It serves the
    // progress alone, which is capped at 1 when more comes. Below 2048 bytes the guess is 0, and
    // the progress reads 1.
    const std::size_t expected = 4 * input.size() / DECOMPRESS_BUFFER_SIZE;
    TimeMarker marker(asyncFps);
    stage::Decompressor source(input, wrapping(hasHeader));
    output->size = 0;
    Output target(output->data, limit);
    bool more = true;
    for (std::size_t blocks = 1; more; ++blocks) {
        marker.BeginMark();
        more = inflateBlock(source, target);
        output->size = target.count();
        if (marker.EndMark()) co_yield expected ? std::min(1.f, float(blocks) / float(expected)) : 1;
    }
    co_yield 1;
}

} // namespace MiscUtil
} // namespace PathTracing
