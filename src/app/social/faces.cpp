/*
 * Builds round faces and puts up to four of them together as a picture of a group, and shortens
 * text to a width. A face starts as a plain figure with a transparent image on top, which
 * showPicture fills once the download is there. addSnapshotAvatar makes a hidden template, and
 * showMembers copies it into a snapshot for each picture. Both rely on the order of children that
 * addFace creates.
 */
#include "app/social/faces.h"
#include "app/backend/texture_manager.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/soft_mask.h"

namespace app {

using stage::Ref;
using stage::Vector2;

namespace {

constexpr float snapshotSide = 100;
constexpr std::size_t mostInSnapshot = 4;

} // namespace

Ref<stage::Image> addFace(const char* name, const stage::Parent& parent, float side) {
    const auto circle = [](const char* name, const auto& parent, const stage::Color& color, float size, float y) {
        const auto image = look::picture(name, parent, size);
        image->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
        image->setColor(color);
        image->rect().setAnchoredPosition({0, y});
        return image;
    };
    // The ground carries the mask and is the parent of all the rest. The caller gets the picture
    // within it, not the ground.
    const auto ground = circle(name, parent, look::quiet, side, 0)->object();
    ground->add<stage::SoftMask>();
    // Sizes and heights are fractions of the side: at 100, a circle of 37 raised by 13 and one of
    // 76 lowered by 48.
    for (const auto& [size, y] : {std::pair(0.37f, 0.13f), {0.76f, -0.48f}})
        circle("Face", ground, {0.72f, 0.75f, 0.8f, 1}, size * side, y * side)->setRaycastTarget(false);
    // Must remain the last child: it lies over the figure, and showMembers finds it by that
    // position.
    const auto picture = look::filling("Picture", ground)->add<stage::Image>();
    // Transparent, so the figure shows until showPicture sets the color to white. Without a url,
    // that is how it stays.
    picture->setColor({1, 1, 1, 0});
    picture->setRaycastTarget(false);
    return picture;
}

void showPicture(const Ref<stage::Image>& image, const stage::OptText& url) {
    if (!stage::hasText(url)) return;
    TextureManager::Instance()->StartDownloadTexture(*url, [image](const auto&,
                                                                   const stage::Asset<stage::Texture>& texture) {
        constexpr std::string_view mark = "TextureDownload_";
        // The image may be gone by the time the download ends.
        if (!image) return;
        // Marks a texture only once, since the same one may arrive again for another image. A
        // texture "a" of 64 by 64 becomes "TextureDownload_a_64x64".
        if (!texture->name.starts_with(mark))
            texture->name = stage::format("{0}{1}_{2}x{3}", mark, texture->name, texture->width(), texture->height());
        image->setSprite(stage::makeAsset<stage::Sprite>(texture, stage::SpriteValues{.pivot = {}, .border = {}}));
        image->setColor(stage::Color::white);
    });
}

std::vector<std::string> picturesOf(const records::OptList<records::SquadMemberItem>& members) {
    std::vector<std::string> pictures;
    for (const auto& member : members.value_or(std::vector<records::SquadMemberItem>()))
        if (pictures.size() < mostInSnapshot) pictures.push_back(member.iconURL.value_or(""));
    return pictures;
}

void showMembers(const Ref<stage::SceneObject>& snapshot, const Ref<stage::SceneObject>& avatar,
                 const std::vector<std::string>& pictures) {
    // First index: how many members; second: which one. The places are lower left corners in a
    // square of 100. Three members make one in the middle above and two below.
    static const std::vector<Vector2> places[] = {
        {}, {{25, 25}}, {{0, 25}, {50, 25}}, {{25, 50}, {0, 0}, {50, 0}}, {{0, 50}, {50, 50}, {0, 0}, {50, 0}}};
    // Former members go in any case, even if no new ones follow.
    for (const auto& former : snapshot->children()) stage::destroy(former);
    // The table of places ends at four.
    if (pictures.size() > mostInSnapshot) return;
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const auto member = stage::copy(avatar, snapshot);
        const Vector2 place = places[pictures.size()][i];
        member->setLocalPosition({place.x, place.y, 0});
        // The template is inactive, and so is its copy.
        member->setActive(true);
        showPicture(member->child(member->childCount() - 1)->component<stage::Image>(), pictures[i]);
    }
}

Ref<stage::SceneObject> addSnapshot(const stage::Parent& parent) {
    const auto snapshot = look::part("Snapshot", parent);
    // With the pivot in the corner, the places of showMembers count from the lower left.
    snapshot->component<stage::RectTransform>()->setPivot({});
    snapshot->component<stage::RectTransform>()->setSizeDelta({snapshotSide, snapshotSide});
    return snapshot;
}

Ref<stage::SceneObject> addSnapshotAvatar(const stage::Parent& parent) {
    // Half the snapshot less a gap: 100 / 2 - 2 = 48, while places lie 50 apart.
    constexpr float side = snapshotSide / 2 - 2;
    // addFace returns the picture; its parent is the whole face.
    const auto avatar = addFace("Member", parent, side)->object()->parent();
    avatar->component<stage::RectTransform>()->setPivot({});
    avatar->setActive(false);
    return avatar;
}

// Returns the text unchanged if it fits, or else the longest beginning that leaves room for three
// dots. With letters 10 wide, dots 3 wide and a width of 50, "abcde" stays whole, but "abcdefg"
// becomes "abcd...", as 40 + 9 fits and 50 + 9 does not. If not even the dots fit, they are all
// that is returned.
std::string fitted(const std::string& text, int size, float width) {
    const auto font = stage::loadAsset<stage::Font>("Arial.ttf");
    const float dots = 3 * float(font->advance('.', size));
    float sum = 0;
    std::size_t end = 0; // of what leaves room for the dots
    std::string_view rest = text;
    for (const char32_t character : font->joined(stage::codePoints(text))) {
        const bool begins = character; // or it belongs to the emoji before it
        // A position in bytes, just before this character. It moves only where a character begins,
        // so no emoji is cut apart.
        if (begins && sum + dots <= width) end = text.size() - rest.size();
        sum += float(font->advance(character, size));
        if (sum > width) return text.substr(0, end) + "...";
        // Taken for the zeros within an emoji as well, or `rest` would fall out of step with the
        // characters.
        stage::takeCodePoint(rest);
    }
    return text;
}

} // namespace app
