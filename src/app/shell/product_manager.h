// Which edition of the app this is, and how it presents itself.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/describe.h"

namespace app {

using stage::OptText;

class ProductManager : public foundation::BehaviourSingleton<ProductManager> {
public:
    static constexpr const char* PRODUCT_OFFICIAL = "official";
    // All of them; assets/Settings/product/ has a file for each.
    static constexpr const char* PRODUCTS[] = {PRODUCT_OFFICIAL, "officialBeta",   "officialPreview", "oversea",
                                               "overseaBeta",    "overseaPreview", "approval",        "taptap"};

    struct ProductSetting {
        OptText name, fullScreenBackground, appIcon, appName; // the pictures by path
        DESCRIBE(ProductSetting, name, fullScreenBackground, appIcon, appName)
    };

    // As the host shell says.
    static std::string getProduct();
    static std::optional<ProductSetting> read(const std::string& name);
    // Of the names of an eRegion and an eStageEnv.
    static std::string generateProductName(std::string_view region, std::string_view stage);

    std::string productName = PRODUCT_OFFICIAL;
    std::optional<ProductSetting> productSetting; // none when it cannot be read

protected:
    void OnInitialize() override;
};

} // namespace app
