// Writes the C++ classes of a data table. For those who make tables: the client itself never runs it.
#pragma once
#include <string>

namespace CSVDataUtility::DataClassGenerator {

// `savePath` gets a header with the entry class and the table class; where tables come from data assets, also one with
// the asset class and one with the command that makes the asset.
void Generate(const std::string& csvFilename, const std::string& csvContent, const std::string& savePath);

} // namespace CSVDataUtility::DataClassGenerator
