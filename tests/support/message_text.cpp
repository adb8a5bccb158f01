/*
 * Turns a binary engine message into text by way of JSON: the embedded schema lets FlatBuffers
 * write out the fields, and the kind is then put before the content.
 */
#include "support/message_text.h"
#include "engine_api/messages_bfbs_generated.h"
#include "stage/core/json.h"
#include <flatbuffers/idl.h>

std::string messageText(stage::BytesView message) {
    using Schema = kestrevan::sandbox::fb::async::sAsyncProtocolBinarySchema;
    flatbuffers::Parser parser;
    parser.opts.strict_json = true;
    // A negative step keeps FlatBuffers from adding line breaks.
    parser.opts.indent_step = -1;
    std::string text;
    if (!parser.Deserialize(Schema::data(), Schema::size()) || !GenerateText(parser, message.data(), &text))
        return "unreadable";
    const auto json = stage::Json::parse(text);
    const auto kind = json["content_type"].as<std::string>();
    return json["content"].present() ? kind + " " + json["content"].write() : kind;
}
