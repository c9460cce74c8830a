// How the debug menu looks, and how hands reach it. The tree itself is in debugmenu.cpp.

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/input/ControllerConfig.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "extras/debugmenu/debugmenu.h"
#include "fakerw/Rt.h"
#include "fakerw/Rw.h"
#include "rw/RwHelper.h"
#include "skel/KeyCodes.h"

#include <algorithm>
#include <array>
#include <cstring>

// The values index fontColours, fontStyles and the names in DebugMenuInit, so all of these keep
// one order.
enum MenuFont { MENUFONT_NORMAL, MENUFONT_SEL_ACTIVE, MENUFONT_SEL_INACTIVE, MENUFONT_MOUSE, NUM_MENUFONTS };

// A background with alpha 0 lets the picture through. The active selection and the entry under the
// mouse have a solid one and so stand out as bars.
static const struct {
    RwRGBA foreground, background;
} fontColours[] = {
    { { 255, 255, 255, 255 }, { 255, 255, 255, 0 } },
    { { 200, 200, 200, 255 }, { 132, 132, 132, 255 } },
    { { 200, 200, 200, 255 }, { 200, 200, 200, 0 } },
    { { 255, 255, 255, 255 }, { 132, 132, 132, 255 } },
};
static_assert(std::size(fontColours) == NUM_MENUFONTS);

static const int ROW_GAP = 4;
static const int COLUMN_GAP = 10;
static const int ARROW_SPACE = 18; // above the first row and below the last one
static const int LEAST_WIDTH = 100;

static const int CURSOR_SIZE = 16;
static const int ARROW_WIDTH = 32, ARROW_HEIGHT = 16;

static RtCharset *fontStyles[NUM_MENUFONTS];
static RtCharsetDesc fontDesc;
static RwRaster *cursor, *arrow;
// These are independent: the menu can be open while its letters or pictures could not be made, and
// then nothing is drawn.
static bool isInitialised, isOpen;

static Menu *activeMenu = &toplevel;  // the keys go here
static Menu *deepestMenu = &toplevel; // that is shown

static float mouseX, mouseY;
static int screenWidth = 640, screenHeight = 480;

// What lies under the mouse. The arrows of a menu that is too long count as entries of their own.
static Menu *mouseOverMenu;
// Found after drawing, so Menu::draw shows the mark one frame later. It may be null while
// mouseOverMenu is not, between rows for example.
static MenuEntry *mouseOverEntry;
static MenuEntry scrollUpEntry("SCROLLUP"), scrollDownEntry("SCROLLDOWN");

// Takes null too, so callers can pass the selected entry of an empty menu.
static Menu *SubmenuOf(MenuEntry *entry) {
    return entry && entry->kind == MENUENTRY_SUB ? static_cast<MenuEntry_Sub *>(entry)->submenu : nullptr;
}

// ---------------------------------------------------------------- letters and pictures

struct TextSize {
    int w, h;
};

static int fontGetLen(int letters) { return letters * fontDesc.width; }

static TextSize fontGetStringSize(const char *text) {
    int longest = 0, lines = 0;
    // Counts pieces between line breaks: "ab\ncde" is 3 letters wide and 2 lines high. An empty
    // text is still one line, and a break at the end adds another.
    for(const char *line = text; line; lines++) {
        const char *end = strchr(line, '\n');
        longest = std::max(longest, static_cast<int>(end ? end - line : strlen(line)));
        line = end ? end + 1 : nullptr;
    }
    return { fontGetLen(longest), lines * fontDesc.height };
}

// The letters wait in a buffer until DebugMenuRender flushes it, so anything drawn directly before
// that lies beneath them.
static TextSize fontPrint(const char *text, int x, int y, MenuFont style) {
    RtCharsetPrintBuffered(fontStyles[style], text, x, y, false);
    return fontGetStringSize(text);
}

