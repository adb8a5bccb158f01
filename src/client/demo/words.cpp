/*
 * Looks a text up in the demo's Chinese words, with the English text itself as the key. Any other
 * language gets the English back.
 */
#include "client/demo/words.h"
#include "app/texts/localization_manager.h"
#include "stage/core/files.h"
#include "stage/core/json.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"

namespace client {
namespace {

struct Words {
    const stage::Json chinese =
        stage::Json::parse(stage::readText(stage::platform().facts.assetFolder + "/demo/words.json"));
};

} // namespace

std::string say(std::string_view english) {
    using app::LocalizationManager;
    if (LocalizationManager::Instance()->currentLanguage != LocalizationManager::LANGUAGE_ZH)
        return std::string(english);
    const stage::Json& chinese = stage::ofApp<Words>().chinese[english];
    // A text that is not in the list stays English, so a forgotten one still shows.
    return chinese.present() ? chinese.as<std::string>() : std::string(english);
}

} // namespace client
