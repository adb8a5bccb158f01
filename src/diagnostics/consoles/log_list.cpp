#include "diagnostics/consoles/log_list.h"
#include "diagnostics/look.h"
#include "stage/core/error.h"
#include "stage/ui/layout.h"

namespace diagnostics {

using stage::Axis;

namespace {

const char* colorOf(LogLevel level) {
    switch (level) {
    case LogLevel::Warning:
        return "<color=#FFAD00>";
    case LogLevel::Error:
        return "<color=#FD2954>";
    default:
        return "<color=#FFFFFF>";
    }
}

std::string shortened(std::string text) {
    constexpr std::size_t most = 16'000; // letters: a script's whole table would hold up the game for seconds
    const std::u16string letters = stage::toUtf16(text);
    return letters.size() > most ? stage::toUtf8(letters.substr(0, most)) + "…" : text;
}

} // namespace

bool LogFilter::shows(const LogItem& item) const {
    if (!m_levelFilter.contains(item.level)) return false;
    if (m_textFilter.empty()) return true;
    try {
        return stage::found(item.content, m_textFilter);
    } catch (const stage::FormatError&) { return item.content.find(m_textFilter) != item.content.npos; }
}

void LogList::Add(std::vector<LogItem> news, const LogFilter& filter) {
    const auto view = object()->component<stage::ScrollView>();
    stage::RectTransform& content = *view->content;
    float gone = 0; // of the content's height
    const auto first = news.size() > logItemMaxSize ? news.end() - logItemMaxSize : news.begin();
    for (auto item = first; item != news.end(); ++item) {
        std::erase(item->content, '\0');
        item->content = shortened(std::move(item->content));
        m_length += item->content.size();
        while (!m_logItems.empty() && (m_logItems.size() == logItemMaxSize || m_length > mostLength)) {
            const LogItem& oldest = m_logItems.front();
            m_length -= oldest.content.size();
            if (oldest.view->object()->activeSelf()) gone += oldest.view->rect().size().y + spacing;
            stage::destroy(oldest.view->object());
            m_logItems.pop_front();
        }
        item->view = look::text("Row", content.object());
        item->view->setText(colorOf(item->level) + item->content + "</color>");
        item->view->object()->setActive(filter.shows(*item));
        m_logItems.push_back(std::move(*item));
    }
    content.setSize(Axis::vertical, content.size().y - gone);
    view->shift(Axis::vertical, -std::min(gone, content.anchoredPosition().y));
}

void LogList::Clear() {
    m_length = 0;
    for (const LogItem& item : std::exchange(m_logItems, {})) stage::destroy(item.view->object());
}

void LogList::Refresh(const LogFilter& filter) {
    for (const LogItem& item : m_logItems) item.view->object()->setActive(filter.shows(item));
}

// The view has moved, but new rows have no place yet: the player is as near to the newest one as he has seen. While he
// holds the list at its very end, it goes on, or nobody could bring a busy one back there.
void LogList::onLateUpdate() {
    const auto view = object()->component<stage::ScrollView>();
    const auto wayToNewest = [&] {
        const stage::RectTransform& content = *view->content;
        return std::max(0.f, content.size().y - view->view().size().y) - content.anchoredPosition().y;
    };
    constexpr float rounding = 0.1f;
    const bool moves = view->inHand() || view->velocity() != stage::Vector2();
    m_autoScroll = wayToNewest() < (moves ? rounding : look::lineHeight) || (m_autoScroll && !moves);
    if (!m_autoScroll) return;
    stage::layOutMarked();
    view->shift(Axis::vertical, wayToNewest());
}

} // namespace diagnostics
