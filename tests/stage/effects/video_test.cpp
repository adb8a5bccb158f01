/*
 * Plays small films through the video player and its decoder, and checks pictures, sound, events
 * and time. Helpers write the films byte by byte, so that each test knows which grey or which
 * sample belongs to which moment. Tests either step the app and watch a player, or open a source
 * and advance it themselves. The decoder works beside them in its own time, so they wait with
 * await, which steps the app by zero seconds and leaves the film's clock to the test. Events
 * gather in heard, and hear steps the app and fetches the sound of that frame as a mixer would.
 */
#include "stage/effects/start.h"
#include "stage/effects/video_player.h"
#include "stage/graphics/frame_stats.h"
#include "support/app.h"
#include "support/loopback_server.h"
#include "support/temporary_folder.h"
#include <array>
#include <filesystem>
#include <map>
#include <thread>

using namespace stage;

namespace {

class VideoTest : public AppTest {
protected:
    VideoTest() {
        startEffects(app);
        // The games' folder lies one level below the temporary one, so tests can also put files
        // just outside of it.
        makeFolder(root);
        ofApp<VideoSettings>().folder = root;
        player->prepared.add([this](VideoPlayer&) { heard.push_back("prepared"); });
        player->started.add([this](VideoPlayer&) { heard.push_back("started"); });
        player->loopPointReached.add([this](VideoPlayer&) { heard.push_back("end"); });
        player->failed.add([this](VideoPlayer&, const std::string&) { heard.push_back("failed"); });
    }
    // shown leaves the player's target active. It is let go of here, before the members are
    // destroyed.
    ~VideoTest() override { RenderTarget::setActive(nullptr); }

