// Comma-separated tables: the grammar of a record, a reader and a writer of records, and `CSVDataUtility::CSVReader`,
// the front through which the client reads a whole table text.
#pragma once
#include "stage/core/describe.h"
#include <iosfwd>
#include <optional>
#include <vector>

namespace CSVFile {

// The cells of a record. Nothing trims them, and records of one text may differ in length.
using Record = std::vector<std::string>;

// Objects of a described class: their fields are the columns.
struct Objects {
    template <class T> Objects(const std::vector<T>& list) : type(stage::classOf<T>()) {
        for (const T& object : list) all.push_back(stage::described(object));
    }
    const stage::Class& type;
    std::vector<stage::Described> all;
};

namespace CSV {

constexpr char DEFAULT_DELIMITER = ',';
constexpr char DEFAULT_QUALIFIER = '"';
constexpr char DEFAULT_TAB_DELIMITER = '\t';

// Answers whether every quoted run was closed. A line that gives a single cell is split at its tabs instead.
bool TryParseLine(std::string_view line, Record& cells, char delimiter = DEFAULT_DELIMITER,
                  char qualifier = DEFAULT_QUALIFIER);
Record ParseLine(std::string_view line, char delimiter = DEFAULT_DELIMITER, char qualifier = DEFAULT_QUALIFIER);
// The next record; a quoted cell may span lines. None at the end of the input.
std::optional<Record> ParseMultiLine(std::istream& input, char delimiter = DEFAULT_DELIMITER,
                                     char qualifier = DEFAULT_QUALIFIER);
// All records, the first line included.
std::vector<Record> LoadString(std::string_view text);

// One line without its line break. No values at all are an argument error.
std::string Output(const std::vector<stage::TextArgument>& values, char delimiter = DEFAULT_DELIMITER,
                   char qualifier = DEFAULT_QUALIFIER, bool force_qualifiers = false);
// What `CSVWriter::WriteObjects` writes.
std::string SaveArray(const Objects& objects, bool save_column_names, bool force_qualifiers = false,
                      char delimiter = DEFAULT_DELIMITER, char qualifier = DEFAULT_QUALIFIER);

} // namespace CSV

// Reads UTF-8 from a stream that the caller keeps open. `for (const Record& record : reader)` goes on from where the
// reader stands and never rewinds.
class CSVReader {
public:
    explicit CSVReader(std::istream& input, char delimiter = CSV::DEFAULT_DELIMITER,
                       char qualifier = CSV::DEFAULT_QUALIFIER, bool first_row_are_headers = false);

    std::optional<Record> NextLine();

    struct End {};
    class Iterator {
    public:
        explicit Iterator(CSVReader& reader) : m_reader(reader), m_record(reader.NextLine()) {}
        const Record& operator*() const { return *m_record; }
        void operator++() { m_record = m_reader.NextLine(); }
        bool operator==(End) const { return !m_record; }

    private:
        CSVReader& m_reader;
        std::optional<Record> m_record;
    };
    Iterator begin() { return Iterator(*this); }
    End end() const { return {}; }

    Record Headers;

private:
    std::istream& _instream;
    char _delimiter;
    char _text_qualifier;
};

// Writes UTF-8 to a stream that the caller keeps open.
class CSVWriter {
public:
    explicit CSVWriter(std::ostream& output, char delimiter = CSV::DEFAULT_DELIMITER,
                       char qualifier = CSV::DEFAULT_QUALIFIER)
        : _outstream(output)
        , _delimiter(delimiter)
        , _text_qualifier(qualifier) {}

    void WriteLine(const std::vector<stage::TextArgument>& values, bool force_qualifiers = false);
    // A line for each object with the values of its fields, below a line of their names if wanted.
    void WriteObjects(const Objects& objects, bool save_column_names, bool force_qualifiers = false);

private:
    std::ostream& _outstream;
    char _delimiter;
    char _text_qualifier;
};

} // namespace CSVFile

namespace CSVDataUtility {

// What every check of the data tables raises.
struct CSVParseException : stage::Error {
    using stage::Error::Error;
    CSVParseException(std::string_view message, int row, int column);
    CSVParseException(std::string_view message, std::string_view item, int row, int column);
};

class CSVReader {
public:
    explicit CSVReader(stage::OptText content) : rawContent(std::move(content)) {}
    // All records, the line of names included.
    std::vector<CSVFile::Record> Read() const;

private:
    stage::OptText rawContent;
};

} // namespace CSVDataUtility
