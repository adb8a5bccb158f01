// What a thing answers to whoever has touched it. It stands over it for some seconds; there is one at a time.
//
//     const Bubble bubble(world);
//     hand.touches(stall, [=, &stall] { bubble.over(stall, "Plums, fresh from the tree!"); });
#pragma once
#include "native/engine/builders/pages.h"

namespace standin {

class Bubble {
public:
    explicit Bubble(World& world, Color paper = rgb(0xfffaf0), Color ink = rgb(0x3d3a4b))
        : m_pages{world}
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
        Control& engine = m_pages.world.engine();
        const auto screen = engine.get(nullptr, "screenSize").as<sVector2>();
        const float unit = std::min(screen.x, screen.y) / 720; // as on other pages
        const auto& change = engine.callbacks().sVorkoUIRectTransformComponent;
        m_pages.write(*m_words, words);
        change.mirel_set_sizeDelta(m_plate->part, m_plate->id(), {40 + 0.56f * letters * float(words.size()), height});
        change.mirel_set_localScale(m_plate->part, m_plate->id(), {unit, unit, 1});
        change.mirel_set_followOffset(m_plate->part, m_plate->id(), {0, height * unit});
        *m_said = {&thing, 2 + 0.05f * float(words.size())};
        show();
    }

private:
    static constexpr float height = 44;
    static constexpr int letters = 20;
    struct Said {
        const Thing* by;
        float left; // seconds until it is gone
    };

    void show() const {
        const stage::Bounds room = m_pages.world.room(*m_said->by);
        m_top.at({room.center.x, room.max().y, room.center.z});
        const auto& change = m_pages.world.engine().callbacks().sVorkoUICanvasGroupComponent;
        change.mirel_set_alpha(m_plate->part, m_plate->id(), stage::clamp(m_said->left * 4, 0, 1));
    }

    const Pages m_pages;
    Thing& m_top; // of what speaks
    const Thing *m_plate, *m_words;
    std::shared_ptr<Said> m_said = std::make_shared<Said>();
};

} // namespace standin
