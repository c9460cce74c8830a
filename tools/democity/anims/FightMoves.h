#pragma once
#include <string>

namespace democity {

// DATA/fistfite.dat: when each blow strikes, how far it reaches and what it does.
std::string MakeFightMoves();

} // namespace democity
