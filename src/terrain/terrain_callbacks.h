// What the engine asks of terrain, beside the entities that have one. Most of it comes from editors.
#pragma once
#include "bridge/callback.h"

namespace terrain {

struct TerrainCallbacks {
    static void editorSelectGizmoMode(int gizmoMode);
    static void editorTerrainGenerate(int size, int height, int depth);
    static void editorTerrainClear();
    static void editorTerrainBrush(float height, float outerRadius, float opacity);
    static void editorTerrainBrushShape(int shape);
    static void editorTerrainMaterial(int texture);
    static void editorTerrainPlaneLock(bool locked);
    static void editorTerrainHitPos(float* vector3);
    static void editorUpdateVolume(int solidHandle, int waterHandle);
    static void editorTerrainSolid(bool solid);
    static void editorTerrainSolidActive(bool active);
    static void editorTerrainWaterActive(bool active);
    static void editorTerrainApplyBrush();
    static void initTerrainUsingMaterial(int idx_of_MaterialPalette, int platformId);
};

} // namespace terrain
