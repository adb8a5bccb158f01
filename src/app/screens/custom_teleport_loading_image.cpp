/*
 * Shows a picture that arrives as a platform texture, over a dark ground that fills the canvas.
 * One event brings a picture; the removal event and the joining of a game both end it through the
 * same clean-up. The picture is copied into a texture that belongs to this script, so the sent one
 * can be released at once and the copy is destroyed when it is taken down.
 */
#include "app/screens/custom_teleport_loading_image.h"
#include "app/screens/look.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/command_list.h"
#include "stage/ui/fitters.h"
#include "ui/small_scripts.h"

namespace app {

using foundation::EventUtil::EventType;

void CustomTeleportLoadingImage::onStart() {
    using foundation::EventUtil::Register;
    Register(EventType::kChangeTeleportImage, {this, &CustomTeleportLoadingImage::OnChangeLoadingImage});
    Register(EventType::kRemoveTeleportImage, {this, &CustomTeleportLoadingImage::OnRemoveTeleportImage});
    Register(EventType::kOnJoinGame, {this, &CustomTeleportLoadingImage::OnJoinGame});
}

// All of these textures have the same id. One that cannot be shown leaves that of the last one, if it is still there.
void CustomTeleportLoadingImage::OnChangeLoadingImage(Arguments arguments) {
    // Comes before the lookup, so the old copy is destroyed before m_tex gets a new one, and an id
    // that is not found leaves nothing on the screen.
    RemoveTeleportImage();
    const int id = arguments[1].as<int>();
    auto& textures = render_host::PlatformTextureContainer::Instance();
    const auto sent = textures.findTexture(id);
    if (!sent) return;
    stage::TextureDescription description = sent->description();
    // Size and format follow the sent texture, but the copy has a single level, as only one is
    // filled.
    description.levels = 1;
    m_tex = stage::makeAsset<stage::Texture>(description, stage::CpuCopy::drop);
    m_tex->name = "TeleportLodingTex";
    m_tex->wrap = stage::Wrap::clamp;
    stage::CommandList list;
    list.copy(sent, {}, m_tex);
    // Has to come before the release, while the source is still held.
    list.execute();
    textures.releaseTexture(id);

    customBgImage->setTexture(m_tex);
    // The casts keep the fraction: 1920 by 1080 gives about 1.78, where whole numbers would give
    // 1.
    customBgImage->object()->component<stage::AspectFitter>()->setRatio(float(m_tex->width()) / float(m_tex->height()));
    CustomBgObject->setActive(true);
}

void CustomTeleportLoadingImage::RemoveTeleportImage() {
    CustomBgObject->setActive(false);
    // The image lets go of the texture before it is destroyed. Emptying m_tex as well makes a
    // second call harmless.
    customBgImage->setTexture({});
    if (m_tex) std::exchange(m_tex, {})->destroy();
}

void addTeleportImage(const stage::Ref<stage::SceneObject>& canvas) {
    const auto root = look::filling("TeleportImage", canvas);
    const auto script = root->add<CustomTeleportLoadingImage>();
    script->CustomBgObject = look::filling("Ground", root);
    script->CustomBgObject->add<stage::Image>()->setColor(look::dark);
    script->CustomBgObject->add<ui::ProtectUIPenetrate>();
    script->customBgImage = look::filling("Picture", script->CustomBgObject)->add<stage::RawImage>();
    // Touches pass through the picture to the ground behind it, which stops them.
    script->customBgImage->setRaycastTarget(false);
    script->customBgImage->object()->add<stage::AspectFitter>()->setMode(stage::AspectMode::envelopeParent);
    script->CustomBgObject->setActive(false);
}

} // namespace app
