// What the player does at the window: mouse, fingers and keys.
#include "client/window.h"
#include "stage/device/platform.h"
#include "stage/scene/app.h"
#include <SDL2/SDL.h>
#include <algorithm>
#include <utility>

namespace client {

using namespace stage;

namespace {

// Numbers beyond those of characters, and the keys of the number pad by what is on them.
constexpr std::pair<SDL_Keycode, Key> otherKeys[] = {
    {SDLK_UP, Key::up},
    {SDLK_DOWN, Key::down},
    {SDLK_RIGHT, Key::right},
    {SDLK_LEFT, Key::left},
    {SDLK_INSERT, Key::insert},
    {SDLK_HOME, Key::home},
    {SDLK_END, Key::end},
    {SDLK_PAGEUP, Key::pageUp},
    {SDLK_PAGEDOWN, Key::pageDown},
    {SDLK_RSHIFT, Key::rightShift},
    {SDLK_LSHIFT, Key::leftShift},
    {SDLK_RCTRL, Key::rightControl},
    {SDLK_LCTRL, Key::leftControl},
    {SDLK_RALT, Key::rightAlt},
    {SDLK_LALT, Key::leftAlt},
    {SDLK_KP_ENTER, Key::enter},
    {SDLK_KP_0, Key('0')},
    {SDLK_KP_PERIOD, Key('.')},
    {SDLK_KP_PLUS, Key('+')},
    {SDLK_KP_MINUS, Key('-')},
    {SDLK_KP_MULTIPLY, Key('*')},
    {SDLK_KP_DIVIDE, Key('/')},
};

// By what it writes, as everybody names it. Where that is no Latin letter, by its place.
std::optional<Key> keyOf(const SDL_Keysym& key) {
    const auto inRow = [](auto code, auto first, auto last, int name) {
        return code >= first && code <= last ? std::optional(Key(name + code - first)) : std::nullopt;
    };
    for (const auto& [code, name] : otherKeys)
        if (code == key.sym) return name;
    if (const auto name = inRow(key.sym, SDLK_F1, SDLK_F12, int(Key::f1))) return name;
    if (const auto name = inRow(key.sym, SDLK_KP_1, SDLK_KP_9, '1')) return name;
    if (key.sym > 0 && key.sym <= int(Key::remove)) return Key(key.sym);
    return inRow(key.scancode, SDL_SCANCODE_A, SDL_SCANCODE_Z, 'a');
}

} // namespace

void Window::listen() {
    constexpr int nap = 100; // milliseconds
    App& app = App::current();
    serve();
    takeText(); // first: he may have clicked on a field, and written on
    if (m_hidden && app.paused()) SDL_WaitEventTimeout(nullptr, nap);
    if (platform().screen.pointerImage.locked) m_mouse = platform().input.pointer() / platform().screen.scale();
    for (SDL_Event event; SDL_PollEvent(&event);) hear(event);

    const Uint32 state = SDL_GetWindowFlags(m_window);
    const bool hidden = state & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED), focused = state & SDL_WINDOW_INPUT_FOCUS;
    if (std::exchange(m_hidden, hidden) != hidden) app.setPaused(hidden);
    if (std::exchange(m_focused, focused) != focused) app.setFocused(focused);
    fitPhone();
}

