// A picture of the engine, which may cut what lies below it to its shape. Also the base of buttons.
#pragma once
#include "stage/ui/image.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiImage : public UiBase {
public:
    void updateImage() override;

protected:
    void onInit() override;
    void onUpdate() override;
    void onPreIncUpdate() override { m_imageInfoRefresh = m_fillOriginRefresh = m_maskRefresh = false; }
    void onPostIncUpdate() override;
    const PropertyHandlers& handlers() const override;

    void updateImageComp();
    void refreshImageInfo();
    void updateSoftMask();
    // The engine's picture with this texture, or this part of it.
    stage::Asset<stage::Sprite> getSprite(int textureId, const engine::sVector4& rect) const;

    stage::Ref<stage::Image> m_img;
    engine::sUiImageComponent m_imageComp;
    bool m_imageInfoRefresh = false, m_fillOriginRefresh = false, m_maskRefresh = false;
};

struct cUiImageFactory : UiFactory<UiImage, engine::kType_cUiImageObject> {
    cUiImageFactory() : UiFactory("Image") {}
    bool IsUseDefaultPool() const override { return false; }
};

} // namespace ui
