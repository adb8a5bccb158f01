// The client's frames, each at its time, and what the user wants of all games.
#pragma once
#include "client/demo/host_shell.h"
#include "client/options.h"
#include <chrono>

namespace client {

class Frames {
public:
    Frames(stage::App& app, const Options& options, stage::Ref<HostShell> phone)
        : m_app(app)
        , m_options(options)
        , m_phone(std::move(phone)) {}

    void wait(); // until it is time for the next one
    void next();
    bool played() const { return m_played; }
    bool waitsForScreen = false; // whoever shows them

    // Whether the user has ended the program by a signal; from `heedSignals` on that waits for whoever asks.
    static void heedSignals();
    static bool stopped();

private:
    void beginGame() const;

    stage::App& m_app;
    const Options& m_options;
    const stage::Ref<HostShell> m_phone;
    double m_seconds = 0; // of the next one
    std::string m_game;   // that runs; empty for none
    bool m_played = false;
    std::chrono::steady_clock::time_point m_last = std::chrono::steady_clock::now();
};

} // namespace client
