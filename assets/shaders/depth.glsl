// What is drawn behind a pixel. Materials that ask for it have SOFTPARTICLES_ON, or their shader the tag ReadsDepth.
texture2D  _CameraDepthTexture = white

[fragment]
float distanceOf(float depth) {
    float z = depth * 2 - 1;
    return projection[2][3] == 0 ? (projection[3][2] - z) / projection[2][2] : projection[3][2] / (z + projection[2][2]);
}

// How much farther away it is, along the camera's view.
float distanceBehind() {
    float behind = texture(_CameraDepthTexture, gl_FragCoord.xy / textureSize(_CameraDepthTexture, 0)).r;
    return distanceOf(behind) - distanceOf(gl_FragCoord.z);
}
