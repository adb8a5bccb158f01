// Decodes videos through FFmpeg's libraries, which only this file knows.
#include "stage/core/text.h"
#include "stage/effects/decoded_video.h"
#include "stage/graphics/texture.h"
#include <algorithm>
#include <array>
#include <chrono>
#include <utility>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace stage {
namespace {

using Picture = DecodedVideo::Picture;
using Sound = DecodedVideo::Sound;

constexpr double closeBy = 0.1; // seconds: sound goes on without a gap, though its times are so far off
constexpr int mostTracks = 8;
constexpr int widest = 1920, highest = 1080;
constexpr std::int64_t mostPixels = 8192 * 8192; // of a coded picture
constexpr int scaledBlock = 16; // pixels: the scaler fills rows with whole blocks, also beyond their ends

// Of all videos together, and of one whose size nobody knows yet.
constexpr std::size_t mostMemory = 512 << 20, memoryToOpen = 64 << 20;
constexpr std::size_t bytesPerPixel = 24; // coded pictures to look back at, and a few decoded ones
// Of pictures that wait for their sound: seconds in most films.
constexpr std::size_t undecodedPerPixel = 4, fewestUndecoded = 1 << 20, mostUndecoded = 32 << 20;

// Without the formats that open further files by themselves.
constexpr char formats[] =
    "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,hls,mpegts,mpeg,flv,avi,asf,ogg,mp3,aac,wav,yuv4mpegpipe";
constexpr char webProtocols[] = "http,https,tls,tcp";
constexpr char allProtocols[] = "file,http,https,tls,tcp";

template <auto release> struct Release {
    template <class T> void operator()(T* object) const { release(&object); }
};
using Format = std::unique_ptr<AVFormatContext, Release<avformat_close_input>>;
using Codec = std::unique_ptr<AVCodecContext, Release<avcodec_free_context>>;
using Packet = std::unique_ptr<AVPacket, Release<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Release<av_frame_free>>;
using Resampler = std::unique_ptr<SwrContext, Release<swr_free>>;
struct FreeScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using Scaler = std::unique_ptr<SwsContext, FreeScaler>;

void check(int result, const char* what) {
    if (result >= 0) return;
    char reason[AV_ERROR_MAX_STRING_SIZE];
    throw Error(format("{0}: {1}", what, std::string_view(av_make_error_string(reason, sizeof reason, result))));
}

// What all videos that are open may need. The others wait until there is room.
struct AllVideos {
    std::mutex mutex;
    std::condition_variable changed;
    std::size_t memory = 0;
    std::atomic<int> waiting = 0;
};
AllVideos& allVideos() {
    static AllVideos& all = *new AllVideos; // workers may outlive the program's other statics
    return all;
}

class Share {
public:
    explicit Share(const std::atomic<bool>& unwanted) : m_unwanted(unwanted) {}
    ~Share() { take(0); }

    // In place of what it had. Does not wait once nobody wants the video any more.
    void take(std::size_t bytes) {
        AllVideos& all = allVideos();
        std::unique_lock lock(all.mutex);
        all.memory -= std::exchange(m_bytes, std::min(bytes, mostMemory));
        all.changed.notify_all();
        ++all.waiting;
        all.changed.wait(lock, [&] { return m_unwanted || all.memory + m_bytes <= mostMemory; });
        --all.waiting;
        if (m_unwanted) m_bytes = 0;
        all.memory += m_bytes;
    }

private:
    const std::atomic<bool>& m_unwanted;
    std::size_t m_bytes = 0;
};

class Decoder {
public:
    Decoder(DecodedVideo& video, std::string location, std::string folder, float patience)
        : m_video(video)
        , m_location(std::move(location))
        , m_folder(std::move(folder))
        , m_patience(patience) {}

