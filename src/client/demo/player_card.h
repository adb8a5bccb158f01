// The phone's card of a player: his face, his name and what he plays. A tap beside it puts it away.
#pragma once
#include "client/demo/games.h"
#include "client/demo/people.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace client {

class Cover;

class PlayerCard : public stage::Script {
public:
    // The face is a PNG. Who is free plays no game.
    void show(const Person& person, stage::BytesView face, const std::optional<Game>& game);
    bool close(); // false when there was none

    bool isShown() const { return m_canvas->activeSelf(); }
    const std::string& name() const { return m_name->text(); }

    void onWake() override;

private:
    stage::Ref<stage::SceneObject> m_canvas;
    stage::Ref<Cover> m_cover;
    stage::Ref<stage::RawImage> m_face;
    stage::Ref<stage::Text> m_name, m_game;
};

} // namespace client
