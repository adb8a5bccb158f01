// What the engine asks of the sandbox UI, beside the renderer's own (render_host/s_mirel_render_api.h). An id without
// widget, or with one of another class, is left alone.
#pragma once
#include "bridge/callback.h"
#include "ui/sandbox/ui_base.h"

namespace ui {

struct sMirelRenderApi {
    static void updateUI(int platformId, engine::cGameEntity entity);
    // False when one of the properties means nothing to the widget: what comes behind it is left out.
    static int updateUiPropertiesAccordingly(int platformId, int* propIds, int num);
    static void getUiAsyncProperty(int platformId, engine::eUiAsyncPropertyType propertyType, void* value);
    static void updateUiParent(int platformId);
    static void batchUpdateUiParent(int* ids, int size);
    static void updateSingleSibilingIndex(int platformId, int index);
    static void updateMutilSibilingIndex(int size, int* ids);
    static void stopScrollUiPanel(int platformId);
    static void jumpToDataIndexOnUiScroller(int platformId, int dataIndex, int tweenType, float tweenTime);
    static void setLinearVelocityUiScroller(int platformId, float linearVelocity);
    static int getDataIndexByObjectUiScroller(int platformId, engine::cGameEntity item);
    static void updateMeshUiRenderTexture(int platformId);
    static void updateMeshUiMeshTargetIds(int platformId, int* meshTargetIds, int numObjects);
    static void prepareVideo(int platformId);
    static void playVideo(int platformId);
    static void pauseVideo(int platformId);
    static void stopVideo(int platformId);
    static void updateVideoTime(int platformId, float time);
    static void updateUiImage(int platformId);
    static void updateUiGlobalRect(int platformId);
    static void updateUiCamera(int platformId, int camId);
    static void setUiCanvasListAsDirty();
    static void updateScreenOrientation(engine::eScreenOrientation screenOrientation);

    static void updateMaterialParamSetForUI(int objId, engine::sMaterialParamSet set);
    static void updateUiMaterial(const Object& object, const engine::sMaterialParamSet& set);
    static void updateUiWidgetOverrideSortingIfNeeded(const Object& object); // it is shown or hidden
};

} // namespace ui
