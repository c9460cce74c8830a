/*
 * Shows message boxes through SDL. Both functions call open() before they ask hasDisplay(), and do
 * without a box where there is no display.
 */
#include "window/Alert.h"

#include "window/Window.h"

#include <SDL.h>

#include <cstdio>

namespace platform {

void showAlert(const char *message, const char *text, const char *button, bool isAttended) {
    // Written in every case and before the box, so the text is kept even if no box can be shown.
    fprintf(stderr, "%s\n\n%s\n", message, text);
    open();
    if(!isAttended || !hasDisplay())
        return;
    const SDL_MessageBoxButtonData buttons[] = {
        { SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT | SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, button }
    };
    const SDL_MessageBoxData box = { SDL_MESSAGEBOX_ERROR, nullptr, message, text, 1, buttons, nullptr };
    int chosen;
    SDL_ShowMessageBox(&box, &chosen);
}

bool askAlert(const char *message, const char *text, const char *yes, const char *no) {
    open();
    if(!hasDisplay())
        return false;
    const SDL_MessageBoxButtonData buttons[] = { { SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, no },
                                                 { SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, 1, yes } };
    const SDL_MessageBoxData box = { SDL_MESSAGEBOX_INFORMATION, nullptr, message, text, 2, buttons, nullptr };
    int chosen = 0;
    // Only the button with id 1 counts as yes. Escape gives 0, a box closed without a button gives
    // -1, and a box that fails to open gives false too.
    return SDL_ShowMessageBox(&box, &chosen) == 0 && chosen == 1;
}

} // namespace platform
