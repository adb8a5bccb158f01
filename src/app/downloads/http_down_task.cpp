/*
 * Carries one file through a single attempt: a worker calls fetch() and, for an archive, unpack(),
 * while other threads read the progress from atomics or end the task. m_working is held for the
 * whole of a fetch or an unpacking, so taking it means waiting for the worker; m_asking guards
 * just the hand-over of the stream between ask() and abort(). Nothing here tries again: that is
 * left to the engines, which tell AnotherFile from other errors.
 */
#include "app/downloads/http_down_task.h"
#include "app/downloads/file_mgr.h"
#include "host/archives.h"
#include "stage/core/digest.h"
#include "stage/core/files.h"
#include "stage/net/http.h"
#include <algorithm>
#include <chrono>
#include <filesystem>

namespace app {
namespace {

using std::chrono::steady_clock;

// Of the last ten pieces.
class SpeedTracker {
public:
    // Answers bytes in a millisecond, below 0 when it is too early to say.
    std::int64_t add(std::size_t bytes) {
        constexpr int pieces = 10;
        constexpr std::int64_t noTime = 30000;
        m_bytes += std::int64_t(bytes);
        // Nine pieces out of ten answer -1, which fetch() skips, so the shown speed changes with
        // the tenth.
        if (++m_pieces % pieces) return -1;
        const auto now = steady_clock::now();
        const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(now - std::exchange(m_start, now));
        const std::int64_t sum = std::exchange(m_bytes, 0);
        // Whole numbers: 500000 bytes in 250 ms give 2000. Ten pieces within one millisecond would
        // divide by zero, hence the fixed answer.
        return time.count() ? sum / time.count() : noTime;
    }

private:
    steady_clock::time_point m_start = steady_clock::now();
    std::int64_t m_bytes = 0;
    int m_pieces = 0;
};

} // namespace

bool HttpDownTask::fetch() {
    const std::lock_guard working(m_working);
    if (m_ended) return false;
    const auto& [fileUrl, savePath, listedLength, digest, erase] = m_file;
    if (isArchive() && isThere()) return true; // and only has to be unpacked

    // A second attempt uses the same task, so the count of the first has to go.
    currentLength = 0;
    if (!hasRoomForBoth()) stage::removeFile(savePath);
    stage::FileWriter file(savePath, std::max<std::int64_t>(0, listedLength)); // a full disk is noticed before we ask
    const auto body = ask();
    const std::int64_t stated = body->length();
    if (stated < 1 && !erase) return false;
    totalLength = listedLength < 0 ? stated : listedLength;
    const std::string otherLength = fileUrl + " has another length than is listed";
    if (listedLength >= 0 && stated >= 0 && stated != listedLength) throw AnotherFile(otherLength);
    stage::Md5 arrived;
    SpeedTracker speed;
    for (stage::Bytes piece; !(piece = body->read()).empty();) {
        currentLength += std::int64_t(piece.size());
        // Leaves before the surplus is written. With 1000 listed and two pieces of 600, the second
        // makes 1200 and ends the loop, and the check below throws AnotherFile.
        if (currentLength > totalLength) break;
        arrived.add(piece);
        file.write(piece);
        if (const std::int64_t now = speed.add(piece.size()); now >= 0) speedTracker = double(now);
    }
    if (listedLength >= 0 && currentLength > listedLength) throw AnotherFile(otherLength);
    if (currentLength != totalLength) throw stage::Error(otherLength); // the connection may have been cut
    if (stage::hasText(digest) && !FileMgr::sameDigest(*digest, arrived.text()))
        throw AnotherFile(fileUrl + " is not the file that is listed");
    file.finish();
    return true;
}

bool HttpDownTask::isThere() const {
    std::error_code missing;
    const auto length = std::filesystem::file_size(m_file.savePath, missing);
    // The length is compared first because the digest has to read the whole file. Without a listed
    // length an archive is fetched anew.
    if (missing || m_file.totallength != std::int64_t(length)) return false;
    return !stage::hasText(m_file.digest) || FileMgr::sameDigest(*m_file.digest, stage::md5OfFile(m_file.savePath));
}

// Of the old file and the new one. The old one is worth keeping where not even its own room would be enough.
bool HttpDownTask::hasRoomForBoth() const {
    namespace fs = std::filesystem;
    std::error_code unknown;
    const auto old = std::int64_t(fs::file_size(m_file.savePath, unknown));
    if (unknown) return true;
    const auto room = std::int64_t(fs::space(fs::path(m_file.savePath).parent_path(), unknown).available);
    // With an old file of 300 and room for 100: 90 fits beside it, 250 fits once it is removed
    // (the one case that answers false), 500 fits in neither case.
    return unknown || m_file.totallength <= room || m_file.totallength > room + old;
}

int HttpDownTask::unpack() {
    const std::lock_guard working(m_working);
    return m_ended ? -1 : host::unpackArchive(m_file.savePath);
}

std::shared_ptr<stage::HttpStream> HttpDownTask::ask() {
    const std::lock_guard lock(m_asking);
    const auto body =
        std::make_shared<stage::HttpStream>(stage::HttpRequest{.address = m_file.fileUrl, .timeOut = m_timeOut});
    // Under m_asking, abort() has either set m_ended before this line or will find the stream in
    // m_body; no stream slips through between the two.
    if (m_ended) body->abort();
    m_body = body;
    return body;
}

void HttpDownTask::abort() {
    const std::lock_guard lock(m_asking);
    m_ended = true;
    if (const auto body = m_body.lock()) body->abort();
}

void HttpDownTask::end(const std::vector<std::shared_ptr<HttpDownTask>>& tasks) {
    for (const auto& task : tasks) task->abort(); // all at first: one may wait for another that writes the same file
    // A lock taken and dropped at once: it is granted when the worker has left fetch() or
    // unpack().
    for (const auto& task : tasks) const std::lock_guard nobodyWorks(task->m_working);
}

double HttpDownTask::GetDownloadProgress() const {
    constexpr double almost = 99;
    if (downloadState != DOWNLOADING) return downloadState == FINISHED ? 100 : -1;
    // Stops at 99 until the state is FINISHED, since an archive still has to be unpacked after its
    // last byte.
    return totalLength > 0 ? std::min(almost, double(currentLength) / double(totalLength) * 100) : 0;
}

} // namespace app