// A dot is a clear pixel. Each row needs all 16 letters, as CursorPixel does not check.
static const char *const cursorImage[CURSOR_SIZE] = {
    // X black, o white
    "oooooooooooooooo", "oXXXXXXXXXXXXXXo", "oXXXXXXXXXXXXXo.", "oXXXXXXXXXXXoo..",
    "oXXXXXXXXXXo....", "oXXXXXXXXXXo....", "oXXXXXXXXXXXo...", "oXXXXXXXXXXXXo..",
    "oXXXXXXXXXXXXXo.", "oXXXXXXXXXXXXXXo", "oXXXXXXXXXXXXXo.", "oXXXooXXXXXXXo..",
    "oXXo..oXXXXXo...", "oXXo...oXXXo....", "oXo.....oXo.....", "oo.......o......",
};

static char CursorPixel(int x, int y) { return cursorImage[y][x]; }
// Each row loses one pixel at both sides: row 0 is 32 wide, and row 15 has only pixels 15 and 16.
static char ArrowPixel(int x, int y) { return x >= y && x < ARROW_WIDTH - y ? 'o' : '.'; } // points down

static RwRaster *CreateRaster(int width, int height, char (*pixelAt)(int x, int y)) {
    RwImage *img = RwImageCreate(width, height, 32);
    if(!kx7_check(img, "img", __FILE__, __LINE__, "DebugMenuInit") || !RwImageAllocatePixels(img))
        return nullptr;
    for(int y = 0; y < height; y++)
        for(int x = 0; x < width; x++) {
            const char pixel = pixelAt(x, y);
            // Rows are found by the stride, which may be more than four bytes times the width.
            uint8_t *bytes = RwImageGetPixels(img) + y * RwImageGetStride(img) + x * 4;
            memset(bytes, pixel == 'o' ? 255 : 0, 3);
            bytes[3] = pixel == '.' ? 0 : 255;
        }
    return MakeRaster(img);
}

// A null raster gives a plain area of the colour.
static void DrawQuad(RwRaster *raster, float x, float y, float w, float h, const RwRGBA &colour, bool flip = false) {
    RwIm2DVertex vertices[4];
    for(int i = 0; i < 4; i++) {
        // Bit 0 of the index means right and bit 1 lower, so the corners run upper left, upper
        // right, lower left, lower right. The triangles 0 1 2 and 2 1 3 share the diagonal.
        const bool right = i & 1, lower = i & 2;
        RwIm2DVertexSetScreenX(&vertices[i], right ? x + w : x);
        RwIm2DVertexSetScreenY(&vertices[i], lower ? y + h : y);
        RwIm2DVertexSetScreenZ(&vertices[i], RwIm2DGetNearScreenZ());
        RwIm2DVertexSetRecipCameraZ(&vertices[i], 1.0f / RwCameraGetNearClipPlane(RwCameraGetCurrentCamera()));
        RwIm2DVertexSetU(&vertices[i], right ? 1.0f : 0.0f, 1.0f);
        // With flip the upper corners get 1 and the lower ones 0, which turns the picture upside
        // down.
        RwIm2DVertexSetV(&vertices[i], lower != flip ? 1.0f : 0.0f, 1.0f);
        RwIm2DVertexSetIntRGBA(&vertices[i], colour.red, colour.green, colour.blue, colour.alpha);
    }
    static uint16_t indices[] = { 0, 1, 2, 2, 1, 3 };
    RwRenderStateSet(rwSTATETEXTURERASTER, raster);
    RwRenderStateSet(rwSTATETEXTUREFILTER, reinterpret_cast<void *>(uintptr_t(rw::Texture::LINEAR)));
    RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, vertices, 4, indices, 6);
}

// ---------------------------------------------------------------- one menu

MenuEntry *Menu::entryAt(int index) const {
    // An index past the end gives null, a negative one the first entry.
    MenuEntry *entry = entries;
    while(entry && index-- > 0)
        entry = entry->next;
    return entry;
}