void Window::hear(const SDL_Event& event) {
    Input& input = platform().input;
    switch (event.type) {
    case SDL_QUIT:
        m_closed = true;
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) readClipboard();
        if (event.window.event == SDL_WINDOWEVENT_LEAVE || event.window.event == SDL_WINDOWEVENT_MOVED ||
            event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            findPointer();
        break;
    case SDL_MOUSEMOTION:
        move(event.motion);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        press(event.button);
        break;
    case SDL_MOUSEWHEEL:
        input.turnWheel(event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -event.wheel.preciseY : event.wheel.preciseY);
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        touch(event.tfinger);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (!useKey(event.key)) press(event.key);
        break;
    case SDL_TEXTEDITING:
        input.compose(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT:
        input.compose(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_TEXTINPUT:
        input.compose("");
        input.type(event.text.text);
        break;
    case SDL_CLIPBOARDUPDATE:
        readClipboard();
        break;
    }
}

// Where it is locked, the phone keeps it in the middle.
void Window::move(const SDL_MouseMotionEvent& motion) {
    int width = 1, height = 1;
    SDL_GetWindowSize(m_window, &width, &height);
    const auto point = [&](int x, int y) {
        return onPhone((float(x) + 0.5f) / float(width), (float(y) + 0.5f) / float(height));
    };
    m_mouse = SDL_GetRelativeMouseMode() ? m_mouse + point(motion.xrel, motion.yrel) - point(0, 0)
                                         : point(motion.x, motion.y);
    platform().input.movePointer(m_mouse);
    if (m_secondFinger) moveSecondFinger(TouchPhase::moved);
}

// No motion tells where it is once it has left, or the window has moved below it: a place would stay lit there, or the
// next click go astray.
void Window::findPointer() {
    SDL_MouseMotionEvent motion{};
    int left = 0, top = 0;
    SDL_GetGlobalMouseState(&motion.x, &motion.y);
    SDL_GetWindowPosition(m_window, &left, &top);
    motion.x -= left;
    motion.y -= top;
    if (!SDL_GetRelativeMouseMode()) move(motion);
}

void Window::press(const SDL_MouseButtonEvent& event) {
    constexpr std::pair<int, Key> buttons[] = {{SDL_BUTTON_LEFT, Key::leftButton},
                                               {SDL_BUTTON_RIGHT, Key::rightButton},
                                               {SDL_BUTTON_MIDDLE, Key::middleButton}};
    const auto button = std::ranges::find(buttons, event.button, &std::pair<int, Key>::first);
    if (button == std::end(buttons)) return;
    const bool down = event.state == SDL_PRESSED;
    down ? platform().input.press(button->second) : platform().input.release(button->second);
    if (event.button != SDL_BUTTON_LEFT || !(down ? m_control : m_secondFinger)) return;
    m_secondFinger = down;
    moveSecondFinger(down ? TouchPhase::began : TouchPhase::ended);
}

// For gestures with two: it moves as in a mirror.
void Window::moveSecondFinger(TouchPhase phase) const {
    const Vector2 size{float(m_size.x), float(m_size.y)};
    platform().input.touch({.position = size - m_mouse, .phase = phase, .fingerId = 1});
}

// The first two numbers are those of the mouse's.
void Window::touch(const SDL_TouchFingerEvent& event) {
    constexpr std::int64_t lifted = -1;
    constexpr int first = 2;
    if (SDL_GetTouchDeviceType(event.touchId) != SDL_TOUCH_DEVICE_DIRECT) return;
    auto finger = std::ranges::find(m_fingers, event.fingerId);
    if (finger == m_fingers.end()) finger = std::ranges::find(m_fingers, lifted);
    if (finger == m_fingers.end()) finger = m_fingers.insert(finger, lifted);
    *finger = event.type == SDL_FINGERUP ? lifted : event.fingerId;
    const TouchPhase phase = event.type == SDL_FINGERUP     ? TouchPhase::ended
                             : event.type == SDL_FINGERDOWN ? TouchPhase::began
                                                            : TouchPhase::moved;
    platform().input.touch({.position = onPhone(event.x, event.y),
                            .phase = phase,
                            .fingerId = first + int(finger - m_fingers.begin()),
                            .pressure = event.pressure});
}

// Those of the window itself.
bool Window::useKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    if (key != SDLK_F9 && key != SDLK_F10 && key != SDLK_F11) return false;
    if (event.type == SDL_KEYUP || event.repeat) return true;
    constexpr float quarter = 90;
    if (key == SDLK_F11)
        SDL_SetWindowFullscreen(
            m_window, SDL_GetWindowFlags(m_window) & SDL_WINDOW_FULLSCREEN ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    else if (turnPhone)
        turnPhone(key == SDLK_F9 ? quarter : -quarter);
    return true;
}

void Window::press(const SDL_KeyboardEvent& event) {
    Input& input = platform().input;
    m_control = event.keysym.mod & KMOD_CTRL;
    const auto key = keyOf(event.keysym);
    if (!key) return;
    if (event.type == SDL_KEYUP) return input.release(*key);
    if (m_keyboard) {
        if (key == Key::backspace) return input.type("\b");
        if (key == Key::enter) return input.type("\n");
        // Letters come as texts alone: each press takes a frame, and whoever writes is faster than some devices.
        if (!m_control && *key >= Key::space && *key < Key::remove) return;
        if (m_control) readClipboard(); // not every desktop says when it changes
        // An arrow that is held moves the caret on; to games that is one press. Each takes frames, and those that a
        // long one has collected would go on after it.
        if (event.repeat && SDL_HasEvent(SDL_KEYDOWN)) return;
        if (event.repeat && input.held(*key) && !input.wentDown(*key)) input.release(*key);
    }
    input.press(*key);
}

// Input methods and accents would take keys from games: they work while a field wants them, beside its caret.
void Window::takeText() {
    const auto& wanted = platform().services.keyboard;
    if (std::exchange(m_keyboard, wanted) != wanted) {
        SDL_StopTextInput();
        platform().input.compose(""); // what was not written yet is not for the next field
        if (wanted) SDL_StartTextInput();
    }
    if (!wanted || std::exchange(m_caret, wanted->place) == wanted->place) return;
    int width = 0, height = 0;
    SDL_GetWindowSize(m_window, &width, &height);
    const Int2 window = pixels(), picture = platform().screen.size();
    const Rect phone = this->phone(), &place = wanted->place;
    const auto x = [&](float x) {
        return toInt((phone.x + x / float(picture.x) * phone.width) * float(width) / float(window.x));
    };
    const auto y = [&](float y) {
        return height - toInt((phone.y + y / float(picture.y) * phone.height) * float(height) / float(window.y));
    };
    const SDL_Rect caret{x(place.x), y(place.max().y), x(place.max().x) - x(place.x), y(place.y) - y(place.max().y)};
    SDL_SetTextInputRect(&caret);
}

} // namespace client
