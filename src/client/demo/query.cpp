/*
 * Picks the operations and their arguments out of a GraphQL request. operationsIn drives a Reader,
 * which holds the unread rest of the text and cuts marks, words and values from its front. After
 * each cut the blanks that follow go too, so the next look meets a mark, a word or the end. The
 * fields wanted of an operation are stepped over, nested ones by recursion.
 */
#include "client/demo/query.h"
#include "stage/core/error.h"

namespace client {
namespace {

using stage::Json;

// Blanks mean nothing, and neither do the signs between values.
constexpr std::string_view blanks = " \t\r\n,:", marks = "{}()[]\"";

class Reader {
public:
    explicit Reader(std::string_view text) : m_rest(text) { skip(); }

    bool at(char mark) const { return m_rest.starts_with(mark); }
    bool take(char mark) {
        if (!at(mark)) return false;
        remove(1);
        return true;
    }
    std::string word() {
        const auto end = m_rest.find_first_of(std::string(blanks).append(marks));
        // The loops that wait for a closing mark end here when the text runs out: take() fails,
        // and then this throws. So does a mark where a word is due.
        if (end == 0 || end == m_rest.npos) throw stage::FormatError("no query");
        return std::string(remove(end));
    }

    Json value() {
        if (at('"')) return text();
        if (take('[')) {
            Json list = Json::array();
            while (!take(']')) list.add(value());
            return list;
        }
        if (take('{')) return members('}');
        const std::string plain = word();
        // Numbers and the three JSON words keep their type, so 1 becomes a number; another word
        // such as OPEN becomes a text.
        const bool isJson = plain == "true" || plain == "false" || plain == "null" || stage::tryParse<double>(plain);
        return isJson ? Json::parse(plain) : Json(plain);
    }
    Json members(char end) {
        Json object = Json::object();
        while (!take(end)) {
            // The colon is a blank, so the value comes next once the name is cut.
            const std::string name = word();
            object.set(name, value());
        }
        return object;
    }
    void skipFields() {
        while (!take('}'))
            if (take('{'))
                skipFields();
            else
                word();
    }

private:
    Json text() {
        // An escape counts as two characters: "a\"b" ends at index 5, not at 3. After a last
        // backslash the index may lie beyond the text, hence the >= below.
        std::size_t end = 1;
        while (end < m_rest.size() && m_rest[end] != '"') end += m_rest[end] == '\\' ? 2 : 1;
        if (end >= m_rest.size()) throw stage::FormatError("a text without an end");
        return Json::parse(remove(end + 1));
    }
    void skip() { m_rest.remove_prefix(std::min(m_rest.find_first_not_of(blanks), m_rest.size())); }
    std::string_view remove(std::size_t length) {
        const auto removed = m_rest.substr(0, length);
        m_rest.remove_prefix(length);
        skip();
        return removed;
    }

    std::string_view m_rest;
};

} // namespace

std::vector<Operation> operationsIn(std::string_view query) {
    Reader reader(query);
    while (!reader.take('{')) reader.word(); // "query" or "mutation", and perhaps a name
    std::vector<Operation> operations;
    while (!reader.take('}')) {
        Operation& operation = operations.emplace_back(reader.word(), Json::object());
        if (reader.take('(')) operation.arguments = reader.members(')');
        if (reader.take('{')) reader.skipFields();
    }
    return operations;
}

} // namespace client
