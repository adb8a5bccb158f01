// Where elements stand, how large they are, and how they place their children.
#include "stage/core/log.h"
#include "stage/ui/fitters.h"
#include "stage/ui/layout_group.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/vorko_ui_billboard.h"
#include "ui/vorko/vorko_ui_follow_manager.h"

namespace ui {

// For components that keep their values together.
#define VALUE(Values, name) SET(name, to.set(&stage::Values::name, value))

BINDING(VorkoUIAspectRatioFitter, sVorkoUIAspectRatioFitterComponent, stage::AspectFitter) {
    SET(aspectMode, to.setMode(value));
    SET(aspectRatio, to.setRatio(value));
}

BINDING(VorkoUIContentSizeFitter, sVorkoUIContentSizeFitterComponent, stage::SizeFitter) {
    SET(horizontalFit, to.setHorizontal(value));
    SET(verticalFit, to.setVertical(value));
}

BINDING(VorkoUIGridLayoutGroupBinding, sVorkoUIGridLayoutGroupComponent, stage::GridLayout) {
    // Each VALUE hands to.set a pointer to one member of GridLayoutValues together with its new
    // value. The name must therefore be the same in the script component and in that struct.
    VALUE(GridLayoutValues, cellSize);
    VALUE(GridLayoutValues, spacing);
    VALUE(GridLayoutValues, startCorner);
    VALUE(GridLayoutValues, startAxis);
    VALUE(GridLayoutValues, constraint);
    VALUE(GridLayoutValues, constraintCount);
}

// This and the vertical binding have no steps of their own; they only tie a script component to a
// concrete layout. Spacing and the handling of child sizes come from the line layout binding
// below, padding and alignment from the layout group binding.
BINDING(VorkoUIHorizontalLayoutGroupBinding, sVorkoUIHorizontalLayoutGroupComponent, stage::HorizontalLayout) {}
BINDING(VorkoUIVerticalLayoutGroupBinding, sVorkoUIVerticalLayoutGroupComponent, stage::VerticalLayout) {}

BINDING(VorkoUIHorizontalOrVerticalLayoutGroupBinding, sVorkoUIHorizontalOrVerticalLayoutGroupComponent,
        stage::LineLayout) {
    // LineLayout is what the horizontal and the vertical layout share. This binding works on
    // whichever of them is found and doesn't choose a direction itself.
    target = Target::found;
    VALUE(LineLayoutValues, spacing);
    VALUE(LineLayoutValues, childControlWidth);
    VALUE(LineLayoutValues, childControlHeight);
    VALUE(LineLayoutValues, childScaleWidth);
    VALUE(LineLayoutValues, childScaleHeight);
    VALUE(LineLayoutValues, childForceExpandWidth);
    VALUE(LineLayoutValues, childForceExpandHeight);
}

BINDING(VorkoUILayoutGroupBinding, sVorkoUILayoutGroupComponent, stage::LayoutGroup) {
    target = Target::found;
    // The padding arrives in the script's form and is converted to the engine's offsets first.
    SET(padding, to.setPadding(UIUtils::ToRectOffset(value)));
    SET(childAlignment, to.setChildAlignment(value));
}

BINDING(VorkoUILayoutElementBinding, sVorkoUILayoutElementComponent, stage::LayoutElement) {
    VALUE(LayoutElementValues, minWidth);
    VALUE(LayoutElementValues, minHeight);
    VALUE(LayoutElementValues, preferredWidth);
    VALUE(LayoutElementValues, preferredHeight);
    VALUE(LayoutElementValues, flexibleWidth);
    VALUE(LayoutElementValues, flexibleHeight);
    VALUE(LayoutElementValues, layoutPriority);
    VALUE(LayoutElementValues, ignoreLayout);
}

namespace {

// Writes twelve floats, x, y and z of each corner in turn, so the buffer must have room for them.
// The y of the third corner, for example, lands in out[7].
void writeCorners(const std::array<stage::Vector3, 4>& corners, float* out) {
    for (const stage::Vector3& corner : corners)
        for (const float number : {corner.x, corner.y, corner.z}) *out++ = number;
}

// Questions are answered at once: the engine asks on the main thread.
template <auto corners> void answerCorners(int id, float* out) {
    stage::layOutMarked(); // games ask how large something is that they have just filled
    // The template argument decides which corners are read, local or world ones. When the element
    // has no RectTransform, the buffer keeps what the caller had in it and only the log tells of
    // the failure.
    if (const auto rect = VorkoUIManager::getComponent<stage::RectTransform>(id))
        writeCorners((*rect.*corners)(), out);
    else
        stage::logWarning("can't find RectTransform in mirel, id: {0}", id);
}

// Writes eleven floats: four pairs and then the three numbers of the scale. When there is no
// RectTransform, nothing is written and nothing is logged.
void answerLayout(int id, float* out) {
    const auto rect = VorkoUIManager::getComponent<stage::RectTransform>(id);
    if (!rect) return;
    // The order of the pairs is the agreement with whoever reads the buffer: offsetMin is at 0 and
    // 1, offsetMax at 2 and 3, anchoredPosition at 4 and 5, sizeDelta at 6 and 7. The scale
    // follows at 8 to 10. A pair put in between would shift everything after it.
    for (const stage::Vector2 pair :
         {rect->offsetMin(), rect->offsetMax(), rect->anchoredPosition(), rect->sizeDelta()}) {
        *out++ = pair.x;
        *out++ = pair.y;
    }
    const stage::Vector3& scale = rect->object()->localScale();
    for (const float number : {scale.x, scale.y, scale.z}) *out++ = number;
}

} // namespace

BINDING(VorkoUIRectTransformBinding, sVorkoUIRectTransformComponent, stage::RectTransform) {
    SET(pivot, to.setPivot(value));
    SET(anchoredPosition, to.setAnchoredPosition(value));
    SET(anchoredPosition3D, to.setAnchoredPosition3D(value));
    SET(anchorMax, to.setAnchorMax(value));
    SET(anchorMin, to.setAnchorMin(value));
    SET(offsetMax, to.setOffsetMax(value));
    SET(offsetMin, to.setOffsetMin(value));
    SET(sizeDelta, to.setSizeDelta(value));
    // Scale and rotation belong to the object and not to its rectangle, so these two steps go
    // through to.object(). The angles become a quaternion on the way.
    SET(localScale, to.object()->setLocalScale(value));
    SET(localEulerAngles, to.object()->setLocalRotation(stage::Quaternion::euler(value)));

    // It counts even before the element is there.
    From::mirel_set_followOffset = [](int id, engine::sVector2 offset) {
        // The offset is kept by the follow manager under the element's id, so no component is
        // looked up. The action holds copies of the id and the offset because it may run after
        // this function has returned.
        VorkoUIManager::postMainThreadAction(
            [=] { VorkoUIFollowManager::Instance()->setFollowOffset(id, offset.x, offset.y); }, false);
    };
    From::mirelForceUpdateRectTransforms = answerLayout;
    // Both are the same function with a different member of RectTransform as its template
    // argument. The numbers go directly into the caller's buffer, so they must be there before the
    // call returns.
    From::getLocalCornersFromMirel = answerCorners<&stage::RectTransform::localCorners>;
    From::getWorldCornersFromMirel = answerCorners<&stage::RectTransform::worldCorners>;
}

// A second binding for the same script component: the one above drives the RectTransform, while
// this one passes the billboard value alone to a VorkoUIBillboard.
BINDING(VorkoUIBillboardBinding, sVorkoUIRectTransformComponent, VorkoUIBillboard) {
    SET(billboard, to.billboard = value);
}

} // namespace ui
