// How a volume looks, and whether things bump into it. The meshes below its object follow.
#pragma once
#include "stage/graphics/material.h"
#include "stage/scene/component.h"

namespace terrain {

class VolumeRenderer : public stage::Component {
public:
    bool hasChanged = true; // since the meshes were told

    // Its own, once there is one.
    const stage::Asset<stage::Material>& material() const;
    void setMaterial(const stage::Asset<stage::Material>& material) { change(mMaterial, material); }
    bool castShadows() const { return mCastShadows; }
    void setCastShadows(bool cast) { change(mCastShadows, cast); }
    bool receiveShadows() const { return mReceiveShadows; }
    void setReceiveShadows(bool receive) { change(mReceiveShadows, receive); }
    bool showWireframe() const { return mShowWireframe; }
    void setShowWireframe(bool show) { change(mShowWireframe, show); }
    float lodThreshold() const { return mLodThreshold; }
    void setLodThreshold(float threshold);
    int minimumLOD() const { return mMinimumLOD; }
    void setMinimumLOD(int level) { change(mMinimumLOD, level); }

    void onEnable() override { hasChanged = true; }
    void onDisable() override { hasChanged = true; }

protected:
    void copyOf(const char* material);

private:
    template <class T> void change(T& value, const T& to) {
        if (value == to) return;
        value = to;
        hasChanged = true;
    }

    stage::Asset<stage::Material> mMaterial;
    bool mCastShadows = true, mReceiveShadows = true, mShowWireframe = false;
    float mLodThreshold = 1.4f;
    int mMinimumLOD = 8;
};

class TerrainVolumeRenderer : public VolumeRenderer {
public:
    static constexpr int layers = 8;

    void onWake() override;
    // The texture of a layer of the ground: one of the game's by its id, none for -1, below that one of our own.
    void changeMaterial_Use_idxOf_I_andJ(int layer, int id);
};

class TerrainWaterVolumeRenderer : public VolumeRenderer {
public:
    void onWake() override { copyOf("Materials/TerrainWater"); }
};

class ColoredCubesVolumeRenderer : public VolumeRenderer {
public:
    void onWake() override { copyOf("Materials/ColoredCubes"); }
};

class VolumeCollider : public stage::Component {
public:
    bool hasChanged = true;

    bool useInEditMode() const { return mUseInEditMode; }
    void setUseInEditMode(bool use);

    void onEnable() override { hasChanged = true; }
    void onDisable() override { hasChanged = true; }

private:
    bool mUseInEditMode = false;
};
class TerrainVolumeCollider : public VolumeCollider {};
class ColoredCubesVolumeCollider : public VolumeCollider {};

} // namespace terrain
