/*
 * Turns the window's input events into state that a frame can read. psInputEvent sorts them:
 * window shortcuts are consumed, other keys go on to the skeleton, for which KeyboardHandler
 * writes CPad::TempKeyState, and mouse events change the one static mouse record. A press and
 * release between two frames still counts, because it is kept until psKeysWereSeen, which
 * therefore has to run after the frame has read keys and buttons. Movement and scrolling are used
 * up by whoever takes them.
 */
#include "core/input/Pad.h"
#include "core/menu/MenuState.h"
#include "skel/KeyCodes.h"
#include "skel/PlatformShell.h"
#include "skel/PsGlobal.h"
#include "skel/Skeleton.h"

#include <algorithm>
#include <array>

// Keys and mouse, from the window's events to what the pads read once a frame.

using namespace platform;

static struct {
    eCursorMode mode;
    double x, y;
    bool isOverWindow;
    bool buttons[5];
    bool wasPressed[5]; // since a frame looked at them: a short click counts too
    float scroll;
} mouse;

// ---------------------------------------------------------------- keys

// Game key of each place on the keyboard; letters, digits and signs as an American keyboard shows them.
static int gameKey(int key) {
    static const struct {
        int key, code;
    } table[] = {
        { KEY_A, 'A' },
        { KEY_B, 'B' },
        { KEY_C, 'C' },
        { KEY_D, 'D' },
        { KEY_E, 'E' },
        { KEY_F, 'F' },
        { KEY_G, 'G' },
        { KEY_H, 'H' },
        { KEY_I, 'I' },
        { KEY_J, 'J' },
        { KEY_K, 'K' },
        { KEY_L, 'L' },
        { KEY_M, 'M' },
        { KEY_N, 'N' },
        { KEY_O, 'O' },
        { KEY_P, 'P' },
        { KEY_Q, 'Q' },
        { KEY_R, 'R' },
        { KEY_S, 'S' },
        { KEY_T, 'T' },
        { KEY_U, 'U' },
        { KEY_V, 'V' },
        { KEY_W, 'W' },
        { KEY_X, 'X' },
        { KEY_Y, 'Y' },
        { KEY_Z, 'Z' },
        { KEY_0, '0' },
        { KEY_1, '1' },
        { KEY_2, '2' },
        { KEY_3, '3' },
        { KEY_4, '4' },
        { KEY_5, '5' },
        { KEY_6, '6' },
        { KEY_7, '7' },
        { KEY_8, '8' },
        { KEY_9, '9' },
        { KEY_SPACE, ' ' },
        { KEY_MINUS, '-' },
        { KEY_EQUALS, '=' },
        { KEY_LEFT_BRACKET, '[' },
        { KEY_RIGHT_BRACKET, ']' },
        { KEY_BACKSLASH, '\\' },
        { KEY_SEMICOLON, ';' },
        { KEY_QUOTE, '\'' },
        { KEY_GRAVE, '`' },
        { KEY_COMMA, ',' },
        { KEY_PERIOD, '.' },
        { KEY_SLASH, '/' },
        { KEY_NON_US_BACKSLASH, '<' },
#define KEY(name, state, text, number, device, script) { KEY_##device, rs##name },
#include "skel/Keys.inc"
#undef KEY
    };
    // Built once, on the first call. Places without a row stay -1, the same answer as for a key
    // out of range, and if two rows name one place the later one wins.
    static int codes[NUM_KEYS];
    static const bool filled = [] {
        std::fill(std::begin(codes), std::end(codes), -1);
        for(const auto &row : table)
            if(row.key != KEY_UNKNOWN)
                codes[row.key] = row.code;
        return true;
    }();
    return filled && key >= 0 && key < NUM_KEYS ? codes[key] : -1;
}

// Keys that no frame has seen yet, and whether they are up again. A full list loses nothing but the shortest taps.
static struct Tap {
    int16_t *field;
    bool isOver;
} taps[16];
static int numTaps;

// SHIFT is worked out anew after each write, so letting go of one shift key leaves it at 255 while
// the other is still down.
static void setKey(int16_t *field, bool isDown) {
    *field = isDown ? 255 : 0;
    CPad::TempKeyState.SHIFT = CPad::TempKeyState.LSHIFT || CPad::TempKeyState.RSHIFT ? 255 : 0;
}

