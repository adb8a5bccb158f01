// A desktop that nobody sees, with an X server of its own. What is done there comes to the window as from a person.
#pragma once
#include "stage/core/maths.h"
#include <functional>
#include <string>
#include <sys/types.h>
#include <vector>

class Desk {
public:
    Desk(); // the window that is opened next is the desk's only one
    ~Desk();
    Desk(const Desk&) = delete;

    void act(const std::string& words) const; // for xdotool, such as "mousemove 30 20 click 1"
    // Another program copies, and is given what was copied; meanwhile the window has to answer.
    void copy(const std::string& text) const;
    std::string paste(const std::function<void()>& meanwhile) const;
    // By the buttons of its frame.
    void closeWindow() const;
    void hideWindow(bool hidden);

    struct Picture {
        stage::Int2 size;
        std::vector<stage::Color> pixels; // from the lower left corner
    };
    Picture seen() const;          // of the window; empty while there is none
    stage::Vector2 corner() const; // of the window, on the desk
    struct Pointer {
        stage::Int2 size, hotSpot;
        std::vector<std::uint32_t> picture; // from the upper left corner, as 0xaarrggbb
    };
    Pointer pointer() const;

private:
    unsigned long window() const;

    pid_t m_server;
    void* m_display;
    unsigned long m_hidden = 0;
};
