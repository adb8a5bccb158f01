// Fills its rectangle with a picture, which grows dark towards the bottom, for texts to stand on. What does not fit is
// cut off. Without a picture it has its plain colour.
#pragma once
#include "stage/ui/image.h"

namespace client {

class Cover : public stage::RawImage {
public:
    // Of a picture that is too wide, what stands at `focus` is kept in the middle; 0 is its left edge, 1 its right one.
    void show(const stage::Asset<stage::Texture>& picture, float focus = 0.5f);
    // To this colour, from that part of the height on.
    void darken(const stage::Color& bottom, float from);

    void onRectChanged() override;

protected:
    void buildMesh(stage::VertexBuilder& builder) override;

private:
    stage::Color m_bottom;
    float m_from = 0, m_focus = 0.5f;
};

} // namespace client
