/*
 * Finds the edition's name and loads the settings that belong to it. At the start the name comes
 * from the host shell, with "official" in place of a missing one, and selects the data to read;
 * generateProductName instead puts a name together from region and stage.
 */
#include "app/shell/product_manager.h"
#include "app/shell/platform_channel.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/scene/resources.h"

namespace app {

void ProductManager::OnInitialize() {
    productName = getProduct();
    productSetting = read(productName);
}

std::string ProductManager::getProduct() {
    const OptText product = AndroidSandboxSDK::getProduct();
    return stage::hasText(product) ? *product : PRODUCT_OFFICIAL;
}

std::optional<ProductManager::ProductSetting> ProductManager::read(const std::string& name) {
    const auto asset = stage::loadData<ProductSetting>("Settings/product/" + name);
    return asset ? std::optional(asset->data) : std::nullopt;
}

// REGION_OVERSEA with STAGE_ENV_BETA gives "overseaBeta", REGION_DOMESTIC with the same stage
// "officialBeta". An unknown region gives "official" whatever the stage.
std::string ProductManager::generateProductName(std::string_view region, std::string_view stageName) {
    using settings::eRegion;
    using settings::eStageEnv;
    const bool oversea = region == nameOf(eRegion::REGION_OVERSEA);
    if (!oversea && region != nameOf(eRegion::REGION_DOMESTIC)) return PRODUCT_OFFICIAL;
    const std::string product = oversea ? "oversea" : PRODUCT_OFFICIAL;
    if (stageName == nameOf(eStageEnv::STAGE_ENV_BETA)) return product + "Beta";
    if (stageName == nameOf(eStageEnv::STAGE_ENV_PREVIEW)) return product + "Preview";
    if (stageName == nameOf(eStageEnv::STAGE_ENV_APPROVAL)) {
        // Only the domestic region has an approval edition; oversea falls back to its plain name
        // with a warning.
        if (!oversea) return "approval";
        stage::logWarning("invalid region & stage, region={0}, stage={1}", region, stageName);
        return product;
    }
    // Development and release share the plain name; an unknown stage gives "official" even for
    // oversea.
    const bool known = stageName == nameOf(eStageEnv::STAGE_ENV_DEV) || stageName == nameOf(eStageEnv::STAGE_ENV_REL);
    return known ? product : PRODUCT_OFFICIAL;
}

} // namespace app
