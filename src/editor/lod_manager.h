// Creators see which level of detail a selected object shows: the engine hears of it now and then.
#pragma once
#include "foundation/sandbox_behaviour.h"

namespace editor {

class LodManager : public foundation::SandboxBehaviour {
public:
    void SandboxUpdate() override;

private:
    static constexpr int m_tickInterval = 15; // frames
    int m_tickCounter = 0;
};

} // namespace editor
