#pragma once
#include <string>
#include <vector>

// A ZIP archive with these files; a name that ends with a slash is a folder's.
struct Packed {
    std::string name, content;
    bool deflated = false;
};

std::string archiveOf(const std::vector<Packed>& files);
