// Plain tables from files: the first line names the columns. What is wrong with one is an error.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/text.h"

namespace audio {

enum class TextEncoding { utf8, utf16BigEndian, utf16LittleEndian, unknown };

namespace Common {

// By its bytes, or else by its first three. A text that breaks off within a character is a format error.
TextEncoding GetType(stage::BytesView content);

} // namespace Common

struct ColumnTable {
    std::vector<std::string> columns;
    std::vector<std::vector<std::string>> rows; // by their first cell
};

namespace BGMCSVHelper {

ColumnTable LoadCSV(const std::string& filePath);
// The cell of the row whose first cell is the key, or none. Each file is read once.
stage::OptText getRowByKey(const std::string& filePath, std::string_view columnName, std::string_view key);

} // namespace BGMCSVHelper
} // namespace audio
