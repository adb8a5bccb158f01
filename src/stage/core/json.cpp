/*
 * Turns JSON text into a tree of `Json` values and back, and moves values between such a tree and
 * memory that a `Type` describes. Parsing goes from `Json::parse` into a `Reader`, whose methods
 * call each other and share one position; the first error throws, so no half-read tree gets out.
 * Writing recurses through `append`, which adds to a single string. `read` and `toJson` follow the
 * `Type` instead: whole and floating numbers pass helpers that refuse what does not fit, while
 * lists, optionals and records recurse into their parts.
 */
#include "stage/core/json.h"
#include <cmath>
#include <cstring>
#include <limits>

namespace stage {
namespace {

// Handed out by reference whenever a lookup finds nothing. A lookup in it gives it again, so a
// chain like json["a"][0]["b"] needs no checks on the way.
const Json missing;

// The names stand in the order of `Json::Kind`, whose number is the index; a new kind needs its
// name at the same place.
std::string_view kindName(Json::Kind kind) {
    static constexpr std::string_view names[] = {"nothing", "a text", "a number", "an object",
                                                 "a list",  "a bool", "null"};
    return names[int(kind)];
}

// Never returns, which lets `members` and `items` end with it although they owe their caller a
// reference.
[[noreturn]] void badCast(const Json& json, std::string_view wanted) {
    throw CastError(format("JSON has {0} where {1} is wanted", kindName(json.kind()), wanted));
}

// Descends by one method per sort of value. Each starts at `m_at` and leaves it just behind what
// it took. The text is only viewed, so it has to outlive the reader.
class Reader {
public:
    explicit Reader(std::string_view text) : m_text(text) {}

    Json document() {
        Json json = value(0);
        skipBlanks();
        // One value is the whole document: "1 2" fails here at the 2, while blanks at the end are
        // fine.
        if (m_at != m_text.size()) fail("something follows");
        return json;
    }

private:
    // Real documents stay far below; a hostile one must not exhaust the stack.
    static constexpr int deepest = 200;

    [[noreturn]] void fail(std::string_view what) const {
        throw FormatError(format("bad JSON at {0}: {1}", m_at, what));
    }

    // The '\0' at the end matches no token, digit or escape letter, so the callers run into their
    // usual errors there without testing for the end.
    char peek() const { return m_at < m_text.size() ? m_text[m_at] : '\0'; }
    // Moves only when the whole token is there, so alternatives can be tried one after the other.
    // It skips no blanks; `expect` does.
    bool take(std::string_view token) {
        if (!m_text.substr(m_at).starts_with(token)) return false;
        m_at += token.size();
        return true;
    }
    void expect(std::string_view token) {
        skipBlanks();
        if (!take(token)) fail(format("'{0}' is missing", token));
    }
    // When only blanks remain the search answers npos, and the minimum turns that into the text's
    // size. `m_at` must never pass the size, or `substr` would throw.
    void skipBlanks() { m_at = std::min(m_text.find_first_not_of(" \t\r\n", m_at), m_text.size()); }

    Json value(int depth) {
        // The outermost value has depth 0. So 201 empty lists inside each other pass, and the
        // 202nd, at depth 201, fails.
        if (depth > deepest) fail("nested too deeply");
        skipBlanks();
        switch (peek()) {
        case '{':
            return object(depth);
        case '[':
            return array(depth);
        case '"':
            return text();
        default:
            break;
        }
        // What follows a word is not looked at here. In "truex" the x is left to the caller, which
        // finds neither a comma nor an end and fails.
        if (take("true")) return true;
        if (take("false")) return false;
        if (take("null")) return nullptr;
        return number();
    }

    Json object(int depth) {
        std::vector<Json::Member> members;
        take("{");
        skipBlanks();
        // The empty object needs its own exit, since the loop demands a member each time round.
        // For that reason {"a":1,} fails too: after the comma `text` finds no quote.
        if (take("}")) return Json::object();
        do {
            skipBlanks();
            std::string name = text();
            expect(":");
            // A name that comes twice is stored twice; the lookup by name decides between them.
            members.push_back({std::move(name), value(depth + 1)});
            skipBlanks();
        } while (take(","));
        expect("}");
        return Json::object(std::move(members));
    }

