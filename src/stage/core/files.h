// Files and folders. What is missing is a not-found error, whatever else fails a plain one.
#pragma once
#include "stage/core/bytes.h"

namespace stage {

Bytes readFile(const std::string& path);
std::string readText(const std::string& path);
// The text in a file's content: UTF-8, without the byte-order mark that some programs put before it.
std::string_view textOf(BytesView content);

enum class Readers { all, owner };
// Makes the folders that are missing. Whoever reads the file meets the old content or the new one, never a part.
void writeFile(const std::string& path, BytesView content, Readers readers = Readers::all);
void writeText(const std::string& path, std::string_view text, Readers readers = Readers::all);

// The same for long files: takes the room first, so a full disk is noticed before anything arrives, and the name at the
// end. One that is dropped before leaves nothing.
class FileWriter {
public:
    explicit FileWriter(const std::string& path, std::int64_t room = 0, Readers readers = Readers::all);
    ~FileWriter();
    FileWriter(const FileWriter&) = delete;
    FileWriter& operator=(const FileWriter&) = delete;

    void write(BytesView piece);
    void finish();

private:
    void drop();

    const std::string m_path, m_draft;
    int m_file = -1;
    std::int64_t m_size = 0;
};

bool hasFile(const std::string& path);
bool hasFolder(const std::string& path);
enum class Depth { folder, tree };
// Paths from the folder, in order.
std::vector<std::string> filesIn(const std::string& folder, Depth depth = Depth::folder);

// Removes what was being written anywhere below the folder by programs that have been killed meanwhile.
void removeDrafts(const std::string& folder);

// What keeps a file from being written: a folder of its name, or a file where the path has a folder. Empty for nothing.
std::string obstacleTo(const std::string& path);

void makeFolder(const std::string& path);
// Never overwrites: a file that is there already is an error.
void copyFolder(const std::string& from, const std::string& to);
// Nothing there is fine with both. Where there is a file, `removeFolder` removes that.
void removeFile(const std::string& path);
void removeFolder(const std::string& path);
// Clears the read-only mark of a file, or of a folder with all that lies in it.
void makeWritable(const std::string& path);

// The path below the root that a path from a server, a game or an archive stands for; both slashes separate. One that
// is absolute or climbs with ".." is an argument error.
std::string below(const std::string& root, std::string_view path);

// The read-only files that the app's package carries, with paths from its root ("/zips").
class PackagedFiles {
public:
    explicit PackagedFiles(std::string root) : m_root(std::move(root)) {}

    bool hasFile(std::string_view path) const { return stage::hasFile(inside(path)); }
    bool hasFolder(std::string_view path) const { return stage::hasFolder(inside(path)); }
    // Those of the folders inside too, as "zips/first.zip".
    std::vector<std::string> filesBelow(std::string_view folder) const;
    // In pieces, as some are large.
    void copy(std::string_view path, const std::string& to) const;

private:
    std::string inside(std::string_view path) const;

    std::string m_root;
};

// Held by one thread of all the user's processes at a time: making one waits. It is free again when its holder dies.
class FileLock {
public:
    explicit FileLock(std::string_view name);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    int m_file;
};

// Where the running program lies, with its native libraries and its assets beside it.
const std::string& programFolder();

// Waits for the program's end and answers its exit status, -1 when it was killed. No shell reads the arguments.
int runProgram(const std::string& path, const std::vector<std::string>& arguments);

} // namespace stage
