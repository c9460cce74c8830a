#include "core/Debug.h"

#include <cstdarg>
#include <cstdio>

static char kx7_buff[1024];
static int numAsserts;

void kx7_assert(const char *expression, const char *file, unsigned int line, const char *function) {
    numAsserts++;
    printf("\nPelto ASSERT FAILED\n\tFile: %s\n\tLine: %d\n\tFunction: %s\n\tExpression: %s\n", file, line, function,
           expression);
}

int kx7_assertCount() { return numAsserts; }

void kx7_debug(const char *format, ...) {
    va_list args;
    va_start(args, format);
    vsnprintf(kx7_buff, sizeof(kx7_buff), format, args);
    va_end(args);
    printf("%s", kx7_buff);
}

void kx7_trace(const char *file, int line, const char *function, const char *format, ...) {
    va_list args;
    va_start(args, format);
    vsnprintf(kx7_buff, sizeof(kx7_buff), format, args);
    va_end(args);
    char text[2048];
    snprintf(text, sizeof(text), "[%s.%s:%d]: %s", file, function, line, kx7_buff);
    kx7_debug("[DBG-2]: %s\n", text);
}

void kx7_usererror(const char *format, ...) {
    va_list args;
    va_start(args, format);
    vsnprintf(kx7_buff, sizeof(kx7_buff), format, args);
    va_end(args);
    printf("\nPelto Error!\n\t%s\n", kx7_buff);
}
