#pragma once

// Shows the city as somebody in it sees it, also before there is a player.
class CCameraScenes {
public:
    static void Init(); // adds its entries to the debug menu
};
