#pragma once

namespace democity {

// Ends the program with a message: a mistake in the generator must fail the build, not reach the game.
[[noreturn]] void Fail(const char *format, ...) __attribute__((format(printf, 1, 2)));

#define Require(condition, ...) ((condition) ? void(0) : democity::Fail(__VA_ARGS__))

} // namespace democity
