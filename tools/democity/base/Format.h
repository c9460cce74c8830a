#pragma once
#include <string>

namespace democity {

// printf into a string, for lines of text tables; at most 511 letters.
std::string Format(const char *format, ...) __attribute__((format(printf, 1, 2)));

} // namespace democity
