#pragma once

// Says in the terminal what the maker of a city forgot, and would otherwise see in play only. When all is placed and
// all collision is still there.
void CheckLevel();
