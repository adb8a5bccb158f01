// The picture that a game shows while it sends the player into another one. It lies over all that games show, and keeps
// touches from them.
#pragma once
#include "foundation/event_bus.h"
#include "stage/scene/script.h"
#include "stage/ui/image.h"

namespace app {

class CustomTeleportLoadingImage : public stage::Script {
public:
    stage::Ref<stage::SceneObject> CustomBgObject; // is there as long as the picture
    stage::Ref<stage::RawImage> customBgImage;

    void onStart() override;
    void RemoveTeleportImage();

private:
    using Arguments = foundation::EventUtil::Arguments;
    void OnChangeLoadingImage(Arguments arguments);
    void OnRemoveTeleportImage(Arguments) { RemoveTeleportImage(); }
    void OnJoinGame(Arguments) { RemoveTeleportImage(); }

    stage::Asset<stage::Texture> m_tex;

    DESCRIBE(CustomTeleportLoadingImage, CustomBgObject, customBgImage)
};

void addTeleportImage(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
