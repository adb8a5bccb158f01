// Members of described objects by name or dotted path, a layer over `stage::find` and `stage::assign`.
#pragma once
#include "stage/core/describe.h"

namespace foundation::SerializedPropertyExtensions {

constexpr stage::Bases bases(bool includeAllBases) {
    return includeAllBases ? stage::Bases::searched : stage::Bases::ignored;
}

// None when there is no such member or nothing in it. A member of another type is a cast error.
template <class T, class Object>
T* GetFieldOrPropertyValue(std::string_view fieldName, Object& obj, bool includeAllBases = false) {
    return stage::find<T>(obj, fieldName, bases(includeAllBases));
}
template <class Object>
const stage::Type* GetFieldOrPropertyType(std::string_view fieldName, Object& obj, bool includeAllBases = false) {
    return stage::find(stage::described(obj), fieldName, bases(includeAllBases)).type;
}
// False when there is no such member.
template <class Object, class T>
bool SetFieldOrPropertyValue(std::string_view fieldName, Object& obj, const T& value, bool includeAllBases = false) {
    return stage::assign(obj, fieldName, value, bases(includeAllBases));
}

// "shape.radius". A step from something that is not there is a null reference.
template <class T, class Object> T* GetNestedObject(std::string_view path, Object& obj, bool includeAllBases = false) {
    return stage::find<T>(obj, path, bases(includeAllBases));
}
template <class T, class Object> T* GetValue(Object& obj, std::string_view propertyPath) {
    return GetNestedObject<T>(propertyPath, obj);
}
// False when the path leads nowhere.
template <class Object, class T> bool SetValue(Object& obj, std::string_view propertyPath, const T& value) {
    return stage::assign(obj, propertyPath, value, stage::Bases::ignored);
}

} // namespace foundation::SerializedPropertyExtensions
