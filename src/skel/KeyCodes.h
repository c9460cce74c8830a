#pragma once

// Keys as bindings and settings files name them: letters, digits and signs by their character code (letters as
// capitals), the others by these: rsESC, rsF1 ... A row of Keys.inc tells all about each.
enum RsKeyCodes {
    rsBEFORE_FIRST = 999,
#define KEY(name, state, text, number, device, script) rs##name,
#include "skel/Keys.inc"
#undef KEY
    rsNULL // no key
};
static_assert(rsESC == 1000 && rsNULL == 1056, "settings files hold the numbers");