void Menu::scroll(int offset) {
    // Both flags come from the last update. The view moves alone here; the selection may go out of
    // sight.
    if((offset < 0 && !canScrollUp) || (offset > 0 && !canScrollDown))
        return;
    scrollStart = std::clamp(scrollStart + offset, 0, std::max(numEntries - numVisible, 0));
}

void Menu::changeSelection(int index) {
    // In an empty menu this leaves selection 0 and a null entry.
    selection = std::clamp(index, 0, std::max(numEntries - 1, 0));
    selectedEntry = entryAt(selection);
    // Pulls the view just far enough: with 8 rows visible, selection 10 moves the start to 3, so
    // rows 3 to 10 show. Before a first update numVisible is 0, and the view stays where it is.
    if(selection < scrollStart)
        scrollStart = selection;
    else if(numVisible > 0 && selection >= scrollStart + numVisible)
        scrollStart = selection - numVisible + 1;
}

void Menu::changeSelection(MenuEntry *wanted) {
    // For an entry that was clicked and is therefore in view, so there is no scrolling. One that
    // is not in this menu changes nothing.
    int index = 0;
    for(MenuEntry *entry = entries; entry; entry = entry->next, index++)
        if(entry == wanted) {
            selection = index;
            selectedEntry = entry;
            return;
        }
}

// Lays out this menu and then the submenu of its selection, so deepestMenu ends up as the last one
// shown. The caller sets x, y, h and the least w beforehand on every frame; since w only grows in
// here, a menu could not become narrower otherwise.
void Menu::update() {
    deepestMenu = this;
    numVisible = maxNameWidth = maxValWidth = 0;
    canScrollUp = scrollStart > 0;
    canScrollDown = false;
    selectedEntry = nullptr;

    const int end = y + h - ARROW_SPACE;
    int row = y + ARROW_SPACE;
    bottom = entries ? row : end;
    int i = 0;
    for(MenuEntry *entry = entries; entry; entry = entry->next, i++) {
        const TextSize size = fontGetStringSize(entry->name);
        entry->x = x;
        entry->y = row;
        entry->w = size.w;
        entry->h = size.h;
        if(i == selection)
            selectedEntry = entry;
        // Entries above the view take no room, and after the first that does not fit the rest are
        // only measured. With y 0, h 100 and letters 16 high, rows end at 38, 58 and 78; the
        // fourth would end at 98, past 82, so 3 are visible and the down arrow appears.
        if(i >= scrollStart && !canScrollDown) {
            row += size.h + ROW_GAP;
            if(row < end) {
                numVisible++;
                bottom = row;
            } else
                canScrollDown = true;
        }
        // Hidden entries count as well, so the width does not jump while scrolling.
        maxNameWidth = std::max(maxNameWidth, size.w);
        if(const MenuEntry_Var *var = AsVar(entry))
            maxValWidth = std::max(maxValWidth, fontGetLen(var->maxValWidth));
    }
    w = std::max(w, maxNameWidth + maxValWidth + COLUMN_GAP);

    if(Menu *submenu = SubmenuOf(selectedEntry)) {
        submenu->x = x + w + COLUMN_GAP;
        submenu->y = y;
        submenu->w = LEAST_WIDTH;
        submenu->h = h;
        submenu->update();
    }
}

struct Rect {
    int x, y, w, h;
};

static bool IsMouseOver(const Rect &rect) {
    // The right and lower edges do not belong to the area, so areas that touch never both have the
    // mouse.
    return mouseX >= rect.x && mouseX < rect.x + rect.w && mouseY >= rect.y && mouseY < rect.y + rect.h;
}

// The lower arrow follows the last visible row, not the end of the menu, so bottom has to be up to
// date.
static Rect FindArrow(const Menu &menu, bool up) { return { menu.x, up ? menu.y : menu.bottom, menu.w, ARROW_HEIGHT }; }

