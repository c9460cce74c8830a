#pragma once

#include "formats/Bytes.h"

#include <map>
#include <string>

namespace democity {

using TextBlock = std::map<std::string, std::string>; // key of at most 7 letters, text in UTF-8

// The main block, and one for each mission that brings its own.
Bytes WriteTextFile(const TextBlock &main, const std::map<std::string, TextBlock> &missions);

} // namespace democity