// A first press is written at once and listed as a tap. If its release comes before
// psKeysWereSeen, only isOver is set and the field stays 255, so the frame still finds the key
// down. Pressed again in that time, isOver goes back to false and the key stays held. Once the
// list has been emptied, a release is written directly.
static RsEventStatus KeyboardHandler(int32_t, void *param) {
    const InputEvent &event = *static_cast<InputEvent *>(param);
    int16_t *const field = CPad::TempKeyState.Find(gameKey(event.key));
    if(!field)
        return rsEVENTNOTPROCESSED;
    Tap *const end = taps + numTaps;
    Tap *const tap = std::find_if(taps, end, [field](const Tap &known) { return known.field == field; });
    if(tap != end)
        tap->isOver = !event.down;
    else if(event.down && !*field && numTaps < int(std::size(taps)))
        taps[numTaps++] = { field, false };
    // A tap added just above still has tap == end, but it is a press and is written anyway. Only
    // the release of a key listed earlier is held back here.
    if(event.down || tap == end)
        setKey(field, event.down);
    return rsEVENTPROCESSED;
}

// Carries out the releases that were held back. Keys still down merely leave the list and keep
// their 255 until their own release arrives.
void psKeysWereSeen() {
    for(int i = 0; i < numTaps; i++)
        if(taps[i].isOver)
            setKey(taps[i].field, false);
    numTaps = 0;
    std::fill(std::begin(mouse.wasPressed), std::end(mouse.wasPressed), false);
}

static RsEventStatus PadHandler(int32_t, void *) { return rsEVENTNOTPROCESSED; } // controllers are asked once a frame

bool AttachInputDevices() {
    RsInputDeviceAttach(rsKEYBOARD, KeyboardHandler);
    RsInputDeviceAttach(rsPAD, PadHandler);
    return true;
}

// ---------------------------------------------------------------- events

// What every window of this system understands, and a game over the whole screen must do by itself.
static bool isWindowShortcut(const InputEvent &event) {
    const bool withAlt = event.modifiers & MODIFIER_ALT;
    const bool quits = withAlt && event.key == KEY_F4, minimises = withAlt && event.key == KEY_F9;
    const bool changesSize = event.key == KEY_F11 || (withAlt && event.key == KEY_RETURN);
    if(psIsAutomationActive() || !(quits || minimises || changesSize))
        return false;
    // Releases and repeats of a shortcut are swallowed without acting, so holding F11 switches the
    // size once and the game sees none of it.
    if(!event.down || event.repeat)
        return true;
    if(quits)
        gbQuitRequested = true;
    else if(psWindow() && minimises)
        psWindow()->minimise();
    else if(psWindow())
        psWindow()->setFullScreen(!psWindow()->isFullScreen());
    return true;
}

// The picture may be smaller than the window that shows it.
static float picturePerWindow() {
    int32_t width, height;
    psGetWindowSize(&width, &height);
    // With a picture 1280 wide in a window 2560 wide this is 0.5, so a pointer at 800 becomes 400.
    // The fallback of 1 avoids dividing by zero, here and in psSetCursorPos, which divides by the
    // result.
    return width > 0 && RsGlobal.maximumWidth > 0 ? float(RsGlobal.maximumWidth) / float(width) : 1.0f;
}

void psInputEvent(int kind, void *payload) {
    const InputEvent *event = static_cast<InputEvent *>(payload);
    if(kind == INPUT_KEY && isWindowShortcut(*event))
        return;
    switch(kind) {
    case INPUT_KEY:
    case INPUT_MODIFIERS: RsKeyboardEventHandler(kind, payload); break;
    case INPUT_MOUSE_BUTTON:
        if(event->button >= 0 && event->button < int(std::size(mouse.buttons))) {
            mouse.buttons[event->button] = event->down;
            // A release must not clear this, or a click that fits between two frames would vanish;
            // psKeysWereSeen does.
            mouse.wasPressed[event->button] |= event->down;
        }
        break;
    case INPUT_MOUSE_MOVED:
        // While captured, the position is a running sum of raw steps, with no limits and no
        // scaling; otherwise it is a place in the picture.
        if(mouse.mode == CURSOR_CAPTURED) {
            mouse.x += event->deltaX;
            mouse.y += event->deltaY;
        } else {
            mouse.x = event->x * picturePerWindow();
            mouse.y = event->y * picturePerWindow();
        }
        mouse.isOverWindow = true;
        break;
    case INPUT_SCROLL: mouse.scroll += event->deltaY; break;
    case INPUT_MOUSE_ENTERED: mouse.isOverWindow = true; break;
    case INPUT_MOUSE_EXITED: mouse.isOverWindow = false; break;
    default: break;
    }
}

