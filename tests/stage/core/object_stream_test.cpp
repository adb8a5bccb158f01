/*
 * Writes records and lists to the binary object stream and reads them back, then reads a list
 * built byte by byte as another tool would write it. `readObject` has two ways to refuse: an empty
 * result if the stream holds another root, and an `Error` if it is damaged. The last case tries
 * both limits by cutting and changing the hand-built list.
 */
#include "stage/core/json.h"
#include "stage/core/object_stream.h"
#include <gtest/gtest.h>

using namespace stage;

namespace {

struct Version {
    OptText version;
    DESCRIBE(Version, version)
};
struct FileInfo {
    std::string name;
    OptText path;
    int size = 0;
    bool finished = false;
    DESCRIBE(FileInfo, name, path, size, finished)
};
using Files = std::vector<std::shared_ptr<FileInfo>>;

// Records are compared as JSON text, which follows shared pointers to their content. Comparing the
// lists directly would compare addresses.
std::string shown(const auto& value) { return toJson(value).write(); }

// As the tool that publishes the list writes it: with free places at the end, and each text only once.
Bytes publishedList() {
    Bytes stream;
    const auto add = [&](std::initializer_list<int> bytes) { stream.insert(stream.end(), bytes.begin(), bytes.end()); };
    const auto text = [&](std::string_view text) {
        // The length goes into a single byte. That is enough here, as the longest text has fewer
        // than 128 characters.
        add({int(text.size())});
        append(stream, asBytes(text));
    };
    add({0, 1, 0, 0, 0, 255, 255, 255, 255, 1, 0, 0, 0, 0, 0, 0, 0});
    add({12, 2, 0, 0, 0});
    text("Scripts, Version=0.0.0.0");
    add({4, 1, 0, 0, 0});
    text("System.Collections.Generic.List`1[[FileInfo, Scripts, Version=0.0.0.0]]");
    add({3, 0, 0, 0});
    for (const char* name : {"_items", "_size", "_version"}) text(name);
    add({4, 0, 0});
    text("FileInfo[]");
    add({2, 0, 0, 0, 8, 8});
    add({9, 3, 0, 0, 0, 2, 0, 0, 0, 7, 0, 0, 0});
    add({7, 3, 0, 0, 0, 0, 1, 0, 0, 0, 4, 0, 0, 0, 4});
    text("FileInfo");
    add({2, 0, 0, 0, 9, 4, 0, 0, 0, 9, 5, 0, 0, 0, 13, 2});
    add({5, 4, 0, 0, 0});
    text("FileInfo");
    add({4, 0, 0, 0});
    for (const char* name : {"name", "path", "size", "finished"}) text(name);
    add({1, 1, 0, 0, 8, 1, 2, 0, 0, 0});
    add({6, 6, 0, 0, 0});
    // The text appears once, yet the list read back has it three times: as name and path of the
    // first record and as name of the second. The reader has to resolve later mentions to this
    // one.
    text("a.zip");
    add({9, 6, 0, 0, 0, 0, 1, 0, 0, 1});
    add({1, 5, 0, 0, 0, 4, 0, 0, 0, 9, 6, 0, 0, 0, 10, 5, 0, 0, 0, 0});
    add({11});
    return stream;
}

} // namespace

TEST(ObjectStream, HoldsARecordOrAListOfThem) {
    const Version version{"0.43.0"};
    EXPECT_EQ(readObject<Version>(writeObject(version))->version, "0.43.0");
    // An absent text must come back absent, not empty.
    EXPECT_EQ(readObject<Version>(writeObject(Version{}))->version, std::nullopt);

    // 300 doesn't fit one byte, so its length takes the longer form that `publishedList` never
    // needs. The numbers likewise include a negative one and one beyond 16 bits.
    const std::string longText(300, 'x');
    const std::vector<FileInfo> files{{"a", "b", -1, true}, {longText, {}, 70'000, false}};
    EXPECT_EQ(shown(readObject<std::vector<FileInfo>>(writeObject(files)).value()), shown(files));
    EXPECT_EQ(readObject<Files>(writeObject(Files{}))->size(), 0u);
}

TEST(ObjectStream, ReadsThePublishedList) {
    EXPECT_EQ(shown(readObject<Files>(publishedList()).value()),
              R"([{"name":"a.zip","path":"a.zip","size":256,"finished":true},)"
              R"({"name":"a.zip","path":null,"size":5,"finished":false}])");
}

TEST(ObjectStream, AnotherRootIsNone) {
    EXPECT_FALSE(readObject<FileInfo>(writeObject(Version{})));
    EXPECT_FALSE(readObject<FileInfo>(writeObject(Files{})));
    EXPECT_FALSE(readObject<Files>(writeObject(FileInfo{})));
    // The list is empty, so the reader has to tell the type of its elements from the stream and
    // not from an element.
    EXPECT_FALSE(readObject<Files>(writeObject(std::vector<Version>{})));
}

TEST(ObjectStream, DamageIsAnError) {
    const Bytes whole = publishedList();
    // Even a stream that lacks only its last byte is refused, so a partial download can't pass for
    // a shorter list.
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_THROW(readObject<Files>(BytesView(whole).first(size)), Error) << size;
    // Any other change is an error, another root or other content, but never more than a few bytes can hold.
    for (std::size_t at = 0; at < whole.size(); ++at)
        for (const int value : {0, 1, 2, 6, 9, 127, 255}) {
            // A fresh copy each time, so that just one byte differs from the good stream.
            Bytes changed = whole;
            changed[at] = std::uint8_t(value);
            try {
                // Another root counts as an empty list, and the good one has 2 entries, so a
                // damaged count can't yield more. Only `Error` is caught below: a failed
                // allocation or any other exception fails the test.
                EXPECT_LE(readObject<Files>(changed).value_or(Files()).size(), 2u);
            } catch (const Error&) {}
        }
}
