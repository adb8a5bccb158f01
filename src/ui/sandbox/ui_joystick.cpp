/*
 * Brings the engine's joystick settings onto a VariableJoystick and its background, handle and
 * arrow pictures. onInit finds these parts, after which onUpdate applies every group of settings
 * in one go. Later changes come by property name through handlers(): colour, pictures and control
 * are reapplied directly, while layout changes set a flag that onPostIncUpdate turns into a single
 * layout pass.
 */
#include "ui/sandbox/ui_joystick.h"
#include "stage/scene/resources.h"

namespace ui {

using engine::convert;

void UiJoystick::onInit() {
    m_joystickComp = m_bindingObject._sUiJoystickComponent();
    m_joystick = m_gameObject->component<VariableJoystick>();
    m_background = m_joystick->background->object()->component<stage::Image>();
    m_handle = m_joystick->handle->object()->component<stage::Image>();
    m_arrow = m_joystick->arrow->object()->component<stage::Image>();
    m_graphic = m_background;
    m_joystick->setCobject(m_bindingObject);
    m_joystickComp.api_load();
}

void UiJoystick::onUpdate() {
    updateJoystickRectTransform();
    updateJoystickColor();
    updateImage();
    updateControl();
}

void UiJoystick::updateJoystickRectTransform() {
    updateUiTransform();
    m_handle->rect().setSizeDelta(convert(m_joystickComp.api_getHandleSize()));
    m_arrow->rect().setSizeDelta(convert(m_joystickComp.api_getArrowSize()));
    // The work area is found by its position as first child, so the order of the children under
    // the joystick matters.
    m_gameObject->child(0)->component<stage::RectTransform>()->setSizeDelta(convert(m_joystickComp.api_getWorkArea()));
}

void UiJoystick::updateJoystickColor() {
    for (const auto& image : {m_background, m_handle, m_arrow})
        image->setColor(convert(m_joystickComp.api_getJoystickColor()));
}

void UiJoystick::updateImage() {
    const auto show = [](const auto& image, int textureId, const engine::sVector4& rect, const char* standard) {
        // A part without a sprite of its own falls back to the built-in one, so taking a texture
        // away brings the standard look back.
        const auto own = getSprite({textureId, {}, {rect.x, rect.y, rect.z, rect.w}});
        image->setSprite(own ? own : stage::loadAsset<stage::Sprite>(standard));
    };
    show(m_background, m_joystickComp.api_getBackGround(), m_joystickComp.api_getBackGroundRect(),
         "Textures/Ui/Dir_outline");
    show(m_handle, m_joystickComp.api_getHandle(), m_joystickComp.api_getHandleRect(), "Textures/Ui/Dir_mid");
    show(m_arrow, m_joystickComp.api_getArrow(), m_joystickComp.api_getArrowRect(), "Textures/Ui/Dir_arrow");
}

void UiJoystick::setUiMaterial(const stage::Asset<stage::Material>& material) {
    for (const auto& image : {m_background, m_handle, m_arrow}) image->setMaterial(material);
}

void UiJoystick::updateControl() {
    m_joystick->Threshold = m_joystickComp.api_getThreshold();
    m_joystick->normalized = m_joystickComp.api_getNormalized();
    m_joystick->arrowRadius = m_joystickComp.api_getArrowRadius();
    m_joystick->setAutoHide(m_joystickComp.api_getAutoHide());

    using enum engine::eJoystickMode;
    const auto mode = m_joystickComp.api_getMode();
    // Any mode other than kFixed and kFloating ends up as Dynamic.
    const JoystickType type = mode == kFixed      ? JoystickType::Fixed
                              : mode == kFloating ? JoystickType::Floating
                                                  : JoystickType::Dynamic;
    // This method also runs for a mere change of threshold or radius, so the mode is set again
    // just when it differs.
    if (type != m_joystick->type()) m_joystick->SetMode(type);
}

void UiJoystick::onPostIncUpdate() {
    // onPreIncUpdate has cleared the flag, so it stands for the changes of this round: a new pivot
    // and a new handle size together cost one layout.
    if (m_rectTransformRefresh) updateJoystickRectTransform();
}

const PropertyHandlers& UiJoystick::handlers() const {
    // Built at the first call and shared by the joysticks, which works because the entries name
    // members and hold no object.
    static const auto all = UiBase::handlers().with<UiJoystick>({
        {{"m_anchorsX", "m_anchorsY", "m_pivot", "m_offset", "m_angle"}, &UiJoystick::m_rectTransformRefresh},
        {{"m_addedSize", "m_workArea", "m_handleSize", "m_arrowSize"}, &UiJoystick::m_rectTransformRefresh},
        {{"m_joystickColor"}, &UiJoystick::updateJoystickColor},
        {{"m_backGround", "m_handle", "m_arrow"}, &UiJoystick::updateImage},
        {{"m_threshold", "m_normalized", "m_arrowRadius", "m_autoHide", "m_mode"}, &UiJoystick::updateControl},
        {{"m_horizontal", "m_vertical", "m_dragAngle"}, [](UiJoystick&) {}}, // as it has told them itself
    });
    return all;
}

} // namespace ui
