// Named texts kept in a JSON file.
#pragma once
#include "stage/core/describe.h"

namespace foundation {

struct MyDataItem {
    std::string key, value;
    DESCRIBE(MyDataItem, key, value)
};
struct MyData {
    std::vector<MyDataItem> items;
    DESCRIBE(MyData, items)
};

struct JsonReader {
    inline static std::string fileName = "configuration.json";
    inline static std::string sysPath; // folder
    inline static MyData loadedData;

    // A missing file gives empty data.
    static void LoadJsonDateText();
    static void WriteJsonDateText();
};

} // namespace foundation
