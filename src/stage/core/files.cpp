#include "stage/core/files.h"
#include "stage/core/digest.h"
#include "stage/core/error.h"
#include "stage/core/text.h"
#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace stage {
namespace {

namespace fs = std::filesystem;

[[noreturn]] void fail(std::string_view what, std::string_view path, const std::error_code& why) {
    const std::string message = format("cannot {0} {1}: {2}", what, path, why.message());
    if (why == std::errc::no_such_file_or_directory) throw NotFound(message);
    throw Error(message);
}

[[noreturn]] void failWithErrno(std::string_view what, std::string_view path) {
    fail(what, path, {errno, std::generic_category()});
}

void check(std::string_view what, std::string_view path, const std::error_code& result) {
    if (result) fail(what, path, result);
}

// Closes itself.
class File {
public:
    explicit File(int number) : m_number(number) {}
    ~File() {
        if (m_number >= 0) ::close(m_number);
    }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    int number() const { return m_number; }

private:
    int m_number;
};

// Answers how much it was: 0 at the end.
std::size_t readSome(const File& file, std::span<std::uint8_t> into, const std::string& path) {
    for (;;) {
        const ssize_t count = ::read(file.number(), into.data(), into.size());
        if (count >= 0) return std::size_t(count);
        if (errno != EINTR) failWithErrno("read", path);
    }
}

// What a file that is being written is called meanwhile.
const std::string draftMark = ".draft-";

template <class Iterator> std::vector<std::string> namesOfFiles(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code result;
    std::error_code ignored;
    for (Iterator entry(folder, result); entry != Iterator() && !result; entry.increment(result))
        if (entry->is_regular_file(ignored) && !entry->path().filename().native().starts_with(draftMark))
            names.push_back(entry->path().lexically_relative(folder).string());
    check("list", folder.native(), result);
    std::sort(names.begin(), names.end());
    return names;
}

} // namespace

Bytes readFile(const std::string& path) {
    const File file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat facts;
    if (file.number() < 0 || ::fstat(file.number(), &facts) != 0) failWithErrno("read", path);
    // The size is a guess: some files grow, and some have none.
    Bytes content(std::size_t(facts.st_size) + 1);
    std::size_t size = 0;
    while (const std::size_t count = readSome(file, std::span(content).subspan(size), path)) {
        size += count;
        if (size == content.size()) content.resize(size * 2);
    }
    content.resize(size);
    return content;
}

std::string_view textOf(BytesView content) {
    std::string_view text = asText(content);
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return text;
}

std::string readText(const std::string& path) { return std::string(textOf(readFile(path))); }

void writeFile(const std::string& path, BytesView content, Readers readers) {
    FileWriter writer(path, 0, readers);
    writer.write(content);
    writer.finish();
}

