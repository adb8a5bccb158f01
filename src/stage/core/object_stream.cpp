#include "stage/core/object_stream.h"
#include "stage/core/json.h"
#include <map>

namespace stage {
namespace {

// The format's own numbers.
enum class Record : std::uint8_t {
    header,
    knownClass, // described by an object before
    systemClass = 4,
    ownClass,
    text,
    array,
    reference = 9,
    null,
    end,
    library,
    fewNulls,
    manyNulls,
};
enum class Kind : std::uint8_t { primitive, text, object, systemClass, ownClass, objects, texts, primitives };
enum class Primitive : std::uint8_t { none, boolean, int32 = 8 };

constexpr std::string_view listName = "System.Collections.Generic.List`1";

[[noreturn]] void fail(std::string_view what) { throw FormatError(format("bad object stream: {0}", what)); }

struct Shape {
    struct Member {
        std::string name;
        Kind kind{};
        Primitive primitive{};
    };
    std::string name;
    std::vector<Member> members;
};

struct Item {
    Json value;
    std::int32_t reference = 0; // to an object, in place of a value
};

struct Object {
    const Shape* shape = nullptr; // a text has none and one item, an array none and many
    std::vector<Item> items;
};

class ObjectReader {
public:
    explicit ObjectReader(BytesView stream) : m_stream(stream), m_mayRead(100 * stream.size()) {
        if (take<Record>() != Record::header) fail("it has no header");
        m_root = take<std::int32_t>();
        m_stream.take(12); // a second root, which nobody uses, and the version
        for (Record record; (record = take<Record>()) != Record::end;) readObject(record);
    }

    const Object& root() const { return object({{}, m_root}); }

    const Object& object(const Item& item) const {
        const auto object = m_objects.find(item.reference);
        if (object == m_objects.end()) fail("an object is missing");
        return object->second;
    }

    const Item& member(const Object& object, std::string_view name) const {
        for (std::size_t i = 0; i < object.items.size(); ++i)
            if (object.shape->members[i].name == name) return object.items[i];
        fail(format("{0} is missing", name));
    }

    void fill(const Class& type, void* to, const Object& from) {
        if (!from.shape || from.shape->name != type.name) fail(format("there is no {0}", type.name));
        spend(from.items.size());
        for (const Field& field : type.fields) value(member(from, field.name)).read(field.type(), field.in(to));
    }

private:
    template <class T> T take() {
        if constexpr (std::is_enum_v<T>)
            return T(m_stream.read<std::underlying_type_t<T>>());
        else
            return m_stream.read<T>();
    }
    std::string takeText() {
        std::size_t length = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            const std::size_t part = take<std::uint8_t>();
            length |= (part & 127) << shift;
            if (part < 128) return std::string(asText(m_stream.take(length)));
        }
        fail("a text is too long");
    }

    void keep(std::int32_t id, Object object) {
        if (id == 0 || !m_objects.emplace(id, std::move(object)).second) fail("an object appears twice");
    }

    void readObject(Record record) {
        if (record == Record::library) {
            take<std::int32_t>();
            takeText();
            return;
        }
        const auto id = take<std::int32_t>();
        if (record == Record::text) {
            keep(id, {nullptr, {{takeText()}}});
        } else if (record == Record::array) {
            keep(id, {nullptr, readArray()});
        } else if (record == Record::knownClass) {
            const auto shape = m_shapes.find(take<std::int32_t>());
            if (shape == m_shapes.end()) fail("a class is missing");
            keep(id, {&shape->second, readMembers(shape->second)});
        } else if (record == Record::systemClass || record == Record::ownClass) {
            const auto [shape, isNew] = m_shapes.emplace(id, readShape());
            if (!isNew) fail("a class appears twice");
            if (record == Record::ownClass) take<std::int32_t>(); // its library
            keep(id, {&shape->second, readMembers(shape->second)});
        } else {
            fail(format("record {0} is unknown", int(record)));
        }
    }

