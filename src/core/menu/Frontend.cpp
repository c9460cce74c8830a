#include "core/menu/Frontend.h"

// Other files point at its settings before main.
constinit CMenuManager FrontEndMenuManager;
constinit CMenuState &MenuState = FrontEndMenuManager;