// Wiping the record also forgets mode and position, so the position is fetched from the window
// again and the mode set last.
void psResetInput() {
    mouse = {};
    numTaps = 0;
    CPad::TempKeyState.Clear();
    float x, y;
    if(psWindow() && psWindow()->cursorPosition(x, y)) {
        mouse.x = x * picturePerWindow();
        mouse.y = y * picturePerWindow();
        mouse.isOverWindow = true;
    }
    psSetCursorMode(CURSOR_MENU);
}

// ---------------------------------------------------------------- mouse

void psSetCursorMode(eCursorMode mode) {
    // Kept even without a window or under automation, since how movement is counted depends on it.
    mouse.mode = mode;
    if(!psWindow() || psIsAutomationActive())
        return;
    psWindow()->setCursorCaptured(mode == CURSOR_CAPTURED);
    // CURSOR_MENU is neither captured nor visible: the system's pointer is hidden but free to
    // move.
    psWindow()->setCursorVisible(mode == CURSOR_SYSTEM);
}

eCursorMode psGetCursorMode() { return mouse.mode; }

// Asks the window only when the mode changes. A CURSOR_SYSTEM set elsewhere lasts until the next
// call.
void psUpdateCursor() {
    const bool isPlaying = (gGameState == GS_PLAYING_GAME || gbModelViewer) && !MenuState.m_bMenuActive;
    const eCursorMode wanted = isPlaying ? CURSOR_CAPTURED : CURSOR_MENU;
    if(mouse.mode != wanted)
        psSetCursorMode(wanted);
}

// Both values are written even when the result is false, which means the pointer is outside the
// window and not captured.
bool psGetCursorPos(double *x, double *y) {
    *x = mouse.x;
    *y = mouse.y;
    return mouse.isOverWindow || mouse.mode == CURSOR_CAPTURED;
}

void psSetCursorPos(float x, float y) {
    mouse.x = x;
    mouse.y = y;
    if(mouse.mode != CURSOR_CAPTURED && psWindow() && psWindow()->hasFocus() && !psIsAutomationActive())
        psWindow()->setCursorPosition(x / picturePerWindow(), y / picturePerWindow());
}

// Moving the last position along keeps this jump from being reported as movement by
// psTakeMouseMovement.
void psMouseSetPos(float x, float y) {
    psSetCursorPos(x, y);
    PsGlobal.lastMousePosX = x;
    PsGlobal.lastMousePosY = y;
}

// Gives the distance since the previous successful call: from 100 to 130 is 30, and asking again
// at once gives 0. On false the outputs are untouched and the old position is kept.
bool psTakeMouseMovement(float *outX, float *outY) {
    static bool isPrimed; // the first place is no movement
    double x, y;
    if(!psGetCursorPos(&x, &y))
        return false;
    *outX = isPrimed ? float(x - PsGlobal.lastMousePosX) : 0.0f;
    *outY = isPrimed ? float(y - PsGlobal.lastMousePosY) : 0.0f;
    PsGlobal.lastMousePosX = x;
    PsGlobal.lastMousePosY = y;
    isPrimed = true;
    return true;
}

bool psGetMouseButton(int button) {
    return button >= 0 && button < int(std::size(mouse.buttons)) && (mouse.buttons[button] || mouse.wasPressed[button]);
}

// Adds up what came since the last call, so steps of 1, 1 and -0.5 give 1.5, and then starts from
// 0.
float psTakeScroll() {
    const float scroll = mouse.scroll;
    mouse.scroll = 0.0f;
    return scroll;
}
