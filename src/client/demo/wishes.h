// What the client wants of the phone for its games: the player's leave, which it asks for once and remembers, knocks in
// his hand, and pictures in his album. A phone without a motor shows its knocks as waves at both edges.
#pragma once
#include "stage/core/json.h"
#include "stage/device/services.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"

namespace client {

class Wishes : public stage::Script {
public:
    // As the client sends it. It hears what became of the picture, be it later.
    void saveToAlbum(stage::Json picture);

    // None while nothing is asked. There is no way past a question but to answer it.
    stage::Ref<stage::Button> allow() const { return m_card->active() ? m_allow : nullptr; }
    stage::Ref<stage::Button> refuse() const { return m_card->active() ? m_refuse : nullptr; }
    void forgetAnswers(); // as on a new phone
    bool trembles() const { return m_waves->activeSelf(); }

    void onWake() override;
    void onUpdate() override;

private:
    void addQuestion();
    void addWaves();
    void ask();
    void answer(bool allowed);
    void save(const stage::Json& picture) const;
    void tremble();

    struct Question;
    static const Question questions[3];
    stage::Json m_answers = stage::Json::object(); // whether he allows it, by the permission's name
    std::vector<const Question*> m_questions;      // the first one shows
    std::vector<stage::Json> m_pictures;           // that wait for his answer
    stage::Services::Haptic m_haptic;
    double m_stillFrom = 0; // when it has been felt

    double m_answeredUntil = 0; // his finger may tap twice
    stage::Ref<stage::SceneObject> m_question, m_card, m_waves;
    stage::Ref<stage::RectTransform> m_shaken;
    stage::Ref<stage::Text> m_title, m_text;
    stage::Ref<stage::Button> m_allow, m_refuse;
};

} // namespace client
