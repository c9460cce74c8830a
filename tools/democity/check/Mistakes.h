#pragma once

namespace democity {

// Prints what is wrong with the folder; after the first sixty times it only counts.
void Wrong(const char *format, ...) __attribute__((format(printf, 1, 2)));
int NumMistakes();

} // namespace democity
