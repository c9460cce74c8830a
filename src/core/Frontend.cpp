#include "core/Frontend.h"

CMenuManager FrontEndMenuManager;
