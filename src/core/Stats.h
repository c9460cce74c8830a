#pragma once

#include <cstdint>

// What the game counts. So far only what others decide by.
class CStats {
public:
    static int32_t NoMoreHurricanes; // the story has left the season of storms
};
