// The demo's people, for somebody who plays himself: now and then one writes to him, invites him or drops in, and all
// answer what he writes and wants. None comes while he is busy, no two at once, and who was refused stays away for
// long. What they say stands in assets/demo/company.json.
#pragma once
#include "client/demo/host_shell.h"
#include "stage/core/random.h"

namespace client {

class Company : public stage::Script {
public:
    stage::Ref<HostShell> phone;
    stage::Random chance = stage::chance(); // a seed makes it repeat itself

    void onWake() override;
    void onStart() override;
    void onUpdate() override;

private:
    using Lines = std::vector<std::string>;
    struct Friend {
        std::string id;
        Lines lines; // in their order
        DESCRIBE(Friend, id, lines)
    };
    struct Answer {
        Lines to; // parts of what the player wrote, in small letters; without any, to all else
        Lines lines;
        DESCRIBE(Answer, to, lines)
    };
    struct Texts {
        std::vector<Friend> friends;
        std::vector<Answer> answers;
        Lines coming, leaving, welcome, thanks;
        DESCRIBE(Texts, friends, answers, coming, leaving, welcome, thanks)
    };
    struct Plan {
        double time; // as `m_time`
        std::function<void()> act;
    };

    bool isWelcome() const;
    void plan(float earliest, float latest, std::function<void()> act);
    const std::string& any(const Lines& lines) { return lines[std::size_t(chance.between(0, int(lines.size())))]; }
    void speak(const std::string& id, const std::string& line);

    void beSociable();
    void visit(const std::string& id, const Lines& coming);
    void hear(People::Wish wish, const std::string& id);
    void read(const std::string& line);
    void reply();

    Texts m_texts;
    double m_time = 0; // stands still while nobody is welcome
    std::vector<Plan> m_plans;
    std::map<std::string, double> m_awayUntil; // by ids
    std::string m_partner;                     // who wrote last
    std::string m_read;                        // the player's line that nobody has answered
};

stage::Ref<Company> addCompany(const stage::Ref<HostShell>& phone);

} // namespace client
