// A table of texts, found by one or two keys and the name of a column.
#pragma once
#include "stage/core/text.h"
#include <map>
#include <memory>

namespace audio {

class BGMDataTable {
public:
    using Row = std::map<std::string, std::string>; // by column
    using Rows = std::map<std::string, Row>;        // by key

    BGMDataTable() = default; // answers nothing
    explicit BGMDataTable(Rows rows) : m_keysCount(1), m_rows{{"", std::move(rows)}} {}
    explicit BGMDataTable(std::map<std::string, Rows> rows) : m_keysCount(2), m_rows(std::move(rows)) {}

    // Tables are never read from files: it is empty.
    static std::shared_ptr<BGMDataTable> LoadBGMCSV(const std::string& path);

    // The keys, then the column. None on any miss.
    stage::OptText LookUpDataTable(const std::vector<std::string>& keysAndColumn) const;

private:
    std::size_t m_keysCount = 0;
    std::map<std::string, Rows> m_rows;
};

} // namespace audio
