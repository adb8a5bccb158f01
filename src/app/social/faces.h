// How other players stand in menus and lists: by their pictures, and by names that fit.
#pragma once
#include "app/screens/look.h"
#include "records/social_records.h"

namespace app {

// Round: a face that stands for everybody, until the player's own picture covers it. Answers the place of that.
stage::Ref<stage::Image> addFace(const char* name, const stage::Parent& parent, float side);
// As soon as it has come.
void showPicture(const stage::Ref<stage::Image>& image, const stage::OptText& url);

// The first members of a squad, as the pictures on its cards: up to four of them.
std::vector<std::string> picturesOf(const records::OptList<records::SquadMemberItem>& members);
// Side by side in a square of 100 units, each a copy of the avatar, whose last child shows the picture.
void showMembers(const stage::Ref<stage::SceneObject>& snapshot, const stage::Ref<stage::SceneObject>& avatar,
                 const std::vector<std::string>& pictures);
stage::Ref<stage::SceneObject> addSnapshot(const stage::Parent& parent);
stage::Ref<stage::SceneObject> addSnapshotAvatar(const stage::Parent& parent);

// Cut off with dots where it would be wider, in letters of that size.
std::string fitted(const std::string& text, int size, float width);

} // namespace app
