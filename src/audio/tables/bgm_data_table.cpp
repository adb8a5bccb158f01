/*
 * Looks texts up in nested maps: by the first of two keys, then by the last key, then by column.
 */
#include "audio/tables/bgm_data_table.h"

namespace audio {

std::shared_ptr<BGMDataTable> BGMDataTable::LoadBGMCSV(const std::string&) { return std::make_shared<BGMDataTable>(); }

stage::OptText BGMDataTable::LookUpDataTable(const std::vector<std::string>& keysAndColumn) const {
    if (m_keysCount == 0 || keysAndColumn.size() != m_keysCount + 1) return {};
    // A table with one key keeps its rows under the empty text. With two, {a, b, c} finds rows a,
    // row b, column c.
    const auto rows = m_rows.find(m_keysCount == 2 ? keysAndColumn[0] : "");
    if (rows == m_rows.end()) return {};
    const auto row = rows->second.find(keysAndColumn[m_keysCount - 1]);
    if (row == rows->second.end()) return {};
    const auto cell = row->second.find(keysAndColumn[m_keysCount]);
    return cell == row->second.end() ? stage::OptText() : cell->second;
}

} // namespace audio