static void DrawArrow(const Rect &rect, bool up) {
    if(IsMouseOver(rect))
        DrawQuad(nullptr, rect.x, rect.y - 1, rect.w, rect.h + 2, { 132, 132, 132, 255 });
    // The picture points down, so the upper arrow is the flipped one.
    DrawQuad(arrow, rect.x + (rect.w - ARROW_WIDTH) / 2, rect.y, ARROW_WIDTH, rect.h, { 255, 255, 255, 255 }, up);
}

void Menu::draw() {
    MenuEntry *entry = entryAt(scrollStart);
    for(int i = 0; entry && i < numVisible; i++, entry = entry->next) {
        MenuFont style = MENUFONT_NORMAL;
        // The order decides: the active selection keeps its look under the mouse, while a
        // selection in another menu gives way to the mouse's.
        if(entry == selectedEntry && this == activeMenu)
            style = MENUFONT_SEL_ACTIVE;
        else if(entry == mouseOverEntry)
            style = MENUFONT_MOUSE;
        else if(entry == selectedEntry)
            style = MENUFONT_SEL_INACTIVE;
        fontPrint(entry->name, entry->x, entry->y, style);
        if(MenuEntry_Var *var = AsVar(entry)) {
            char value[100];
            var->getValStr(value, sizeof(value));
            // Starts as far from the right edge as this entry's longest value needs, so the column
            // stays put while the value changes.
            fontPrint(value, entry->x + w - fontGetLen(var->maxValWidth), entry->y, style);
        }
    }
    if(canScrollUp)
        DrawArrow(FindArrow(*this, true), true);
    if(canScrollDown)
        DrawArrow(FindArrow(*this, false), false);
    if(Menu *submenu = SubmenuOf(selectedEntry))
        submenu->draw();
}

// ---------------------------------------------------------------- hands

static void TakeArrow(MenuEntry &entry, bool up) {
    const Rect rect = FindArrow(*mouseOverMenu, up);
    if(!IsMouseOver(rect))
        return;
    // Filled like a real entry, menu included, so that a click on it finds its menu in the same
    // way.
    entry.kind = MENUENTRY_SCROLL;
    entry.menu = mouseOverMenu;
    entry.x = rect.x, entry.y = rect.y, entry.w = rect.w, entry.h = rect.h;
    mouseOverEntry = &entry;
}

static void FindMouseOver() {
    mouseOverMenu = nullptr;
    mouseOverEntry = nullptr;
    // From the deepest menu up to the top, so where two overlap the deeper one gets the mouse.
    for(Menu *menu = deepestMenu; menu && !mouseOverMenu; menu = menu->parent)
        if(IsMouseOver({ menu->x, menu->y, menu->w, menu->h }))
            mouseOverMenu = menu;
    if(!mouseOverMenu)
        return;
    MenuEntry *row = mouseOverMenu->entryAt(mouseOverMenu->scrollStart);
    // A row counts over the whole width of the menu, not only where its name stands.
    for(int i = 0; row && i < mouseOverMenu->numVisible; i++, row = row->next)
        if(IsMouseOver({ row->x, row->y, mouseOverMenu->w, row->h }))
            mouseOverEntry = row;
    // Comes after the rows, because an arrow replaces a row found in the same place.
    if(mouseOverMenu->canScrollUp)
        TakeArrow(scrollUpEntry, true);
    if(mouseOverMenu->canScrollDown)
        TakeArrow(scrollDownEntry, false);
}

static const uint32_t REPEAT_DELAY = 700;  // ms until a held key presses itself again
static const uint32_t REPEAT_PERIOD = 50;  // ms from then on
static uint32_t repeatStart, repeatLatest; // keys and buttons share them

// One group of keys of which the last one pressed repeats.
struct Repeater {
    // Index of the key or button, -1 for none. A second press takes over, and the first does not
    // come back when the second is released.
    int held = -1;

