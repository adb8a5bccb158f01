/*
 * Splits text into records of cells and writes records back as text. Reading goes from `NextLine`
 * through `ParseMultiLine` to `splitCells`, which fetches further lines itself while a quoted cell
 * is open; the overloads for a single line share that path without a stream. Writing ends in
 * `CSV::Output`, which quotes what the reader would otherwise split. The reading helpers work on
 * the stream's buffer directly, so the end of the input is found by peeking and not by the
 * stream's state flags.
 */
#include "foundation/tables/csv.h"
#include "stage/core/json.h"
#include <ostream>
#include <sstream>

namespace CSVFile {
namespace {

constexpr int endOfInput = std::char_traits<char>::eof();

// Peeks without taking the byte, so the next read still gets it.
bool atEnd(std::istream& input) { return input.rdbuf()->sgetc() == endOfInput; }

// Appends the next line without its break: LF, CR LF or a lone CR.
void appendLine(std::istream& input, std::string& text) {
    std::streambuf& bytes = *input.rdbuf();
    for (int c = bytes.sbumpc(); c != endOfInput && c != '\n'; c = bytes.sbumpc()) {
        if (c == '\r') {
            // The LF of a CR LF pair has to go too, or the next read would give an empty line.
            if (bytes.sgetc() == '\n') bytes.sbumpc();
            return;
        }
        text += char(c);
    }
}

void skipByteOrderMark(std::istream& input) {
    std::streambuf& bytes = *input.rdbuf();
    char head[3];
    const std::streamsize size = bytes.sgetn(head, sizeof head);
    if (std::string_view(head, size) == "\xEF\xBB\xBF") return;
    // Bytes that are not the mark belong to the first cell and go back one by one, as many as were
    // read, which may be fewer than three. The buffer must be able to step back that far.
    for (std::streamsize i = 0; i < size; ++i) bytes.sungetc();
}

// A quoted run that is open at the end of the text goes on with the next line of `input`, if there is one.
bool splitCells(std::string& text, std::istream* input, char delimiter, char qualifier, Record& cells) {
    cells.clear();
    std::string cell;
    for (std::size_t at = 0; at < text.size(); ++at) {
        // A qualifier opens a quoted run only at the start of a cell; in ab"c it is an ordinary
        // character.
        if (text[at] == qualifier && cell.empty()) {
            // `from` is the start of the text not yet copied into the cell, `searched` the place
            // where the search for the next qualifier begins.
            for (std::size_t from = at + 1, searched = from;; searched = from) {
                std::size_t end;
                while ((end = text.find(qualifier, searched)) == text.npos) {
                    if (!input || atEnd(*input)) {
                        // An unclosed run still gives its cell, with all the remaining text; only
                        // the answer tells of it.
                        cells.push_back(cell.append(text, from));
                        return false;
                    }
                    // Only the added line needs searching. Whatever break the input had, the cell
                    // gets an LF.
                    searched = text.size();
                    appendLine(*input, text += '\n');
                }
                cell.append(text, from, end - from);
                at = end;
                // A single qualifier ends the run, a doubled one stands for itself: "a""b" in
                // quotes gives a"b. Text behind the closing one is added to the same cell.
                if (end + 1 == text.size() || text[end + 1] != qualifier) break;
                cell += qualifier;
                from = end + 2;
            }
        } else if (text[at] == delimiter) {
            cells.push_back(std::move(cell));
            cell.clear();
            // Passes over one blank between delimiter and qualifier. Otherwise the cell would
            // begin with the blank, and the qualifier would no longer open a run.
            if (at + 2 < text.size() && text[at + 1] == ' ' && text[at + 2] == qualifier) ++at;
        } else {
            cell += text[at];
        }
    }
    // The last cell has no delimiter behind it, so "a," gives two cells and an empty line gives
    // one empty cell.
    cells.push_back(std::move(cell));
    return true;
}

bool parse(std::string text, std::istream* input, char delimiter, char qualifier, Record& cells) {
    const bool closed = splitCells(text, input, delimiter, qualifier, cells);
    if (cells.size() == 1 && delimiter != CSV::DEFAULT_TAB_DELIMITER) {
        Record byTabs;
        // No stream here: `text` already holds every line that the first pass fetched, and a
        // second pass must not eat into the next record.
        splitCells(text, nullptr, CSV::DEFAULT_TAB_DELIMITER, CSV::DEFAULT_QUALIFIER, byTabs);
        if (byTabs.size() > 1) cells = std::move(byTabs);
    }
    return closed;
}

// Strings are returned bare, without the quotes that JSON would add. A number whose type has
// names, such as an enum, becomes its name, or stays a number if the value has none.
std::string textOf(const stage::Type& type, const void* at) {
    const stage::Json value = stage::toJson(type, at);
    switch (value.kind()) {
    case stage::Json::Kind::String:
        return value.as<std::string>();
    case stage::Json::Kind::Bool:
        return stage::toText(value.as<bool>());
    case stage::Json::Kind::Null:
        return {};
    default:
        if (type.names)
            if (const auto name = stage::nameOf(type.names(), value.as<std::int64_t>()); !name.empty())
                return std::string(name);
        return value.write();
    }
}

} // namespace

bool CSV::TryParseLine(std::string_view line, Record& cells, char delimiter, char qualifier) {
    return parse(std::string(line), nullptr, delimiter, qualifier, cells);
}

Record CSV::ParseLine(std::string_view line, char delimiter, char qualifier) {
    Record cells;
    TryParseLine(line, cells, delimiter, qualifier);
    return cells;
}

std::optional<Record> CSV::ParseMultiLine(std::istream& input, char delimiter, char qualifier) {
    // Checked before reading, since a blank line is a record but the end is not: "a\n" gives one
    // record, "a\n\n" two.
    if (atEnd(input)) return {};
    std::string line;
    appendLine(input, line);
    Record cells;
    parse(std::move(line), &input, delimiter, qualifier, cells);
    return cells;
}

std::vector<Record> CSV::LoadString(std::string_view text) {
    std::istringstream input{std::string(text)};
    CSVReader reader(input);
    std::vector<Record> records;
    while (auto record = reader.NextLine()) records.push_back(std::move(*record));
    return records;
}

std::string CSV::Output(const std::vector<stage::TextArgument>& values, char delimiter, char qualifier,
                        bool force_qualifiers) {
    // Without this the `pop_back` below would work on an empty string, which is undefined.
    if (values.empty()) throw stage::ArgumentError("a line needs at least one value");
    std::string line;
    for (const stage::TextArgument& value : values) {
        const std::string text = stage::toText(value);
        const bool plain = text.find_first_of(std::string{delimiter, qualifier, '\n', '\r'}) == text.npos;
        // An empty text stays bare even when qualifiers are forced.
        if (text.empty() || (plain && !force_qualifiers)) {
            line += text;
        } else {
            line += qualifier;
            // Doubles each qualifier inside the text, the form that `splitCells` turns back into
            // one.
            for (char c : text) line.append(c == qualifier ? 2 : 1, c);
            line += qualifier;
        }
        line += delimiter;
    }
    line.pop_back();
    return line;
}

std::string CSV::SaveArray(const Objects& objects, bool save_column_names, bool force_qualifiers, char delimiter,
                           char qualifier) {
    std::ostringstream text;
    CSVWriter(text, delimiter, qualifier).WriteObjects(objects, save_column_names, force_qualifiers);
    return text.str();
}

CSVReader::CSVReader(std::istream& input, char delimiter, char qualifier, bool first_row_are_headers)
    : _instream(input)
    , _delimiter(delimiter)
    , _text_qualifier(qualifier) {
    // Must come before the first record is read, or the mark would become part of the first cell.
    skipByteOrderMark(input);
    if (first_row_are_headers) Headers = NextLine().value_or(Record());
}

std::optional<Record> CSVReader::NextLine() { return CSV::ParseMultiLine(_instream, _delimiter, _text_qualifier); }

void CSVWriter::WriteLine(const std::vector<stage::TextArgument>& values, bool force_qualifiers) {
    _outstream << CSV::Output(values, _delimiter, _text_qualifier, force_qualifiers) << '\n';
}

void CSVWriter::WriteObjects(const Objects& objects, bool save_column_names, bool force_qualifiers) {
    if (save_column_names) {
        std::vector<stage::TextArgument> names;
        // There is no object here, only the class, so the callback may use the field's name but
        // not the pointer. The names are thus written for an empty list too.
        stage::eachField({&objects.type, nullptr}, [&](auto& field, void*) { names.emplace_back(field.name); });
        WriteLine(names, force_qualifiers);
    }
    for (const stage::Described& object : objects.all) {
        std::vector<std::string> texts;
        stage::eachField(object, [&](auto& field, void* in) { texts.push_back(textOf(field.type(), field.in(in))); });
        WriteLine({texts.begin(), texts.end()}, force_qualifiers);
    }
}

} // namespace CSVFile

namespace CSVDataUtility {

CSVParseException::CSVParseException(std::string_view message, int row, int column)
    : Error(stage::format(">>>csv error coord: ({0},{1}), {2}", row, column, message)) {}

CSVParseException::CSVParseException(std::string_view message, std::string_view item, int row, int column)
    : Error(stage::format("{0}>>> item: {1}>>> error coord: ({2},{3})", message, item, row, column)) {}

std::vector<CSVFile::Record> CSVReader::Read() const {
    // Raised here and not in the constructor, so a reader without content can be made but not
    // read.
    if (!rawContent) throw CSVParseException("csv raw content missing!");
    return CSVFile::CSV::LoadString(*rawContent);
}

} // namespace CSVDataUtility
