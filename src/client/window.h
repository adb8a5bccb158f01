// The window in which somebody plays on a desktop. It gives the platform what a phone would, and shows what is drawn.
#pragma once
#include "stage/core/ref.h"
#include "stage/device/input.h"
#include "stage/device/services.h"
#include <array>
#include <memory>
#include <vector>

struct SDL_Cursor;
struct SDL_KeyboardEvent;
struct SDL_MouseButtonEvent;
struct SDL_MouseMotionEvent;
struct SDL_TouchFingerEvent;
struct SDL_Window;
union SDL_Event;

namespace client {

class Window {
public:
    // With the context for all that is drawn: open it before anything else is. None where there is no screen.
    static std::unique_ptr<Window> open();
    ~Window();
    Window(const Window&) = delete;

    std::function<void(float degrees)> turnPhone; // to the left

    // Between frames: what the player has done since the last one, and what the client wants of the desktop.
    void listen();
    void show(); // the frame's picture
    bool hidden() const { return m_hidden; }
    bool closed() const { return m_closed; }

private:
    Window(SDL_Window* window, void* context) : m_window(window), m_context(context) {}

    // The phone in the window
    stage::Int2 pixels() const;
    stage::Rect phone() const;
    stage::Vector2 onPhone(float x, float y) const;
    void fitPhone();
    void turn();
    void meetDisplay();

    // The player
    void hear(const SDL_Event& event);
    void move(const SDL_MouseMotionEvent& motion);
    void findPointer();
    void press(const SDL_MouseButtonEvent& event);
    void moveSecondFinger(stage::TouchPhase phase) const;
    void touch(const SDL_TouchFingerEvent& event);
    bool useKey(const SDL_KeyboardEvent& event);
    void press(const SDL_KeyboardEvent& event);
    void takeText();

    // The desktop
    void serve();
    void readClipboard();
    void showPointer();

    SDL_Window* const m_window;
    void* const m_context;
    bool m_closed = false, m_hidden = false, m_focused = true;

    int m_display = -1;
    stage::Int2 m_size; // of the phone, in pixels
    bool m_stands = false;
    std::array<int, 4> m_lying{}; // where the window was before it stood, and its size

    stage::Vector2 m_mouse; // on the phone
    bool m_control = false, m_secondFinger = false;
    std::vector<std::int64_t> m_fingers;                   // as the system names them
    std::shared_ptr<stage::Services::Keyboard> m_keyboard; // of the field into which he writes
    stage::Rect m_caret;

    std::string m_clipboard; // as the desktop has it
    SDL_Cursor* m_cursor = nullptr;
    stage::Asset<stage::SharedAsset> m_pointerImage;
    int m_verticalSync = -1;
};

} // namespace client