    void Press(int which) {
        held = which;
        repeatStart = repeatLatest = Now();
    }
    bool IsDue(bool isDown) {
        // Pressed at 1000 ms, a key is first due at 1701 and then after more than 50 ms each time,
        // at most once a call. The unsigned differences stay right when the clock runs over.
        const uint32_t now = Now();
        if(!isDown)
            held = -1;
        if(!isDown || now - repeatStart <= REPEAT_DELAY || now - repeatLatest <= REPEAT_PERIOD)
            return false;
        repeatLatest = now;
        return true;
    }
};

static void ReadKeys() {
    static const struct {
        int key;
        bool MenuInput::*pressed;
    } keys[] = {
        { rsLEFT, &MenuInput::left }, { rsRIGHT, &MenuInput::right }, { rsUP, &MenuInput::up },
        { rsDOWN, &MenuInput::down }, { rsPGUP, &MenuInput::pageUp }, { rsPGDN, &MenuInput::pageDown },
    };
    static Repeater repeater;
    for(int i = 0; i < static_cast<int>(std::size(keys)); i++) {
        // Written on every call, pressed or not, so nothing is left over from the frame before.
        menuInput.*keys[i].pressed = CControllerConfigManager::GetIsKeyboardKeyJustDown(keys[i].key);
        if(menuInput.*keys[i].pressed)
            repeater.Press(i);
    }
    // A key pressed in this very frame is not due yet, so it does not count twice.
    if(repeater.held >= 0) {
        const auto &held = keys[repeater.held];
        if(repeater.IsDue(CControllerConfigManager::GetIsKeyboardKeyDown(held.key)))
            menuInput.*held.pressed = true;
    }
}

static void ReadButtons() {
    static const struct {
        bool CMouseControllerState::*button;
        bool MenuInput::*pressed;
    } buttons[] = {
        { &CMouseControllerState::LMB, &MenuInput::leftButton },
        { &CMouseControllerState::MMB, &MenuInput::middleButton },
        { &CMouseControllerState::RMB, &MenuInput::rightButton },
    };
    static Repeater repeater;
    const CMouseControllerState &now = CPad::NewMouseControllerState, &before = CPad::OldMouseControllerState;
    for(int i = 0; i < static_cast<int>(std::size(buttons)); i++) {
        // A press is new only if the button was up in the frame before.
        menuInput.*buttons[i].pressed = now.*buttons[i].button && !(before.*buttons[i].button);
        if(menuInput.*buttons[i].pressed)
            repeater.Press(i);
    }
    if(repeater.held >= 0 && repeater.IsDue(now.*buttons[repeater.held].button))
        menuInput.*buttons[repeater.held].pressed = true;
}

static bool IsAnyDown(int key, int twin) {
    return CControllerConfigManager::GetIsKeyboardKeyDown(key) || CControllerConfigManager::GetIsKeyboardKeyDown(twin);
}

static void ScrollAndChoose() {
    // With shift held, keys, wheel and arrows all go five at a time.
    const int step = IsAnyDown(rsLSHIFT, rsRSHIFT) ? 5 : 1;
    if(menuInput.pageUp)
        activeMenu->scroll(-step);
    if(menuInput.pageDown)
        activeMenu->scroll(step);
    if(menuInput.down)
        activeMenu->changeSelection(activeMenu->selection + step);
    if(menuInput.up)
        activeMenu->changeSelection(activeMenu->selection - step);

    const CMouseControllerState &mouse = CPad::NewMouseControllerState;
    if(mouse.WHEELUP || mouse.WHEELDN) {
        // The wheel works on the menu under the mouse and makes it the active one; elsewhere it
        // scrolls the menu that has the keys.
        if(mouseOverMenu)
            activeMenu = mouseOverMenu;
        activeMenu->scroll(mouse.WHEELUP ? -step : step);
    }
    if(!mouseOverEntry || !(menuInput.leftButton || menuInput.rightButton))
        return;
    activeMenu = mouseOverEntry->menu;
    // An arrow must not become the selection, as it is in no list. The right button on it only
    // makes its menu active.
    if(mouseOverEntry->kind != MENUENTRY_SCROLL)
        activeMenu->changeSelection(mouseOverEntry);
    else if(menuInput.leftButton)
        activeMenu->scroll(mouseOverEntry == &scrollUpEntry ? -step : step);
}

