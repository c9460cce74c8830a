#pragma once

#include <string>

// The files without which there is no city, looked for in the working directory before the game starts: the names of
// those that are missing, one a line. Empty when everything is there.
std::string FindMissingData();
