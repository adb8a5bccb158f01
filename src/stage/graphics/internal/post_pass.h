// What effects on a whole picture are drawn with.
#pragma once
#include "stage/graphics/command_list.h"

namespace stage {

// A target that lasts as long as this.
class Scratch {
public:
    explicit Scratch(const RenderTargetDescription& description) : m_target(RenderTarget::temporary(description)) {}
    Scratch(Scratch&&) = default;
    Scratch& operator=(Scratch&& other) noexcept {
        std::swap(m_target, other.m_target);
        return *this;
    }
    ~Scratch() { RenderTarget::giveBack(m_target); }

    operator const Asset<RenderTarget>&() const { return m_target; }
    operator Asset<Texture>() const { return m_target; }
    RenderTarget* operator->() const { return m_target.get(); }

private:
    Asset<RenderTarget> m_target;
};

// What effects count in pixels is meant for a picture 720 high. This one is so many times as large.
inline float scaleOf(const Texture& picture) { return float(picture.height()) / 720; }

// So many times smaller, for colours alone.
RenderTargetDescription smaller(const Texture& than, int times, PixelFormat format);
inline RenderTargetDescription smaller(const Texture& than, int times) { return smaller(than, times, than.format()); }

// The material of the shader "Post/NAME"; each has one. Its values stay from one picture to the next.
const Asset<Material>& postMaterial(std::string_view name);

// Fills a part of the target with what a pass of the material makes of the picture, which may be the target itself. The
// view stays that of the camera.
void drawPass(const Asset<Material>& material, std::string_view pass, const Asset<Texture>& picture,
              const Asset<RenderTarget>& to, const TextureRegion& part = {});

// Halves the picture again and again, the first time by that pass of "Post/Colors", and joins the levels from the
// smallest up. `spread` says how much each takes over from the one below it, which is twice as soft.
Scratch softened(const Asset<Texture>& picture, int levels, std::string_view firstPass,
                 const std::function<float(int level)>& spread);

} // namespace stage