static void processInput() {
    // The order matters: the clicks are judged by what lies under the mouse now, and the keys
    // below go to the menu that a click has just made active.
    ReadKeys();
    ReadButtons();
    FindMouseOver();
    ScrollAndChoose();
    if(CControllerConfigManager::GetIsKeyboardKeyJustDown(rsENTER)) {
        if(Menu *submenu = SubmenuOf(activeMenu->selectedEntry)) {
            // Returns at once, so that the same press does not also reach a value in the menu just
            // entered.
            activeMenu = submenu;
            return;
        }
    } else if(CControllerConfigManager::GetIsKeyboardKeyJustDown(rsBACKSP) && activeMenu->parent) {
        activeMenu = activeMenu->parent;
        return;
    }
    MenuEntry *selected = activeMenu->selectedEntry;
    if(MenuEntry_Var *var = AsVar(mouseOverEntry))
        var->processInput(true, var == selected);
    // An entry that is both selected and under the mouse has had its turn above; a second one
    // would apply the input twice.
    if(MenuEntry_Var *var = AsVar(selected))
        if(var != mouseOverEntry)
            var->processInput(false, true);
}

// The mouse moves the menu's own cursor, and nothing in the game.
static void updateMouse() {
    // A reference to the pad's own state, so clearing the movement at the end holds for everyone
    // who reads it afterwards.
    CMouseControllerState &mouse = CPad::NewMouseControllerState;
    mouseX += MousePointerStateHelper.bInvertHorizontally ? -mouse.x : mouse.x;
    mouseY += MousePointerStateHelper.bInvertVertically ? -mouse.y : mouse.y;
    mouseX = std::clamp(mouseX, 0.0f, static_cast<float>(screenWidth));
    mouseY = std::clamp(mouseY, 0.0f, static_cast<float>(screenHeight));
    mouse.x = mouse.y = 0.0f;
}

// ---------------------------------------------------------------- life

void DebugMenuInit() {
    static const char *const fontNames[NUM_MENUFONTS] = { "fontStyles[MENUFONT_NORMAL]",
                                                          "fontStyles[MENUFONT_SEL_ACTIVE]",
                                                          "fontStyles[MENUFONT_SEL_INACTIVE]",
                                                          "fontStyles[MENUFONT_MOUSE]" };
    OpenCharsetSafe();
    for(int i = 0; i < NUM_MENUFONTS; i++) {
        fontStyles[i] = RtCharsetCreate(&fontColours[i].foreground, &fontColours[i].background);
        if(!kx7_check(fontStyles[i], fontNames[i], __FILE__, __LINE__, "DebugMenuInit"))
            return;
    }
    // One style is measured for all four, so they must share one letter size.
    RtCharsetGetDesc(fontStyles[MENUFONT_NORMAL], &fontDesc);
    cursor = CreateRaster(CURSOR_SIZE, CURSOR_SIZE, CursorPixel);
    arrow = CreateRaster(ARROW_WIDTH, ARROW_HEIGHT, ArrowPixel);
    // Set only at the very end: after any failure it stays false, and DebugMenuRender draws
    // nothing.
    isInitialised = KX7_CHECK(cursor) && KX7_CHECK(arrow);
}

// The player keeps what he turned, as far as it is one of his settings.
static void Close() {
    isOpen = false;
    // Gives back what DebugMenuProcess takes on every frame while the menu is open.
    CPad::GetPad(0)->SetEnabled(PLAYERCONTROL_DEBUG_MENU);
    FrontEndMenuManager.SaveSettings();
}

