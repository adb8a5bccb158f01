// What the engine says of its figures: avatars, whose bones it moves for all parts at once, and things with a skeleton
// of scene objects.
#pragma once
#include "bridge/callback.h"

namespace graphics {

struct CharacterCallbacks {
    // An avatar is an object to which its parts belong.
    static void createAvatarInstance(int id, bool isLocalPlayer, engine::cGameEntity nativePtr, int layer,
                                     engine::sVector3 pos, engine::sQuaternion rot, float scale);
    static void updateCharacterMesh(int objId, int meshId);
    static void updateCharacterMeshAnimation(int objId, unsigned avatarID);
    static void updateCharacterMeshBound(int objId, float* mbounds); // centre and size
    static void updateCharacterMeshLod(int objId, int LODQuality);

    static void initAnimation(int objId, engine::sMeshResource _meshResourceNative, int meshId);
    static void updateObjectBones(int objId, int boneCount, float* positions, int stridePositions, float* rotations,
                                  int strideRotations, float* scales, int strideScales);

    // Packs the colours of a head into a texture of their own, see head_cooking.cpp. Gives back the id of that, or -1.
    static int blendTexture(int textureId, engine::sMaterialParamSet _materialParamSetNative, int width, int height);
};

} // namespace graphics
