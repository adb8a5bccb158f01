#include "client/demo/backend.h"
#include "app/backend/graphql_result.h"
#include "client/demo/query.h"
#include "stage/net/http.h"
#include "stage/scene/app.h"
#include <limits>

namespace client {

using stage::HttpResult;
using stage::Json;

// GraphQL holds several operations and says what it refuses in a list; all else is one, with a code in its answer.
struct Backend::Asked {
    bool isGraphQL, isPicture;
    std::vector<Operation> operations;

    explicit Asked(const stage::HttpRequest& request) {
        const std::string_view address = request.address, body = stage::asText(request.body);
        const std::string_view path = address.substr(0, address.find('?'));
        isGraphQL = path.ends_with("/graphql");
        isPicture = path.ends_with(".png");
        if (isGraphQL) {
            operations = operationsIn(Json::parse(body)["query"].as<std::string>());
            return;
        }
        Json arguments = body.empty() ? Json::object() : Json::parse(body);
        if (path.size() < address.size())
            for (const auto pair : stage::split(address.substr(path.size() + 1), '&')) {
                const auto end = std::min(pair.find('='), pair.size() - 1);
                arguments.set(pair.substr(0, end), pair.substr(end + 1)); // ids are plain here
            }
        operations = {{std::string(path.substr(path.rfind('/') + 1)), std::move(arguments)}};
    }

    Json refusal(std::int32_t code, const std::string& why, bool retryable) const {
        if (!isGraphQL) return Json::object({{"code", code}, {"msg", why}});
        return stage::toJson(app::ErrorWrapper{{{app::GraphQLError{why, {}, app::Extensions{code, "", retryable}}}}});
    }
};

void Backend::receive(const stage::HttpRequest& request, Reply reply) {
    constexpr double never = std::numeric_limits<double>::infinity();

    Asked asked(request);
    const std::string& name = requests.emplace_back(asked.operations.empty() ? "" : asked.operations[0].name);
    Treatment treatment;
    if (auto& chosen = m_treatments[name]; !chosen.empty()) {
        treatment = chosen.front();
        chosen.pop_front();
    }
    if (treatment.lost) treatment.delay = request.timeOut > 0 ? request.timeOut : never;
    treatment.cutOff |= treatment.lost;
    m_waiting.push_back({stage::platform().clock.unscaledTime + treatment.delay,
                         [=, this] { return answer(asked, treatment); }, std::move(reply)});
}

HttpResult Backend::answer(const Asked& asked, const Treatment& treatment) {
    if (treatment.cutOff) return {.failure = "The connection was cut off."};
    if (asked.isPicture) return {.status = 200, .body = people.picture(asked.operations[0].name)};
    Json content;
    try {
        if (treatment.error) throw Refusal(treatment.error, "This request is refused.");
        Json data = Json::object();
        for (const auto& [name, arguments] : asked.operations)
            data.set(name, people.serves(name) ? people.answer(name, arguments) : rooms.answer(name, arguments));
        content = asked.isGraphQL ? Json::object({{"data", data}})
                                  : Json::object({{"code", 0}, {"data", data.members().front().value}});
    } catch (const Refusal& refusal) { content = asked.refusal(refusal.code, refusal.what(), treatment.retryable); }
    HttpResult result{.status = 200};
    stage::append(result.body, stage::asBytes(content.write()));
    return result;
}

// Whoever hears an answer may ask for more; that waits for the next frame.
void Backend::step() {
    const double now = stage::platform().clock.unscaledTime;
    const auto later = std::stable_partition(m_waiting.begin(), m_waiting.end(),
                                             [now](const Waiting& waiting) { return waiting.due <= now; });
    const std::vector<Waiting> due(std::make_move_iterator(m_waiting.begin()), std::make_move_iterator(later));
    m_waiting.erase(m_waiting.begin(), later);
    for (const Waiting& waiting : due) waiting.reply(waiting.answer());
}

Backend& playBackend(stage::App& app) {
    Backend& backend = stage::ofApp<Backend>();
    backend.rooms.games = demoGames(stage::platform().facts.assetFolder);
    backend.people.all = demoPeople(stage::platform().facts.assetFolder);
    backend.people.rooms = &backend.rooms;
    stage::platform().network = [&backend](const stage::HttpRequest& request, Backend::Reply reply) {
        backend.receive(request, std::move(reply));
    };
    app.at(stage::Moment::begun, [&backend] { backend.step(); });
    return backend;
}

} // namespace client
