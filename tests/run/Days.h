#pragma once

#include "run/MissionPlays.h"

#include <algorithm>
#include <iterator>
#include <string>

// Days of a game, as input scripts play them.

inline const MissionPlay &FindPlay(int number) {
    const auto isIt = [number](const MissionPlay &play) { return play.number == number; };
    return *std::find_if(std::begin(missionPlays), std::end(missionPlays), isIt);
}

// Until they have told him what to do, and then he dies: not in the pictures that may follow upon the talk.
inline std::string GetDeath(const std::string &play) {
    const std::string talkEnds = " LSHIFT\n";
    return play.substr(0, play.find(talkEnds)) + talkEnds + "wait 3500\ndebug Player|Dies\nawait M_FAIL 15000\n";
}

// Into the bed, the save menu and its last slot. It asks with "no" where there is a game already.
inline std::string Sleep(bool isFirst) {
    return "stand 574 52.5 9.4 -90\n"
           "wait 700\n"
           "key W 1300\n"
           "wait 1600\n"
           "key UP\nwait 130\nkey ENTER\nwait 830\n" +
           std::string(isFirst ? "" : "key DOWN\nwait 130\n") +
           "key ENTER\nwait 1530\n"
           "key ENTER\nwait 430\n"
           "shot evening\n";
}
inline const std::string NEWEST_GAME = "key ENTER\nwait 830\nkey DOWN\nwait 130\nkey ENTER\nwait 830\n"
                                       "key ENTER\nwait 830\n";
// From the start menu, and from that of the game that he plays.
inline const std::string WAKE_UP = "wait 700\n" + NEWEST_GAME + "key ENTER\nwait 2130\nshot morning\n",
                         LOAD_IT_AGAIN = "wait 700\nkey ESC\nwait 830\nkey DOWN\nwait 130\n" + NEWEST_GAME +
                                         "key DOWN\nwait 130\nkey ENTER\nwait 2130\nshot again\n";
