#include "bindings/environment/effect_types.h"
#include "bindings/environment/classes.h"

namespace engine {

std::vector<ePostProcessingType> effectTypesOf(const cPostProcessing& entity) {
    // The engine writes as many numbers as it has effects, whatever room there is.
    std::vector<int> numbers(std::max(entity.postProcessingCount(), 0));
    if (!numbers.empty()) entity.getPostProcessingTypeList(numbers.data());

    std::vector<ePostProcessingType> types;
    for (const int number : numbers) types.push_back(ePostProcessingType(number));
    return types;
}

} // namespace engine
