/*
 * Reads, writes, calls and copies parts of objects by name, going by the descriptions of their
 * classes. `follow` walks a dotted path for find, findAs and assign; they differ in what a broken
 * path means, an exception for the first two and false for assign. Objects are untyped addresses
 * here, so the functions in Type do the work that needs the real type. Every walk into a base goes
 * through base.in, since field offsets count from the class that has the field.
 */
#include "stage/core/describe.h"

namespace stage {

std::string_view nameOf(const Enumeration& enumeration, std::int64_t value) {
    for (const Enumerator& item : enumeration.all)
        if (item.value == value) return item.name;
    return {};
}

std::int64_t valueOf(const Enumeration& enumeration, std::string_view name, Case letters) {
    for (const Enumerator& item : enumeration.all)
        if (sameText(item.name, name, letters)) return item.value;
    // Tried only after the names. The number need not belong to any item: \"42\" gives 42.
    if (letters == Case::ignored)
        if (const auto number = tryParse<std::int32_t>(name)) return *number;
    throw ArgumentError(format("{0} has no '{1}'", enumeration.name, name));
}

namespace {

Found fieldOf(const Class& type, void* object, std::string_view name, Bases bases) {
    for (const Field& field : type.fields)
        if (field.name == name) return {&field.type(), field.in(object)};
    if (bases == Bases::searched)
        for (const Base& base : type.bases)
            if (const Found found = fieldOf(base.described(), base.in(object), name, bases); found.type) return found;
    return {};
}

// What lies in an optional, or nothing.
Found content(Found found) {
    // A loop, because an optional may hold another one. An empty one at any depth ends it with
    // nothing.
    while (found.type && found.type->kind == Type::optional)
        found = found.type->count(found.at) ? Found{&found.type->element(), found.type->item(found.at, 0)} : Found{};
    return found;
}

// None after a step from something missing or absent.
std::optional<Found> follow(Described object, std::string_view path, Bases bases) {
    // Stands for whatever is no record. It has no fields, so a name looked up in it is simply
    // missing.
    static constexpr Class unknown{};
    for (;;) {
        const std::size_t point = path.find('.');
        const Found found = fieldOf(*object.type, object.object, path.substr(0, point), bases);
        // The last name's field is returned unopened, so callers can tell an optional from its
        // content. For \"shape.radius\" the first turn opens `shape` and the second ends here with
        // `radius`.
        if (point == path.npos) return found;
        const Found next = content(found);
        if (!next.type) return {};
        object = {next.type->kind == Type::record ? &next.type->described() : &unknown, next.at};
        path.remove_prefix(point + 1);
    }
}

[[noreturn]] void badCast(std::string_view path, const Type& from, const std::type_info& to) {
    throw CastError(format("'{0}' is a {1}, not a {2}", path, typeName(*from.id), typeName(to)));
}

void copyValue(const Type& type, void* from, void* to, const FindTwin& twinOf) {
    switch (type.kind) {
    case Type::record:
        copyFields({&type.described(), from}, {&type.described(), to}, twinOf);
        break;
    case Type::list:
    case Type::optional: {
        const std::size_t count = type.count(from);
        // Emptied first, so that the elements are made anew and keep nothing of the old ones; a
        // shared record becomes a new object, and other holders of the old one are not touched.
        // `from` and `to` must therefore be different objects, or the source would be lost before
        // it is read.
        type.resize(to, 0);
        type.resize(to, count);
        for (std::size_t i = 0; i < count; ++i) copyValue(type.element(), type.item(from, i), type.item(to, i), twinOf);
        break;
    }
    case Type::reference:
        type.assign(to, from);
        if (!twinOf) break;
        // The reference is copied as it is and then turned to the twin, if there is one.
        // References to things outside the copied tree go on naming the original.
        if (const Twin twin = twinOf(type.identity(from)); twin.copy) type.redirect(to, *twin.original, *twin.copy);
        break;
    default:
        type.assign(to, from);
    }
}

} // namespace

Found find(const Described& object, std::string_view path, Bases bases) {
    if (const auto found = follow(object, path, bases)) return *found;
    throw NullReference(format("'{0}' leads through something that is not there", path));
}

void* findAs(const std::type_info& type, const Described& object, std::string_view path, Bases bases) {
    Found found = find(object, path, bases);
    // A field that is an optional float can be asked for as the optional itself or as a float. In
    // the second case an empty one gives null.
    if (found.type && *found.type->id != type) found = content(found);
    if (found.type && *found.type->id != type) badCast(path, *found.type, type);
    return found.at;
}

bool assign(const Described& object, std::string_view path, const std::type_info& type, const void* value,
            Bases bases) {
    // A broken path and a missing last name are treated alike here.
    const Found found = follow(object, path, bases).value_or(Found{});
    if (!found.type) return false;
    // Types must match exactly: an int for a float field is a cast error.
    if (*found.type->id == type) {
        found.type->assign(found.at, value);
        return true;
    }
    if (found.type->kind != Type::optional || *found.type->element().id != type) badCast(path, *found.type, type);
    // Makes the element before it is written. Behind a shared pointer this is a new record, so
    // others that hold the old one do not see the change.
    found.type->resize(found.at, 1);
    found.type->element().assign(found.type->item(found.at, 0), value);
    return true;
}

void eachField(const Described& object, const std::function<void(const Field&, void*)>& visit) {
    // The visitor gets the address of the base's part, the one that field.in needs.
    for (const Base& base : object.type->bases) eachField({&base.described(), base.in(object.object)}, visit);
    for (const Field& field : object.type->fields) visit(field, object.object);
}

bool call(const Described& object, std::string_view operation, const Value& argument) {
    // The class's own operations come before those of its bases, and only the first match is
    // called.
    for (const Operation& known : object.type->operations) {
        if (known.name != operation) continue;
        known.call(object.object, argument);
        return true;
    }
    for (const Base& base : object.type->bases)
        if (call({&base.described(), base.in(object.object)}, operation, argument)) return true;
    return false;
}

// Both sides are walked by the class of `from`; the type of `to` is not looked at, so its object
// must be of that class.
void copyFields(const Described& from, const Described& to, const FindTwin& twinOf) {
    for (const Base& base : from.type->bases)
        copyFields({&base.described(), base.in(from.object)}, {&base.described(), base.in(to.object)}, twinOf);
    for (const Field& field : from.type->fields)
        copyValue(field.type(), field.in(from.object), field.in(to.object), twinOf);
}

} // namespace stage
