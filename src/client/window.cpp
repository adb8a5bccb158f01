/*
 * Opens the desktop window with its OpenGL context, fits the phone's screen into it and carries
 * wishes between the platform and the desktop. open comes first; then listen, once between frames,
 * calls serve at its start and fitPhone at its end, and show puts the picture on the screen.
 * Screen and services of platform() are the shared state. Members such as m_size, m_clipboard and
 * m_verticalSync remember what was last passed on, so the desktop or the platform is told only of
 * changes.
 */
#include "client/window.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include "stage/core/text.h"
#include "stage/device/platform.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/show.h"
#include "stage/scene/app.h"
#include <SDL2/SDL.h>
#include <algorithm>
#include <utility>

namespace client {

using namespace stage;

namespace {

constexpr Vector2 usualSize{1280, 720};

bool isUpright(Orientation orientation) {
    return orientation == Orientation::portrait || orientation == Orientation::portraitUpsideDown;
}

// Addresses come from games and pages: nothing else is opened by them.
bool isWebAddress(const std::string& address) {
    const std::string start = toLower(address.substr(0, 8));
    return start.starts_with("http://") || start == "https://";
}

// The image is drawn into a target and read back from there, as SDL wants its pixels in memory.
// The answer is null for an image that is too large, and the caller owns the cursor.
SDL_Cursor* cursorOf(const Asset<Texture>& image, Vector2 hotSpot) {
    constexpr int largest = 256; // games choose it
    const int width = image->width(), height = image->height();
    if (std::max(width, height) > largest) return nullptr;
    const auto target = makeAsset<RenderTarget>(width, height);
    CommandList list;
    list.blit(image, target);
    list.execute();
    const auto picture = copyOf(target);
    Bytes pixels; // ours begin with the bottom row
    const std::size_t row = std::size_t(width) * 4;
    // From the last row to the first, since SDL begins at the top: of 32 rows, row 31 is copied
    // first.
    for (int y = height; y-- > 0;) {
        const auto from = picture->bytes().subspan(row * std::size_t(y), row);
        pixels.insert(pixels.end(), from.begin(), from.end());
    }
    // The surface only points into pixels, which must live until the cursor has been made from it.
    SDL_Surface* const surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, int(row), SDL_PIXELFORMAT_RGBA32);
    SDL_Cursor* const cursor = SDL_CreateColorCursor(surface, toInt(hotSpot.x), toInt(hotSpot.y));
    SDL_FreeSurface(surface);
    return cursor;
}

} // namespace

