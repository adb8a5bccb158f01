// The app's texts by key, one table for each language. A table is a CSV file: a column "locKey" (or "ID") and one for
// the language, named like the folder that the file lies in.
#pragma once
#include "stage/core/text.h"
#include <map>

namespace app {

using stage::OptText;

class Localization {
public:
    using KeyValues = std::map<std::string, std::string>; // keys in lower case
    explicit Localization(std::optional<KeyValues> keyValues) : keyValues(std::move(keyValues)) {}

    // The key itself where there is no text.
    OptText GetText(const OptText& key) const;
    // Makes texts as long as they would be in a language that needs more room, to try out screens.
    void resetScale(double scale);

private:
    std::optional<KeyValues> keyValues;
};

namespace LocalizationHelper {

// None without a column of keys.
std::optional<Localization> ReadFromCSVString(std::string_view content, std::string_view language);
// Of the folders "zh_CN", "zh" and "en" below the root, the first that has the file or text asset.
std::optional<Localization> ReadFromCSVFile(const std::string& root, const std::string& filename,
                                            const std::string& culture);
std::optional<Localization> ReadFromTextAsset(const std::string& root, const std::string& filename,
                                              const std::string& culture);

} // namespace LocalizationHelper
} // namespace app
