// Work in slices of a frame, and what bakes do with files: packing their bytes and finding their paths.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/routine.h"

namespace PathTracing {

// For routines that run over frames: adds up the time between its marks.
class TimeMarker {
public:
    explicit TimeMarker(float fps = 30) : m_Interval(1000 / fps) {}

    void BeginMark();
    // True when it is time to wait for the next frame; the count then starts again.
    bool EndMark();
    float elapsed() const { return m_Elapsed; } // milliseconds

private:
    float m_Elapsed = 0;
    const float m_Interval;
    std::int64_t m_StartTime = 0;
};

// Bytes of which only the first `size` count.
struct SerializedDataProxy {
    stage::Bytes data;
    int size = 0;

    bool isValid() const { return size >= 1 && !data.empty(); }
    stage::BytesView bytes() const { return stage::BytesView(data).first(isValid() ? std::size_t(size) : 0); }
};

namespace MiscUtil {

inline constexpr int DECOMPRESS_BUFFER_SIZE = 8192;

// From the root's folder, up with ".." where it must be.
std::string GetRelativePath(const std::string& fullPath, const std::string& root);
// False, and no path, when it does not lie below the root. Letters may be large or small.
bool GetRelativePath(const std::string& fullPath, const std::string& root, std::string& relative);
// The last folders of a path, from the slash before them on; all of it when there are fewer.
std::string GetRelativePath(const std::string& fullPath, int lastMaxFolder);

// Before files are written over. What is not there is fine.
void RemoveReadOnly(const std::string& path);
void RemoveReadOnlyInFolder(const std::string& folder, bool recursive);
bool CheckOutFile(const std::string& path);
bool CheckOutFolder(const std::string& path, bool recursive);

// With a GZip header or as a bare deflate stream. An output that has a size is filled in place, and too small a one is
// an overflow; an empty one grows, at most to `limit`. Both answer how many bytes count.
int Compress(stage::BytesView input, stage::Bytes& output, bool hasHeader);
// Damaged bytes are logged, and what came before them counts.
int Decompress(stage::BytesView input, stage::Bytes& output, bool hasHeader, std::size_t limit = 1u << 31);
// The same over frames, into a proxy that outlives the routine, as the input does. Here damage is an error.
stage::Routine<> Compress(stage::BytesView input, SerializedDataProxy* output, float asyncFps, bool hasHeader);
stage::Routine<> Decompress(stage::BytesView input, SerializedDataProxy* output, float asyncFps, bool hasHeader,
                            std::size_t limit = 1u << 31);

} // namespace MiscUtil
} // namespace PathTracing
