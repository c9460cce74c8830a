#pragma once

// Small scenes of the debug menu, "People|Orders|...": orders for whomever one looks at, bodyguards, attackers.
class CObjectiveScenes {
public:
    static void Init(); // once
};
