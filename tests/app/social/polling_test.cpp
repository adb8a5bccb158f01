// What the client asks again and again while a player is signed in.
#include "app/backend/login_manager.h"
#include "app/social/team_info_update_message.h"
#include "social_test.h"

using namespace app;
using testing::HasSubstr;

namespace {

// Stands in for the network and never answers on its own: a request that mentions teamInfo lands
// in teams, another in heartbeats, and the test decides through answer() when a team request comes
// back.
class Polling : public SocialTest {
protected:
    Polling() {
        platform.network = [this](const stage::HttpRequest& request, auto answer) {
            const std::string query(stage::asText(request.body));
            (query.find("teamInfo") == query.npos ? heartbeats : teams).push_back(query);
            // Just the latest team request can be answered, so a test has to see one go out before
            // it calls answer(); until then answerTeam is empty and calling it would throw.
            if (query.find("teamInfo") != query.npos) answerTeam = answer;
        };
    }
    void answer(const char* body) {
        stage::HttpResult result{.status = 200};
        stage::append(result.body, stage::asBytes(body));
        answerTeam(result);
        step();
    }

    MessageManager& messages = *MessageManager::Instance();
    TeamInfoUpdateMessage& team = *messages.m_teamInfoUpdateMessage;
    std::vector<std::string> heartbeats, teams;
    std::function<void(const stage::HttpResult&)> answerTeam;
};

} // namespace

TEST_F(Polling, BeatsEveryFiveSecondsUntilTheLogout) {
    signIn(R"({"userID":"1"})"); // his login is only renewed
    EXPECT_EQ(messages.CurrentState, MessageManager::eGameState::kInPlayerHub);
    // Beats at 5 and 10 seconds fall within 10.2, and the extra 0.2 keeps frame rounding from
    // losing the second one.
    step(int(10.2 / frame));
    EXPECT_EQ(heartbeats.size(), 2u);
    EXPECT_THAT(heartbeats[0], HasSubstr("query { isOnline }"));
    LoginManager::Instance()->onLogoutFinishEvent();
    step(int(10.2 / frame));
    EXPECT_EQ(heartbeats.size(), 2u);
    EXPECT_EQ(messages.CurrentState, MessageManager::eGameState::KInit);
}

TEST_F(Polling, AsksForNewsOfTheTeamAlone) {
    std::string heard;
    // A plus marks news that carries members, a minus news without them: the good answer adds
    // t"1+, the first failure nothing, the second t"1-.
    team.onTeamInfoHandler.add(
        [&](const auto& info) { heard += info ? info->teamID.value_or("") + (info->members ? "+" : "-") : "none"; });
    step(int(5 / frame));
    EXPECT_TRUE(teams.empty()) << "nobody wants to know";
    team.setActive(true);
    step(2);
    ASSERT_EQ(teams.size(), 1u);
    EXPECT_THAT(teams[0], HasSubstr(R"(teamInfo(teamID:\"0\",version:\"0\"))"));
    step(int(9 / frame));
    EXPECT_EQ(teams.size(), 1u) << "one at a time";
    answer(R"({"data":{"teamInfo":{"teamID":"t\"1","version":"3","members":[]}}})");
    step(int(4.2 / frame));
    ASSERT_EQ(teams.size(), 2u);
    // The quote in the ID is escaped twice, once for the query and once for the JSON around it:
    // t"1 becomes t\"1 and then t\\\"1.
    EXPECT_THAT(teams[1], HasSubstr(R"(teamID:\"t\\\"1\",version:\"3\")"));
    for (int time = 0; time < 2; ++time) { // the first failure only asks for everything again
        answer(R"({"errors":[{"message":"no"}]})");
        step(int(4.2 / frame));
    }
    EXPECT_EQ(heard, "t\"1+t\"1-");
}
