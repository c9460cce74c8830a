#pragma once

// Reports a failed check on standard output and returns: the program goes on, so the code behind every check must be
// safe by itself. Use KX7_CHECK, which says whether the check held:
//     if(!KX7_CHECK(index < NUM_BLIPS))
//         return;
void kx7_assert(const char *expression, const char *file, unsigned int line, const char *function);

// Number of reports since the start. Tests and unattended runs fail when it is not what they expect.
int kx7_assertCount();

inline bool kx7_check(bool held, const char *expression, const char *file, unsigned int line, const char *function) {
    if(!held)
        kx7_assert(expression, file, line, function);
    return held;
}

#define KX7_CHECK(expression) kx7_check(static_cast<bool>(expression), #expression, __FILE__, __LINE__, __func__)

// Debug print: standard output and the on-screen ring of lines. By convention the format begins "[DBG]: ".
void kx7_debug(const char *format, ...) __attribute__((format(printf, 1, 2)));

// Debug print with its place in the source; for changes of the game state.
void kx7_trace(const char *file, int line, const char *function, const char *format, ...)
    __attribute__((format(printf, 4, 5)));

// Something the user can mend: printed, no dialog, no stop.
void kx7_usererror(const char *format, ...) __attribute__((format(printf, 1, 2)));