std::unique_ptr<Window> Window::open() {
    // The video driver is chosen while SDL starts, so the hints must stand before
    // SDL_InitSubSystem.
    for (const auto& [hint, value] : {std::pair{SDL_HINT_VIDEODRIVER, "x11,wayland"}, // the others show nothing
                                      {SDL_HINT_VIDEO_X11_FORCE_EGL, "1"},
                                      {SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"},
                                      {SDL_HINT_TOUCH_MOUSE_EVENTS, "0"},
                                      {SDL_HINT_MOUSE_TOUCH_EVENTS, "0"},
                                      {SDL_HINT_IME_SHOW_UI, "1"},
                                      {SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"}})
        SDL_SetHint(hint, value);
    const bool hasScreen = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    if (!hasScreen) return nullptr;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        logWarning("There is no screen: {0}.", SDL_GetError());
        return nullptr;
    }
    // SDL may begin with text input switched on; takeText starts it when a field wants it.
    SDL_StopTextInput();
    // These count only for windows created afterwards.
    for (const auto& [attribute, value] : {std::pair{SDL_GL_CONTEXT_MAJOR_VERSION, 4},
                                           {SDL_GL_CONTEXT_MINOR_VERSION, 5},
                                           {SDL_GL_CONTEXT_PROFILE_MASK, int(SDL_GL_CONTEXT_PROFILE_CORE)},
                                           {SDL_GL_DEPTH_SIZE, 0}})
        SDL_GL_SetAttribute(attribute, value);
    SDL_Rect desk{};
    SDL_GetDisplayUsableBounds(0, &desk);
    // The window takes at most two thirds of the desk's width, and leaves some height for borders.
    // A desk of 1920x1080 gives min(1, 1.36), so 1280x720; one of 3840x2160 gives 2, so 2560x1440.
    const float scale = std::min(float(desk.w) / usualSize.x / 1.5f, float(desk.h) / usualSize.y / 1.1f);
    SDL_Window* const window = SDL_CreateWindow("Sandbox", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                                toInt(usualSize.x * scale), toInt(usualSize.y * scale),
                                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    // The Window owns both before the check, so when the context is missing its destructor cleans
    // up and quits the subsystem.
    std::unique_ptr<Window> opened(new Window(window, window ? SDL_GL_CreateContext(window) : nullptr));
    if (!opened->m_context) throw NotSupported(format("The window cannot be opened: {0}.", SDL_GetError()));
    constexpr int smallest = 160;
    SDL_SetWindowMinimumSize(window, smallest, smallest);
    return opened;
}

Window::~Window() {
    SDL_FreeCursor(m_cursor);
    SDL_GL_DeleteContext(m_context);
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// The phone in the window

Int2 Window::pixels() const {
    Int2 size;
    SDL_GL_GetDrawableSize(m_window, &size.x, &size.y);
    // At least one pixel each way, because others divide by it.
    return max(size, Int2{1, 1});
}

// Its part of the window, in pixels from the lower left corner: all of it, but while one of them stands and the other
// lies.
Rect Window::phone() const {
    const Int2 window = pixels(), picture = platform().screen.size();
    const Vector2 room{float(window.x), float(window.y)}, size{float(picture.x), float(picture.y)};
    // The largest size of the same shape that fits, then centred: a picture of 405x720 in a window
    // of 1280x720 keeps its size and starts at x 438.
    const Vector2 shown = size * std::min(room.x / size.x, room.y / size.y);
    return {std::round((room.x - shown.x) / 2), std::round((room.y - shown.y) / 2), std::round(shown.x),
            std::round(shown.y)};
}

// From parts of the window, from its upper left corner.
Vector2 Window::onPhone(float x, float y) const {
    const Int2 window = pixels();
    const Rect phone = this->phone();
    const Screen& screen = platform().screen;
    // x and y are fractions of the window, and y is turned over because the phone counts from
    // below. At scale 1, with a phone that fills 1280x720, (0.5, 0.25) becomes (640, 540). Points
    // beside the phone give numbers outside its screen.
    return {(x * float(window.x) - phone.x) / phone.width * float(screen.size().x) / screen.scale(),
            ((1 - y) * float(window.y) - phone.y) / phone.height * float(screen.size().y) / screen.scale()};
}

// The phone fills the window, which turns with it. Where that cannot, as one that fills the screen, the phone keeps its
// usual shape.
void Window::fitPhone() {
    meetDisplay();
    const bool upright = isUpright(platform().screen.orientation());
    const bool turns = !(SDL_GetWindowFlags(m_window) & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MAXIMIZED));
    if (turns && m_stands != upright) turn();
    const Int2 window = pixels();
    Vector2 size{float(window.x), float(window.y)};
    // A square window counts as lying. An upright phone in 1280x720 gets the scale 0.5625 and so
    // 405x720.
    if (upright != (window.y > window.x)) {
        const Vector2 shape = upright ? Vector2{usualSize.y, usualSize.x} : usualSize;
        size = shape * std::min(size.x / shape.x, size.y / shape.y);
    }
    const Int2 wanted{toInt(std::round(size.x)), toInt(std::round(size.y))};
    // m_size is set before findPointer, which may move the second finger by it. The pointer is
    // looked up again because a mouse at rest now points to another place on the phone.
    if (std::exchange(m_size, wanted) == wanted) return;
    platform().screen.resize(wanted);
    findPointer();
}

// Upright it fits on the desk, too. Lying again, it is where it was.
void Window::turn() {
    SDL_Rect now{}, desk{};
    SDL_GetWindowPosition(m_window, &now.x, &now.y);
    SDL_GetWindowSize(m_window, &now.w, &now.h);
    SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(m_window), &desk);
    int top = 0, left = 0, bottom = 0, right = 0;
    SDL_GetWindowBordersSize(m_window, &top, &left, &bottom, &right);
    m_stands = !m_stands;
    if (m_stands) {
        m_lying = {now.x, now.y, now.w, now.h};
        const Vector2 room{float(desk.w - left - right), float(desk.h - top - bottom)};
        const Vector2 size{float(std::min(now.w, now.h)), float(std::max(now.w, now.h))};
        // Only ever smaller: where 1024 of height remain between the borders, 1280x720 becomes
        // 576x1024.
        const float scale = std::min({1.f, room.x / size.x, room.y / size.y});
        const SDL_Point middle{now.x + now.w / 2, now.y + now.h / 2};
        now.w = toInt(size.x * scale);
        now.h = toInt(size.y * scale);
        // Keeps the old middle where it can, and the borders, which lie outside this position and
        // size, on the desk.
        now.x = std::clamp(middle.x - now.w / 2, desk.x + left, desk.x + desk.w - right - now.w);
        now.y = std::clamp(middle.y - now.h / 2, desk.y + top, desk.y + desk.h - bottom - now.h);
    } else {
        now = {m_lying[0], m_lying[1], m_lying[2], m_lying[3]};
    }
    SDL_SetWindowSize(m_window, now.w, now.h);
    SDL_SetWindowPosition(m_window, now.x, now.y);
}

void Window::meetDisplay() {
    const int display = SDL_GetWindowDisplayIndex(m_window);
    // m_display starts at -1, so the first call always asks. Later ones do so only when the window
    // has changed displays.
    if (std::exchange(m_display, display) == display) return;
    float dpi = 0;
    SDL_DisplayMode mode{};
    SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr);
    SDL_GetCurrentDisplayMode(display, &mode);
    platform().screen.setDpi(dpi);
    platform().screen.refreshRate = mode.refresh_rate > 0 ? float(mode.refresh_rate) : 60;
}

void Window::show() {
    const Screen& screen = platform().screen;
    // Starting at -1, m_verticalSync differs from both values, so the first picture sets the
    // interval.
    if (std::exchange(m_verticalSync, screen.verticalSync) != screen.verticalSync)
        SDL_GL_SetSwapInterval(screen.verticalSync);
    showIn(phone());
    SDL_GL_SwapWindow(m_window);
}

// The desktop

void Window::serve() {
    Services& services = platform().services;
    // The list is emptied as it is read: each address is tried once, and others than web addresses
    // are dropped.
    for (const std::string& address : std::exchange(services.openedAddresses, {}))
        if (isWebAddress(address)) SDL_OpenURL(address.c_str());
    // Equal means wrong here: keeping the screen on needs the screen saver disabled, and the other
    // way round.
    if (services.keepsScreenOn == bool(SDL_IsScreenSaverEnabled()))
        services.keepsScreenOn ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    if (services.clipboard != m_clipboard) {
        m_clipboard = services.clipboard;
        SDL_SetClipboardText(m_clipboard.c_str());
    }
    showPointer();
}

void Window::readClipboard() {
    char* const text = SDL_GetClipboardText();
    // Both copies are set alike, or serve would send the desktop's own text back to it.
    platform().services.clipboard = m_clipboard = text;
    SDL_free(text);
}

void Window::showPointer() {
    const Screen::PointerImage& wanted = platform().screen.pointerImage;
    SDL_ShowCursor(wanted.shown);
    // Without focus the mouse is let go, even if the game still wants it locked.
    SDL_SetRelativeMouseMode(SDL_bool(wanted.locked && m_focused));
    if (std::exchange(m_pointerImage, wanted.image) == wanted.image) return;
    SDL_FreeCursor(std::exchange(m_cursor, nullptr));
    if (const auto image = wanted.image.as<Texture>()) m_cursor = cursorOf(image, wanted.hotSpot);
    // The desktop's own pointer serves where there is no image, or cursorOf gave none.
    SDL_SetCursor(m_cursor ? m_cursor : SDL_GetDefaultCursor());
}

} // namespace client
