/*
 * Turns the words of the command line into `Options`, or throws an argument error with a text for
 * the user. `readOptions` goes through the words once, takes the values that options want, and
 * collects words with a dash that it does not know for the client. What must not go together is
 * checked afterwards, when the order of the words no longer matters. The help text is also used in
 * reading: it shows whether a word is an option written with one dash too few.
 */
#include "client/options.h"
#include "app/shell/product_manager.h"
#include "diagnostics/tools.h"
#include "host/start.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/text.h"
#include <algorithm>
#include <filesystem>
#include <fstream>

namespace client {
namespace {

std::int32_t frames(const std::string& text) {
    // Text that is no number gives an empty result, and is refused as 0 is. A negative number does
    // not get this far, since `value` takes its dash for the next option.
    const auto number = stage::tryParse<std::int32_t>(text);
    if (!number || *number < 1) throw stage::ArgumentError("--frames wants a number from 1 on, not \"" + text + "\".");
    return *number;
}

// Two names a and b give "a, b"; no names give an empty text.
std::string listed(const std::vector<std::string>& names) {
    std::string list;
    for (const auto& name : names) list += (list.empty() ? "" : ", ") + name;
    return list;
}

// Leaves a file that is there as it is. Whatever else has that name, such as /dev/null, must not be replaced by a file.
std::string writable(const std::string& path) {
    std::error_code ignored;
    // The link itself is looked at, not its target, so a link that leads nowhere counts as there
    // and not as new.
    const bool isNew = !std::filesystem::exists(std::filesystem::symlink_status(path, ignored));
    // Opening to append tries the right to write without changing a file that is there, but makes
    // one that is missing. Anything that exists and is no file is refused before it would be
    // opened.
    if (!(isNew || stage::hasFile(path)) || !std::ofstream(path, std::ios::app))
        throw stage::ArgumentError("\"" + path + "\" cannot be written.");
    // The trial made this file. It goes again, so that a run which fails later leaves no empty one
    // behind.
    if (isNew) stage::removeFile(path);
    return path;
}

std::string oneOf(const std::vector<std::string>& names, const std::string& kind, const std::string& name) {
    // The name must match exactly, capitals included. The error lists the choices.
    if (!std::ranges::count(names, name))
        throw stage::ArgumentError("There is no " + kind + " \"" + name + "\", only " + listed(names) + ".");
    return name;
}

std::vector<std::string> tools() {
    std::vector<std::string> names;
    for (const auto& tool : diagnostics::tools()) names.push_back(tool.name);
    return names;
}

std::vector<std::string> editions() {
    return {std::begin(app::ProductManager::PRODUCTS), std::end(app::ProductManager::PRODUCTS)};
}

// What was meant by a word that belongs to no option.
std::string hintFor(const std::string& word, const std::vector<std::string>& worlds) {
    // A world's name without its option is the one slip that can be told for sure; the rest are
    // sent to the help.
    if (std::ranges::count(worlds, word)) return "--world " + word + " plays that world.";
    return "\"" + word + "\" belongs to no option; ./run --help lists them.";
}

} // namespace

Options readOptions(const std::vector<std::string>& words, const std::vector<std::string>& worlds) {
    Options options;
    for (auto word = words.begin(); word != words.end(); ++word) {
        // Takes the word after the option and moves `word` on to it, so that the loop goes on
        // behind the value.
        const auto value = [&] {
            // A next word with a dash counts as another option. A file whose name begins with one
            // has to be given as ./-name.
            if (word + 1 == words.end() || (word + 1)->starts_with('-'))
                throw stage::ArgumentError(*word + " wants a value.");
            return *++word;
        };
        // Help does not end the loop, so a wrong word after it is still an error. Towards the end,
        // -world is found in the help as --world, and the user is told so. Other words with a dash
        // go to the client, and so does a bare word right after one: in "-lan zh_CN market" the
        // client gets the first two, while market gets a hint.
        if (*word == "--help" || *word == "-h")
            options.help = true;
        else if (*word == "--world")
            options.world = oneOf(worlds, "world", value());
        else if (*word == "--build")
            options.build = true;
        else if (*word == "--frames")
            options.frames = frames(value());
        else if (*word == "--fast")
            options.fast = true;
        else if (*word == "--gold")
            options.gold = true;
        else if (*word == "--traced")
            options.traced = true;
        else if (*word == "--upright")
            options.upright = true;
        else if (*word == "--notch")
            options.notch = true;
        else if (*word == "--tool")
            options.tool = oneOf(tools(), "tool", value());
        else if (*word == "--edition")
            options.edition = oneOf(editions(), "edition", value());
        else if (*word == "--tour")
            options.tour = value();
        else if (*word == "--picture")
            options.picture = writable(value());
        else if (*word == "--sound")
            options.sound = writable(value());
        else if (help(worlds).find("\n  -" + *word + " ") != std::string::npos)
            throw stage::ArgumentError("\"" + *word + "\" is written -" + *word + ".");
        else if (word->starts_with('-') || (!options.arguments.empty() && options.arguments.back().starts_with('-')))
            options.arguments.push_back(*word);
        else
            throw stage::ArgumentError(hintFor(*word, worlds));
    }
    // Whoever asks for help gets it even with options that exclude each other, and no folder is
    // made.
    if (options.help) return options;
    // If both are given, the message names --traced.
    if (!options.tour.empty() && (options.traced || !options.world.empty()))
        throw stage::ArgumentError("--tour plays all worlds: " + std::string(options.traced ? "--traced" : "--world") +
                                   " goes without it.");
    // The texts are joined to test them at once: the sum is empty just when each of them is.
    if (options.build && (options.traced || options.upright || options.gold ||
                          !(options.tour + options.world + options.sound + options.tool + options.edition).empty()))
        throw stage::ArgumentError("--build is no game: only --notch, --frames, --fast and --picture go with it.");
    // Words that were passed on unknown are checked here, once they are complete; an empty answer
    // means that the client knows them.
    if (const std::string unknown = host::unknownOption(options.arguments); !unknown.empty())
        throw stage::ArgumentError("There is no option " + unknown + "; ./run --help lists them.");
    // Made last, so that a command line that is refused leaves no folder behind.
    if (!options.tour.empty()) stage::makeFolder(options.tour);
    return options;
}

std::string help(const std::vector<std::string>& worlds) {
    // `readOptions` searches this text for a line break, two spaces, the option and a space. An
    // option that is indented otherwise, or has no space after it, is no longer recognized when
    // written with one dash.
    return R"(./run [OPTION...] [ARGUMENT...] opens a window, in which you play.
  --world NAME     begin with this game:
                   )" +
           listed(worlds) + R"(
  --build          build a map by hand, in place of playing; it is gone when the window is closed
  --notch          play on a phone with a notch
  --upright        hold the phone upright while a game runs
  --gold           show the player's gold, as the app does while the stores examine it
  --tool NAME      open a developer's tool over the game:
                   )" +
           listed(tools()) + R"(
  --edition NAME   show the name and picture of this edition on the start screen, the first of a tour:
                   )" +
           listed(editions()) + R"(
  --help           this text

Keys of the window:
  Esc              go back, as with the back key of a phone
  F9, F10          turn the phone to the left, to the right
  F11              fill the screen, or no longer
  Control          with the left button: a second finger, on the other side of the middle

Without a screen, or with one of these, a guest plays for some seconds, and the last picture is saved:
  --tour FOLDER    he plays all games; save a picture of each station there
  --frames N       end after N frames
  --fast           run frames without waiting; each counts as long as it would take. Without a
                   GPU this takes longer than playing, as all of them are drawn
  --traced         end with a picture that follows rays of light, to compare with what is drawn
  --picture FILE   save the last frame's picture as a PNG
  --sound FILE     save what was heard as a WAV

Other arguments are the client's own, as the phone would give them: -lan zh_CN, for one, plays
in Chinese. Without it the client speaks the language of the machine. -task StartLocalClient
-map market begins with that game's map, without signing in.
)";
}

} // namespace client