    Json array(int depth) {
        std::vector<Json> items;
        take("[");
        skipBlanks();
        if (take("]")) return Json::array();
        do {
            items.push_back(value(depth + 1));
            skipBlanks();
        } while (take(","));
        expect("]");
        return Json::array(std::move(items));
    }

    // Needs at least one digit, which makes "-", "1." and "1e" errors. The count lets `number`
    // notice a leading zero.
    std::size_t digits() {
        const std::size_t start = m_at;
        while (peek() >= '0' && peek() <= '9') ++m_at;
        if (m_at == start) fail("a value is missing");
        return m_at - start;
    }

    Json number() {
        const std::size_t start = m_at;
        take("-");
        // Looked at before `digits` moves on. 0, -0 and 0.5 pass; 01 has two digits beginning with
        // 0 and fails.
        const bool zero = peek() == '0';
        if (digits() > 1 && zero) fail("a number begins with 0");
        bool whole = true;
        if (take(".")) {
            whole = false;
            digits();
        }
        if (take("e") || take("E")) {
            whole = false;
            if (!take("+")) take("-");
            digits();
        }
        const std::string_view token = m_text.substr(start, m_at - start);
        // Whole numbers stay exact as 64-bit integers. One that does not fit, such as
        // 9223372036854775808, becomes a double, and so does anything with a point or an exponent,
        // even 1.0.
        if (whole)
            if (const auto value = tryParse<std::int64_t>(token)) return *value;
        return stage::parse<double>(token);
    }

    // Copies the plain runs between escapes in one go. A run ends at a quote, a backslash, a raw
    // control character or the end of the input; the last two are both reported as a text that
    // does not end.
    std::string text() {
        if (!take("\"")) fail("a text is missing");
        std::string result;
        for (;;) {
            const std::size_t start = m_at;
            while (m_at < m_text.size() && m_text[m_at] != '"' && m_text[m_at] != '\\' &&
                   static_cast<unsigned char>(m_text[m_at]) >= 0x20)
                ++m_at;
            result.append(m_text, start, m_at - start);
            if (take("\"")) return result;
            if (!take("\\")) fail("a text does not end");
            escape(result);
        }
    }

    // The backslash is taken already and `m_at` is at the letter. `letters` and `meanings` belong
    // together by position, so they must be changed together.
    void escape(std::string& result) {
        static constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
        if (peek() == 'u') {
            // Neighbours go together: a character beyond 16 bits is a pair.
            std::u16string units;
            while (take("u")) {
                units += unit();
                if (!m_text.substr(m_at).starts_with("\\u")) break;
                ++m_at;
            }
            result += toUtf8(units);
            return;
        }
        const std::size_t letter = letters.find(peek());
        if (m_at == m_text.size() || letter == letters.npos) fail("unknown escape");
        result += meanings[letter];
        ++m_at;
    }

    // Takes exactly four hex digits of either case, as `| 32` makes capitals small. "00e9" runs
    // through 0, 0, 14 and 14 * 16 + 9 = 233.
    char16_t unit() {
        unsigned unit = 0;
        for (int i = 0; i < 4; ++i, ++m_at) {
            const char c = peek();
            const int digit = c >= '0' && c <= '9'                 ? c - '0'
                              : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10
                                                                   : -1;
            if (digit < 0) fail("bad \\u escape");
            unit = unit << 4 | unsigned(digit);
        }
        return char16_t(unit);
    }