    // Waits for the decoder, which works in its own time. No time passes for the player.
    void await(const std::function<bool()>& there) {
        // Asks first and steps afterwards, so a condition that already holds costs no step. With a
        // millisecond of sleep in each of 5000 rounds, a wait in vain ends after five seconds or
        // somewhat more.
        for (int i = 0; i < 5000; ++i) {
            if (there()) return;
            app.step(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // This marks the test as failed but doesn't end it, so the lines after a wait still run.
        ADD_FAILURE() << "it never came";
    }
    // Reads one pixel near the middle of a target of 8 x 8. The target stays active after the
    // call.
    Color shown() const {
        Texture read(8, 8);
        RenderTarget::setActive(player->targetTexture);
        read.readPixels({0, 0, 8, 8});
        return read.pixel(4, 4);
    }
    // Gives a source without a player, which the caller has to seek and advance. The address still
    // goes through the same check of places that is tested further below.
    std::unique_ptr<VideoSource> open(const std::string& film) const {
        return decodeVideo(videoLocation(film, root), root);
    }
    // From its start, whatever played before.
    void play(const std::string& film) {
        player->setUrl("");
        player->setUrl(film);
        // Emptied last, so that the list holds what the new film tells and nothing of the one
        // before.
        heard.clear();
    }
    // A frame's sound. As in the mixer, what is left of a sample counts for the next frame.
    std::vector<float> hear(double seconds) {
        app.step(seconds);
        // The total is rounded, not each frame, so no sample gets lost or doubled. Three frames of
        // 1/90 second end at 533.33, 1066.67 and 1600 samples, and so they get 533, 534 and 533.
        hearing += platform.clock.unscaledDelta;
        const auto until = toInt<std::int64_t>(stage::round(hearing * 48000));
        // The exchange stores the new end and gives back the old one in the same expression. Two
        // floats make a sample, left and right.
        std::vector<float> stereo(std::size_t(until - std::exchange(samplesHeard, until)) * 2);
        const Vector2 next = player->sound().add(stereo);
        // add returns the sample that would follow the buffer. The looping test compares it with
        // the first sample of the next round.
        announced = {next.x, next.y};
        return stereo;
    }
    // The first picture that comes after the film was sent there.
    const Texture& await(VideoSource& film, double time) {
        // Winds there and then advances over an empty span until a picture is handed out. The
        // result refers to the fixture's own texture: it outlives the film, but the next call
        // overwrites it.
        film.seek(time);
        await([&] {
            film.advance(time, time, false);
            return film.takePicture(decoded);
        });
        return decoded;
    }

    const TemporaryFolder folder;
    // Made from folder, which therefore has to be declared before it.
    const std::string root = folder / "resources";
    Texture decoded{1, 1};
    std::vector<std::string> heard;
    double hearing = 0;
    std::int64_t samplesHeard = 0;
    std::vector<float> announced; // the sample that comes next
    const Ref<VideoPlayer> player = newObject("Video")->add<VideoPlayer>();
};

using Heard = std::vector<std::string>;

// Grey pictures of 16 x 16.
std::string greys(const std::vector<int>& levels, int perSecond = 10) {
    // Each picture has 256 bytes of light and 128 of color, where 128 means no color. Light goes
    // from 16 for black to 235 for white, so a level shows as (level - 16) / 219.
    std::string video = format("YUV4MPEG2 W16 H16 F{0}:1 Ip A1:1 C420jpeg\n", perSecond);
    for (int level : levels) video += "FRAME\n" + std::string(256, char(level)) + std::string(128, char(128));
    return video;
}

// Numbers and boxes of MP4 files.
std::string numbers(std::initializer_list<std::int64_t> all) {
    // Four bytes for each number, the highest first: 258 becomes 0, 0, 1, 2. Higher bits are cut
    // off, and -1 becomes four bytes of 255, which the edit lists need.
    std::string text;
    for (const std::int64_t number : all)
        for (const int shift : {24, 16, 8, 0}) text += char(number >> shift);
    return text;
}
// The size at the front counts itself and the name, 8 bytes in all. A box without content thus
// says 8.
std::string box(const char* name, const std::string& content) {
    return numbers({std::int64_t(content.size()) + 8}) + name + content;
}

// A block of AAC, whose wave goes on in the next one. The first one is only half as loud, so films begin in the second.
const std::string block("\1\x88\2\x80\x82\x10\x87", 7);
// Samples for each channel in one block. The lengths, the edit list and the comparison of rounds
// below are all reckoned with it.
constexpr int blockLength = 1024;

// A film as phones write it, with ten pictures a second, of which only the first one can be wound to.
struct Film {
    // Such numbers have 16 bits before and 16 bits after the point, so 1 is written as 65536.
    static constexpr std::int64_t one = 1 << 16; // of numbers with fractions

    int width, height;
    std::vector<std::string> pictures;   // without compression, each two pixels as blue, light, red, light
    std::array<int, 4> turn{1, 0, 0, 1}; // where a step to the right leads in the shown picture, and one down
    std::string notes{};                 // boxes with more about its pictures
    int late = 0;                        // tenths of a second; then there is another track, which begins at once
    int blocks = 0;                      // of sound

    std::string file() const {
        std::string all, tracks;
        for (const std::string& picture : pictures) all += picture;
        if (count()) tracks = track(late) + (late ? track(0) : "");
        // The media box comes first in the file, so its content begins at byte 8, and the sound
        // begins right behind the pictures. The size has to be taken here, before the blocks are
        // appended below.
        if (blocks) tracks += soundTrack(std::int64_t(all.size()) + 8);
        for (int i = 0; i < blocks; ++i) all += block;
        const std::string head =
            numbers({0, 0, 0, 10, std::max(count(), soundLength()), 0, 0, 0, 0}) + matrix({1, 0, 0, 1});
        return box("mdat", all) + box("moov", box("mvhd", head + std::string(28, '\0')) + tracks);
    }

private:
    std::int64_t count() const { return std::int64_t(pictures.size()); }
    // In tenths of a second and without the first block, which is not to be heard: 76 blocks give
    // 75 * 1024 * 10 / 48000 = 16. Without sound the division rounds towards zero, and the length
    // is 0.
    std::int64_t soundLength() const { return (blocks - 1) * blockLength * 10 / 48000; }
    // Three rows of three numbers. The last one has 30 bits behind its point, unlike the others,
    // so there 1 is 1 << 30.
    static std::string matrix(std::array<int, 4> turn) {
        return numbers({turn[0] * one, turn[1] * one, 0, turn[2] * one, turn[3] * one, 0, 0, 0, 1 << 30});
    }
    std::string track(int start) const {
        const std::string head =
            numbers({0, 0, 0, 1, 0, count(), 0, 0, 0, 0}) + matrix(turn) + numbers({width * one, height * one});
        const std::string look = numbers({0, 1, 0, 0, 0, 0, width * one + height, 0, 0, 0}) + std::string(34, '\0') +
                                 numbers({0x18FFFF}) + notes;
        // All pictures lie in a single chunk at byte 8, with two bytes for each pixel. The table
        // of pictures that can be wound to names the first one alone.
        const std::string samples =
            box("stsd", numbers({0, 1}) + box("2vuy", look)) + box("stts", numbers({0, 1, count(), 1})) +
            box("stsc", numbers({0, 1, 1, count(), 1})) + box("stss", numbers({0, 1, 1})) +
            box("stsz", numbers({0, width * height * 2, count()})) + box("stco", numbers({0, 1, 8}));
        // Two edits: the first lasts for the delay and shows nothing, which its media time of -1
        // says, and the second shows all pictures from their beginning. Without a delay the first
        // one has a length of zero.
        const std::string edits = numbers({0, 2, start, -1, one, count(), 0, one});
        return trackOf("vide", head, edits, 10, count(), samples);
    }
    std::string soundTrack(std::int64_t place) const {
        const std::string form("\0\0\0\0\3\x16\0\0\0\4\x11\x40\x15\0\0\0\0\0\0\0\0\0\0\0\5\2\x11\x88", 28);
        const std::string look = numbers({0, 1, 0, 0, 1 << 16 | 16, 0, 48000u << 16}) + box("esds", form);
        const std::string samples =
            box("stsd", numbers({0, 1}) + box("mp4a", look)) + box("stts", numbers({0, 1, blocks, blockLength})) +
            box("stsc", numbers({0, 1, 1, blocks, 1})) + box("stsz", numbers({0, std::int64_t(block.size()), blocks})) +
            box("stco", numbers({0, 1, place}));
        // The edit begins at sample 1024, one block in. A decoder has to read the first block for
        // the second to be whole, but must not let it be heard.
        const std::string edits = numbers({0, 1, soundLength(), blockLength, one});
        return trackOf("soun", numbers({0, 0, 0, 2}), edits, 48000, blocks * blockLength, samples);
    }
    // The clock says how many units make a second in this track, 10 for pictures and 48000 for
    // sound, and the length is counted in them. The edits' own lengths are in tenths, the clock of
    // the whole film.
    static std::string trackOf(const std::string& kind, const std::string& head, const std::string& edits,
                               std::int64_t clock, std::int64_t length, const std::string& samples) {
        return box("trak", box("tkhd", head) + box("edts", box("elst", edits)) +
                               box("mdia", box("mdhd", numbers({0, 0, 0, clock, length, 0})) +
                                               box("hdlr", numbers({0, 0}) + kind + numbers({0, 0, 0, 0})) +
                                               box("minf", box("stbl", samples))));
    }
};

// A picture, or a part of it, that is all alike.
std::string alike(int pixels, std::array<int, 3> color) { // blue, light, red
    // Two pixels share four bytes, so the number of pixels has to be even. The byte of light
    // occurs twice, once for each pixel.
    std::string text;
    for (int i = 0; i < pixels / 2; ++i)
        for (const int byte : {color[0], color[1], color[2], color[1]}) text += char(byte);
    return text;
}

// Numbers and chunks of RIFF files.
std::string little(std::initializer_list<std::uint32_t> all) {
    // Lowest byte first, as RIFF wants it, other than in the MP4 helper above.
    Bytes bytes;
    for (const std::uint32_t number : all) append(bytes, number);
    return std::string(asText(bytes));
}
// The size counts the content alone, unlike that of an MP4 box. No byte is added to fill up an odd
// size, so the content should have an even one.
std::string chunk(const std::string& name, const std::string& content) {
    return name + little({std::uint32_t(content.size())}) + content;
}

// 48 kHz stereo, all samples alike.
std::string samples(std::int16_t level, int tenths = 10) {
    // 4800 samples in two channels make a tenth of a second, so the ten tenths of the default are
    // 96,000 values.
    Bytes samples;
    for (int i = 0; i < tenths * 4800 * 2; ++i) append(samples, level);
    return std::string(asText(samples));
}
constexpr std::uint32_t plain = 1, unknown = 0x1234;
// Two fields of 16 bits share a number, and the lower half comes first in the file: the kind and
// then 2 channels, at the end 4 bytes per sample and then 16 bits.
std::string soundFormat(std::uint32_t kind) { return little({2 << 16 | kind, 48000, 48000 * 4, 16 << 16 | 4}); }

std::string wave(const std::string& samples) {
    return chunk("RIFF", "WAVE" + chunk("fmt ", soundFormat(plain)) + chunk("data", samples));
}
std::string tone(std::int16_t level) { return wave(samples(level)); }

// An FLV file tells the time of each entry, in milliseconds.
const std::string flvHead = "FLV\1\5" + numbers({9, 0});
// Size and time have three bytes here, so the first of their four is cut off. Kind, size, time and
// the four zeros make a head of 11 bytes, which the size behind the data counts too.
std::string flvEntry(char kind, int time, const std::string& data) {
    const int size = int(data.size());
    return kind + numbers({size}).substr(1) + numbers({time}).substr(1) + numbers({0}) + data + numbers({size + 11});
}
// A tenth of a second.
std::string flvSound(int time, char level, int samples = 4410) {
    std::string content = "\x3F"; // 44.1 kHz stereo
    // The lower byte is zero and the higher one is the level, so a level of 64 gives 64 * 256 =
    // 16384, half of the full loudness.
    for (int i = 0; i < samples * 2; ++i) content += {'\0', level};
    return flvEntry(8, time, content);
}

// So many tenths of a second of a track. The first one has a picture in each, the others are sound.
struct Piece {
    int track, tenths;
};

// An AVI file with its pieces in this order, whose pixels are shown 60 times as wide as high. The sound tracks' samples
// are 0.25, 0.5 and so on.
std::string avi(const std::vector<std::uint32_t>& soundKinds, const std::vector<Piece>& pieces,
                std::uint32_t height = 16) {
    // Tenths of a second for each track: the pictures at 0 and behind them the sound tracks, which
    // the pieces count from 1.
    std::vector<std::uint32_t> lengths(1 + soundKinds.size());
    std::string content = "movi";
    for (const auto& [track, tenths] : pieces) {
        lengths[track] += tenths;
        if (track)
            content += chunk(format("0{0}wb", track), samples(std::int16_t(8192 * track), tenths));
        else
            for (int i = 0; i < tenths; ++i) content += chunk("00db", std::string(16 * height * 3, 'x'));
    }
    // The heads of all tracks claim the longest length, even where a track has fewer pieces. A
    // reader finds out where the sound really ends only from the pieces themselves.
    const std::uint32_t length = std::ranges::max(lengths);
    const auto track = [](const std::string& kind, std::uint32_t rate, std::uint32_t length, std::uint32_t sampleSize,
                          const std::string& form) {
        const std::string head = little({0, 0, 0, 1, rate, 0, length, 0, 0, sampleSize, 0, 0});
        return chunk("LIST", "strl" + chunk("strh", kind + head) + chunk("strf", form));
    };
    std::string heads =
        chunk("avih", little({100'000, 0, 0, 0, 0, 0, std::uint32_t(lengths.size()), 0, 16, height, 0, 0, 0, 0}));
    heads += track("vidsDIB ", 10, length, 0, little({40, 16, height, 24 << 16 | 1, 0, 0, 0, 0, 0, 0}));
    heads += chunk("vprp", little({0, 0, 0, 0, 0, 60 << 16 | 1, 1, 1, 0, 0}));
    // Tenths become samples here, 4800 for each, as the head of a sound track counts in samples of
    // 4 bytes.
    for (const std::uint32_t kind : soundKinds) heads += track("auds    ", 48000, length * 4800, 4, soundFormat(kind));
    return chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + heads) + chunk("LIST", content));
}

// An Ogg file: the same greys, ten a second, and behind them half a second of silence.
std::string ogg(const std::vector<int>& levels) {
    const auto page = [](std::uint32_t track, std::uint32_t time, const std::string& sizes, const std::string& content,
                         char flags = 0) {
        // The head as far as the checksum, which has to be taken over the whole page with zeros in
        // its own place. Only then is it put between head and rest.
        const std::string head = std::string("OggS\0", 5) + flags + little({time, 0, track, 0});
        const std::string rest = char(sizes.size()) + sizes + content;
        std::uint32_t sum = 0;
        for (const char byte : head + little({0}) + rest) {
            // The checksum of Ogg takes the highest bit first, begins at zero and isn't inverted
            // at the end, so a common CRC-32 helper would give another result.
            sum ^= std::uint32_t(std::uint8_t(byte)) << 24;
            for (int i = 0; i < 8; ++i) sum = sum << 1 ^ (sum >> 31 ? 0x04C11DB7 : 0);
        }
        return head + little({sum}) + rest;
    };
    constexpr char begins = 2;
    // 26 * 960 are 24,960 samples. Without the first block 24,000 are left, which is half a second
    // at 48 kHz and as long as five pictures.
    constexpr int blocks = 26; // of 960 samples. The first one only leads up to the start
    const std::string look = little({56, 1'000'000, 0, 1, 0, 1, 384, 12, 16, 16});
    std::string film = page(1, 0, "\x35", std::string("\1video\0\0\0I420", 13) + look, begins);
    film += page(2, 0, "\x13", "OpusHead" + std::string("\1\1\xC0\3\x80\xBB\0\0\0\0\0", 11), begins);
    film += page(2, 0, "\x10", "OpusTags" + little({0, 0}));
    // A picture has one byte in front, 256 of light and 128 of color, 385 in all. Sizes are
    // written as bytes that add up until one is below 255, here 255 + 130.
    for (std::uint32_t i = 0; i < levels.size(); ++i)
        film += page(1, i, "\xFF\x82", '\x8' + std::string(256, char(levels[i])) + std::string(128, char(128)));
    return film + page(2, blocks * 960, std::string(blocks, '\1'), std::string(blocks, '\xF8'));
}

// A second of nothing, in a form that playlists may name.
constexpr char stereo = '\x64', mono = '\xc4';
std::string silence(char channels = stereo) {
    std::string sound;
    // Each entry has 417 bytes: three that are alike for both kinds, the one that tells stereo
    // from mono, and 413 zeros.
    for (int i = 0; i < 38; ++i) sound += "\xff\xfb\x90" + (channels + std::string(413, '\0'));
    return sound;
}

// A playlist, and its pieces of MP4: a second of sound each, from these seconds of the stream's clock on.
void writeStream(const std::string& folder, const std::vector<std::uint32_t>& clock) {
    const std::string sound = box("sowt", numbers({0, 1, 0, 0, 2 << 16 | 16, 0, 48000u << 16}));
    const std::string form = box("minf", box("stbl", box("stsd", numbers({0, 1}) + sound)));
    const std::string media = box("mdhd", numbers({0, 0, 0, 48000, 0, 0})) +
                              box("hdlr", numbers({0, 0}) + "soun" + numbers({0, 0, 0})) + form;
    const std::string track = box("trak", box("tkhd", numbers({0, 0, 0, 1})) + box("mdia", media));
    // The head file describes the track but holds no sound. The playlist names it once, and the
    // pieces can't be decoded without it.
    writeText(folder + "/head.mp4", box("moov", track + box("mvex", box("trex", numbers({0, 1, 1, 0, 0, 0})))));

    const std::string content = samples(8192);
    std::string list = "#EXTM3U\n#EXT-X-VERSION:7\n#EXT-X-TARGETDURATION:1\n#EXT-X-MAP:URI=\"head.mp4\"\n";
    for (std::size_t i = 0; i < clock.size(); ++i) {
        // Where the piece stands on the stream's clock, in samples. It needn't follow the piece
        // before, which is what the test with leaping clocks makes use of.
        const std::string times = box("tfhd", numbers({0x20000, 1})) + box("tfdt", numbers({0, clock[i] * 48000}));
        // One entry lasts the whole second. Its data begins 84 bytes after the start of the outer
        // box: 8 and 8 for the two heads, 16, 16 and 28 for the boxes inside, and 8 for the head
        // of the data. Whoever adds a field has to change this number.
        const std::string run = numbers({0x301, 1, 84, 48000, std::int64_t(content.size())});
        writeText(format("{0}/{1}.mp4", folder, i),
                  box("moof", box("traf", times + box("trun", run))) + box("mdat", content));
        list += format("#EXTINF:1,\n{0}.mp4\n", i);
    }
    writeText(folder + "/list.m3u8", list + "#EXT-X-ENDLIST\n");
}

TEST_F(VideoTest, TellsOfEachEventOnceAndInsideTheStep) {
    ofApp<VideoSettings>().open = plainVideo;
    player->playOnAwake = false;
    player->setUrl("http://example.com/a.mp4");
    // Neither the address nor a step opens the film while playOnAwake is off, so nothing is known
    // about it yet.
    step();
    EXPECT_EQ(heard, Heard{});
    EXPECT_EQ(player->frameCount(), 0);
    EXPECT_FALSE(player->canSetTime());
    // The call itself tells nothing; both events come in the step after it.
    player->play();
    EXPECT_EQ(heard, Heard{});
    app.step(0.5);
    EXPECT_EQ(heard, (Heard{"prepared", "started"}));
    EXPECT_EQ(player->length(), 10);
    player->playbackSpeed = 2;
    app.step(1);
    // Half a second at normal speed and one second at double speed: 0.5 + 2 = 2.5.
    EXPECT_EQ(player->time(), 2.5);
    player->pause();
    app.step(1);
    EXPECT_EQ(player->time(), 2.5);
    player->isLooping = true;
    player->setFrame(200); // 8 seconds
    player->play();
    // From 8 seconds this leads past the end at 10, and the next round begins at 0 without the
    // rest being added.
    app.step(2);
    EXPECT_TRUE(player->isPlaying());
    EXPECT_EQ(player->time(), 0);
    player->isLooping = false;
    for (int i = 0; i < 7; ++i) app.step(1);
    EXPECT_FALSE(player->isPlaying());
    // play after the pause tells of a second start. The first end comes from the round that was
    // looped, the other from the one where it stopped.
    EXPECT_EQ(heard, (Heard{"prepared", "started", "started", "end", "end"}));
}

TEST_F(VideoTest, StartsWhereItWasSentBeforeItWasThere) {
    ofApp<VideoSettings>().open = plainVideo;
    // At 25 pictures a second this is at 2 seconds. It wins over the time of 0 that is set after
    // it, as the check below shows.
    player->setFrame(50);
    player->setTime(0); // both are told when it is made
    player->setUrl("http://example.com/a.mp4");
    step();
    EXPECT_NEAR(player->time(), 2, 0.03);
    player->stop();
    player->play();
    // After a stop the film has to be opened again, so this time too is set before it is there.
    player->setTime(5);
    step();
    EXPECT_NEAR(player->time(), 5, 0.03);
    // Another address begins at 0 and doesn't take over the 5 seconds.
    player->setUrl("http://example.com/b.mp4");
    step();
    EXPECT_NEAR(player->time(), 0, 0.03);
}

TEST_F(VideoTest, FollowsTheClockOfItsGame) {
    ofApp<VideoSettings>().open = plainVideo; // of ten seconds
    player->timeReference = VideoClock::external;
    player->setUrl("http://example.com/a.mp4");
    // Refers to the player's own field, so each write below moves the clock that the player
    // follows.
    double& clock = player->externalReferenceTime;
    const struct {
        const char* what;
        double from, speed; // of the clock
        bool loops;
        double time; // of the video, a second later
    } table[] = {
        {"it stands", 0, 0, false, 0},           {"it goes", 0, 1, false, 1},
        {"it has leapt", 6, 1, false, 7},        {"it stands again", 7, 0, false, 7},
        {"it was put back", 2, 0, false, 2},     {"it is slow", 2, 0.5, false, 2.5},
        {"in the second round", 13, 1, true, 4}, {"it is no number", std::nan(""), 1, true, 5},
    };
    // The rows go on from one another with the same player, so their order matters. The last one
    // begins where the one before it ended.
    for (const auto& [what, from, speed, loops, time] : table) {
        player->isLooping = loops;
        for (int i = 1; i <= 50; ++i) {
            clock = from + speed * i / 50;
            step();
        }
        // In the second round 13 + 1 = 14 is 4 seconds into a film of 10. With a clock that is no
        // number, the film runs on by itself from 4 to 5.
        EXPECT_NEAR(player->time(), time, 0.1) << what;
    }
    EXPECT_TRUE(player->isPlaying());
}

// As many as a wall of screens: memory is what their targets need.
TEST_F(VideoTest, DecodesNoMoreThanIsShown) {
    std::string video = "YUV4MPEG2 W640 H360 F10:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < 10; ++i) video += "FRAME\n" + std::string(640 * 360 * 3 / 2, char(200));
    writeText(root + "/large.y4m", video);
    player->targetTexture = makeAsset<RenderTarget>(16, 8);
    player->setUrl("large.y4m");
    await([&] { return shown().r > 0.5f; });
    // The largest single texture, so neither the number of pictures decoded ahead nor that of
    // small textures matters.
    const auto largest = [] {
        std::size_t bytes = 0;
        for (const MemoryUse& use : memoryUses())
            if (use.kind == MemoryKind::texture) bytes = std::max(bytes, use.bytes);
        return bytes;
    };
    player->setTime(0); // the very first picture may be decoded before the target's size is known
    // To cover a width of 16, the film needs 16 x 9 pixels of 4 bytes, and three times as much is
    // let through. In its full size a picture would take 921,600 bytes.
    await([&] { return largest() < 16 * 9 * 4 * 3u; });
    // No time passes: what comes stands for the same moment. Playing or not, it is as sharp as its target.
    player->targetTexture = makeAsset<RenderTarget>(80, 45);
    await([&] { return largest() > 80 * 45 * 4; });
    player->pause();
    player->targetTexture = makeAsset<RenderTarget>(120, 68);
    await([&] { return largest() > 120 * 68 * 4; });
}

// Black on the left, white on the right. Neither gets into the other, whatever width they come in.
TEST_F(VideoTest, FillsRowsFromEndToEnd) {
    // None of the widths 30, 42 and 22 is a multiple of 4. If rows were filled up for the decoder
    // and copied with their filling, the right edge would not be white.
    const struct {
        int width, height;
        Int2 target;
    } cases[] = {{64, 36, {30, 17}}, {64, 36, {42, 23}}, {22, 16, {}}};
    for (const auto& c : cases) {
        std::string video = format("YUV4MPEG2 W{0} H{1} F10:1 Ip A1:1 C420jpeg\nFRAME\n", c.width, c.height);
        for (int y = 0; y < c.height; ++y) video += std::string(c.width / 2, 16) + std::string(c.width / 2, char(235));
        writeText(root + "/halves.y4m", video + std::string(c.width * c.height / 2, char(128)));
        const auto film = open("halves.y4m");
        // Says how large the picture is wanted before the first one is asked for. The last case
        // passes zeros and so names no size.
        film->fit(c.target.x, c.target.y);
        const Texture& picture = await(*film, 0);
        // The corners are enough: a row that is shifted or cut shows there, at the first or at the
        // last pixel.
        for (const int y : {0, picture.height() - 1}) {
            EXPECT_NEAR(picture.pixel(0, y).r, 0, 0.02f) << picture.width();
            EXPECT_NEAR(picture.pixel(picture.width() - 1, y).r, 1, 0.02f) << picture.width();
        }
    }
}

// White above, black below.
TEST_F(VideoTest, KeepsItsEdgesWhereItIsEnlarged) {
    writeText(root + "/halves.mov", Film{16, 16, {alike(128, {128, 235, 128}) + alike(128, {128, 16, 128})}}.file());
    player->targetTexture = makeAsset<RenderTarget>(64, 64);
    player->setUrl("halves.mov");
    Texture read(64, 64);
    await([&] {
        RenderTarget::setActive(player->targetTexture);
        read.readPixels({0, 0, 64, 64});
        return read.pixel(32, 48).r > 0.9f;
    });
    // read still holds what the last round of the wait has read. Rows count from the bottom, so 63
    // is the top one, which has to be white up to the very edge.
    EXPECT_GT(read.pixel(32, 63).r, 0.98f);
    EXPECT_LT(read.pixel(32, 0).r, 0.02f);
}

// Four parts, each of its own light: turned by quarters, mirrored, turned by nonsense.
TEST_F(VideoTest, ShowsFilmsInTheirShape) {
    // 16 x 8 pixels with lights of 70 and 105 in the upper half, and 140 and 175 in the lower one.
    // They are the letters a to d further down.
    std::string picture;
    for (const int light : {70, 140})
        for (int y = 0; y < 4; ++y) picture += alike(8, {128, light, 128}) + alike(8, {128, light + 35, 128});
    // Pixels half as wide as they are high, so the 16 columns are shown as 8, which are two
    // letters.
    const std::string narrow = box("pasp", numbers({1, 2}));
    const struct {
        std::array<int, 4> turn;
        std::string notes;
        std::vector<std::string> shown; // from the top, a letter for 4 x 4 pixels
    } cases[] = {
        {{1, 0, 0, 1}, "", {"aabb", "ccdd"}},   {{0, 1, -1, 0}, "", {"ca", "ca", "db", "db"}},
        {{-1, 0, 0, -1}, "", {"ddcc", "bbaa"}}, {{0, -1, 1, 0}, "", {"bd", "bd", "ac", "ac"}},
        {{-1, 0, 0, 1}, "", {"bbaa", "ddcc"}},  {{0, 1, 1, 0}, "", {"ac", "ac", "bd", "bd"}},
        {{0, 0, 0, 0}, "", {"aabb", "ccdd"}},   {{1, 0, 0, 1}, narrow, {"ab", "cd"}},
        {{0, 1, -1, 0}, narrow, {"ca", "db"}},
    };
    for (const auto& c : cases) {
        writeText(root + "/film.mov", Film{16, 8, {picture}, c.turn, c.notes}.file());
        const Texture& taken = await(*open("film.mov"), 0);
        std::vector<std::string> rows;
        // Takes one pixel from each block of 4 x 4, from the top down. A light of 105 shows as 89
        // / 219, and (89 - 54) / 35 = 1 is the letter b.
        for (int y = taken.height() - 2; y > 0; y -= 4) {
            rows.emplace_back();
            for (int x = 1; x < taken.width(); x += 4)
                rows.back() += "abcd"[clamp(toInt((taken.pixel(x, y).r * 219 - 54) / 35 + 0.5f), 0, 3)];
        }
        EXPECT_EQ(rows, c.shown);
    }
}

TEST_F(VideoTest, ShowsColorsAsTheFileMeansThem) {
    // The same red of 180, 40, 40, written in three ways. For small films its light is 16 + 219 *
    // 0.32 = 86, for HD, which weighs the colors otherwise, 76, and with the full range of a byte
    // 82.
    const std::array<int, 3> red{107, 86, 190}, redOfHd{114, 76, 190}, fullRed{104, 82, 198};
    const auto named = [](int matrix, int full) {
        return box("colr", std::string("nclx\0\1\0\1\0", 9) + char(matrix) + char(full << 7));
    };
    // Without a note the size decides. 1280 x 528 counts as HD although it has fewer rows than 720
    // x 576. Where there is a note it wins over the size, in both directions.
    const struct {
        int width, height;
        std::array<int, 3> color;
        std::string notes;
    } cases[] = {
        {720, 576, red, ""},           {1280, 528, redOfHd, ""},       {1280, 720, redOfHd, ""},
        {1280, 720, red, named(6, 0)}, {16, 16, redOfHd, named(1, 0)}, {16, 16, fullRed, named(6, 1)},
    };
    for (const auto& c : cases) {
        const std::string picture = alike(c.width * c.height, c.color);
        writeText(root + "/red.mov", Film{c.width, c.height, {picture}, {1, 0, 0, 1}, c.notes}.file());
        const Color shown = await(*open("red.mov"), 0).pixel(0, 0);
        EXPECT_NEAR(shown.r, 180 / 255.f, 0.02f);
        EXPECT_NEAR(shown.g, 40 / 255.f, 0.02f);
        EXPECT_NEAR(shown.b, 40 / 255.f, 0.02f);
    }
}

TEST_F(VideoTest, ShowsTheFirstPictureThoughItBeginsLate) {
    const std::string white = alike(256, {128, 235, 128}), black = alike(256, {128, 16, 128});
    Film film{.width = 16, .height = 16, .pictures = {white}, .late = 3};
    // The white picture stays in front, and five black ones follow it.
    film.pictures.resize(6, black);
    writeText(root + "/late.mov", film.file());
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->playOnAwake = false;
    player->setUrl("late.mov");
    // Nothing plays, and the picture is due only at 0.3 seconds. It has to be shown all the same.
    player->prepare();
    await([&] { return shown().r > 0.9f; });
    // The late track is then 0.2 seconds in, at its third picture, which is black.
    player->setTime(0.5);
    await([&] { return shown().r < 0.1f; });
    player->setTime(0);
    await([&] { return shown().r > 0.9f; });
}

// In files of this kind nothing before the first picture can be wound to.
TEST_F(VideoTest, WindsToTheStartThoughPicturesBeginLate) {
    const std::string black =
        "\x13" + numbers({16 << 16 | 16}) + std::string("\0\17\170\332\143\140\30\5\243\140\344\2\0\3\0\0\1", 17);
    std::string film = flvHead;
    // There is sound from 0 on but no picture before 100 milliseconds, so winding to 0 finds no
    // picture there.
    for (int time = 0; time < 1000; time += 100) {
        film += flvSound(time, 0);
        if (time > 0) film += flvEntry(9, time, black);
    }
    writeText(root + "/late.flv", film);
    const auto source = open("late.flv");
    // The second 0 comes after pictures have been decoded, so the source really has to go back.
    for (const double time : {0.0, 0.5, 0.0}) {
        await(*source, time);
        EXPECT_EQ(source->error(), "");
    }
}

// They are decoded from the last one on that can be wound to.
TEST_F(VideoTest, ShowsNoneOfThePicturesOnTheWay) {
    Film film{.width = 640, .height = 360, .pictures = {}};
    for (int i = 0; i < 20; ++i) film.pictures.push_back(alike(640 * 360, {128, 16 + i * 10, 128}));
    writeText(root + "/film.mov", film.file());
    const auto source = open("film.mov");
    // The half tenth aims at the middle of a picture. Neighbours differ by 10 / 219, more than
    // four times the tolerance, so a picture from the way there would be noticed. 5 after 15 also
    // needs a way back.
    for (const int number : {0, 15, 5, 19})
        EXPECT_NEAR(await(*source, number / 10.0 + 0.05).pixel(0, 0).r, number * 10 / 219.f, 0.01f);
}

TEST_F(VideoTest, TakesOnlyWhatGamesMayOpen) {
    ofApp<VideoSettings>().open = plainVideo;
    const std::string outside = folder / "secret.wav";
    writeText(outside, tone(1));
    // The link itself lies in the folder and the file it leads to does not, so the letters of the
    // path alone can't tell.
    std::filesystem::create_symlink(outside, root + "/link.wav");
    // The folder with a 2 behind its name begins with the same letters as the allowed one but is
    // another folder.
    const struct {
        std::string address;
        bool taken;
    } cases[] = {
        {"http://example.com/a.mp4", true},
        {"HTTPS://example.com/a.mp4", true},
        {"clips/a.mp4", true},
        {root + "/a.mp4", true},
        {"file://" + root + "/a.mp4", true},
        {"", true},
        {outside, false},
        {"file://" + outside, false},
        {"../secret.wav", false},
        {"clips/../../secret.wav", false},
        {"link.wav", false},
        {root + "2/a.mp4", false},
        {"/etc/passwd", false},
    };
    for (const auto& c : cases) {
        // Gives the player an address that it takes, so that a refused one shows by the old
        // address still being there.
        player->setUrl("http://old");
        player->setUrl(c.address);
        EXPECT_EQ(player->url(), c.taken ? c.address : "http://old") << c.address;
    }
    // Other schemes are names of files at most.
    EXPECT_EQ(videoLocation("concat:/etc/passwd", root), "file:" + root + "/concat:/etc/passwd");
}

TEST_F(VideoTest, DecodesPicturesAtTheirTime) {
    writeText(root + "/greys.y4m", greys({0, 60, 120, 180, 240}));
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->setUrl("greys.y4m");
    await([&] { return player->isPlaying(); });
    EXPECT_EQ(player->frameCount(), 5);
    EXPECT_NEAR(player->length(), 0.5, 1e-6);

    // Moves on in steps of 0.05 and sleeps in between, as the film's time waits for the decoder.
    // It stops a little before the goal, so that sums of steps needn't be exact.
    const auto goTo = [&](double time) {
        for (int i = 0; i < 2000 && player->time() < time - 0.001; ++i) {
            app.step(0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    // A picture lasts a tenth of a second, so 0.15 is in the middle of the second one, and 0.35 in
    // that of the fourth.
    goTo(0.15);
    const float second = shown().r;
    EXPECT_NEAR(second, (60 - 16) / 219.f, 0.02f);
    goTo(0.35);
    EXPECT_NEAR(shown().r, (180 - 16) / 219.f, 0.02f);
    player->pause();
    player->setTime(0.1);
    await([&] { return std::abs(shown().r - second) < 0.01f; });
    // Another target shows it too, with what the picture doesn't cover left black.
    player->targetTexture->destroy();
    // A step without a living target, which the player has to get over before it is given a new
    // one.
    step();
    player->targetTexture = makeAsset<RenderTarget>(8, 16);
    player->aspectRatio = VideoAspect::fitInside;
    step();
    // The square picture covers 8 x 8 in the middle of 8 x 16, which are the rows 4 to 11. The
    // pixel that shown reads in row 4 is just inside.
    EXPECT_NEAR(shown().r, second, 0.01f);
    player->play();
    goTo(0.5);
    await([&] { return heard.back() == "end"; });
    EXPECT_EQ(heard, (Heard{"prepared", "started", "started", "end"}));
}

// As when a page opens.
TEST_F(VideoTest, BeginsWithItsFirstPictureThoughFramesAreLong) {
    // They begin at 36 and not at 16, so that the first picture differs from a target that is
    // still black.
    std::vector<int> levels;
    for (int level = 36; level < 236; level += 10) levels.push_back(level);
    writeText(root + "/greys.y4m", greys(levels));
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->setUrl("greys.y4m");
    for (const int first : {0, 10}) {
        player->setTime(first / 10.);
        const Color before = shown();
        for (int i = 0; i < 5000 && shown() == before; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            // Long and short frames take turns. If time ran before the picture was there, one step
            // of 0.3 would already skip three pictures.
            app.step(i % 2 ? frame : 0.3);
        }
        EXPECT_NEAR(player->time(), first / 10., 1e-6);
        // Picture 10 has a level of 36 + 10 * 10 = 136 and shows as 120 / 219.
        EXPECT_NEAR(shown().r, float(levels[first] - 16) / 219, 0.01f);
    }
}

// So long that no picture is there yet for its end.
TEST_F(VideoTest, KeepsTheTimeOverALongFrame) {
    // Two seconds at 60 pictures each, the first one black and the second one white.
    std::vector<int> levels(60, 16);
    levels.resize(120, 235);
    writeText(root + "/greys.y4m", greys(levels, 60));
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->setUrl("greys.y4m");
    await([&] {
        step();
        return player->time() > 0.8;
    });
    const double before = player->time();
    // From just after 0.8 this leads past 1.1, into the white half. The time has to be right at
    // once, while the picture may come later, in steps of zero seconds.
    app.step(1. / 3);
    EXPECT_NEAR(player->time(), before + 1. / 3, 1e-6);
    await([&] { return shown().r > 0.9f; });
}

// Large ones take much memory, so few are decoded ahead.
TEST_F(VideoTest, HasLargePicturesInTimeThoughAStepPassesMany) {
    constexpr int count = 24, width = 16, height = 600, passed = 4;
    std::string video = format("YUV4MPEG2 W{0} H{1} F60:1 Ip A60:1 C420jpeg\n", width, height); // shown 960 wide
    for (int i = 0; i < count; ++i)
        video += "FRAME\n" + std::string(width * height, char(16 + i * 9)) + std::string(width * height / 2, char(128));
    writeText(root + "/large.y4m", video);
    int late = 1;
    // Tries again with twice the waiting until no picture is late, up to 512 rounds between two
    // steps. On a slow machine this takes longer but still passes.
    for (int patience = 1; late && patience < 1000; patience *= 2) { // with a decoder that gets little time
        const auto film = open("large.y4m");
        await(*film, 0);
        late = 0;
        for (int i = 0; i < count; i += passed) {
            int waited = 0;
            await([&] { return ++waited > patience; });
            // Goes from the middle of one picture to the middle of the fourth one after it. Three
            // are passed over and must not be handed out in its place.
            film->advance((i - passed + 0.5) / 60, (i + 0.5) / 60, false);
            film->takePicture(decoded);
            // Neighbouring pictures differ by 9 / 219, about 0.04, so one that is off by a single
            // place counts as late.
            late += std::abs(decoded.pixel(0, 0).r - float(i * 9) / 219) > 0.01f;
        }
    }
    EXPECT_EQ(late, 0);
}

// As in a scene that takes long to decode.
TEST_F(VideoTest, HasSoundInTimeThoughPicturesAreLate) {
    std::vector<Piece> pieces;
    // Pictures and sound take turns by tenths, two seconds in all. Whoever reads the sound ahead
    // has to read the large pictures between as well.
    for (int i = 0; i < 20; ++i) pieces.insert(pieces.end(), {{0, 1}, {1, 1}});
    writeText(root + "/film.avi", avi({plain}, pieces, 1000));
    const auto film = open("film.avi");
    const auto plays = [&](double from, double to) {
        return film->advance(from, to, false) == VideoSource::Progress::there;
    };
    await(*film, 0);
    await([&] { return plays(0, 1); });
    await([&] { return plays(1, 1.001); });
    // No wait here: the sound for the next 0.15 seconds must already be decoded when the film has
    // just passed 1.
    EXPECT_TRUE(plays(1, 1.15));
}

TEST_F(VideoTest, GivesSoundByTrack) {
    writeText(root + "/tone.wav", tone(8192));
    player->setUrl("tone.wav");
    await([&] {
        step();
        return player->time() > 0;
    });
    // This buffer isn't emptied between the calls. add puts its sound on top of what is there, so
    // the expected values add up.
    std::vector<float> heardSound(200);
    player->sound().add(heardSound);
    EXPECT_FLOAT_EQ(heardSound[100], 0.25f);
    player->setVolume(0, 0.5f);
    player->sound().add(heardSound);
    // The tone is 8192 / 32768 = 0.25 loud. Half of it on top makes 0.375.
    EXPECT_FLOAT_EQ(heardSound[199], 0.375f);
    for (const VideoSound silent : {VideoSound::none, VideoSound::apiOnly}) {
        player->audioOutputMode = silent;
        player->sound().add(heardSound);
        EXPECT_FLOAT_EQ(heardSound[199], 0.375f);
    }
    player->audioOutputMode = VideoSound::direct;
    player->setVolume(0, 100); // no louder than it is
    player->sound().add(heardSound);
    // A volume of 100 counts as 1, so 0.25 is added and not 25.
    EXPECT_FLOAT_EQ(heardSound[199], 0.625f);
    player->setMuted(0, true);
    player->sound().add(heardSound);
    EXPECT_FLOAT_EQ(heardSound[199], 0.625f);

    const auto film = open("tone.wav");
    await([&] { return film->facts().has_value(); });
    // Listening begins at a time far beyond the film, and the buffer must come back as it was.
    film->listen(0, 1e14, 0); // times come from files, which may be hostile
    film->addSound(0, 1, 1, heardSound);
    EXPECT_FLOAT_EQ(heardSound[199], 0.625f);
}

// Sound whose samples tell their numbers, from 1 on.
constexpr int large = 1000;
std::string numbered(int count) {
    Bytes samples;
    // A sample of 16 bits can't hold numbers above 32767, so they are split between the channels:
    // 20,011 becomes 11 on the left and 20 on the right. They begin at 1, so 0 can stand for
    // silence.
    for (int i = 1; i <= count; ++i)
        for (const int part : {i % large, i / large}) append(samples, std::int16_t(part));
    return wave(std::string(asText(samples)));
}
int numberAt(const std::vector<float>& stereo, std::size_t i) {
    return toInt(stereo[i] * 32768) + toInt(stereo[i + 1] * 32768) * large;
}

TEST_F(VideoTest, PlaysEachSampleOnceHoweverLongFramesAre) {
    constexpr int count = 96000;
    writeText(root + "/numbered.wav", numbered(count));
    for (const float speed : {1.f, 0.5f, 2.f}) {
        SCOPED_TRACE(speed);
        play("numbered.wav");
        player->playbackSpeed = speed;
        std::vector<int> played;
        int frames = 0;
        await([&] {
            // Five frames of pause in the middle. They must be silent, and no sample may get lost
            // around them.
            if (++frames == 20) player->pause();
            if (frames == 25) player->play();
            const double before = player->time();
            const std::vector<float> stereo = hear(std::array{0.016, 0.017, 0.033, 0.008, 0.021}[frames % 5]);
            for (std::size_t i = 0; i < stereo.size(); i += 2) {
                const int number = numberAt(stereo, i);
                // When the time hasn't moved, the film is paused or hasn't begun, and its samples
                // don't belong to the list.
                if (player->time() > before)
                    played.push_back(number);
                else
                    EXPECT_EQ(number, 0) << "it stands still";
            }
            return !heard.empty() && heard.back() == "end";
        });
        while (!played.empty() && played.back() == 0) played.pop_back(); // beyond the end
        std::vector<int> all;
        // Begins half a sample in and goes on by the speed. At half speed this gives 1, 2, 2, 3,
        // 3, and at double speed 1, 3, 5.
        for (float at = 0.5f; at < count; at += speed) all.push_back(toInt(at) + 1);
        EXPECT_EQ(played, all);
    }
}

// Whoever hears it beside the frames hears it go on, though a frame counts for a third of a second at most.
TEST_F(VideoTest, SaysNothingTwiceAfterALongFrame) {
    writeText(root + "/numbered.wav", numbered(96000));
    for (const float speed : {1.f, 0.5f}) {
        player->playbackSpeed = speed;
        std::vector<int> played, all;
        const auto playsAll = [&] {
            played.clear();
            play("numbered.wav");
            await([&] {
                app.step(0.02);
                return player->time() > 0;
            });
            // The listener takes the full length of each frame, while the app is stepped by a
            // third of a second at most, as after a hitch.
            for (const double seconds : {0.02, 0.7, 0.02, 0.5, 0.02}) {
                std::this_thread::sleep_for(std::chrono::milliseconds(5)); // for the decoder
                std::vector<float> stereo(std::size_t(seconds * 48000) * 2);
                player->sound(1, VideoPlayer::Hearing::following).add(stereo);
                for (std::size_t i = 0; i < stereo.size(); i += 2) played.push_back(numberAt(stereo, i));
                app.step(std::min(seconds, 1. / 3));
            }
            all.clear();
            for (std::size_t i = 0; i < played.size(); ++i) all.push_back(toInt(0.5f + float(i) * speed) + 1);
            return played == all;
        };
        // A busy machine may leave the decoder too little time, so the whole play is tried up to
        // 20 times. The lists of the last try are the ones compared.
        int tries = 0;
        while (!playsAll() && ++tries < 20) continue;
        EXPECT_EQ(played, all);
        // 0.02 + 0.7 + 0.02 + 0.5 + 0.02 = 1.26 seconds were heard, though the app's steps add up
        // to less. The film's time follows what was heard.
        EXPECT_NEAR(player->time(), 1.26 * speed, 0.05);
    }
}

TEST_F(VideoTest, LoopsWithoutAGap) {
    player->isLooping = true;
    for (const int count : {20'011, 701}) // the second one is shorter than most frames
        for (const float speed : {1.f, 0.5f, 2.f}) {
            SCOPED_TRACE(format("{0} samples at {1}", count, speed));
            writeText(root + "/numbered.wav", numbered(count));
            play("numbered.wav");
            player->playbackSpeed = speed;
            // Positions run on through the end of a round. With 701 samples at double speed,
            // number 350 is the sample 701, and number 351 is the sample 2: the step of two goes
            // on into the next round instead of beginning at 1.
            const auto number = [&](std::size_t i) { return toInt(0.5f + float(i) * speed) % count + 1; };
            std::vector<int> played, all;
            const auto rounds = [&] { return std::ranges::count(heard, "end"); };
            int frames = 0;
            await([&] {
                const double before = player->time();
                const std::vector<float> stereo = hear(std::array{0.016, 0.017, 0.033, 0.008, 0.021}[++frames % 5]);
                if (player->time() == before) return false;
                for (std::size_t i = 0; i < stereo.size(); i += 2) played.push_back(numberAt(stereo, i));
                // The sample that was announced behind this frame must be the one that the next
                // frame begins with, also across the end of a round.
                EXPECT_EQ(numberAt(announced, 0), number(played.size()));
                return rounds() >= 5;
            });
            for (std::size_t i = 0; i < played.size(); ++i) all.push_back(number(i));
            EXPECT_EQ(played, all);
            // Several rounds can end within one frame, and each of them has to be told.
            EXPECT_EQ(rounds(), toInt(float(played.size()) * speed) / count);
        }
}

// Formats that consist of blocks fill the last one.
TEST_F(VideoTest, LoopsWithoutTheSilenceBeyondItsLength) {
    const std::string length = std::string("\2\0\12onMetaData\10\0\0\0\1\0\10duration\0", 28) +
                               numbers({0x3FF00000, 0}) + std::string("\0\0\11", 3); // a second
    std::string film = flvHead + flvEntry(18, 0, length);
    for (int i = 0; i < 10; ++i) film += flvSound(i * 100, 64);
    // 1000 more samples, all silent, behind the second that the head tells of. They stand for the
    // filling of a last block and must not be heard between two rounds.
    writeText(root + "/filled.flv", film + flvSound(1000, 0, 1000));
    player->isLooping = true;
    player->setUrl("filled.flv");
    int quiet = 0;
    await([&] {
        const double before = player->time();
        const std::vector<float> stereo = hear(frame);
        // The tone is 0.5 loud, so whatever is below 0.4 comes from the filling or from a gap.
        if (player->time() != before)
            quiet += int(std::ranges::count_if(stereo, [](float each) { return each < 0.4f; }));
        // Prepared, started and three ends, so the seam was passed more than once.
        return heard.size() == 5;
    });
    EXPECT_EQ(player->length(), 1);
    EXPECT_EQ(quiet, 0);
}

// It is needed for the next one to be complete.
TEST_F(VideoTest, LoopsWithTheBlockBeforeItsStart) {
    player->isLooping = true;
    // Once with sound alone and once with 16 pictures, which at ten a second last 1.6 seconds,
    // just as long as the 75 blocks that are heard.
    for (const int pictures : {0, 16}) {
        SCOPED_TRACE(format("{0} pictures", pictures));
        const std::string picture = alike(256, {128, 235, 128});
        writeText(root + "/film.mp4",
                  Film{.width = 16, .height = 16, .pictures = {std::size_t(pictures), picture}, .blocks = 76}.file());
        play("film.mp4");
        std::vector<float> played;
        await([&] {
            const double before = player->time();
            const std::vector<float> stereo = hear(frame);
            if (player->time() != before) played.insert(played.end(), stereo.begin(), stereo.end());
            return heard.size() == 4;
        });
        EXPECT_NEAR(player->length(), 1.6, 1e-6);
        int other = 0;
        // The blocks are alike, so the wave repeats after 1024 samples, which are 2048 floats. If
        // the block before the start were missing when a round begins, the samples there would
        // differ from those one block earlier.
        for (std::size_t i = blockLength * 2; i < played.size(); ++i)
            other += std::abs(played[i] - played[i - blockLength * 2]) > 1e-4f;
        EXPECT_EQ(other, 0);
        // Silence would also repeat without a difference, so something has to be heard.
        EXPECT_GT(std::ranges::max(played), 0.3f);
    }
}

TEST_F(VideoTest, ShowsEachPictureInEachRound) {
    const std::vector<int> levels{16, 60, 120, 180, 235};
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->isLooping = true;
    for (const std::string& film : {greys(levels), ogg(levels)}) {
        SCOPED_TRACE(film.substr(0, 4));
        writeText(root + "/greys", film);
        play("greys");
        await([&] { return player->isPlaying(); });
        for (int i = 0; i < 20; ++i) {
            // The middle of a picture. Twenty of them are four rounds of five, and since the last
            // round hasn't ended, three ends are told.
            const double time = 0.05 + 0.1 * (i % 5);
            // Steps until the time is there. The comma makes the step part of the condition, and
            // false keeps the wait going.
            await([&] { return std::abs(player->time() - time) < 0.001 || (app.step(0.01), false); });
            await([&] { return std::abs(shown().r - float(std::array{0, 44, 104, 164, 219}[i % 5]) / 219) < 0.02f; });
        }
        EXPECT_EQ(heard, (Heard{"prepared", "started", "end", "end", "end"}));
    }
}

TEST_F(VideoTest, EndsEachRoundThoughNoneOfItsPicturesCanBeDecoded) {
    std::string film = Film{16, 16, {5, alike(256, {128, 235, 128})}}.file();
    // The new name has as many letters as the old one, so sizes and places in the file stay right.
    // The pictures' bytes are no JPEG, so the file opens but its pictures fail.
    film.replace(film.find("2vuy"), 4, "jpeg");
    writeText(root + "/damaged.mov", film);
    player->isLooping = true;
    player->setUrl("damaged.mov");
    await([&] {
        app.step(frame);
        return std::ranges::count(heard, "end") > 1;
    });
}

TEST_F(VideoTest, TellsOfNoFurtherRoundsOnceItIsSwitchedOff) {
    writeText(root + "/short.wav", numbered(701));
    player->isLooping = true;
    // Added after the fixture's own listener, so the first end is still written down before the
    // player is switched off.
    player->loopPointReached.add([](VideoPlayer& it) { it.setEnabled(false); });
    player->setUrl("short.wav");
    await([&] {
        // 0.3 seconds are 14,400 samples, about twenty rounds of 701. Their ends would come in the
        // same step, but after the first one no more may be told.
        app.step(0.3);
        return !player->on();
    });
    EXPECT_EQ(heard, (Heard{"prepared", "started", "end"}));
}

TEST_F(VideoTest, PlaysTheSoundThatItsFileHas) {
    const auto repeated = [](const std::vector<Piece>& pieces) {
        std::vector<Piece> all;
        for (int i = 0; i < 3; ++i) all.insert(all.end(), pieces.begin(), pieces.end());
        return all;
    };
    const struct {
        const char* what;
        std::vector<std::uint32_t> kinds;
        std::vector<Piece> pieces;
        float level;
        double seconds;
    } cases[] = {
        {"far behind its pictures", {plain}, repeated({{0, 10}, {1, 10}}), 0.25f, 3},
        {"with a single picture", {plain}, {{0, 1}, {1, 120}}, 0.25f, 12},
        {"shorter than the pictures", {plain}, {{0, 10}, {1, 10}, {0, 50}}, 0.25f, 1},
        {"beside a kind that nothing decodes", {unknown, plain}, repeated({{0, 10}, {1, 10}, {2, 10}}), 0.5f, 3},
        {"in two tracks", {plain, plain}, repeated({{0, 10}, {1, 10}, {2, 10}}), 0.25f, 3},
        {"behind that of another track", {plain, plain}, repeated({{0, 20}, {2, 20}, {1, 20}}), 0.25f, 6},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        writeText(root + "/film.avi", avi(c.kinds, c.pieces));
        play("film.avi");
        std::map<float, double> seconds; // by loudness
        await([&] {
            // Each sample comes as two floats, so one float counts for half a sample's time.
            for (const float sample : hear(frame)) seconds[sample] += 0.5 / 48000;
            return !heard.empty() && heard.back() != "prepared" && heard.back() != "started";
        });
        EXPECT_EQ(heard, (Heard{"prepared", "started", "end"}));
        EXPECT_NEAR(seconds[c.level], c.seconds, 0.05);
    }
}

// Much of it is decoded long before it is heard.
TEST_F(VideoTest, PlaysAllSoundWhereTimesLeap) {
    // The entries stay a tenth of a second long, whatever their times say. With a leap of 2000,
    // entry 10 is at 3000 milliseconds. With -150, each of the three later seconds begins before
    // the last one has ended, and what they share is heard once: 4 - 0.45 = 3.55.
    const struct {
        const char* what;
        int leap; // milliseconds, after every second
        double seconds;
    } cases[] = {{"none", 0, 4}, {"a gap", 2000, 4}, {"pieces that overlap", -150, 4 - 3 * 0.15}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::string film = flvHead;
        for (int i = 0; i < 40; ++i) film += flvSound(i * 100 + i / 10 * c.leap, 64);
        writeText(root + "/leaps.flv", film);
        play("leaps.flv");
        double seconds = 0;
        await([&] {
            for (const float sample : hear(0.045)) seconds += sample > 0.4f ? 0.5 / 48000 : 0;
            return heard.size() == 3;
        });
        EXPECT_NEAR(seconds, c.seconds, 0.01);
    }
}

TEST_F(VideoTest, PlaysAStreamInOneOfItsQualities) {
    const std::string head = "#EXTM3U\n";
    std::string qualities = head;
    writeText(root + "/silence.mp3", silence());
    // Both qualities name the same piece. Taken together they would look like two sound tracks,
    // but a player has to choose one, so a single track is expected.
    for (const char* const name : {"low", "high"}) {
        writeText(format("{0}/{1}.m3u8", root, name),
                  head + "#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nsilence.mp3\n#EXT-X-ENDLIST\n");
        qualities += format("#EXT-X-STREAM-INF:BANDWIDTH=128000\n{0}.m3u8\n", name);
    }
    writeText(root + "/list.m3u8", qualities);
    player->setUrl("list.m3u8");
    await([&] { return player->isPrepared(); });
    EXPECT_EQ(player->soundTracks(), 1);
}

TEST_F(VideoTest, WindsAStreamToItsEnd) {
    writeText(root + "/silence.mp3", silence());
    writeText(root + "/list.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nsilence.mp3\n#EXT-X-ENDLIST\n");
    player->setUrl("list.m3u8");
    await([&] { return player->isPlaying(); });
    // Nothing is left to play there, yet the end still has to be told.
    player->setTime(player->length());
    await([&] {
        app.step(frame);
        return heard.size() == 3;
    });
    EXPECT_EQ(heard.back(), "end");
}

// As stations do.
TEST_F(VideoTest, GoesOnWhereSoundBecomesMono) {
    // The second in the middle has one channel instead of two. The player must get through the
    // change both ways and reach the end.
    writeText(root + "/station.mp3", silence() + silence(mono) + silence());
    player->setUrl("station.mp3");
    await([&] {
        app.step(frame);
        return heard.size() == 3;
    });
    EXPECT_EQ(heard.back(), "end");
}

// Where the next widget opens it.
TEST_F(VideoTest, LeavesNothingOfTheLastVideo) {
    writeText(root + "/white.y4m", greys({235}));
    writeText(root + "/tone.wav", tone(1));
    const std::size_t before = memoryTotals().textures.bytes;
    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->setUrl("white.y4m");
    await([&] { return shown().r > 0.9f; });
    player->setUrl("");
    player->targetTexture = nullptr;
    // Address and target are both gone, so the textures must take just as much memory as before
    // the film.
    EXPECT_EQ(memoryTotals().textures.bytes, before);

    player->targetTexture = makeAsset<RenderTarget>(8, 8);
    player->setUrl("tone.wav"); // no pictures come
    await([&] { return player->time() > 0 || (app.step(frame), false); });
    // Sound alone has been playing into a new target, which must not show the white of the film
    // before.
    EXPECT_EQ(shown(), Color::clear);
}

// A server that sends a part, and then hangs up or says nothing more.
TEST_F(VideoTest, GoesOnOverANewLine) {
    ofApp<VideoSettings>().patience = 0.1f;
    std::string video = "YUV4MPEG2 W64 H64 F10:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < 60; ++i) video += "FRAME\n" + std::string(64 * 64 * 3 / 2, char(128));
    const struct {
        const char* what;
        bool hangsUp, sendsParts;
        int answers;
        bool goesOn;
    } cases[] = {
        {"cut", true, true, 99, true},
        {"silent", false, true, 99, true},
        {"cut for ever", true, true, 1, false},
        {"silent for ever", false, true, 1, false},
        {"cut, and only sends all", true, false, 99, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::atomic<int> answers = 0;
        LoopbackServer server([&](const std::string& request) -> std::string {
            // Once the answers are used up, an empty one closes the line, and a single blank keeps
            // it open without saying anything of use.
            if (++answers > c.answers) return c.hangsUp ? "" : " ";
            const std::size_t range = request.find("Range: bytes=");
            // The request names the byte to go on from, right behind the 13 letters that were
            // searched for. A server that sends only all begins at 0 each time.
            const std::size_t from = c.sendsParts ? std::stoul(request.substr(range + 13)) : 0;
            std::string head = LoopbackServer::reply(c.sendsParts ? 206 : 200, video.substr(from));
            // Made for the whole rest of the film, so that the head promises its full length. Then
            // the body is cut off, but the last line's end stays, so that more lines can follow.
            head.resize(head.find("\r\n\r\n") + 2);
            if (c.sendsParts)
                head += format("Content-Range: bytes {0}-{1}/{2}\r\n", from, video.size() - 1, video.size());
            if (c.hangsUp) head += "Connection: close\r\n";
            // At most 100,000 bytes an answer. A picture takes 6150, so the first answer holds 16
            // of them, and to get past 5 seconds the player has to ask four times.
            return head + "\r\n" + video.substr(from, 100'000);
        });
        heard.clear();
        player->setUrl(server.address("/greys.y4m"));
        await([&] { return player->isPlaying(); });
        await([&] {
            app.step(0.1);
            return !player->isPlaying() || player->time() > 5;
        });
        EXPECT_EQ(heard, c.goesOn ? Heard({"prepared", "started"}) : Heard({"prepared", "started", "failed"}));
        player->setUrl("");
    }
}

// Two of ten seconds have come.
TEST_F(VideoTest, PlaysWhatIsThereWhileItsServerIsSilent) {
    std::vector<Piece> pieces;
    for (int i = 0; i < 100; ++i) pieces.insert(pieces.end(), {{0, 1}, {1, 1}});
    const std::string answer = LoopbackServer::reply(200, avi({plain}, pieces));
    // The head still promises the whole length, so the player can't take this for the end. It has
    // to play what has come without waiting for the rest.
    LoopbackServer server([&](const std::string&) { return answer.substr(0, answer.size() / 5); });
    player->setUrl(server.address("/film.avi"));
    await([&] {
        app.step(frame);
        return player->time() > 0.8;
    });
}

// It cannot know whether that was all.
TEST_F(VideoTest, EndsWhereAServerHangsUpThatHasToldNoLength) {
    LoopbackServer server([](const std::string&) {
        // The head names no length, and the line closes behind the last picture. This has to count
        // as an end and not as a failure.
        return "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + greys(std::vector(200, 128));
    });
    player->setUrl(server.address("/greys.y4m"));
    await([&] {
        app.step(1);
        return heard.size() == 3;
    });
    EXPECT_EQ(heard, (Heard{"prepared", "started", "end"}));
}

// A playlist's pieces come one by one.
TEST_F(VideoTest, ToldOfAMissingPieceOnlyWhenNoOtherComes) {
    ofApp<VideoSettings>().patience = 0.1f;
    for (const bool isCut : {false, true}) {
        LoopbackServer server([&](const std::string& request) -> std::string {
            if (request.find("/list") != request.npos)
                return LoopbackServer::reply(200,
                                             "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n1.mp3\n#EXTINF:1,\n2.mp3\n"
                                             "#EXTINF:1,\n3.mp3\n#EXT-X-ENDLIST\n");
            // The second piece is missing in both rounds. When the line is cut, the third one is
            // missing too, so nothing comes after the gap.
            if (request.find("/2") == request.npos && !(isCut && request.find("/3") != request.npos))
                return LoopbackServer::reply(200, silence());
            return isCut ? "" : LoopbackServer::reply(404, "");
        });
        heard.clear();
        player->setUrl(server.address("/list.m3u8"));
        await([&] {
            app.step(0.02);
            // A failure may come before anything has played, so it ends the wait even as the only
            // event.
            return heard.size() == 3 || (heard.size() == 1 && heard[0] == "failed");
        });
        EXPECT_EQ(heard.back(), isCut ? "failed" : "end");
        player->setUrl("");
    }
}

// The library cannot wind these back.
TEST_F(VideoTest, LoopsAStreamInPiecesOfMp4) {
    writeStream(root, {0, 1, 2});
    player->isLooping = true;
    player->setUrl("list.m3u8");
    // Waits in turn for the last second of a round and for the first second of the next one,
    // twice, so both ends have been passed.
    for (int round = 0; round < 2; ++round)
        for (const bool late : {true, false})
            await([&] {
                app.step(frame);
                return late ? player->time() > 2 : player->time() < 1;
            });
    EXPECT_EQ(heard, (Heard{"prepared", "started", "end", "end"}));
}

TEST_F(VideoTest, PlaysOnWhereAStreamsClockLeaps) {
    // Six pieces of one second each, whatever their clock says. So six seconds have to be heard
    // when it goes back, leaps to 90 or leaves out 3 and 4.
    const std::vector<std::uint32_t> clocks[] = {
        {5, 6, 7, 5, 6, 7},    // two films
        {0, 1, 2, 90, 91, 92}, // a server that began anew
        {0, 1, 2, 5, 6, 7},    // one that has forgotten some pieces
    };
    for (const auto& clock : clocks) {
        writeStream(root, clock);
        play("list.m3u8");
        double seconds = 0;
        await([&] {
            for (const float sample : hear(frame)) seconds += sample != 0 ? 0.5 / 48000 : 0;
            // Time beyond 7 also ends the wait, for a player that takes a leap of the clock for
            // time to be played.
            return heard.size() == 3 || player->time() > 7;
        });
        EXPECT_NEAR(seconds, 6, 0.05);
    }
}

// More than a phone has memory for.
TEST_F(VideoTest, WaitsWhileManyOthersPlay) {
    // A single picture that stands for nine seconds and takes about 3 MB, so twenty players soon
    // ask for a lot of memory.
    const std::string video =
        "YUV4MPEG2 W1920 H1080 F1:9 Ip A1:1 C420jpeg\nFRAME\n" + std::string(1920 * 1080 * 3 / 2, 'x');
    writeText(root + "/large.y4m", video);
    LoopbackServer server([&](const std::string&) { return LoopbackServer::reply(200, video); });
    std::vector<Ref<VideoPlayer>> players(20);
    const auto prepared = [&] {
        return std::ranges::count_if(players, [](const auto& each) { return each->isPrepared(); });
    };
    // Those that play keep their places. Streams do until they are stopped, as they cannot be wound back.
    for (const bool isStream : {false, true}) {
        for (auto& each : players) {
            each = newObject("Video")->add<VideoPlayer>();
            each->setUrl(isStream ? server.address("/large.y4m") : "large.y4m");
        }
        await([&] { return prepared() >= 10; });
        const Ref<VideoPlayer> first = *std::ranges::find_if(players, [](auto& each) { return each->isPrepared(); });
        await([&] {
            app.step(0.002);
            return first->time() > (isStream ? 0.1 : 1.5);
        });
        // Time has passed for those that play, and still none of the others has got a place.
        EXPECT_EQ(prepared(), 10);
        if (isStream)
            for (auto& each : players)
                if (each->isPrepared()) each->stop();
        // With files the other ten must get ready too, without any player being stopped. With
        // streams the ten that were ready have been stopped just before, to make room.
        await([&] { return prepared() >= (isStream ? 10 : 20); });
        // Gives back their places, so that the second round begins with none taken.
        for (auto& each : players) destroy(each->object());
    }
}

// What a playlist or a server names is held to the same.
TEST_F(VideoTest, LeadsNowhereElse) {
    // The same file lies inside and outside of the games' folder. So when the outer one is
    // refused, it is because of its place and not because it is missing.
    for (const std::string& place : {root, folder.path()}) writeText(place + "/silence.mp3", silence());
    const auto playlist = [](const std::string& entry) {
        return "#EXTM3U\n#EXT-X-VERSION:3\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + entry + "\n#EXT-X-ENDLIST\n";
    };
    // The server's answers need its own address, which isn't known until it has been made. The
    // pointer is set before the first request is sent.
    LoopbackServer* self = nullptr;
    LoopbackServer server([&](const std::string& request) {
        const auto asks = [&](std::string_view path) { return request.find(path) != request.npos; };
        const auto moved = [](const std::string& to) {
            return "HTTP/1.1 302 Found\r\nLocation: " + to + "\r\nContent-Length: 0\r\n\r\n";
        };
        if (asks("/moved")) return moved(self->address("/silence.mp3"));
        // Leads from a server to a file. This is refused although the file lies in the folder and
        // could be opened by its name.
        if (asks("/away")) return moved("file://" + root + "/silence.mp3");
        if (asks("/list")) return LoopbackServer::reply(200, playlist("file://" + root + "/silence.mp3"));
        return LoopbackServer::reply(200, silence());
    });
    self = &server;
    // Its certificate is signed by itself, so no one vouches for it, and the player has to fail
    // although the sound would be fine.
    LoopbackServer unknown([](const std::string&) { return LoopbackServer::reply(200, silence()); },
                           LoopbackServer::Security::selfSigned);
    writeText(root + "/good.m3u8", playlist("silence.mp3"));
    writeText(root + "/bad.m3u8", playlist("../silence.mp3"));
    writeText(root + "/absolute.m3u8", playlist("file://" + (folder / "silence.mp3")));
    // A list of another kind that names a file which may be played by itself. As a script it must
    // not be followed.
    writeText(root + "/concat.txt", "ffconcat version 1.0\nfile silence.mp3\n");
    writeText(root + "/broken.mp4", "no video");
    const struct {
        std::string address;
        bool plays;
    } cases[] = {
        {"good.m3u8", true},
        {"bad.m3u8", false},
        {"absolute.m3u8", false},
        {"concat.txt", false},
        {"broken.mp4", false},
        {server.address("/silence.mp3"), true},
        {server.address("/moved"), true},
        {server.address("/away"), false},
        {server.address("/list.m3u8"), false},
        {unknown.address("/silence.mp3"), false},
    };
    for (const auto& c : cases) {
        heard.clear();
        player->setUrl(c.address);
        // The first event is enough to wait for, as prepared and started come within the same
        // step.
        await([&] { return !heard.empty(); });
        EXPECT_EQ(heard, c.plays ? Heard({"prepared", "started"}) : Heard{"failed"}) << c.address;
    }
}

} // namespace
