#pragma once

class CEntity;

// Only a few fire at the player in the same moment, so that he lives long enough to answer. The others wait.
class CTurns {
public:
    static void Forget();                     // a new game
    static bool Take(const CEntity *shooter); // false: others are at it. Who does not aim at him never waits.
};