    std::string_view m_text;
    std::size_t m_at = 0;
};

// Quotes, backslashes and control characters are always escaped. With `ascii` everything above
// 0x7E is too; otherwise the bytes of longer characters are copied unchanged. `special` and
// `letters` are paired by position.
void quote(std::string& to, std::string_view text, bool ascii) {
    static constexpr std::string_view special = "\"\\\b\f\n\r\t", letters = "\"\\bfnrt";
    to += '"';
    while (!text.empty()) {
        const char c = text[0];
        if (const std::size_t known = special.find(c); known != special.npos) {
            to.append(1, '\\').append(1, letters[known]);
            text.remove_prefix(1);
        } else if (static_cast<unsigned char>(c) < 0x20 || (ascii && static_cast<unsigned char>(c) > 0x7E)) {
            std::string_view rest = text;
            takeCodePoint(rest);
            // What `takeCodePoint` took off `rest` is one character, cut out by the difference in
            // length. Beyond 16 bits it has two units and so becomes two escapes, which
            // `Reader::escape` joins again.
            for (const char16_t unit : toUtf16(text.substr(0, text.size() - rest.size())))
                to += "\\u" + toText(std::uint32_t(unit), "x4");
            text = rest;
        } else {
            to += c;
            text.remove_prefix(1);
        }
    }
    to += '"';
}

// Reads an integer or enumeration of any size up to eight bytes. Unsigned values above the highest
// signed 64-bit one are refused, as a `Json` cannot hold them.
std::int64_t wholeIn(const Type& type, const void* at) {
    std::uint64_t bits = 0;
    std::memcpy(&bits, at, type.size); // the lowest byte comes first
    const int unused = 64 - 8 * int(type.size);
    // Moves the sign bit to the top and back down, which fills the upper bits with it. One byte
    // 0xFE is 254 in `bits`; shifted by 56 both ways it becomes -2.
    if (type.isSigned) return std::int64_t(bits << unused) >> unused;
    if (bits > std::uint64_t(std::numeric_limits<std::int64_t>::max())) throw OverflowError("too large for JSON");
    return std::int64_t(bits);
}

// Checks the range before anything is written. A signed byte has 7 value bits, so it takes -128 to
// 127; an unsigned one has 8 and takes 0 to 255.
void setWhole(const Type& type, void* at, std::int64_t value) {
    const int bits = 8 * int(type.size) - type.isSigned;
    // Shifting 1 by 63 or 64 would overflow, so both 64-bit types get the highest signed value as
    // their limit.
    const std::int64_t highest = bits > 62 ? std::numeric_limits<std::int64_t>::max() : (std::int64_t(1) << bits) - 1;
    if (value > highest || value < (type.isSigned ? -highest - 1 : 0))
        throw OverflowError(format("{0} does not fit {1}", value, typeName(*type.id)));
    std::memcpy(at, &value, type.size);
}

void setFloating(const Type& type, void* at, double value) {
    if (type.size == sizeof(double)) {
        *static_cast<double*>(at) = value;
        return;
    }
    // A finite number that only becomes infinite as a float, like 1e39, is an overflow. One that
    // was infinite before passes.
    if (std::isinf(float(value)) && !std::isinf(value)) throw OverflowError(format("{0} does not fit a float", value));
    *static_cast<float*>(at) = float(value);
}

// Whether null says something about it. A number keeps what it has.
bool canBeEmpty(const Type& type) {
    return type.kind != Type::boolean && type.kind != Type::whole && type.kind != Type::floating &&
           type.kind != Type::enumeration;
}

// Looks through the class's own fields first, then depth-first through its bases, so a derived
// field hides a base's of the same name. On success `object` is moved to the base part that holds
// the field, which `Field::in` has to be given; on failure it stays as it was.
const Field* fieldNamed(const Class& type, std::string_view name, void*& object) {
    for (const Field& field : type.fields)
        if (field.name == name) return &field;
    for (const Base& base : type.bases) {
        void* part = base.in(object);
        if (const Field* field = fieldNamed(base.described(), name, part)) {
            object = part;
            return field;
        }
    }
    return nullptr;
}

} // namespace

// Widening 0.1f directly would give 0.10000000149 and write all those digits.
Json::Json(float value) : m_content(stage::parse<double>(toText(value))) {}
Json::Json(const OptText& text) : m_content(nullptr) {
    if (text) m_content = *text;
}

Json Json::object(std::vector<Member> members) {
    Json json;
    json.m_content = std::move(members);
    return json;
}
Json Json::array(std::vector<Json> items) {
    Json json;
    json.m_content = std::move(items);
    return json;
}

Json Json::parse(std::string_view text) { return Reader(text).document(); }

Json::Kind Json::kind() const {
    // In the order of the alternatives of `Content`, two of which are numbers. Changing the
    // variant means changing this table.
    static constexpr Kind kinds[] = {Kind::Invalid, Kind::String, Kind::Number, Kind::Number,
                                     Kind::Object,  Kind::Array,  Kind::Bool,   Kind::Null};
    return kinds[m_content.index()];
}

std::string Json::write(Style style) const {
    std::string text;
    append(text, style, 0);
    return text;
}

// `depth` is the level of the value itself; its members or items stand one deeper. Without
// indentation `breakLine` adds nothing, so both styles share this path.
void Json::append(std::string& text, Style style, int depth) const {
    const auto breakLine = [&](int depth) {
        if (style.indented) text.append(1, '\n').append(std::size_t(depth) * 4, ' ');
    };
    const auto list = [&](char open, char close, const auto& items, auto&& one) {
        text += open;
        for (const auto& item : items) {
            // The comma goes before each item but the first, which is known by its address.
            if (&item != &items.front()) text += ',';
            breakLine(depth + 1);
            one(item);
        }
        // Keeps an empty object or list on one line, as {} or [].
        if (!items.empty()) breakLine(depth);
        text += close;
    };
    switch (kind()) {
    case Kind::Object:
        list('{', '}', members(), [&](const Member& member) {
            quote(text, member.name, style.ascii);
            text += style.indented ? ": " : ":";
            member.value.append(text, style, depth + 1);
        });
        break;
    case Kind::Array:
        list('[', ']', items(), [&](const Json& item) { item.append(text, style, depth + 1); });
        break;
    case Kind::String:
        quote(text, std::get<std::string>(m_content), style.ascii);
        break;
    case Kind::Bool:
        text += std::get<bool>(m_content) ? "true" : "false";
        break;
    case Kind::Number:
        if (const auto* whole = std::get_if<std::int64_t>(&m_content))
            text += toText(*whole);
        else if (const double value = std::get<double>(m_content); std::isfinite(value))
            text += toText(value);
        else
            text += "null"; // JSON has no word for it
        break;
    // Invalid is written as null as well, so it comes back from `parse` as Null.
    default:
        text += "null";
    }
}

const Json& Json::operator[](std::string_view name) const {
    // Of members with the same name the last one counts.
    if (const auto* members = std::get_if<std::vector<Member>>(&m_content))
        for (auto member = members->rbegin(); member != members->rend(); ++member)
            if (member->name == name) return member->value;
    return missing;
}
// A negative index from the `int` overload has become a huge one by now and gives `missing` like
// any other beyond the end.
const Json& Json::operator[](std::size_t index) const {
    const auto* items = std::get_if<std::vector<Json>>(&m_content);
    return items && index < items->size() ? (*items)[index] : missing;
}

const std::vector<Json::Member>& Json::members() const {
    if (const auto* members = std::get_if<std::vector<Member>>(&m_content)) return *members;
    badCast(*this, "an object");
}
const std::vector<Json>& Json::items() const {
    if (const auto* items = std::get_if<std::vector<Json>>(&m_content)) return *items;
    badCast(*this, "a list");
}

Json& Json::set(std::string_view name, Json value) {
    // Called for its check alone: anything but an object throws here, before a change is made.
    members();
    auto& members = std::get<std::vector<Member>>(m_content);
    for (Member& member : members) {
        if (member.name != name) continue;
        member.value = std::move(value);
        return *this;
    }
    members.push_back({std::string(name), std::move(value)});
    return *this;
}
Json& Json::add(Json item) {
    items();
    std::get<std::vector<Json>>(m_content).push_back(std::move(item));
    return *this;
}

// Compares the stored alternative too: a parsed 1 is an integer and 1.0 a double, so they differ.
// The order of members counts as well.
bool Json::operator==(const Json&) const = default;

// `to` must point to a living object of the type. When a part throws, those read before it keep
// their new values; `as` hides this by reading into a fresh object.
void Json::read(const Type& type, void* to) const {
    const auto expect = [&](Kind wanted, std::string_view name) {
        if (kind() != wanted) badCast(*this, name);
    };
    switch (type.kind) {
    case Type::boolean:
        expect(Kind::Bool, "a bool");
        *static_cast<bool*>(to) = std::get<bool>(m_content);
        break;
    case Type::enumeration:
        // A text is looked up among the names. Numbers, and enumerations without names, go on as
        // whole numbers, where only the range is checked and not whether a name exists.
        if (type.names && kind() == Kind::String) {
            setWhole(type, to, valueOf(type.names(), std::get<std::string>(m_content)));
            break;
        }
        [[fallthrough]];
    case Type::whole:
        expect(Kind::Number, "a whole number");
        if (const auto* whole = std::get_if<std::int64_t>(&m_content)) {
            setWhole(type, to, *whole);
        } else {
            const double value = std::get<double>(m_content);
            // 3.0 passes and 3.5 does not. NaN fails the first test, since it differs from itself;
            // infinity and anything from 2^63 on fail the second, because casting them is
            // undefined.
            if (std::trunc(value) != value || std::abs(value) >= 0x1p63)
                throw OverflowError(format("{0} does not fit {1}", value, typeName(*type.id)));
            setWhole(type, to, std::int64_t(value));
        }
        break;
    case Type::floating: {
        expect(Kind::Number, "a number");
        const auto* whole = std::get_if<std::int64_t>(&m_content);
        setFloating(type, to, whole ? double(*whole) : std::get<double>(m_content));
        break;
    }
    case Type::text:
        if (kind() != Kind::Null) expect(Kind::String, "a text");
        *static_cast<std::string*>(to) = kind() == Kind::Null ? "" : std::get<std::string>(m_content);
        break;
    case Type::optional:
        type.resize(to, kind() != Kind::Null);
        if (kind() != Kind::Null) read(type.element(), type.item(to, 0));
        break;
    case Type::list: {
        // Emptied first, so that new elements start from their defaults; a record among them would
        // otherwise keep old values for members that the JSON leaves out.
        type.resize(to, 0);
        if (kind() == Kind::Null) break;
        const std::vector<Json>& all = items();
        type.resize(to, all.size());
        for (std::size_t i = 0; i < all.size(); ++i) all[i].read(type.element(), type.item(to, i));
        break;
    }
    case Type::record:
        // Unlike a text, a list or an optional, a record is left as it is by null.
        if (kind() == Kind::Null) break;
        for (const Member& member : members()) {
            // Starts from the whole record for each member, since `fieldNamed` may have moved it
            // into a base for the one before.
            void* object = to;
            const Field* field = fieldNamed(type.described(), member.name, object);
            if (field && (member.value.kind() != Kind::Null || canBeEmpty(field->type())))
                member.value.read(field->type(), field->in(object));
        }
        break;
    default:
        // A `Json` inside a described type takes the value whole, whatever its kind, null
        // included.
        if (*type.id != typeid(Json)) throw NotSupported(typeName(*type.id) + " cannot be read from JSON");
        *static_cast<Json*>(to) = *this;
    }
}

Json toJson(const Described& record) {
    Json json = Json::object();
    // `set` keeps one member per name: a field whose name is there already replaces the value and
    // stays in its place.
    eachField(record, [&](const Field& field, void* in) { json.set(field.name, toJson(field.type(), field.in(in))); });
    return json;
}

Json toJson(const Type& type, const void* from) {
    void* const at = const_cast<void*>(from); // only read
    switch (type.kind) {
    case Type::boolean:
        return *static_cast<const bool*>(from);
    case Type::enumeration:
    case Type::whole:
        return wholeIn(type, from);
    case Type::floating:
        // Must stay a float here, so that the constructor that goes by the shortest text is
        // chosen.
        if (type.size == sizeof(float)) return *static_cast<const float*>(from);
        return *static_cast<const double*>(from);
    case Type::text:
        return *static_cast<const std::string*>(from);
    case Type::record:
        return toJson({&type.described(), at});
    case Type::optional:
        return type.count(from) ? toJson(type.element(), type.item(at, 0)) : Json(nullptr);
    case Type::list: {
        std::vector<Json> items;
        for (std::size_t i = 0; i < type.count(from); ++i) items.push_back(toJson(type.element(), type.item(at, i)));
        return Json::array(std::move(items));
    }
    default:
        if (*type.id != typeid(Json)) throw NotSupported(typeName(*type.id) + " cannot be written as JSON");
        return *static_cast<const Json*>(from);
    }
}

} // namespace stage
