#include "stage/graphics/internal/past_pictures.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/internal/post_processing.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <map>
#include <numeric>

namespace stage {
namespace {

struct Kept {
    std::map<std::uint64_t, PastPictures> cameras; // by identity
};

// Sixteenths of a pixel. No two share a row or a column, and those that follow each other lie far apart.
constexpr Vector2 asides[] = {{-2, -6}, {6, -2}, {-6, 2}, {2, 6}};

// Where a picture is kept, and so how far aside it was drawn. Up and down the row: what blinks in step with one that
// goes round and round would look as if it stood still.
int sliceOf(int number) {
    constexpr int count = std::size(asides);
    const int place = number % (2 * count);
    return std::min(place, 2 * count - 1 - place);
}

} // namespace

Matrix4 PastPictures::View::wayFrom(const View& other) const {
    return projection * turn * Matrix4::trs(other.viewer - viewer, {}) * other.turn.inverse() *
           other.projection.inverse();
}

PastPictures& PastPictures::of(const Camera& camera) { return ofApp<Kept>().cameras[camera.identity()]; }

void PastPictures::tidy() {
    std::erase_if(ofApp<Kept>().cameras, [](const auto& past) { return past.second.m_frame != countedStats().number; });
}

Matrix4 PastPictures::nextProjection(const Matrix4& projection, Vector2 pixels) const {
    const Vector2 aside = asides[sliceOf(m_next)] / 8; // clip space is two units wide
    return Matrix4::trs({aside.x / pixels.x, aside.y / pixels.y, 0}, {}) * projection;
}

void PastPictures::keep(const Asset<RenderTarget>& picture, const View& view) {
    const bool first =
        !m_pictures || m_pictures->width() != picture->width() || m_pictures->height() != picture->height();
    RenderTargetDescription size = smaller(*picture, 1, GraphicsFormat::RGBA8);
    size.space = ColorSpace::linear;
    const Scratch kept(size);
    if (first) {
        size.kind = TextureKind::array;
        size.slices = count;
        m_pictures = makeAsset<RenderTarget>(size);
        std::ranges::fill(m_views, view);
    }
    const int place = sliceOf(m_next);
    const Asset<Material>& material = postMaterial("PastPictures");
    material->set("_Pictures", Asset<Texture>(m_pictures));
    material->set("_Last", sliceOf(m_next + 2 * count - 1));
    material->set("_Before", place);
    material->set("_CanBeStill", !first && m_views[place] == view);
    drawPass(material, "keep", picture, kept);

    CommandList list;
    for (int slice = 0; slice < count; ++slice)
        if (first || slice == place) list.copy(Asset<Texture>(kept), {}, m_pictures, {.slice = slice});
    list.execute();
    m_views[place] = view;
    m_numbers[place] = m_next++;
}

void PastPictures::show(const Asset<RenderTarget>& picture, const ViewConstants& constants,
                        const Asset<RenderTarget>& to, const TextureRegion& part) {
    View view{constants.view, constants.projection, constants.viewer.xyz()};
    for (int row = 0; row < 3; ++row) view.turn(row, 3) = 0;
    keep(picture, view);

    int slices[count]; // the latest first
    std::iota(slices, std::end(slices), 0);
    std::ranges::sort(slices, std::greater(), [this](int slice) { return m_numbers[slice]; });
    std::vector<Vector4> places, ways;
    bool moved = false;
    for (const int slice : slices) {
        const Vector2 aside = asides[slice] / 16;
        places.push_back({aside.x, aside.y, float(slice), 0});
        if (places.size() == 1) continue;
        // From clip space to its pixels.
        const Matrix4 way = m_views[slice].wayFrom(view);
        const float width = float(picture->width()) / 2, height = float(picture->height()) / 2;
        ways.push_back(way.row(0) * width + way.row(3) * (width + aside.x));
        ways.push_back(way.row(1) * height + way.row(3) * (height + aside.y));
        ways.push_back(way.row(3));
        moved |= m_views[slice] != view;
    }
    const Asset<Material>& material = postMaterial("PastPictures");
    material->set("_Places", places);
    material->set("_Ways", ways);
    material->setKeyword("_MOVED", moved);
    material->setKeyword("_SCALED", picture->width() != part.width || picture->height() != part.height);
    setGrain(*material);
    drawPass(material, "join", picture, to, part);
    material->set("_Pictures", Asset<Texture>()); // which would outlive the camera there
    m_frame = countedStats().number;
}

} // namespace stage