    Shape readShape() {
        Shape shape{takeText(), {}};
        for (auto count = take<std::int32_t>(); count > 0; --count) shape.members.push_back({takeText()});
        for (Shape::Member& member : shape.members) member.kind = take<Kind>();
        for (Shape::Member& member : shape.members) member.primitive = readDetails(member.kind);
        return shape;
    }
    Primitive readDetails(Kind kind) {
        if (kind == Kind::primitive || kind == Kind::primitives) return take<Primitive>();
        if (kind == Kind::systemClass || kind == Kind::ownClass) takeText();
        if (kind == Kind::ownClass) take<std::int32_t>();
        return Primitive::none;
    }

    std::vector<Item> readMembers(const Shape& shape) {
        std::vector<Item> items;
        for (const Shape::Member& member : shape.members)
            items.push_back(member.kind == Kind::primitive ? readPrimitive(member.primitive)
                                                           : readItem(take<Record>()));
        return items;
    }
    Item readPrimitive(Primitive type) {
        if (type == Primitive::boolean) return {take<std::uint8_t>() != 0};
        if (type == Primitive::int32) return {take<std::int32_t>()};
        fail(format("number type {0} is unknown", int(type)));
    }
    // Objects lie side by side and refer to each other; only a text may stand in place of a reference.
    Item readItem(Record record) {
        if (record == Record::null) return {nullptr};
        const auto id = take<std::int32_t>();
        if (record == Record::text)
            keep(id, {nullptr, {{takeText()}}});
        else if (record != Record::reference)
            fail("an object within another");
        return {{}, id};
    }

    std::vector<Item> readArray() {
        const auto kind = take<std::uint8_t>();
        const auto dimensions = take<std::int32_t>();
        auto left = take<std::int32_t>();
        const Kind content = take<Kind>();
        readDetails(content);
        if (kind != 0 || dimensions != 1 || content == Kind::primitive) fail("an array is no plain list");
        // Its free places come last. They are not kept: a few bytes can stand for any number of them.
        std::vector<Item> items;
        for (bool free = false; left > 0;) {
            const auto record = take<Record>();
            const std::int32_t nulls = record == Record::null        ? 1
                                       : record == Record::fewNulls  ? take<std::uint8_t>()
                                       : record == Record::manyNulls ? take<std::int32_t>()
                                                                     : 0;
            if (nulls < 0 || nulls > left || (free && !nulls)) fail("an array has a gap");
            free = nulls;
            left -= free ? nulls : 1;
            if (!free) items.push_back(readItem(record));
        }
        return items;
    }

    const Json& value(const Item& item) {
        if (!item.reference) return item.value;
        const Object& text = object(item);
        if (text.shape || text.items.size() != 1) fail("an object in place of a text");
        const Json& value = text.items[0].value;
        if (value.kind() == Json::Kind::String) spend(value.as<std::string>().size());
        return value;
    }
    // A short stream must not grow without end by naming the same object again and again.
    void spend(std::size_t amount) {
        if (amount > m_mayRead) fail("it repeats itself");
        m_mayRead -= amount;
    }

    ByteReader m_stream;
    std::size_t m_mayRead;
    std::int32_t m_root;
    std::map<std::int32_t, Shape> m_shapes; // by the first object of the class
    std::map<std::int32_t, Object> m_objects;
};

class ObjectWriter {
public:
    static constexpr std::int32_t rootId = 1, libraryId = 2, itemsId = 3;

    ObjectWriter() {
        add(Record::header, rootId, std::int32_t(-1), std::int32_t(1), std::int32_t(0));
        add(Record::library, libraryId, library);
    }

    void addList(const Class& type, std::int32_t count) {
        add(Record::systemClass, rootId, format("{0}[[{1}, {2}]]", listName, type.name, library));
        add(std::int32_t(3), "_items", "_size", "_version");
        add(Kind::ownClass, Kind::primitive, Kind::primitive);
        add(format("{0}[]", type.name), libraryId, Primitive::int32, Primitive::int32);
        add(Record::reference, itemsId, count, std::int32_t(0));

        add(Record::array, itemsId, std::uint8_t(0), std::int32_t(1), count);
        add(Kind::ownClass, type.name, libraryId);
        for (std::int32_t i = 1; i <= count; ++i) add(Record::reference, itemsId + i);
        m_lastId = itemsId + count;
    }