void DebugMenuShutdown() {
    // Closing first returns the controls to the player and saves the settings.
    if(isOpen)
        Close();
    for(RtCharset *&style : fontStyles) {
        if(style)
            RtCharsetDestroy(style);
        style = nullptr;
    }
    for(RwRaster **raster : { &cursor, &arrow }) {
        if(*raster)
            RwRasterDestroy(*raster);
        *raster = nullptr;
    }
    // The pointers below may lead into submenus that go away here, so they are set back right
    // after.
    toplevel.clear();
    activeMenu = deepestMenu = &toplevel;
    mouseOverMenu = nullptr;
    mouseOverEntry = nullptr;
    isInitialised = false;
}

bool DebugMenuIsOpen() { return isOpen; }

void DebugMenuProcess() {
    const auto isNew = CControllerConfigManager::GetIsKeyboardKeyJustDown;
    // Ctrl and M may come in either order: what counts is that one is new while the other is down.
    const bool isToggled = (IsAnyDown(rsLCTRL, rsRCTRL) && isNew('M')) ||
                           ((isNew(rsLCTRL) || isNew(rsRCTRL)) && CControllerConfigManager::GetIsKeyboardKeyDown('M'));
    if(isToggled && isOpen)
        Close();
    else if(isToggled)
        isOpen = true;
    if(!isOpen)
        return;
    // Repeated on each frame, so the controls stay off even if something else turned them on in
    // between.
    CPad::GetPad(0)->SetDisabled(PLAYERCONTROL_DEBUG_MENU);
    // Letters and pictures are made when the menu is first opened, not when the game starts.
    if(!isInitialised)
        DebugMenuInit();
    updateMouse();
}

// Letters stay readable before a bright sky and over the texts of the game.
static void DrawShade() {
    const int MARGIN = 8;
    int right = 0, bottom = 0;
    // Covers the whole chain of menus from the left edge of the screen, so it needs the sizes of
    // this frame's update. With a lowest bottom of 300 it reaches from 32 to 308.
    for(const Menu *menu = deepestMenu; menu; menu = menu->parent) {
        right = std::max(right, menu->x + menu->w);
        bottom = std::max(bottom, menu->bottom);
    }
    const int top = 40 - MARGIN; // above the title
    DrawQuad(nullptr, 0.0f, top, right + MARGIN, bottom + MARGIN - top, { 0, 0, 0, 200 });
}

void DebugMenuRender() {
    if(!isOpen || !isInitialised)
        return;
    // The engine takes every state as a pointer, so the numbers are cast. Nothing here sets the
    // states back; whoever draws next sets its own.
    const auto set = [](RwRenderState state, uintptr_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(value));
    };
    set(rwSTATEZTEST, false);
    set(rwSTATEZWRITE, false);
    set(rwSTATEVERTEXALPHA, true);
    set(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    set(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);
    set(rwSTATEFOG, false);
    set(rwSTATECULLMODE, rw::CULL_NONE);

    const RwRaster *screen = RwCameraGetRaster(RwCameraGetCurrentCamera());
    screenWidth = RwRasterGetWidth(screen);
    screenHeight = RwRasterGetHeight(screen);
    const int titleHeight = fontPrint("Debug Menu", 40, 40, MENUFONT_NORMAL).h;
    toplevel.x = 10;
    toplevel.y = titleHeight + 50;
    toplevel.w = LEAST_WIDTH;
    // Ends ten pixels above the lower edge: with a title 16 high on 480 lines, y is 66 and h is
    // 404.
    toplevel.h = screenHeight - titleHeight - 60;
    // Layout comes first, as the shade, the drawing and the search for the mouse all use it. Input
    // comes after drawing, so what it changes shows in the next frame.
    toplevel.update();
    DrawShade();
    toplevel.draw();
    processInput();
    // Only now do the letters appear, above shade and arrows; the cursor follows, so that it lies
    // over them.
    RtCharsetBufferFlush();
    DrawQuad(cursor, mouseX, mouseY, CURSOR_SIZE, CURSOR_SIZE, { 255, 255, 255, 255 });
}
