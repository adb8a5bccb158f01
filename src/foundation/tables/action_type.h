// Columns whose cells are calls: "action<hit<int;float>heal<int>>" declares two actions, and the cell
// "hit<3,0.5>heal<1>" calls both. The generated entry class has a handler for each action, and runs a row's calls
// through them.
#pragma once
#include "foundation/tables/data_types.h"
#include <functional>

namespace CSVDataUtility::Action {

struct ActionParameter {
    std::string serializedValue;
    std::string typeInfo; // name of a base type
    DESCRIBE(ActionParameter, serializedValue, typeInfo)

    stage::Value Value() const;
};

// The calls of a cell, and the parameters of all of them one after the other.
struct ActionInfo {
    std::vector<std::int32_t> callList; // positions of the called actions
    std::vector<ActionParameter> paramList;
    DESCRIBE(ActionInfo, callList, paramList)

    // A call may have come without its parameters: that is an index error.
    template <class T> T Parameter(std::size_t index) const {
        if (index >= paramList.size()) throw stage::IndexError("an action was called without all its parameters");
        return paramList[index].Value().as<T>();
    }
};

class ActionDataType : public IDataType {
public:
    ActionDataType(std::string_view prefix, std::string_view nesting);

    std::string TypeName() const override { return typeName; }
    bool Deserialize(std::string_view rawItem, const stage::Type& expectedType, void* field) const override;

    std::string GetTypeNameForWriter(const std::string&) const override { return "CSVDataUtility::Action::ActionInfo"; }
    // The handlers, and the operation that runs a row's calls.
    std::string GetAdditionalInfoForWriter(const std::string& variableName) const override;
    // The operation alone: it uses the handlers of the other column.
    std::string GetAdditionalInfoForRefType(const std::string& variableName,
                                            const std::string& refVariableName) const override;

private:
    struct ActionItem {
        std::string key;
        std::vector<SingleDataType> parameterTypes;
    };

    const std::string typeName;
    std::vector<ActionItem> actions;
};

} // namespace CSVDataUtility::Action
