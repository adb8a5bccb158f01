// The other players: the backend's friends, squads and invitations, and where to find their pictures.
#pragma once
#include "client/demo/rooms.h"
#include "records/social_records.h"
#include "stage/core/bytes.h"
#include "stage/core/event.h"

namespace client {

struct Person {
    std::string id{}, name{};
    std::string hair{}; // a name of `Hair`
    std::string game{}; // that he likes best; empty when he is free
    bool isFriend = false;
    std::string visits{}; // the game into which he has come for a while

    const std::string& plays() const { return visits.empty() ? game : visits; }

    DESCRIBE(Person, id, name, hair, game, isFriend)
};

class People {
public:
    std::vector<Person> all; // the first one is the player
    const Rooms* rooms = nullptr;

    bool serves(std::string_view operation) const;
    stage::Json answer(const std::string& operation, const stage::Json& arguments);
    // A PNG, by the last part of its address: "7.png" for a person, "market.png" for a game. Empty when there is none.
    stage::Bytes picture(std::string_view name) const;
    // The player's own while he is seen there; empty when he is free.
    std::string gameOf(const Person& person) const;
    bool isHere(const Person& person) const; // in the player's game

    // What others want of the player. The client learns of it through `news`.
    void invite(records::InviteType type, const std::string& friendId, const std::string& game);
    void wantInSquad(const std::string& leaderId, int members);
    void joinSquad(int members, const std::string& game, const std::string& leaderId = "2");
    void leaveSquad();
    // Through the chat service: to all in the player's game, or to him alone from elsewhere. It may be his own line.
    void say(const std::string& line, const std::string& personId = "2");

    // What the player wants of somebody: that he comes into his game, is his friend, expects him, or leaves him alone.
    enum class Wish { company, friendship, welcome, peace };
    stage::Event<Wish, const std::string&> wished; // with the person's id

    // As the client reads it; empty when nothing has happened since.
    stage::OptText news();

private:
    using Answer = stage::Json (People::*)(const stage::Json& arguments);
    static const std::map<std::string, Answer, std::less<>> answers;

    const Person& person(const std::string& id) const;
    records::RelationUserInfo relation(const Person& person) const;
    bool isInSquad(const Person& person) const;
    std::vector<const Person*> playersOf(const std::string& game) const; // without the player himself
    std::vector<records::SquadMemberItem> squadOf(const std::string& leaderId, int members) const;

    stage::Json myself(const stage::Json& arguments);
    stage::Json rename(const stage::Json& arguments);
    stage::Json friends(const stage::Json& arguments);
    stage::Json recommended(const stage::Json& arguments);
    stage::Json inGame(const stage::Json& arguments);
    stage::Json userInfo(const stage::Json& arguments);
    stage::Json squads(const stage::Json& arguments);
    stage::Json acceptSquad(const stage::Json& arguments);
    stage::Json rejectSquad(const stage::Json& arguments);
    stage::Json acceptInvitation(const stage::Json& arguments);
    stage::Json rejectInvitation(const stage::Json& arguments);
    stage::Json answerInvitation(const stage::Json& arguments, Wish wish);
    stage::Json invited(const stage::Json& arguments);
    stage::Json invitedHome(const stage::Json& arguments);
    stage::Json befriend(const stage::Json& arguments);
    stage::Json agree(const stage::Json& arguments);
    stage::Json nothing(const stage::Json& arguments);

    std::optional<records::SquadInfo> m_squad;
    std::vector<records::MyInviteInfoItem> m_squadInvitations;
    std::vector<records::InviteMsg> m_invitations;
    std::map<std::string, std::string> m_inviters; // by their invitations
    int m_version = 0, m_told = 0, m_lines = 0;
};

std::vector<Person> demoPeople(const std::string& assetFolder);

} // namespace client
