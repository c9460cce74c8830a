#include "base/Format.h"
#include <cstdarg>
#include <cstdio>

namespace democity {

std::string Format(const char *format, ...) {
    char line[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    return line;
}

} // namespace democity
