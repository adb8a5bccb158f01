// Peers were built from the same format: every slot, type, default and enumeration value is compared with the written
// record beside this file. A new field or value goes to the end of its line there.
#include "engine_api/messages_bfbs_generated.h"
#include "engine_api/sync_protocol_bfbs_generated.h"
#include <flatbuffers/reflection.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

namespace {

// A name without a dot stays whole, because rfind then gives npos and adding 1 makes it 0.
std::string ownName(const flatbuffers::String& qualified) {
    return qualified.str().substr(qualified.str().rfind('.') + 1);
}

// The list follows the order of reflection::BaseType, which is used as its index. For a table the
// index points into the objects, otherwise into the enumerations, and a negative one means a plain
// type.
std::string typeName(const reflection::Schema& schema, reflection::BaseType base, int index) {
    static const char* const plain[] = {"",    "ubyte", "bool", "byte",  "ubyte", "short",  "ushort",
                                        "int", "uint",  "long", "ulong", "float", "double", "string"};
    if (base == reflection::Obj) return ownName(*schema.objects()->Get(index)->name());
    return index < 0 ? plain[base] : ownName(*schema.enums()->Get(index)->name());
}

std::string describe(const reflection::Schema& schema, const reflection::Field& field) {
    // A deprecated field still holds its slot, so it is written as a dash and the fields after it
    // keep their places.
    if (field.deprecated()) return "-";
    const auto& type = *field.type();
    std::string text = field.name()->str() + ' ';
    // For a vector the index belongs to the type of its elements.
    if (type.base_type() == reflection::Vector)
        text += '[' + typeName(schema, type.element(), type.index()) + ']';
    else
        text += typeName(schema, type.base_type(), type.index());
    // A default is kept either as an integer or as a real number and the other is 0, so the sum is
    // the default. It is a double: an integer 5 is written as 5.000000.
    if (field.default_integer() == 1 && type.base_type() == reflection::Bool)
        text += " = true";
    else if (field.default_integer() || field.default_real())
        text += " = " + std::to_string(field.default_integer() + field.default_real());
    return text;
}

// A line for each enumeration and each table; places in a line are values and slots.
std::string describe(const reflection::Schema& schema) {
    std::ostringstream text;
    text << schema.file_ident()->str() << ' ' << ownName(*schema.root_table()->name()) << '\n';
    for (const reflection::Enum* type : *schema.enums()) {
        text << ownName(*type->name()) << ' ' << typeName(schema, type->underlying_type()->base_type(), -1) << ':';
        // Looks values up by number, so a gap shows as a question mark and does not move the ones
        // after it.
        for (int value = 0; value < int(type->values()->size()); ++value) {
            const auto* entry = type->values()->LookupByKey(value);
            text << (value ? ", " : " ") << (entry ? entry->name()->str() : "?");
        }
        text << '\n';
    }
    for (const reflection::Object* table : *schema.objects()) {
        // The schema keeps fields sorted by name, so each is put at its id to bring the slots into
        // order.
        std::vector<std::string> slots(table->fields()->size());
        for (const reflection::Field* field : *table->fields()) slots.at(field->id()) = describe(schema, *field);
        text << ownName(*table->name()) << ':';
        for (std::size_t slot = 0; slot < slots.size(); ++slot) text << (slot ? ", " : " ") << slots[slot];
        text << '\n';
    }
    return text.str();
}

// The path is relative, so the tests have to run from the root of the sources. A record that
// cannot be opened leaves expected empty and every line fails.
void compare(const uint8_t* schema, const char* file) {
    std::istringstream actual(describe(*reflection::GetSchema(schema)));
    std::ifstream recorded(std::string("tests/engine_api/") + file);
    for (std::string line, expected; std::getline(actual, line);) {
        std::getline(recorded, expected);
        EXPECT_EQ(line, expected) << file;
    }
    // Lines left over in the record, such as those of a removed table, are a failure too.
    EXPECT_EQ(recorded.peek(), EOF) << file;
}

} // namespace

TEST(MessageFormat, StaysAsPeersKnowIt) {
    using namespace kestrevan::sandbox::fb;
    compare(async::sAsyncProtocolBinarySchema::data(), "messages.txt");
    compare(sync::sSyncProtocolBinarySchema::data(), "sync_protocol.txt");
}