FileWriter::FileWriter(const std::string& path, std::int64_t room, Readers readers)
    : m_path(path)
    , m_draft((fs::path(path).parent_path() / (draftMark + fs::path(path).filename().string())).string()) {
    if (const fs::path folder = fs::path(path).parent_path(); !folder.empty()) makeFolder(folder.string());
    // A draft has the name of its file: one whose writer was killed is taken over by the next. Its lock keeps others
    // out until it is renamed or gone, and then they need a new one.
    for (struct stat ours, there; m_file < 0;) {
        m_file = ::open(m_draft.c_str(), O_WRONLY | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
        if (m_file < 0) failWithErrno("write", path);
        while (::flock(m_file, LOCK_EX) != 0 && errno == EINTR) {}
        if (::fstat(m_file, &ours) != 0 || ::stat(m_draft.c_str(), &there) != 0 || ours.st_ino != there.st_ino)
            ::close(std::exchange(m_file, -1));
    }
    const int refused = room > 0 ? ::posix_fallocate(m_file, 0, room) : 0;
    if (refused || ::fchmod(m_file, readers == Readers::owner ? 0600 : 0644) != 0) {
        const std::error_code why(refused ? refused : errno, std::generic_category());
        drop();
        fail("write", path, why);
    }
}

FileWriter::~FileWriter() { drop(); }

void FileWriter::drop() {
    if (m_file < 0) return;
    ::unlink(m_draft.c_str());
    ::close(std::exchange(m_file, -1));
}

void FileWriter::write(BytesView piece) {
    m_size += std::int64_t(piece.size());
    while (!piece.empty()) {
        const ssize_t written = ::write(m_file, piece.data(), piece.size());
        if (written < 0 && errno != EINTR) failWithErrno("write", m_path);
        if (written > 0) piece = piece.subspan(std::size_t(written));
    }
}

void FileWriter::finish() {
    // What it says must be on the disk before the name is: a phone may lose its power at any moment.
    if (::ftruncate(m_file, m_size) != 0 || ::fsync(m_file) != 0 || ::rename(m_draft.c_str(), m_path.c_str()) != 0)
        failWithErrno("write", m_path);
    ::close(std::exchange(m_file, -1));
}

void writeText(const std::string& path, std::string_view text, Readers readers) {
    writeFile(path, asBytes(text), readers);
}

bool hasFile(const std::string& path) {
    std::error_code ignored;
    return fs::is_regular_file(path, ignored);
}

bool hasFolder(const std::string& path) {
    std::error_code ignored;
    return fs::is_directory(path, ignored);
}

std::vector<std::string> filesIn(const std::string& folder, Depth depth) {
    return depth == Depth::tree ? namesOfFiles<fs::recursive_directory_iterator>(folder)
                                : namesOfFiles<fs::directory_iterator>(folder);
}

void removeDrafts(const std::string& folder) {
    std::error_code result, ignored;
    std::vector<std::string> drafts;
    for (fs::recursive_directory_iterator entry(folder, result); entry != fs::recursive_directory_iterator() && !result;
         entry.increment(result))
        if (entry->is_regular_file(ignored) && entry->path().filename().native().starts_with(draftMark))
            drafts.push_back(entry->path());
    check("list", folder, result);
    for (const std::string& draft : drafts) {
        const File file(::open(draft.c_str(), O_WRONLY | O_NOFOLLOW | O_CLOEXEC));
        if (::flock(file.number(), LOCK_EX | LOCK_NB) == 0) removeFile(draft); // else somebody is writing
    }
}

std::string obstacleTo(const std::string& path) {
    std::error_code ignored;
    if (hasFolder(path)) return path;
    fs::path folder = fs::path(path).parent_path();
    while (folder.has_relative_path() && !fs::exists(folder, ignored)) folder = folder.parent_path();
    return folder.empty() || hasFolder(folder) ? "" : folder.string();
}

void makeFolder(const std::string& path) {
    std::error_code result;
    fs::create_directories(path, result);
    check("make the folder", path, result);
}

void copyFolder(const std::string& from, const std::string& to) {
    makeFolder(to); // not as the original is: what is installed is often read-only, and nothing could be put into it
    std::error_code listed, copied;
    for (fs::directory_iterator entry(from, listed); entry != fs::directory_iterator(); entry.increment(listed)) {
        const std::string original = entry->path(), copy = to + "/" + entry->path().filename().string();
        if (hasFolder(original)) {
            copyFolder(original, copy);
        } else {
            fs::copy_file(original, copy, copied);
            check("copy", original, copied);
            makeWritable(copy);
        }
    }
    check("copy the folder", from, listed);
}

void removeFile(const std::string& path) {
    if (::unlink(path.c_str()) != 0 && errno != ENOENT) failWithErrno("remove", path);
}

void removeFolder(const std::string& path) {
    std::error_code result;
    fs::remove_all(path, result);
    if (result == std::errc::permission_denied) { // by a read-only folder
        makeWritable(path);
        fs::remove_all(path, result);
    }
    check("remove the folder", path, result);
}

void makeWritable(const std::string& path) {
    std::error_code result;
    fs::permissions(path, fs::perms::owner_write, fs::perm_options::add, result);
    check("make writable", path, result);
    if (!hasFolder(path)) return;
    for (const auto& entry : fs::directory_iterator(path, result))
        if (!entry.is_symlink()) makeWritable(entry.path().string());
}

std::string below(const std::string& root, std::string_view path) {
    const auto isSlash = [](char c) { return c == '/' || c == '\\'; };
    const bool hasDrive = path.size() > 1 && path[1] == ':' && (path.size() == 2 || isSlash(path[2]));
    bool inside = !hasDrive && (path.empty() || !isSlash(path[0])) && path.find('\0') == path.npos;
    std::string result = root;
    for (std::string_view rest = path; !rest.empty();) {
        const std::size_t length = std::size_t(std::find_if(rest.begin(), rest.end(), isSlash) - rest.begin());
        const std::string_view part = rest.substr(0, length);
        rest.remove_prefix(std::min(rest.size(), length + 1));
        inside = inside && part != "..";
        if (part.empty() || part == ".") continue;
        if (!result.empty() && !result.ends_with('/')) result += '/';
        result += part;
    }
    if (!inside) throw ArgumentError(format("the path leaves its folder: {0}", path));
    return result;
}

std::string PackagedFiles::inside(std::string_view path) const {
    return below(m_root, path.substr(path.starts_with('/')));
}

std::vector<std::string> PackagedFiles::filesBelow(std::string_view folder) const {
    std::vector<std::string> paths = filesIn(inside(folder), Depth::tree);
    const fs::path top = folder.substr(folder.starts_with('/'));
    for (std::string& path : paths) path = (top / path).string();
    return paths;
}

void PackagedFiles::copy(std::string_view path, const std::string& to) const {
    const std::string from = inside(path);
    const File file(::open(from.c_str(), O_RDONLY | O_CLOEXEC));
    if (file.number() < 0) failWithErrno("read", from);
    FileWriter writer(to);
    Bytes piece(1 << 20);
    while (const std::size_t size = readSome(file, piece, from)) writer.write(BytesView(piece).first(size));
    writer.finish();
}

FileLock::FileLock(std::string_view name) {
    // Any text is a good name. The file stays: removing it would let two hold the same lock.
    const std::string file = format("client-lock-{0}-{1}", ::getuid(), md5(asBytes(name)));
    const std::string path = (fs::temp_directory_path() / file).string();
    m_file = ::open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
    if (m_file < 0) failWithErrno("lock", path);
    while (::flock(m_file, LOCK_EX) != 0) {
        if (errno == EINTR) continue;
        const std::error_code why(errno, std::generic_category());
        ::close(m_file);
        fail("lock", path, why);
    }
}

FileLock::~FileLock() { ::close(m_file); }

const std::string& programFolder() {
    static const std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
    return folder;
}

int runProgram(const std::string& path, const std::vector<std::string>& arguments) {
    std::vector<char*> words{const_cast<char*>(path.c_str())};
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);
    pid_t program;
    if (const int result = ::posix_spawn(&program, path.c_str(), nullptr, nullptr, words.data(), environ))
        fail("run", path, {result, std::generic_category()});
    int status;
    while (::waitpid(program, &status, 0) < 0)
        if (errno != EINTR) failWithErrno("wait for", path);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

} // namespace stage