    // Until nobody wants the video any more, or others need the room.
    void run() {
        m_share.take(memoryToOpen);
        open();
        while (waitForWork())
            if (!decodePicture()) readPacket();
    }

private:
    struct Track {
        AVStream* stream;
        Codec codec;
        int sound = -1; // its number; none: the pictures
        double time = 0;
        std::optional<double> read{}; // up to when, of its packets
        double shift = 0;             // added to its times, as its clock has leapt, or it has looped
        std::array<int, 3> form{};    // of its sound
        Resampler resampler{};
    };

    static constexpr char alsoToConnect[] = "reconnect_on_network_error"; // does it try again
    using OpenFile = int (*)(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**);

    // Whatever the format opens comes through here, playlists' entries too.
    static int openChecked(AVFormatContext* context, AVIOContext** file, const char* address, int flags,
                           AVDictionary** options) {
        auto& self = *static_cast<Decoder*>(context->opaque);
        const std::string location = videoLocation(address, self.m_folder);
        if (location.empty() || (flags & AVIO_FLAG_WRITE)) return AVERROR(EACCES);
        AVDictionary* own = nullptr;
        if (!options) options = &own;
        const bool online = !location.starts_with("file:");
        if (online) {
            av_dict_set(options, "tls_verify", "1", 0);
            // Where a line is cut or silent, it goes on over a new one.
            av_dict_set(options, "reconnect", "1", 0);
            av_dict_set_int(options, alsoToConnect, bool(self.m_format), 0);
            av_dict_set_int(options, "reconnect_delay_max", std::int64_t(self.m_patience), 0);
            av_dict_set_int(options, "timeout", std::int64_t(self.m_patience * 1e6), 0);
        }
        const int result = self.m_openFile(context, file, location.c_str(), flags, options);
        av_dict_free(&own);
        // A piece of a stream may be missing. Without a line, though, it would leave out all of them up to the end.
        constexpr int answered[] = {AVERROR_HTTP_BAD_REQUEST, AVERROR_HTTP_UNAUTHORIZED, AVERROR_HTTP_FORBIDDEN,
                                    AVERROR_HTTP_NOT_FOUND,   AVERROR_HTTP_OTHER_4XX,    AVERROR_HTTP_SERVER_ERROR};
        if (online && result < 0 && std::ranges::find(answered, result) == std::end(answered)) self.m_isCutOff = true;
        return result;
    }
    // Asked while it waits for a server.
    static int givesUp(void* decoder) {
        const auto& self = *static_cast<Decoder*>(decoder);
        return self.m_video.unwanted || self.m_isCutOff;
    }

