// The format of the stored version record and of the resource file list (MS-NRBF): a described class of texts, whole
// numbers and bools, or a list of one.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/describe.h"

namespace stage {

bool readObject(BytesView stream, const Type& type, void* to);
Bytes writeObject(const Type& type, const void* from);

// None when the stream holds something else. Damage is an error.
template <class T> std::optional<T> readObject(BytesView stream) {
    T value{};
    if (!readObject(stream, typeOf<T>(), &value)) return {};
    return value;
}
template <class T> Bytes writeObject(const T& value) { return writeObject(typeOf<T>(), &value); }

} // namespace stage
