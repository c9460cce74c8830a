#pragma once

#include "window/Events.h"

// Screens, windows and their events. Everything here runs on the main thread.
// Where there is no display, one made-up screen of 1280 x 720 stands in, and windows are there but show nothing.
namespace platform {

struct VideoMode {
    int width;
    int height;
    int refreshRate; // Hz
    int redBits, greenBits, blueBits;
};

struct Area { // points of the desktop, y downwards
    int x, y, width, height;
};

const int MAX_SCREENS = 16;

// Looks for the screens anew, the main one first. Waits up to 10 seconds while there is none.
void open();
bool hasDisplay();

int numScreens();
const char *screenName(int screen); // "" when there is no such screen
bool currentVideoMode(int screen, VideoMode &outMode);
int videoModes(int screen, VideoMode **outModes); // smallest first; the caller frees the array
bool screenArea(int screen, Area &outArea);
bool usableScreenArea(int screen, Area &outArea); // without the desktop's own bars
int screenUnderMouse();

class Window {
public:
    // In the middle of the main screen, with a title bar; or, with a mode and a screen, borderless over that screen.
    // Made hidden. Null when it cannot be made.
    static Window *create(int width, int height, const char *title, int screen = -1, const VideoMode *mode = nullptr);
    static void destroy(Window *window); // null is fine

    void show(bool activate);
    void hide();
    void lower(); // behind all other windows
    void minimise();
    void setBorder(bool on);
    void setOpacity(float opacity);
    void setFullScreen(bool on);         // over the whole screen it is on; takes a moment, see WindowEvent
    void setPosition(int x, int y);      // of the picture's top left corner, in points
    void setSize(int width, int height); // of the picture, in points

    Area area() const; // of the picture, in points
    void sizeInPixels(int &outWidth, int &outHeight) const;
    float scale() const; // pixels per point
    int screen() const;
    int maxFramesPerSecond() const; // of the screen it is on
    bool isShown() const;
    bool isOccluded() const; // shown or not, nobody can see it
    bool isFullScreen() const;
    bool hasFocus() const;

    // Places of the mouse are pixels of the picture.
    bool cursorPosition(float &outX, float &outY) const; // false while it is outside
    void setCursorPosition(float x, float y);
    // Captured, the cursor is hidden and stays; only the deltas of INPUT_MOUSE_MOVED tell of the mouse.
    void setCursorCaptured(bool on);
    void setCursorVisible(bool on);

protected:
    Window() = default;
    ~Window() = default;
};

void setInputHandler(void (*handler)(int kind, void *event)); // event: InputEvent; null removes the handler
void setWindowHandler(void (*handler)(WindowEvent event, Window *window));

// Passes everything that happened to the handlers; with a timeout above 0 it first waits that many seconds for
// something to happen.
void pollEvents(double timeout);

double time(); // seconds, never going back

} // namespace platform
