// Values beside what is usual for them: coloured, and as bars.
#pragma once
#include "stage/scene/script.h"
#include "stage/ui/sprite.h"
#include "stage/ui/text.h"

namespace diagnostics {

// What both kinds have. They follow in the late update what panels write in their update.
class ValueBar : public stage::Script {
public:
    using Object = stage::Ref<stage::SceneObject>;

    Object m_contentValue, m_standardValue; // with texts
    stage::Asset<stage::Sprite> progress_fill_green, progress_fill_red;

    // The digits and points of the text; an "M" or "K" among them multiplies. Two points are logged, and count as 0.
    static float ParseString(std::string_view text);

    void onLateUpdate() override;

protected:
    // Whether the value deserves red.
    virtual bool judge(float value, float standard) = 0;
    void fill(const Object& slider, const Object& fill, float share) const;

private:
    std::string m_colored; // what it wrote itself is no news

    DESCRIBE(ValueBar, m_contentValue, m_standardValue, progress_fill_green, progress_fill_red)
};

// Full and red from the standard on.
class profilerProgressScript : public ValueBar {
public:
    Object m_slider, m_fill;

protected:
    bool judge(float value, float standard) override;

private:
    DESCRIBE(profilerProgressScript, base(ValueBar), m_slider, m_fill)
};

// From the middle to the side where the value is off.
class profilerProgressScriptMiddleType : public ValueBar {
public:
    Object m_slider_left, m_fill_left, m_slider_right, m_fill_right;
    std::int32_t variant = 1; // how far it may be off

protected:
    bool judge(float value, float standard) override;

private:
    DESCRIBE(profilerProgressScriptMiddleType, base(ValueBar), m_slider_left, m_fill_left, m_slider_right, m_fill_right,
             variant)
};

} // namespace diagnostics
