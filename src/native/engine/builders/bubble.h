// What a thing answers to whoever has touched it. It stands over it for some seconds, and is read whole even where the
// thing is at the edge of the screen; there is one at a time.
//
//     const Bubble bubble(world, hand);
//     hand.touches(stall, [=, &stall] { bubble.over(stall, "Plums, fresh from the tree!"); });
#pragma once
#include "native/engine/builders/hand.h"
#include "native/engine/builders/pages.h"

namespace standin {

class Bubble {
public:
    Bubble(World& world, const Hand& hand, Color paper = rgb(0xfffaf0), Color ink = rgb(0x3d3a4b))
        : m_pages{world}
        , m_hand(hand)
        , m_top(world.group("top")) {
        m_plate = &m_pages.panel("bubble", {}, {300, height}, paper, height / 2)
                       .over(m_top, {})
                       .with(kType_sVorkoUICanvasGroupComponent, {{"__alpha", 0}});
        m_words = &m_pages.text("", {}, {280, height}, letters, ink, eUITextAlignment::kMiddleCenter).on(*m_plate);
        world.afterEachStep.push_back([*this] {
            if (m_said->left <= 0) return;
            m_said->left -= float(secondsOfFrame(m_pages.world.engine()));
            show();
        });
    }
    void over(const Thing& thing, const std::string& words) const {
        m_pages.write(*m_words, words);
        *m_said = {&thing, 40 + 0.56f * letters * float(words.size()), 2 + 0.05f * float(words.size())};
        show();
    }

private:
    static constexpr float height = 44, margin = 12;
    static constexpr int letters = 20;
    struct Said {
        const Thing* by;
        float width;
        float left; // seconds until it is gone
    };

    void show() const {
        const stage::Bounds room = m_pages.world.room(*m_said->by);
        const Vector3 top{room.center.x, room.max().y, room.center.z};
        m_top.at(top);

        const Vector2 screen = m_hand.screen(), size{m_said->width, height}, seen = m_hand.sees(top);
        const float unit = std::min(screen.x, screen.y) / 720; // as on other pages
        const auto inside = [&](float Vector2::* side, float middle) {
            const float most = std::max((screen.*side - (size.*side + 2 * margin) * unit) / 2, 0.f);
            return stage::clamp(middle, -most, most);
        };
        const Vector2 middle{inside(&Vector2::x, seen.x), inside(&Vector2::y, seen.y + height * unit)};
        const auto& change = m_pages.world.engine().callbacks();
        const auto& plate = change.sVorkoUIRectTransformComponent;
        plate.mirel_set_sizeDelta(m_plate->part, m_plate->id(), {size.x, size.y});
        plate.mirel_set_localScale(m_plate->part, m_plate->id(), {unit, unit, 1});
        plate.mirel_set_followOffset(m_plate->part, m_plate->id(), {middle.x - seen.x, middle.y - seen.y});
        change.sVorkoUICanvasGroupComponent.mirel_set_alpha(
            m_plate->part, m_plate->id(), m_said->by->isDrawn() * stage::clamp(m_said->left * 4, 0, 1));
    }

    const Pages m_pages;
    const Hand m_hand;
    Thing& m_top; // of what speaks
    const Thing *m_plate, *m_words;
    std::shared_ptr<Said> m_said = std::make_shared<Said>();
};

} // namespace standin
