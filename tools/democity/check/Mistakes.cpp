#include "check/Mistakes.h"
#include <cstdarg>
#include <cstdio>

namespace democity {

static int numMistakes;

void Wrong(const char *format, ...) {
    if(++numMistakes > 60)
        return;
    va_list arguments;
    va_start(arguments, format);
    std::vprintf(format, arguments);
    std::putchar('\n');
    va_end(arguments);
}
int NumMistakes() { return numMistakes; }

} // namespace democity
