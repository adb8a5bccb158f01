// Ready-made controls with the standard sprites, on the layer "UI". They have no parent unless one is given, which may
// be part of a template.
#pragma once
#include "stage/ui/button.h"
#include "stage/ui/dropdown.h"
#include "stage/ui/input_field.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/slider.h"
#include "stage/ui/text.h"
#include "stage/ui/toggle.h"

namespace stage {

using Parent = Ref<SceneObject>;

Ref<Image> makeImage(const Parent& parent = {});
Ref<RawImage> makeRawImage(const Parent& parent = {});
Ref<Text> makeText(const Parent& parent = {});
Ref<Image> makePanel(const Parent& parent = {}); // stretched over its parent

Ref<Button> makeButton(const Parent& parent = {}); // with a text as its child
Ref<Toggle> makeToggle(const Parent& parent = {});
Ref<Slider> makeSlider(const Parent& parent = {});
Ref<ScrollBar> makeScrollBar(const Parent& parent = {});
Ref<InputField> makeInputField(const Parent& parent = {});
Ref<Dropdown> makeDropdown(const Parent& parent = {});
Ref<ScrollView> makeScrollView(const Parent& parent = {});

} // namespace stage
