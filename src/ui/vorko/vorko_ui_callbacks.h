// What the engine asks of the pages that games lay out themselves. Their properties have a list of their own, see
// binding.h.
#pragma once
#include "bridge/callback.h"

namespace ui {

struct VorkoUICallbacks {
    static void createVorkoUI(int elementId, int parentId, engine::cGameEntity entity);
    static void postCreateVorkoUI(int elementId, engine::cGameEntity entity);
    static void removeVorkoUI(int elementId);
    static void setVorkoUIActive(int elementId, bool active);
    static void setVorkoUIParent(int elementId, int parentId, int siblingIndex);
    static void setVorkoUIExternalParent(int elementId, int objId);
    static void setVorkoUIFollowTarget(int elementId, int objId);
    static void updateMaterialParamSetForVorkoUI(int elementId, engine::sMaterialParamSet set);
};

} // namespace ui
