// Fits how many pixels are drawn to the device's quality level.
#pragma once
#include "quality/morwent_benchmark.h"
#include "stage/scene/script.h"

namespace quality {

class ScreenSizeManager : public stage::Script {
public:
    // The last one that was made; none without a first scene.
    static stage::Ref<ScreenSizeManager> Instance();
    // For targets that are drawn into like the screen: what part of their size is enough.
    static float renderScale();

    // Pixels along the screen's short side.
    struct Sizes {
        int screen, render, renderWithoutTaau;
        int taaScale = 0; // 0: no temporal smoothing

        DESCRIBE(Sizes, screen, render, renderWithoutTaau, taaScale)
    };
    Sizes veryLow{480, 480, 480}, low{540, 540, 540}, medium{1080, 640, 640}, high{1080, 720, 720},
        ultra{1080, 1080, 900};

    bool disableTaau = false, disableFxaa = false; // as the engine wants it

    // For the device's level.
    int GetScrrenSize() const { return sizes().screen; }
    int GetRenderSize() const { return disableTaau ? sizes().renderWithoutTaau : sizes().render; }
    int GetTaaScaleSize() const { return sizes().taaScale; }
    float GetRenderScale() const { return (float(GetRenderSize()) + 0.5f) / float(ultra.render); }
    static bool IsPc();

    void onWake() override;
    void onUpdate() override;

private:
    Sizes sizes() const;
    void fitPicture() const;
    void fitScreen();

    bool needUpdate = false; // the screen stands at its full size, to be measured
    int waitFrame = 0;

    DESCRIBE(ScreenSizeManager, veryLow, low, medium, high, ultra, disableTaau, disableFxaa)
};

} // namespace quality
