/*
 * Runs a virtual X server as a child process and plays the person and the other programs in front
 * of it. The constructor learns the display's number through a pipe and writes it to DISPLAY, so a
 * Desk has to exist before the window under test opens. Looking at the window goes through an Xlib
 * connection of its own, while input and clipboard go through shell commands that find the server
 * by DISPLAY. The window is looked up anew for each look, as it may have been closed or replaced.
 */
#include "desk.h"
#include "stage/core/error.h"
#include "stage/core/text.h"
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xfixes.h>
#include <X11/keysym.h>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// The header keeps a void pointer, so Xlib's names and macros do not spread to those who include
// it.
Display* asDisplay(void* display) { return static_cast<Display*>(display); }

// Waits until the command has ended. The status is not 0 either when it fails or when no shell
// could be started.
void run(const std::string& command) {
    if (std::system(command.c_str()) != 0) throw stage::Error(command + " failed");
}

} // namespace

// The desktop's message bus keeps some memory until the program ends.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }

// It chooses a free number, and says which once it is ready.
Desk::Desk() {
    // The server writes to ends[1], the test reads from ends[0].
    int ends[2];
    if (::pipe(ends) != 0) throw stage::Error("no pipe");
    m_server = ::fork();
    if (m_server == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGKILL); // also when the test crashes
        // The server wants the descriptor as text. It stays open across exec, as pipe() does not
        // mark it to be closed.
        const std::string number = std::to_string(ends[1]);
        ::execlp("Xvfb", "Xvfb", "-displayfd", number.c_str(), "-screen", "0", "640x480x24", "-nolisten", "tcp",
                 "-noreset", nullptr);
        ::_exit(127);
    }
    ::close(ends[1]);
    // Reading blocks until the server is ready: "99\n" makes ":99". The writing end was closed on
    // this side, so a server that dies early gives an end of file here instead of a wait without
    // end.
    std::string name = ":";
    for (char digit; ::read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
    ::close(ends[0]);
    ::setenv("DISPLAY", name.c_str(), 1);
    ::unsetenv("WAYLAND_DISPLAY");
    m_display = XOpenDisplay(name.c_str());
    if (!m_display) throw stage::Error("no X server");
    // Keys for some letters more, on codes that nothing has.
    int code = 200;
    // X writes a Unicode letter as 0x1000000 plus its code point: 雨, U+96E8, becomes 0x10096E8.
    // The three go to the codes 200, 201 and 202.
    for (KeySym letter : {KeySym(0x1000000 | U'雨'), KeySym(0x1000000 | U'桐'), KeySym(XK_eacute)})
        XChangeKeyboardMapping(asDisplay(m_display), code++, 1, &letter, 1);
    // Xlib collects requests; without this the new keys might not have reached the server when
    // xdotool types.
    XFlush(asDisplay(m_display));
}

Desk::~Desk() {
    // Before the server goes, since Xlib ends the whole program when it finds its connection
    // broken.
    XCloseDisplay(asDisplay(m_display));
    ::kill(m_server, SIGTERM);
    ::waitpid(m_server, nullptr, 0);
}

unsigned long Desk::window() const {
    Display* const display = asDisplay(m_display);
    ::Window root, parent, *windows = nullptr, found = 0;
    unsigned count = 0;
    XQueryTree(display, DefaultRootWindow(display), &root, &parent, &windows, &count);
    // XQueryTree lists from the lowest window to the topmost, so the last viewable one wins. It is
    // 0 when none is shown.
    for (unsigned i = 0; i < count; ++i) {
        XWindowAttributes about;
        if (XGetWindowAttributes(display, windows[i], &about) && about.map_state == IsViewable) found = windows[i];
    }
    if (windows) XFree(windows);
    return found;
}

stage::Vector2 Desk::corner() const {
    // Needs a window that is shown. Its parent is the root, so x and y are already places on the
    // desk.
    XWindowAttributes about;
    XGetWindowAttributes(asDisplay(m_display), window(), &about);
    return {float(about.x), float(about.y)};
}

Desk::Picture Desk::seen() const {
    Display* const display = asDisplay(m_display);
    const ::Window shown = window();
    XWindowAttributes about;
    if (!shown || !XGetWindowAttributes(display, shown, &about)) return {};
    XImage* const image =
        XGetImage(display, shown, 0, 0, unsigned(about.width), unsigned(about.height), AllPlanes, ZPixmap);
    if (!image) return {};
    Picture picture{{about.width, about.height}, {}};
    // X counts rows downwards, the picture starts at the lower left: a height of 3 gives the rows
    // 2, 1, 0.
    for (int y = about.height; y-- > 0;)
        for (int x = 0; x < about.width; ++x) {
            const unsigned long pixel = XGetPixel(image, x, y);
            // The shift comes before the mask: 0xff8000 gives 255, 128 and 0, hence 1, about 0.5
            // and 0.
            const auto channel = [&](int bits) { return float(pixel >> bits & 255) / 255; };
            picture.pixels.push_back({channel(16), channel(8), channel(0), 1});
        }
    XDestroyImage(image);
    return picture;
}

Desk::Pointer Desk::pointer() const {
    XFixesCursorImage* const image = XFixesGetCursorImage(asDisplay(m_display));
    // XFixes keeps each pixel in an unsigned long, of which the lower 32 bits count. The vector
    // copies and narrows them before the image is freed.
    const auto size = std::size_t(image->width) * image->height;
    const Pointer pointer{
        {image->width, image->height}, {image->xhot, image->yhot}, {image->pixels, image->pixels + size}};
    XFree(image);
    return pointer;
}

void Desk::act(const std::string& words) const { run("xdotool " + words); }

// The text stands in single quotes, so it must not contain one. As an argument of %s its percent
// signs and backslashes stay as they are.
void Desk::copy(const std::string& text) const { run("printf %s '" + text + "' | xclip -selection clipboard"); }

std::string Desk::paste(const std::function<void()>& meanwhile) const {
    // Runs in another thread, because xclip waits for the owner of the clipboard. If that is the
    // window under test, it can answer only while meanwhile() keeps it going.
    auto text = std::async([] {
        std::string text;
        FILE* const program = ::popen("xclip -selection clipboard -o", "r");
        // An int, so that the byte 0xff is not taken for EOF.
        for (int letter; (letter = std::fgetc(program)) != EOF;) text += char(letter);
        ::pclose(program);
        return text;
    });
    while (text.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) meanwhile();
    return text.get();
}

void Desk::hideWindow(bool hidden) {
    Display* const display = asDisplay(m_display);
    // A hidden window is no longer viewable, and window() would not find it. So it is remembered
    // here, and showing it needs an earlier hiding.
    if (hidden) m_hidden = window();
    hidden ? XUnmapWindow(display, m_hidden) : XMapWindow(display, m_hidden);
    XFlush(display);
}

void Desk::closeWindow() const {
    Display* const display = asDisplay(m_display);
    // Says what a window manager says when its close button is pressed. The window is only asked:
    // whether it closes is up to the program that owns it.
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window();
    event.xclient.message_type = XInternAtom(display, "WM_PROTOCOLS", False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = long(XInternAtom(display, "WM_DELETE_WINDOW", False));
    XSendEvent(display, event.xclient.window, False, NoEventMask, &event);
    XFlush(display);
}
