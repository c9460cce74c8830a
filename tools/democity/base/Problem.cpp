#include "base/Problem.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace democity {

void Fail(const char *format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::fputs("democity: ", stderr);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    va_end(arguments);
    std::exit(1);
}

} // namespace democity
