#pragma once

#include "people/Body.h"

// How people dress.
namespace democity {

// What people of one kind have in common; the rest is drawn from the seed of their name.
enum Kind { OFFICE, CASUAL, STUDENT, TOURIST, WORKER, OLD, JOGGER, BEACH, PARTY, SHOPPER, SAILOR, SKATER };
Look Dress(Kind kind, bool woman, const char *name);
Look Officer(uint32_t shirt, uint32_t trousers, Hat hat, uint32_t seed);

} // namespace democity
