// The names of the controllers that authors have made: an asset, or empty without one.
#pragma once
#include "stage/core/describe.h"
#include <set>

namespace audio {

class BGMControllerDatas {
public:
    static BGMControllerDatas& Instance();

    const std::vector<std::string>& BGMControllerNamesList() const { return m_BGMControllerNamesList; }
    // Answer whether that changed the names. The first change replaces the examples that a new list has.
    bool AddName(const std::string& name) { return changed(m_names.insert(name).second); }
    bool RemoveName(const std::string& name) { return changed(m_names.erase(name) > 0); }
    bool HaveName(const std::string& name) const { return m_names.contains(name); }

private:
    bool changed(bool really) {
        if (really) m_BGMControllerNamesList.assign(m_names.begin(), m_names.end());
        return really;
    }

    std::set<std::string> m_names;
    std::vector<std::string> m_BGMControllerNamesList{"alpha", "beta", "2333"};

    DESCRIBE(BGMControllerDatas, m_BGMControllerNamesList)
};

} // namespace audio
