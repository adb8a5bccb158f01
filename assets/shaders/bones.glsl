// What has bones bends with them: whoever draws it brings a buffer of them.
buffer     _BoneBuffer

[vertex]
#ifdef HAS_BoneBuffer
layout(std140) uniform _BoneBuffer { mat4 bones[200]; }; // from the mesh as it was made to the mesh as it stands

mat4 bending() {
    vec4 which = boneIndices, share = boneWeights;
    if (share == vec4(0)) { // characters have both in one number: 3.05 is half of bone 3
        which = floor(uv4);
        share = (uv4 - which) * 10;
    }
    float sum = dot(share, vec4(1));
    if (sum <= 0) return mat4(1);
    share /= sum;
    ivec4 bone = clamp(ivec4(which), 0, 199);
    return bones[bone.x] * share.x + bones[bone.y] * share.y + bones[bone.z] * share.z + bones[bone.w] * share.w;
}
#else
mat4 bending() { return mat4(1); }
#endif

void bend(inout vec3 at, inout vec3 facing) {
    mat4 moved = bending();
    at = (moved * vec4(at, 1)).xyz;
    facing = mat3(moved) * facing;
}
