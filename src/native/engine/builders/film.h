// Makes short films with sound for demo worlds: AVI files without any compression. worlds/festival.cpp shows one.
//
//     film({160, 90}, 8, [](Vector2 at, float seconds) { return rgb(0x4060c0) * std::abs(at.y - std::sin(seconds)); },
//          [](double seconds) { return 0.1 * std::sin(seconds * 2764); })
#pragma once
#include "native/engine/builders/world.h"
#include "stage/core/bytes.h"

namespace standin {

// What is seen at a place and time, and heard, from -1 to 1. Places count from the middle; the upper edge is at y = 1.
template <class Look, class Sound> Bytes film(stage::Int2 size, int seconds, Look look, Sound sound) {
    constexpr int pictures = 12, samples = 24'000; // a second
    Bytes file;
    const auto write = [&](auto... all) {
        const auto add = [&](auto each) {
            if constexpr (std::is_arithmetic_v<decltype(each)>)
                stage::append(file, each);
            else
                stage::append(file, stage::asBytes(each));
        };
        (add(all), ...);
    };
    const auto chunk = [&](const char* name, auto fill) {
        write(name, 0);
        const std::size_t start = file.size();
        fill();
        const auto length = std::uint32_t(file.size() - start);
        std::memcpy(&file[start - sizeof length], &length, sizeof length);
    };
    const auto track = [&](const char* kind, int rate, int sampleSize, auto... form) {
        chunk("LIST", [&] {
            write("strl");
            chunk("strh", [&] { write(kind, 0, 0, 0, 1, rate, 0, rate * seconds, 0, 0, sampleSize, 0, 0); });
            chunk("strf", [&] { write(form...); });
        });
    };
    const auto picture = [&](float time) {
        Bytes rows;
        const auto from = [&](int pixel, int count) { return (float(2 * pixel + 1) - float(count)) / float(size.y); };
        for (int y = 0; y < size.y; ++y) {
            for (int x = 0; x < size.x; ++x) {
                const Color color = look(Vector2{from(x, size.x), from(y, size.y)}, time);
                for (const float part : {color.b, color.g, color.r})
                    rows.push_back(std::uint8_t(stage::clamp(part, 0, 1) * 255 + 0.5f));
            }
            rows.resize(rows.size() + size.x % 4); // each row begins at a multiple of four
        }
        return rows;
    };
    std::vector<Bytes> painted(std::size_t(pictures * seconds));
    inParallel(unsigned(painted.size()), [&](unsigned i) { painted[i] = picture(float(i) / pictures); });
    chunk("RIFF", [&] {
        write("AVI ");
        chunk("LIST", [&] {
            write("hdrl");
            chunk("avih", [&] {
                write(1'000'000 / pictures, 0, 0, 0, pictures * seconds, 0, 2, 0, size.x, size.y, 0, 0, 0, 0);
            });
            track("vidsDIB ", pictures, 0, 40, size.x, size.y, 24 << 16 | 1, 0, 0, 0, 0, 0, 0);
            track("auds    ", samples, 2, 1 << 16 | 1, samples, samples * 2, 16 << 16 | 2);
        });
        chunk("LIST", [&] {
            write("movi");
            for (int i = 0; i < pictures * seconds; ++i) {
                chunk("00db", [&] { stage::append(file, painted[i]); });
                chunk("01wb", [&] {
                    for (int at = i * samples / pictures; at < (i + 1) * samples / pictures; ++at)
                        write(std::int16_t(stage::clamp(sound(double(at) / samples), -1, 1) * 32767));
                });
            }
        });
    });
    return file;
}

} // namespace standin
