#include "app/screens/ui_choose_server_config.h"
#include "app/shell/common_headers.h"
#include "app/shell/player_hub_archive.h"
#include "app/shell/product_manager.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include <algorithm>
#include <cmath>

namespace app {
namespace {

const stage::Color& colorOf(const OptText& environment) {
    return environment == "prod" ? UiChooseServerConfig::releaseColor : UiChooseServerConfig::debugColor;
}

std::string colored(const stage::Color& color, const OptText& text) {
    const auto byte = [](float part) { return std::lround(part * 255); };
    return stage::format("<color=#{0:X2}{1:X2}{2:X2}{3:X2}>{4}</color>", byte(color.r), byte(color.g), byte(color.b),
                         byte(color.a), text);
}

template <class... Lists> void offer(const stage::Ref<stage::Dropdown>& dropdown, const Lists&... lists) {
    std::vector<stage::DropdownOption> options;
    const auto add = [&](const auto& list) {
        for (const auto& entry : list) options.push_back({colored(colorOf(entry.env), entry.name), {}});
    };
    (add(lists), ...);
    dropdown->setOptions(std::move(options));
}

// Stays where it is when there is no such entry.
template <class T>
void select(const stage::Ref<stage::Dropdown>& dropdown, const std::vector<T>& list, const OptText& id) {
    const auto entry = std::ranges::find(list, id, &T::id);
    if (entry != list.end()) dropdown->setValue(int(entry - list.begin()));
}
template <class T> std::optional<T> selected(const stage::Ref<stage::Dropdown>& dropdown, const std::vector<T>& list) {
    const auto index = std::size_t(dropdown->value());
    return index < list.size() ? std::optional(list[index]) : std::nullopt;
}

template <class T> OptText idOf(const std::optional<T>& entry) { return entry ? entry->id : std::nullopt; }

} // namespace

void UiChooseServerConfig::onWake() {
    m_root->setActive(false);
    m_item->object()->setActive(false);
    customVirtualServer.name = "input";
    m_virtualServer->valueChanged.add({this, &UiChooseServerConfig::OnVirtualServerSelected});
    m_virtualServerInput->endEdit.add({this, &UiChooseServerConfig::OnVirtualServerWritten});
    m_mainCity->setSilently(!settings::setting().DisableMainCityLoad);
    m_mainCity->valueChanged.add({this, &UiChooseServerConfig::OnMainCityToggle});
    m_custom->clicked.add({this, &UiChooseServerConfig::OnCustomSelected});
}

void UiChooseServerConfig::onStart() {
    m_sandboxVersion->setText(settings::Build::VERSION_STRING);
    m_appVersion->setText(settings::Build::appVersion());
    const auto& product = ProductManager::Instance()->productSetting;
    if (!product) return;
    stage::log("GeneralConfig:texture={0}", product->appIcon);
    const auto icon = stage::loadAsset<stage::Texture>(product->appIcon.value_or(""));
    if (!icon) return;
    m_icon->setSprite(stage::makeAsset<stage::Sprite>(icon, stage::SpriteValues{}));
    m_icon->object()->setActive(true);
}

void UiChooseServerConfig::setConfigJson(const std::string& json) {
    config = WebBackendConfigList::parse(json);
    m_root->setActive(true);
    showCombinations();
    offer(m_web, config.webPlayerHubList, config.webEditorList);
    offer(m_backend, config.backendList);
    m_custom->setInteractable(!config.backendList.empty()); // nothing goes without one
    ReadCustomConfig();

    const auto& offered = config.webBackCom;
    if (offered.empty()) return;
    const std::string& tested = settings::setting().PlayerHubLANTestBacEndkId;
    const bool clear = offered.size() == 1 && m_web->options().size() == 1 && config.backendList.size() == 1;
    if (!tested.empty()) {
        const auto wanted = std::ranges::find(offered, OptText(tested), &WebBackComponent::backend);
        choose(config.choice(wanted == offered.end() ? offered.front() : *wanted));
    } else if (config.hasInclude || clear) {
        choose(config.choice(offered.front()));
    }
}

void UiChooseServerConfig::showCombinations() {
    const auto list = m_item->object()->parent();
    for (const auto& former : list->children())
        if (former != m_item->object()) stage::destroy(former);
    for (const WebBackComponent& combination : config.webBackCom) {
        const auto item = stage::copy(m_item->object(), list)->component<UiServerConfigItem>();
        item->setItemData({combination.name.value_or(""), colorOf(combination.env)});
        item->onChoosedEvent = [this, combination](const auto&) { choose(config.choice(combination)); };
        item->object()->component<stage::Button>()->clicked.add({item, &UiServerConfigItem::OnClick});
        item->object()->setActive(true);
    }
    stage::rebuildLayout(list->component<stage::RectTransform>());
}

// The virtual server

void UiChooseServerConfig::showVirtualServers() {
    std::vector<stage::DropdownOption> options;
    const auto add = [&](const VirtualServerConfig& server) {
        options.push_back({colored(debugColor, server.name) + ":" + colored(releaseColor, server.vs), {}});
    };
    for (const VirtualServerConfig& server : config.virtualServerList) add(server);
    if (useInput) add(customVirtualServer);
    const int count = int(options.size()), index = useInput ? count - 1 : m_virtualServer->value();
    m_virtualServer->setOptions(std::move(options));
    if (count > 0) m_virtualServer->setValue(index % count);
    m_virtualServerInput->setText(customVirtualServer.vs.value_or(""));
}

void UiChooseServerConfig::OnVirtualServerSelected(int index) {
    useInput = index == int(config.virtualServerList.size());
}

void UiChooseServerConfig::OnVirtualServerWritten(const std::string& text) {
    customVirtualServer.template_ = customVirtualServer.vs = text;
    useInput = !text.empty();
    showVirtualServers();
}

// The choice

void UiChooseServerConfig::ReadCustomConfig() {
    const Archive& last = PlayerHubArchive::Instance()->archive;
    customVirtualServer = last.input.value_or(customVirtualServer);
    useInput = last.useInput;
    select(m_web, config.webPlayerHubList, last.playerhub);
    select(m_web, config.webEditorList, last.editor);
    select(m_backend, config.backendList, last.backend);
    showVirtualServers();
    if (!useInput) select(m_virtualServer, config.virtualServerList, last.vs);
    m_areaName->setText(last.m_a_area_name.value_or(""));
}

void UiChooseServerConfig::OnCustomSelected() {
    WebBackendConfig choice;
    choice.id = "custom";
    choice.env = "test";
    choice.comType = WebBackendConfigType::kCustom;
    choice.playerhub = selected(m_web, config.webPlayerHubList);
    choice.editor = selected(m_web, config.webEditorList);
    choice.backend = selected(m_backend, config.backendList);
    choice.vs = useInput ? customVirtualServer : selected(m_virtualServer, config.virtualServerList);
    choice.name = "custom_" + (choice.backend ? choice.backend->name.value_or("") : "");

    Archive& archive = PlayerHubArchive::Instance()->archive;
    archive.playerhub = idOf(choice.playerhub);
    archive.editor = idOf(choice.editor);
    archive.backend = idOf(choice.backend);
    archive.vs = idOf(choice.vs);
    archive.input = customVirtualServer;
    archive.useInput = useInput;
    choose(choice);
}

void UiChooseServerConfig::choose(const WebBackendConfig& choice) {
    const auto archives = PlayerHubArchive::Instance();
    archives->archive.m_a_area_name = AppUtil::areaName() = m_areaName->text();
    stage::guard("keeping the choice of servers", [&] { archives->Save(); }); // the player can go on without
    const stage::Json& creators = config.creator_config_json[idOf(choice.backend).value_or("")]["domain"];
    if (creators.kind() == stage::Json::Kind::String) settings::setting().creatorUrl = creators.as<std::string>();
    onConfigEvent(choice);
    onConfigChoosed(stage::toJson(choice).write());
}

void UiChooseServerConfig::OnMainCityToggle(bool on) { settings::setting().DisableMainCityLoad = !on; }

} // namespace app