    void open() {
        AVFormatContext* context = avformat_alloc_context();
        if (!context) throw Error("no memory for a video");
        m_openFile = context->io_open;
        context->io_open = openChecked;
        context->opaque = this;
        context->interrupt_callback = {givesUp, this};
        context->format_whitelist = av_strdup(formats);
        context->protocol_whitelist = av_strdup(m_location.starts_with("file:") ? allProtocols : webProtocols);
        AVDictionary* unused = nullptr; // what nobody took of the options above comes back
        const int result = avformat_open_input(&context, m_location.c_str(), nullptr, &unused);
        av_dict_free(&unused);
        check(result, "the video cannot be opened");
        m_format.reset(context);
        check(avformat_find_stream_info(context, nullptr), "the video cannot be read");

        VideoFacts facts;
        const int pictures = av_find_best_stream(context, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
        facts.soundTracks = openTracks(pictures);
        if (m_tracks.empty()) throw Error("the video has neither pictures nor sound");
        m_soundMemory = facts.soundTracks * Sound::most * sizeof(float);
        if (pictures < 0) {
            m_share.take(m_soundMemory);
        } else if (facts.soundTracks > 0) {
            const AVCodecParameters& known = *context->streams[pictures]->codecpar;
            m_mostUndecoded =
                std::clamp(std::size_t(known.width) * known.height * undecodedPerPixel, fewestUndecoded, mostUndecoded);
            m_soundMemory += m_mostUndecoded;
        }
        if (context->duration > 0) facts.length = double(context->duration) / AV_TIME_BASE;
        if (context->start_time != AV_NOPTS_VALUE) m_start = double(context->start_time) / AV_TIME_BASE;
        if (pictures >= 0 && !(context->streams[pictures]->disposition & AV_DISPOSITION_ATTACHED_PIC)) {
            const AVStream& stream = *context->streams[pictures];
            const AVRational rate = av_guess_frame_rate(context, context->streams[pictures], nullptr);
            if (rate.num > 0 && rate.den > 0) facts.frameRate = av_q2d(rate);
            facts.frames =
                stream.nb_frames > 0 ? stream.nb_frames : toInt<std::int64_t>(facts.length * facts.frameRate + 0.5);
        }
        facts.canSeek = facts.length > 0 && context->pb && context->pb->seekable;
        if (std::string_view(context->iformat->name) == "hls") {
            // The library cannot wind a stream in pieces of MP4: only these name codecs and have times of 64 bits.
            const AVStream& first = *m_tracks[0].stream;
            facts.canSeek = facts.length > 0 && (first.pts_wrap_bits <= 33 || !first.codecpar->codec_tag);
        }

        const std::lock_guard lock(m_video.mutex);
        m_video.sounds.resize(facts.soundTracks);
        m_video.hasPictures = pictures >= 0;
        m_video.facts = facts;
    }

    // Those that belong together, as a stream may have several qualities. Answers how many are sound.
    int openTracks(int pictures) {
        AVFormatContext* const context = m_format.get();
        const int main = pictures < 0 ? av_find_best_stream(context, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) : pictures;
        const AVProgram* const quality = av_find_program_from_stream(context, nullptr, main);
        int sounds = 0;
        for (int i = 0; i < int(context->nb_streams); ++i) {
            AVStream* const stream = context->streams[i];
            const bool isSound = stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO && sounds < mostTracks;
            const bool belongs =
                !quality ||
                std::ranges::count(std::span(quality->stream_index, quality->nb_stream_indexes), unsigned(i));
            Codec codec = i == pictures || (isSound && belongs) ? openCodec(*stream) : nullptr;
            if (codec)
                m_tracks.push_back({stream, std::move(codec), isSound ? sounds++ : -1});
            else if (i == pictures)
                throw Error(format("nothing decodes {0}", avcodec_get_name(stream->codecpar->codec_id)));
            else
                stream->discard = AVDISCARD_ALL;
        }
        return sounds;
    }

    // None where nothing here decodes it: phones add sound of kinds of their own.
    static Codec openCodec(const AVStream& stream) {
        const AVCodec* const known = avcodec_find_decoder(stream.codecpar->codec_id);
        Codec codec(known ? avcodec_alloc_context3(known) : nullptr);
        if (!codec || avcodec_parameters_to_context(codec.get(), stream.codecpar) < 0) return nullptr;
        codec->max_pixels = mostPixels;
        codec->pkt_timebase = stream.time_base;
        return avcodec_open2(codec.get(), known, nullptr) < 0 ? nullptr : std::move(codec);
    }

    void readPacket() {
        Packet packet(av_packet_alloc());
        int read = av_read_frame(m_format.get(), packet.get());
        // Formats differ in whether they take a cut line for the end. Only a stream without a known length ends so.
        if (AVIOContext* const file = m_format->pb; read < 0 && file && file->error < 0) {
            const bool isStream = !file->seekable && avio_size(file) < 0;
            read = isStream && file->error == AVERROR(EIO) ? AVERROR_EOF : file->error;
        }
        if (read == AVERROR_EOF) {
            const bool loops = m_video.loops;
            if (loops && startRound()) return;
            if (!m_undecoded.empty()) {
                m_allRead = true;
                return tellRead();
            }
            for (Track& track : m_tracks) decode(track, nullptr);
            const std::lock_guard lock(m_video.mutex);
            m_video.over = !m_video.seek && loops == m_video.loops; // it may loop since then
            return;
        }
        check(read, "the video breaks off");
        for (Track& track : m_tracks) {
            if (track.stream->index != packet->stream_index) continue;
            followClock(track, *packet);
            if (track.sound >= 0) return decode(track, packet.get());
            const std::int64_t stamp = packet->pts != AV_NOPTS_VALUE ? packet->pts : packet->dts;
            m_undecoded.push_back(std::move(packet));
            if (stamp != AV_NOPTS_VALUE)
                m_read = std::max(m_read, double(stamp) * av_q2d(track.stream->time_base) - m_start);
            return tellRead();
        }
    }

    // At the end of a film that loops: reads on from its start, though its last pictures may still wait. False when
    // next to nothing in it can be decoded.
    bool startRound() {
        for (Track& track : m_tracks)
            if (track.sound >= 0 || m_undecoded.empty()) decode(track, nullptr);
        std::unique_lock lock(m_video.mutex);
        if (m_video.seek) return true;
        std::deque<double>& ends = m_video.roundEnds;
        const double start = ends.empty() ? m_video.roundStart : ends.back(), told = start + m_video.facts->length;
        for (Track& track : m_tracks) {
            Sound* const sound = track.sound < 0 ? nullptr : &m_video.sounds[track.sound];
            if (!sound || sound->end() < told + 0.001 || sound->end() > told + closeBy) continue;
            sound->endAt(told); // some formats fill their last block with silence
            track.form = {};    // of which the resampler has some, too
        }
        const double rate = m_video.facts->frameRate;
        // Once none waits, only those count that could be decoded: a damaged film would be read round after round.
        const double seen = m_undecoded.empty() ? m_video.end : m_read + (rate > 0 ? 1 / rate : 0);
        double end = m_video.soundEnd();
        if (end < seen - closeBy) end = seen; // or the sound goes on without a gap
        if (end < start + Sound::margin) return false;
        ends.push_back(end);
        lock.unlock();
        if (!m_undecoded.empty()) m_undecoded.emplace_back(av_packet_alloc()); // an empty one marks the end
        wind(0, end);
        return true;
    }

    // Where a stream goes on with another film, or has left something out, its clock leaps. It then goes on without a
    // gap: the tracks come there one after another, and stay together.
    void followClock(Track& track, AVPacket& packet) {
        const std::int64_t stamp = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
        if (stamp == AV_NOPTS_VALUE) return;
        const double unit = av_q2d(track.stream->time_base), time = double(stamp) * unit - m_start;
        const std::optional<double> newest = std::ranges::max_element(m_tracks, {}, &Track::read)->read;
        const double gap =
            m_video.sounds.empty() ? DecodedVideo::latest : 1; // seconds: only slides may stand still for long
        const auto fits = [&](double shift) {
            return !track.read || (time + shift > *track.read - 1 && time + shift < *newest + gap);
        };
        if ((m_format->iformat->flags & AVFMT_TS_DISCONT) && !fits(track.shift)) {
            const auto other = std::ranges::find_if(m_tracks, fits, &Track::shift);
            track.shift = other != m_tracks.end() ? other->shift : *newest - time;
            packet.flags &= ~AV_PKT_FLAG_DISCARD; // the library takes it for something that was there before
        }
        track.read = time + track.shift + double(packet.duration) * unit;
        for (std::int64_t* const each : {&packet.pts, &packet.dts})
            if (*each != AV_NOPTS_VALUE) *each = av_sat_add64(*each, toInt<std::int64_t>(round(track.shift / unit)));
    }

    // The next of those that wait. False while none is needed yet, or there.
    bool decodePicture() {
        {
            const std::lock_guard lock(m_video.mutex);
            if (m_undecoded.empty() || m_video.needsSoundFirst() || !m_video.needsPictures()) return false;
        }
        const Packet packet = std::move(m_undecoded.front());
        m_undecoded.pop_front();
        decode(*std::ranges::find(m_tracks, -1, &Track::sound), packet.get());
        tellRead();
        return true;
    }

    // Pictures may take only so much memory until their sound comes.
    void tellRead() {
        std::size_t bytes = 0;
        for (const Packet& packet : m_undecoded) {
            bytes += sizeof(AVPacket) + std::size_t(packet->size);
            for (int i = 0; i < packet->side_data_elems; ++i) bytes += packet->side_data[i].size;
        }
        const std::lock_guard lock(m_video.mutex);
        if (!m_video.seek)
            m_video.picturesRead = bytes < m_mostUndecoded && !m_allRead ? m_read : DecodedVideo::forever;
    }

    // False when nobody wants the video any more, or while it stands still and others wait for their turn.
    bool waitForWork() {
        std::unique_lock lock(m_video.mutex);
        double former = m_video.wanted;
        while (!m_video.changed.wait_for(lock, std::chrono::seconds(1), [&] { return m_video.hasWork(); })) {
            const bool plays = std::exchange(former, m_video.wanted) != m_video.wanted;
            if (plays || !m_video.facts->canSeek || allVideos().waiting == 0) continue;
            m_video.close();
            return false;
        }
        if (m_video.unwanted) return false;
        if (const auto target = std::exchange(m_video.seek, {})) {
            lock.unlock();
            wind(*target, 0);
            m_undecoded.clear();
            for (Track& track : m_tracks) avcodec_flush_buffers(track.codec.get());
        }
        return true;
    }

    // All times from there on are shifted.
    void wind(double target, double shift) {
        // Streams find no place at their very end. What comes before the target is left out.
        const double from = std::max(0., std::min(target, m_video.facts->length - 0.5)) + m_start;
        const double time = std::clamp(from * AV_TIME_BASE, -1e18, 1e18);
        const auto insist = [this](bool on) { // it may need a new line
            if (m_format->pb) av_opt_set_int(m_format->pb, alsoToConnect, on, AV_OPT_SEARCH_CHILDREN);
        };
        insist(true);
        int found = target > 0 ? -1 : windToFirstSound();
        if (found < 0) found = av_seek_frame(m_format.get(), -1, std::int64_t(time), AVSEEK_FLAG_BACKWARD);
        // Some formats find no place before the first picture, though the sound begins there.
        if (found < 0) found = av_seek_frame(m_format.get(), -1, std::int64_t(time), 0);
        check(found, "the video cannot be wound");
        insist(false);
        for (Track& track : m_tracks) {
            track.read = {};
            track.shift = shift;
        }
        m_read = 0;
        m_allRead = false;
    }

    // Sound may need a block that lies before the start. It is left out where a film is wound by its pictures. An index
    // that grows as the film is read does not help: sound may begin behind its pictures there.
    int windToFirstSound() {
        if (m_format->iformat->flags & AVFMT_GENERIC_INDEX) return -1;
        for (const Track& track : m_tracks) {
            const AVIndexEntry* const first = avformat_index_get_entry(track.stream, 0);
            const double unit = av_q2d(track.stream->time_base);
            if (track.sound >= 0 && first && double(first->timestamp) < round(m_start / unit))
                return av_seek_frame(m_format.get(), track.stream->index, first->timestamp, AVSEEK_FLAG_BACKWARD);
        }
        return -1;
    }

    void decode(Track& track, const AVPacket* packet) {
        // A damaged packet costs its picture, not the video.
        if (avcodec_send_packet(track.codec.get(), packet) < 0) return;
        int received;
        while ((received = avcodec_receive_frame(track.codec.get(), m_frame.get())) >= 0) {
            const std::int64_t stamp = m_frame->best_effort_timestamp;
            if (stamp != AV_NOPTS_VALUE) track.time = double(stamp) * av_q2d(track.stream->time_base) - m_start;
            track.sound < 0 ? keepPicture(track) : keepSound(track);
            // The next one may have no stamp.
            if (m_frame->sample_rate > 0) track.time += double(m_frame->nb_samples) / m_frame->sample_rate;
            av_frame_unref(m_frame.get());
        }
        if (received == AVERROR_EOF) avcodec_flush_buffers(track.codec.get()); // or it would take no more
    }

    // The steps through a coded picture that lead to the right, and up, in the shown one.
    struct Turn {
        Int2 right{1, 0}, up{0, -1};
    };
    // Phones note how they were held, and what they mirror.
    static Turn turnOf(const AVStream& stream) {
        const auto* const note = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
        if (!note) return {};
        const auto* const matrix = reinterpret_cast<const std::int32_t*>(note);
        const auto sign = [=](int i) { return matrix[i] < 0 ? -1 : 1; };
        const bool swapsSides = std::abs(double(matrix[0])) < std::abs(double(matrix[1]));
        return swapsSides ? Turn{{0, sign(3)}, {-sign(1), 0}} : Turn{{sign(0), 0}, {0, -sign(4)}};
    }

    void keepPicture(const Track& track) {
        const Turn turn = turnOf(*track.stream);
        const AVRational pixel = av_guess_sample_aspect_ratio(m_format.get(), track.stream, m_frame.get());
        double width = m_frame->width * (pixel.num > 0 ? av_q2d(pixel) : 1), height = m_frame->height;
        if (!turn.right.x) std::swap(width, height);
        double scale = std::min({1.0, widest / width, highest / height});
        {
            const std::lock_guard lock(m_video.mutex);
            if (m_video.width > 0 && m_video.height > 0)
                scale = std::min(scale, std::max(m_video.width / width, m_video.height / height));
        }
        const auto scaled = [=](double side) { return std::max(1, int(side * scale + 1e-6)); }; // 1920 for 1919.999...
        Picture picture{track.time, scaled(width), scaled(height), {}};
        // Where pixels are wide it is larger than the frame.
        const std::size_t pixels = std::max(m_frame->width * m_frame->height, picture.width * picture.height);
        if (m_pixels != pixels) {
            m_pixels = pixels;
            m_share.take(pixels * bytesPerPixel + m_soundMemory);
        }
        if (!fill(picture, turn)) return;

        const std::lock_guard lock(m_video.mutex);
        if (m_video.seek) return;
        if (track.time <= m_video.wanted) m_video.pictures.clear(); // none of them is shown any more
        m_video.pictures.push_back(std::move(picture));
        const double rate = m_video.facts->frameRate;
        m_video.end = std::max(m_video.end, track.time + (rate > 0 ? 1 / rate : 0));
    }

    // With what the frame has. False when nothing can scale it.
    bool fill(Picture& picture, const Turn& turn) {
        int width = picture.width, height = picture.height; // before it is turned
        if (!turn.right.x) std::swap(width, height);
        m_scaler.reset(sws_getCachedContext(m_scaler.release(), m_frame->width, m_frame->height,
                                            AVPixelFormat(m_frame->format), width, height, AV_PIX_FMT_RGBA,
                                            SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!m_scaler) return false;

        // Where a file does not name its colours, large pictures have those of HD.
        AVColorSpace colors = m_frame->colorspace;
        if (colors == AVCOL_SPC_UNSPECIFIED)
            colors = m_frame->width >= 1280 || m_frame->height > 576 ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
        int *former, *table, isFull, becomesFull, brightness, contrast, saturation;
        sws_getColorspaceDetails(m_scaler.get(), &former, &isFull, &table, &becomesFull, &brightness, &contrast,
                                 &saturation);
        if (m_frame->color_range != AVCOL_RANGE_UNSPECIFIED) isFull = m_frame->color_range == AVCOL_RANGE_JPEG;
        sws_setColorspaceDetails(m_scaler.get(), sws_getCoefficients(colors), isFull, table, becomesFull, brightness,
                                 contrast, saturation);

        const int row = (width + scaledBlock - 1) / scaledBlock * scaledBlock;
        m_scaled.resize(std::size_t(row) * height);
        std::uint8_t* const rows[4] = {reinterpret_cast<std::uint8_t*>(m_scaled.data())};
        const int steps[4] = {row * 4};
        sws_scale(m_scaler.get(), m_frame->data, m_frame->linesize, 0, m_frame->height, rows, steps);

        // Our first row is the lowest.
        const int right = turn.right.x + turn.right.y * row, up = turn.up.x + turn.up.y * row;
        const int x = turn.right.x + turn.up.x > 0 ? 0 : width - 1, y = turn.right.y + turn.up.y > 0 ? 0 : height - 1;
        const ByteColor* const start = &m_scaled[std::size_t(row) * y + x];
        picture.pixels.resize(std::size_t(width) * height * 4);
        auto* to = reinterpret_cast<ByteColor*>(picture.pixels.data());
        for (int i = 0; i < picture.height; ++i)
            for (int j = 0; j < picture.width; ++j) *to++ = start[i * up + j * right];
        return true;
    }

    void keepSound(Track& track) {
        const std::array form = {m_frame->format, m_frame->sample_rate, m_frame->ch_layout.nb_channels};
        if (std::exchange(track.form, form) != form) { // at first, and where a station goes from speech to music
            AVChannelLayout stereo;
            av_channel_layout_default(&stereo, 2);
            SwrContext* resampler = nullptr;
            check(swr_alloc_set_opts2(&resampler, &stereo, AV_SAMPLE_FMT_FLT, Sound::rate, &m_frame->ch_layout,
                                      AVSampleFormat(m_frame->format), m_frame->sample_rate, 0, nullptr),
                  "the video's sound cannot be decoded");
            track.resampler.reset(resampler);
            check(swr_init(resampler), "the video's sound cannot be decoded");
        }
        std::vector<float> samples(std::size_t(swr_get_out_samples(track.resampler.get(), m_frame->nb_samples)) * 2);
        auto* out = reinterpret_cast<std::uint8_t*>(samples.data());
        const int pairs = swr_convert(track.resampler.get(), &out, int(samples.size() / 2),
                                      const_cast<const std::uint8_t**>(m_frame->extended_data), m_frame->nb_samples);
        if (pairs <= 0) return;

        const std::lock_guard lock(m_video.mutex);
        if (m_video.seek) return;
        Sound& sound = m_video.sounds[track.sound];
        if (!sound.samples.empty() && std::abs(track.time - sound.end()) > closeBy) sound.endAt(track.time);
        if (sound.samples.empty()) sound.start = track.time;
        if (sound.samples.size() < Sound::most)
            sound.samples.insert(sound.samples.end(), samples.begin(), samples.begin() + std::size_t(pairs) * 2);
        sound.drop(m_video.reached - Sound::kept);
        m_video.end = std::max(m_video.end, sound.end());
    }

    DecodedVideo& m_video;
    const std::string m_location, m_folder;
    const float m_patience;
    bool m_isCutOff = false;
    Share m_share{m_video.unwanted};
    std::size_t m_soundMemory = 0, m_pixels = 0;
    OpenFile m_openFile = nullptr;
    Format m_format;
    double m_start = 0; // the first time stamp
    std::vector<Track> m_tracks;
    std::deque<Packet> m_undecoded; // pictures
    std::size_t m_mostUndecoded = fewestUndecoded;
    double m_read = 0; // up to when, of the pictures
    bool m_allRead = false;
    Scaler m_scaler;
    std::vector<ByteColor> m_scaled;
    const Frame m_frame{av_frame_alloc()};
};

} // namespace

void decode(DecodedVideo& video, const std::string& location, const std::string& folder, float patience) {
    av_log_set_level(AV_LOG_QUIET); // the errors that matter are ours
    std::string error;
    try {
        do Decoder(video, location, folder, patience).run();
        while (video.waitForWork());
    } catch (const std::exception& failure) { error = failure.what(); }
    const std::lock_guard lock(video.mutex);
    video.error = std::move(error);
}

void giveUp(DecodedVideo& video) {
    {
        const std::lock_guard lock(video.mutex);
        video.unwanted = true;
    }
    video.changed.notify_all();
    const std::lock_guard lock(allVideos().mutex);
    allVideos().changed.notify_all();
}

} // namespace stage
