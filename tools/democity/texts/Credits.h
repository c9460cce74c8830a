#pragma once
#include <string>
#include <vector>

namespace democity {

struct CreditLine {
    std::string key, english, french;
};
std::vector<CreditLine> MakeCredits();

} // namespace democity
