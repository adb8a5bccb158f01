/*
 * Answers the client's social requests from memory, as a backend would. `answer` finds the method
 * for an operation in a table, and most of these methods build a record from `all` and `rooms` and
 * return it as JSON. Calls from outside, such as `invite` or `joinSquad`, change the kept state
 * and raise `m_version`, and `news` then hands that state to the client. What the player wants of
 * others leaves through `wished`. `rooms` must be set and `all` must begin with the player before
 * requests are answered.
 */
#include "client/demo/people.h"
#include "app/social/im_manager.h"
#include "bridge/chat_service.h"
#include "client/demo/portrait.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/texture.h"
#include <utility>

namespace client {

using namespace records;
using stage::Json;
using stage::toJson;

namespace {

// The last part is what `picture` takes apart again. People and games share these names, so a game
// with a person's id would show his portrait.
std::string pictureOf(const std::string& name) { return "http://localhost:8080/pictures/" + name + ".png"; }

DisplayUserInfo displayed(const std::string& id, const std::string& name) {
    DisplayUserInfo user;
    user.userID = user.numberID = id;
    user.name = name;
    user.iconURL = pictureOf(id);
    return user;
}

} // namespace

// The transparent comparison lets `serves` search with a string view without building a string.
const std::map<std::string, People::Answer, std::less<>> People::answers = {
    {"queryMyself", &People::myself},
    {"setUserNickname", &People::rename},
    {"queryIMFriends", &People::friends},
    {"userListRecommend", &People::recommended},
    {"userListInGame", &People::inGame},
    {"queryUserInfo", &People::userInfo},
    {"squadInfo", &People::squads},
    {"squadAcceptInvite", &People::acceptSquad},
    {"squadRejectInvite", &People::rejectSquad},
    {"inviteMembers", &People::invited},
    {"inviteToMyHomestead", &People::invitedHome},
    {"sendFriendRequest", &People::befriend},
    {"acceptInvite", &People::acceptInvitation},
    {"rejectInvite", &People::rejectInvitation},
    {"isOnline", &People::agree},
    {"teamInfo", &People::nothing},
};

bool People::serves(std::string_view operation) const { return answers.contains(operation); }
// `serves` has to be true for the operation: `at` throws on a name that is not in the table.
Json People::answer(const std::string& operation, const Json& arguments) {
    return (this->*answers.at(operation))(arguments);
}

// Never returns without a person: an unknown id ends the request with a refusal. The reference
// points into `all` and holds only until that vector changes.
const Person& People::person(const std::string& id) const {
    for (const Person& person : all)
        if (person.id == id) return person;
    throw Refusal(Refusal::unknown, "There is nobody with the number \"" + id + "\".");
}

// Players

RelationUserInfo People::relation(const Person& person) const {
    RelationUserInfo user;
    user.userID = user.numberID = person.id;
    user.name = person.name;
    user.iconURL = pictureOf(person.id);
    user.status = "ONLINE";
    // Who is free gets no `playingGame` at all, and `titleOf` is not asked for an empty id. Who
    // has been drawn into the player's game is shown there, even if he likes another one best.
    if (const std::string game = gameOf(person); !game.empty())
        user.playingGame = UserPlayingGame{game, UserPlayingGameInfo{UserPlayingGameDetail{rooms->titleOf(game)}}};
    user.friendship = Friendship{person.isFriend ? "FRIEND" : "STRANGER"};
    return user;
}

Json People::myself(const Json&) {
    MyAccountInfo account;
    // The nested record is optional and has to exist before its fields are written.
    account.userInfo.emplace();
    account.userInfo->userID = all.front().id;
    account.userInfo->name = all.front().name;
    account.goldCash = 2480;
    return toJson(account);
}
Json People::rename(const Json& arguments) {
    // Changes the entry in `all`, from which later answers are made. A squad already joined holds
    // a copy of the former name.
    all.front().name = textOf(arguments["nickname"]);
    return agree(arguments);
}

Json People::friends(const Json&) {
    std::vector<RelationUserInfo> friends;
    for (const Person& person : all)
        if (person.isFriend) friends.push_back(relation(person));
    return toJson(friends);
}

// Leaves out friends, the player himself and those already in his game, as none of them needs to
// be found.
Json People::recommended(const Json&) {
    UserListRecommendReply reply;
    reply.list.emplace();
    for (const Person& person : all)
        if (!person.isFriend && &person != &all.front() && !isHere(person)) reply.list->push_back({relation(person)});
    return toJson(reply);
}

// `members` can be read here because `joinSquad` always fills it before it stores the squad.
bool People::isInSquad(const Person& person) const {
    return m_squad &&
           std::ranges::any_of(*m_squad->members, [&](const auto& member) { return member.userID == person.id; });
}

// Those whom the player has come with, and who like it best. Others join them until there are as many as play there:
// strangers first, as friends can be invited. Nobody makes way for a guest.
std::vector<const Person*> People::playersOf(const std::string& game) const {
    // The turns are 0 for the squad, in the player's own game only, 1 for those who play this
    // game, 2 for other strangers and 3 for other friends.
    const bool isOwn = game == rooms->seat();
    const auto turnOf = [&](const Person& person) {
        return isOwn && isInSquad(person) ? 0 : person.plays() == game ? 1 : person.isFriend ? 3 : 2;
    };
    // Each visitor raises the number, so he pushes nobody out. With 4 from `playersIn` and one
    // visitor it is 5: if turns 0 and 1 give two people, three more places are left to fill.
    const int count = rooms->playersIn(game) + int(std::ranges::count(all, game, &Person::visits));
    std::vector<const Person*> players;
    // Turns 0 and 1 are taken whole, even beyond `count`; only 2 and 3 stop there. Within a turn
    // the order of `all` holds, so the same state gives the same players.
    for (const int turn : {0, 1, 2, 3})
        for (const Person& person : all)
            if ((turn < 2 || int(players.size()) < count) && &person != &all.front() && turnOf(person) == turn)
                players.push_back(&person);
    return players;
}

Json People::inGame(const Json& arguments) {
    Json players = Json::array();
    for (const Person* const person : playersOf(textOf(arguments["gameID"])))
        players.add(toJson(displayed(person->id, person->name)));
    return players;
}

// Compares addresses, so `person` must be an element of `all`; a copy would not be found. Without
// the test for an empty seat, free people would match the empty game and count as being here.
bool People::isHere(const Person& person) const {
    const std::string seat = rooms->seat();
    return !seat.empty() && (&person == &all.front() || std::ranges::count(playersOf(seat), &person) > 0);
}
std::string People::gameOf(const Person& person) const { return isHere(person) ? rooms->seat() : person.plays(); }

// Everybody lives in the first game.
Json People::userInfo(const Json& arguments) {
    // Unlike `person`, this does not refuse an unknown id but answers with an empty name.
    const std::string id = textOf(arguments["queryUserID"]);
    const auto known = std::ranges::find(all, id, &Person::id);
    DisplayUserInfo user = displayed(id, known == all.end() ? "" : known->name);
    user.homestead = HomesteadDetailInfo{HomesteadItem{rooms->games.empty() ? "" : rooms->games[0].id}};
    return toJson(user);
}

// Squads

std::vector<SquadMemberItem> People::squadOf(const std::string& leaderId, int members) const {
    // `members` counts the leader, who comes first; friends follow in the order of `all`. With 3
    // it is the leader and two friends, or fewer if there are not enough. An unknown leader is
    // refused.
    std::vector<SquadMemberItem> squad;
    const auto add = [&](const Person& person) {
        if (int(squad.size()) < members) squad.push_back({person.id, person.id, 0, pictureOf(person.id), person.name});
    };
    add(person(leaderId));
    for (const Person& person : all)
        if (person.isFriend && person.id != leaderId) add(person);
    return squad;
}

void People::wantInSquad(const std::string& leaderId, int members) {
    MyInviteInfoItem invitation;
    invitation.squadID = "squad-of-" + leaderId;
    invitation.squadType = "GAMEREADY";
    invitation.leaderUserID = leaderId;
    invitation.leaderUserName = person(leaderId).name;
    invitation.leaderIconURL = pictureOf(leaderId);
    invitation.members = squadOf(leaderId, members);
    // A leader has one open invitation at a time: a new one replaces the former and goes to the
    // end.
    std::erase_if(m_squadInvitations, [&](const auto& former) { return former.squadID == invitation.squadID; });
    m_squadInvitations.push_back(invitation);
    ++m_version;
}

void People::joinSquad(int members, const std::string& game, const std::string& leaderId) {
    SquadInfo squad;
    squad.squadID = "squad-of-" + leaderId;
    squad.squadType = "GAMEREADY";
    squad.leaderUserID = leaderId;
    squad.squadName = person(leaderId).name + "'s Group";
    // Here `members` counts the player too, so one place is kept for him. With 4 the squad is the
    // leader, two friends and, last, the player.
    squad.members = squadOf(leaderId, members - 1);
    const Person& player = all.front();
    squad.members->push_back({player.id, player.id, 0, pictureOf(player.id), player.name});
    if (!game.empty()) {
        squad.playingGame.emplace();
        squad.playingGame->gameID = game;
        squad.playingGame->roomID = roomOf(game);
    }
    m_squad = squad;
    // Joining one squad drops the invitations to all others as well.
    m_squadInvitations.clear();
    ++m_version;
}
void People::leaveSquad() {
    // Without a change the version must stay, or `news` would report the same state again.
    if (!m_squad && m_squadInvitations.empty()) return;
    m_squad.reset();
    m_squadInvitations.clear();
    ++m_version;
}

Json People::squads(const Json&) {
    SquadInfoReply reply;
    reply.list.emplace();
    if (m_squad) reply.list->push_back(*m_squad);
    return toJson(reply);
}

Json People::acceptSquad(const Json& arguments) {
    const std::string id = textOf(arguments["squadID"]);
    // Walks over a copy, because `joinSquad` clears the list while the invitation and its leader's
    // id are still being read.
    for (const MyInviteInfoItem& invitation : std::vector(m_squadInvitations)) {
        if (invitation.squadID != id) continue;
        // The invitation does not count the player, `joinSquad` does: three members become 4 here,
        // and `squadOf` gets 3 again.
        joinSquad(int(invitation.members->size()) + 1, "", *invitation.leaderUserID);
        return toJson(*m_squad);
    }
    throw Refusal(Refusal::unknown, "This group wants nobody.");
}

Json People::rejectSquad(const Json& arguments) {
    const std::string id = textOf(arguments["squadID"]);
    // The list is emptied first and the others are put back in their order. A listener of `wished`
    // may thus add an invitation without disturbing this loop.
    for (const MyInviteInfoItem& invitation : std::exchange(m_squadInvitations, {}))
        if (invitation.squadID == id)
            wished(Wish::peace, *invitation.leaderUserID);
        else
            m_squadInvitations.push_back(invitation);
    return true;
}

// Invitations

void People::invite(InviteType type, const std::string& friendId, const std::string& game) {
    InviteMsg invitation;
    invitation.inviteType = std::string(nameOf(type));
    // The raised version serves twice: it makes the id unique and lets `news` see a change. After
    // version 4 the id is "invitation-5".
    invitation.inviteID = stage::format("invitation-{0}", ++m_version);
    invitation.inviterID = friendId;
    invitation.inviterName = person(friendId).name;
    invitation.roomID = roomOf(game);
    const GameInfo info = rooms->infoOf(game);
    invitation.roomGameInfo =
        RoomGameInfo{game, info.name, pictureOf(game), info.assetID, info.commonGamePlaces, info.archiveVersion};
    // The client answers with the invitation's id alone, so the inviter is kept here until then.
    m_inviters[*invitation.inviteID] = friendId;
    // A newer invitation takes the place of one that `news` has not yet handed over.
    m_invitations = {invitation};
}

Json People::acceptInvitation(const Json& arguments) { return answerInvitation(arguments, Wish::welcome); }
Json People::rejectInvitation(const Json& arguments) { return answerInvitation(arguments, Wish::peace); }
Json People::answerInvitation(const Json& arguments, Wish wish) {
    // Taking the entry out makes an invitation count once: a second answer, or an unknown id,
    // raises no wish but still gets a success. The extracted node keeps the id alive while
    // listeners run.
    if (const auto inviter = m_inviters.extract(textOf(arguments["input"]["inviteID"]))) wished(wish, inviter.mapped());
    return agree(arguments);
}

Json People::invited(const Json& arguments) {
    const Json& list = arguments["input"]["userIDList"];
    // `person` refuses an unknown id before its wish is raised; wishes for the ids ahead of it in
    // the list have then already gone out.
    for (const Json& id : list.items()) wished(Wish::company, person(textOf(id)).id);
    return Json::object({{"userIDList", list}});
}
Json People::invitedHome(const Json& arguments) {
    for (const Json& id : arguments["input"]["targetUserIDs"].items()) wished(Wish::company, person(textOf(id)).id);
    return agree(arguments);
}
Json People::befriend(const Json& arguments) {
    wished(Wish::friendship, person(textOf(arguments["targetUserID"])).id);
    return agree(arguments);
}
// The plain success that several operations share; the arguments are not read.
Json People::agree(const Json&) { return Json::object({{"code", CodeMessage::CODE_SUCCESS}, {"ok", true}}); }
Json People::nothing(const Json&) { return nullptr; }

void People::say(const std::string& line, const std::string& personId) {
    using app::IMManager;
    const Person& sender = person(personId);
    // `game_extra` is itself JSON written into a string. Lines are numbered from 1, and the
    // channel depends on whether the sender is in the player's game at this moment.
    const Json message =
        Json::object({{"id", ++m_lines},
                      {"msg_type", int(isHere(sender) ? IMManager::IMchannel_room : IMManager::IMchannel_private)},
                      {"content_type", 1},
                      {"content", line},
                      {"sender_name", ""},
                      {"game_extra", Json::object({{"strID", personId}}).write()}});
    static constinit bridge::Entry receiveChat{engine::ChatService::library, "receiveChat"};
    // The player's own line comes back as a message sent, anybody else's as a new one.
    const auto news = &sender == &all.front() ? IMManager::callback_messageSent : IMManager::callback_newMsg;
    // The written text lives until the end of this statement, so the pointer is good for this call
    // only.
    receiveChat.call<void>(std::uint32_t(news), message.write().c_str());
}

stage::OptText People::news() {
    // Compares the version told last with the present one and stores the latter. If 3 was told and
    // 5 is reached, one call reports both changes and the next returns nothing.
    if (std::exchange(m_told, m_version) == m_version) return {};
    SquadInfoVersionReply squads;
    squads.list.emplace();
    if (m_squad)
        squads.list->push_back({m_squad->squadID, m_squad->squadType, stage::format("{0}", m_version), m_squad});
    // These invitations are handed over once and then forgotten, while the squad and its
    // invitations are sent whole each time.
    const Json invitations = Json::object(
        {{"version", stage::format("{0}", m_version)}, {"inviteList", toJson(std::exchange(m_invitations, {}))}});
    return Json::object(
               {{"data", Json::object({{"squadInfoVersion", toJson(squads)},
                                       {"inviteMsg", invitations},
                                       {"squadMyInviteInfo", toJson(SquadMyInviteInfoReply{m_squadInvitations})}})}})
        .write();
}

// Pictures

stage::Bytes People::picture(std::string_view file) const {
    // Cuts at the last dot: "7.png" gives "7". A name without a dot stays whole.
    const std::string name(file.substr(0, file.rfind('.')));
    for (const Person& person : all)
        if (person.id == name) return drawPortrait(stage::parse<int>(name), stage::parseEnum<Hair>(person.hair));
    const std::string cover = stage::platform().facts.assetFolder + "/demo/covers/" + name + ".jpg";
    if (!stage::hasFile(cover)) return {};
    // A square round what there is to see.
    stage::Texture wide(1, 1);
    stage::loadImage(wide, stage::readFile(cover));
    // Every second pixel is taken each way, so the icon has half the side of the square it shows:
    // 800 by 450 gives an icon of 225.
    const int side = std::min(wide.width(), wide.height()) / 2;
    stage::Texture icon(side, side);
    // Centres the square on the focus but keeps it inside. At a width of 800, a focus of 0.75 and
    // a side of 225, 600 - 225 = 375 is held back to 350.
    const int left = std::clamp(int(float(wide.width()) * rooms->focusOf(name)) - side, 0, wide.width() - 2 * side);
    std::vector<stage::Color> pixels;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) pixels.push_back(wide.pixel(left + 2 * x, 2 * y));
    icon.setPixels(pixels);
    return stage::toPng(icon);
}

// The order in the file matters: its first entry becomes the player. Ids have to be numbers, as
// `picture` parses them to draw a face.
std::vector<Person> demoPeople(const std::string& assetFolder) {
    return Json::parse(stage::readText(assetFolder + "/demo/people.json")).as<std::vector<Person>>();
}

} // namespace client