    void addRecord(std::int32_t id, const Class& type, void* from) {
        if (m_described) {
            add(Record::knownClass, id, m_described);
        } else {
            add(Record::ownClass, id, type.name, std::int32_t(type.fields.size()));
            for (const Field& field : type.fields) add(field.name);
            for (const Field& field : type.fields)
                add(numberType(field) == Primitive::none ? Kind::text : Kind::primitive);
            for (const Field& field : type.fields)
                if (numberType(field) != Primitive::none) add(numberType(field));
            add(libraryId);
            m_described = id;
        }
        for (const Field& field : type.fields) addValue(toJson(field.type(), field.in(from)));
    }

    Bytes finish() {
        add(Record::end);
        return std::move(m_stream);
    }

private:
    static constexpr std::string_view library = "client";

    static Primitive numberType(const Field& field) {
        const Type& type = field.type();
        if (type.kind == Type::boolean) return Primitive::boolean;
        if (type.kind == Type::whole && type.size == 4 && type.isSigned) return Primitive::int32;
        if (type.kind == Type::text || *type.id == typeid(OptText)) return Primitive::none;
        throw NotSupported(format("an object stream cannot hold {0}", field.name));
    }

    void addValue(const Json& value) {
        switch (value.kind()) {
        case Json::Kind::Bool:
            return add(std::uint8_t(value.as<bool>()));
        case Json::Kind::Number:
            return add(value.as<std::int32_t>());
        case Json::Kind::String:
            return add(Record::text, ++m_lastId, value.as<std::string>());
        default:
            return add(Record::null);
        }
    }

    template <class... Parts> void add(const Parts&... parts) { (addPart(parts), ...); }
    template <class Part> void addPart(const Part& part) {
        if constexpr (std::is_enum_v<Part>)
            append(m_stream, std::uint8_t(part));
        else if constexpr (std::is_arithmetic_v<Part>)
            append(m_stream, part);
        else
            addText(part);
    }
    void addText(std::string_view text) {
        std::size_t length = text.size();
        for (; length > 127; length >>= 7) append(m_stream, std::uint8_t(length | 128));
        append(m_stream, std::uint8_t(length));
        append(m_stream, asBytes(text));
    }

    Bytes m_stream;
    std::int32_t m_lastId = itemsId;
    std::int32_t m_described = 0; // the first object of the class
};

// Of a record, or of a list of them or of pointers to them.
const Class& recordIn(const Type& type) { return type.described ? type.described() : recordIn(type.element()); }

// The record in a place of the list, be there a pointer in between.
void* recordAt(const Type& type, void* place) {
    if (type.kind == Type::record) return place;
    if (!type.count(place)) throw NullReference("the list has an empty place");
    return recordAt(type.element(), type.item(place, 0));
}

} // namespace

bool readObject(BytesView stream, const Type& type, void* to) {
    ObjectReader reader(stream);
    const Class& record = recordIn(type);
    const Object& root = reader.root();
    const std::string_view rootClass = root.shape ? root.shape->name : std::string_view();
    if (type.kind == Type::record) {
        if (rootClass != record.name) return false;
        reader.fill(record, to, root);
        return true;
    }
    if (!rootClass.starts_with(format("{0}[[{1},", listName, record.name))) return false;
    const std::vector<Item>& items = reader.object(reader.member(root, "_items")).items;
    const auto size = reader.member(root, "_size").value.as<std::int32_t>();
    if (size < 0 || std::size_t(size) > items.size()) fail("the list is too short");
    type.resize(to, 0);
    type.resize(to, std::size_t(size));
    const Type& element = type.element();
    for (std::size_t i = 0; i < std::size_t(size); ++i) {
        if (element.resize) element.resize(type.item(to, i), 1);
        reader.fill(record, recordAt(element, type.item(to, i)), reader.object(items[i]));
    }
    return true;
}

Bytes writeObject(const Type& type, const void* from) {
    ObjectWriter writer;
    const Class& record = recordIn(type);
    void* const at = const_cast<void*>(from); // only read
    if (type.kind == Type::record) {
        writer.addRecord(ObjectWriter::rootId, record, at);
        return writer.finish();
    }
    const auto count = std::int32_t(type.count(from));
    writer.addList(record, count);
    for (std::int32_t i = 0; i < count; ++i)
        writer.addRecord(ObjectWriter::itemsId + 1 + i, record,
                         recordAt(type.element(), type.item(at, std::size_t(i))));
    return writer.finish();
}

} // namespace stage
