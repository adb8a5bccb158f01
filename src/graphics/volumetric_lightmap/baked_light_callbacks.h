// What the engine says of baked light: its entities, and what becomes of them.
#pragma once
#include "bridge/callback.h"
#include "render_host/objects/binding_object_factory.h"

namespace PathTracing {

// Each call names its object by id and is ignored where that object lacks the needed component: a
// VolumetricLightVolume for the last, a VolumetricLightmap for the others.
struct BakedLightCallbacks {
    // An entity without data does not clear a lightmap that has some; clearVolumetricLightdata is
    // there for that.
    static void updateVolumetricLightdata(int platformId, engine::cGameEntity entity);
    static void clearVolumetricLightdata(int objID);
    static void showVolumetricLightmap(int objID, bool showVolume, bool showProbe, bool previewBakedLight);
    static void setVolumetricLightmapQuality(int objID, int quality);
    static void setVolumetricLightmapMultiplier(int objID, float multiplier);
    static void updateVolumetricVolume(int objID, engine::sVector3 position, engine::sVector3 size);
};

// All entities of this kind share the scene's one lightmap, which goes with the last of them.
struct cVolumetricLightObject : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cVolumetricLightObject}; }
    bool IsUseDefaultPool() const override { return false; }
    render_host::Object OnCreate(const render_host::Presented& wanted) override;
    void OnWillBeUsed(const render_host::Object& object, const render_host::Presented& wanted) override;
    // Counts down, and destroys the object only when the count reaches 0; id plays no part.
    void OnWillBeUnused(const render_host::Object& object, int id) override;
};

// Each entity has an object of its own here, hence no count: it is destroyed as soon as it falls
// out of use. The lightmap has to exist before, since OnCreate asks it for the volume and logs an
// error otherwise.
struct cVolumetricLightVolumeObject : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override {
        return {engine::kType_cVolumetricLightVolumeObject};
    }
    bool IsUseDefaultPool() const override { return false; }
    render_host::Object OnCreate(const render_host::Presented& wanted) override;
    void OnWillBeUsed(const render_host::Object& object, const render_host::Presented& wanted) override;
    void OnWillBeUnused(const render_host::Object& object, int) override { stage::destroy(object); }
};

} // namespace PathTracing
