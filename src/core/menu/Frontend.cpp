#include "core/menu/Frontend.h"

constinit CMenuManager FrontEndMenuManager; // other files point at its settings before main
