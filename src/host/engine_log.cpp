/*
 * Gathers log messages as one growing HTML page in memory and writes it to disk in one go. Init
 * empties the page and puts the head in, so it has to come before the first message. Each message
 * then becomes a block whose one-letter class picks its colours from the styles in the head.
 * Shutdown closes the page and writes it; before that nothing is on disk.
 */
#include "host/engine_log.h"
#include "settings/runtime_value.h"
#include "stage/core/secrets.h"
#include "stage/scene/of_app.h"
#include <ctime>

namespace host::EngineLog {
namespace {

// The classes m, w and e are the letters that Message, Warning and Error pass to add; rename them
// in both places or the blocks lose their colours.
constexpr std::string_view header[] = {
    R"(<?xml version="1.0" encoding="utf-8" standalone="yes"?>)",
    R"(<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Strict//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd">)",
    "<html><head>",
    "<title>Sandbox client log</title>",
    R"(<meta http-equiv="Content-Type" content="text/html; charset=utf-8"/>)",
    R"(<style type="text/css">)",
    "body { background: #1a242a; color: #b4c8d2; margin-right: 20px; margin-left: 20px; font-size: 14px; "
    "font-family: Arial, sans-serif, sans; }",
    "a { text-decoration: none; }",
    "a:link { color: #b4c8d2; }",
    "a:active { color: #ff9900; }",
    "a:visited { color: #b4c8d2; }",
    "a:hover { color: #ff9900; }",
    "h1 { text-align: center; }",
    "h2 { color: #ffffff; }",
    ".m, .w, .e, .f { padding: 3px; overflow: auto; }",
    ".m { background-color: #080c10; color: #b4c8d2; }",
    ".w { background-color: #839ca7; color: #1a242a; }",
    ".e { background-color: #ff9933; color: #1a242a; }",
    ".f { background-color: #ff0000; color: #1a242a; }",
    "</style></head><body>",
    "<h1>Tamsor Games log file</h1>",
    "---- Log Begin----",
};

struct Pieces {
    std::string text; // each piece with a line break behind it
    void add(std::string_view piece) { text.append(piece) += '\n'; }
};
Pieces& pieces() { return stage::ofApp<Pieces>(); }

std::string GetCurrentTime() {
    // The clock counts in milliseconds, time_t in seconds.
    const std::time_t now = stage::platform().clock.wallTime() / 1000;
    std::tm parts;
    if (!::localtime_r(&now, &parts)) return {};
    char text[32];
    // The text is 19 characters of date and time and two spaces, 21 in all, which fits the 32.
    // strftime answers that length, so the string is built without looking for its end.
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S  ", &parts)};
}

} // namespace

void Init() {
    pieces().text.clear();
    for (const std::string_view line : header) pieces().add(std::string(line) + '\n');
}

void Shutdown() {
    pieces().add("----Log End----\n");
    pieces().add("<div class=\"m\">");
    pieces().add("</div>\n</body></html>\n");
    stage::writeText(settings::runtimeValue().StoragePath + "/Logs/log.html", pieces().text);
}

void add(char styleClass, std::string_view text) {
    pieces().add(stage::format("<div class=\"{0}\">", std::string_view(&styleClass, 1)));
    // Secrets are hidden before the text is escaped, while it still reads as it was logged;
    // afterwards a "&" within one would be "&amp;".
    pieces().add(TextToHtml(stage::hideSecrets(text)));
    pieces().add("</div>\n");
}

std::string TextToHtml(std::string_view text) {
    // Without this a message that ends in a line break would get one more line with nothing but
    // the time. "a\nb\n" gives two timed lines.
    if (text.ends_with('\n')) text.remove_suffix(1);
    std::string html = GetCurrentTime();
    for (const char c : text) switch (c) {
        case '\t':
            html += "&nbsp; &nbsp; ";
            break;
        case '<':
            html += "&lt;";
            break;
        case '>':
            html += "&gt;";
            break;
        case '&':
            html += "&amp;";
            break;
        case '\n':
            html += "<br/>" + GetCurrentTime();
            break;
        // Bytes of characters beyond ASCII land here and are copied one by one, which keeps UTF-8
        // whole.
        default:
            html += c;
        }
    return html;
}

} // namespace host::EngineLog
