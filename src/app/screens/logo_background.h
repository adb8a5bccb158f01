// What stands behind the start screen: the product's picture and name.
#pragma once
#include "stage/core/describe.h"
#include "stage/scene/script.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace app {

class LogoBackground : public stage::Script {
public:
    stage::Ref<stage::Image> m_target; // shows the product's picture, whatever its shape
    stage::Ref<stage::Text> m_name;

    void onStart() override;

private:
    DESCRIBE(LogoBackground, m_target, m_name)
};

// The template "Prefabs/InitFlow".
void addInitFlow();

} // namespace app
