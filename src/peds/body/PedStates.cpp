#include "peds/body/PedStates.h"

#include <array>

const char *const pedStateNames[] = {
    "None",        "Idle",          "Look Entity", "Look Heading", "Wander Range", "Wander Path",  "Seek Pos",
    "Seek Entity", "Flee Pos",      "Flee Entity", "Pursue",       "Follow Path",  "Sniper Mode",  "Rocket Mode",
    "Dummy",       "Pause",         "Attack",      "Fight",        "Face Phone",   "Make Call",    "Chat",
    "Mug",         "AimGun",        "AI Control",  "Seek Car",     "Seek InBoat",  "Follow Route", "C.P.R.",
    "Solicit",     "Buy IceCream",  "Investigate", "Step away",    "On Fire",      "Bathe",        "Flash",
    "Jog",         "Answer mobile", "Hang out",    "STATES_NO_AI", "Abseil",       "Sit",          "Jump",
    "Fall",        "GetUp",         "Stagger",     "Dive away",    "STATES_NO_ST", "Enter Train",  "Exit Train",
    "Arrest Plyr", "Driving",       "Passenger",   "Taxi Passngr", "Open Door",    "Die",          "Dead",
    "CarJack",     "Drag fm Car",   "Enter Car",   "Steal Car",    "Exit Car",     "Hands Up",     "Arrested",
    "Deply stgr",
};
static_assert(std::size(pedStateNames) == NUM_PED_STATES, "one name for each value, in that order");

const char *const waitStateNames[] = {
    "No Wait",         "Traffic Lights", "Pause CrossRoad", "Look CrossRoad", "Look Ped",      "Look Shop",
    "Look Accident",   "FaceOff Gang",   "Double Back",     "Hit Wall",       "Turn 180deg",   "Surprised",
    "Ped Stuck",       "Look About",     "Play Duck",       "Play Cower",     "Play Taxi",     "Play HandsUp",
    "Play HandsCower", "Play Chat",      "Finish Flee",     "Sit down",       "Sit down rvrs", "Sit up",
    "Sit idle",        "Use atm",        "Sunbth pre",      "Sunbth down",    "Sunbth idle",   "Riot",
    "Fast fall",       "Bomber",         "Stripper",        "Ground attack",  "Morvo sitting", "Handsup simple",
};
static_assert(std::size(waitStateNames) == NUM_WAIT_STATES, "one name for each value, in that order");

const char *const objectiveNames[] = {
    "No Obj",
    "Wait on Foot",
    "Wait on Foot for cop",
    "Flee on Foot Till Safe",
    "Guard Spot",
    "Guard Area",
    "Wait in Car",
    "Wait in Car then Getout",
    "Kill Char on Foot",
    "Kill Char Any Means",
    "Flee Char on Foot Till Safe",
    "Flee Char on Foot Always",
    "GoTo Char on Foot",
    "GoTo Char on Foot walking",
    "Hassle char",
    "Follow Char in Formation",
    "Leave Car",
    "Enter Car as Passenger",
    "Enter Car as Driver",
    "Follow Car in Car",
    "Fire at Obj from Vehicle",
    "Destroy Obj",
    "Destroy Car",
    "GoTo Area Any Means",
    "GoTo Area on Foot",
    "Run to Area",
    "GoTo Area in Car",
    "Follow Car on Foot Woffset",
    "Guard Attack",
    "Set Leader",
    "Follow Route",
    "Solicit vehicle",
    "Take Taxi",
    "Catch Train",
    "Buy IceCream",
    "Steal Any Car",
    "Steal any mission car",
    "Mug Char",
    "Lv car die",
    "Goto seat",
    "Goto atm",
    "Flee car",
    "Sunbathe",
    "Goto bus stop",
    "Goto pizza",
    "Goto shelter",
    "Aim gun at",
    "Wander",
    "Wait on foot at shltr",
    "Sprint to area",
    "Kill char on boat",
    "Solicit ped",
    "Wait at bus stop",
    "Goto ice cream van foot",
    "Wait foot icecream van",
};
static_assert(std::size(objectiveNames) == NUM_OBJECTIVES, "one name for each value, in that order");

const char *const pedStatNames[] = {
    "Player",   "Cop",         "Medic",     "Fireman",     "Gang 1",     "Gang 2",        "Gang 3",
    "Gang 4",   "Gang 5",      "Gang 6",    "Gang 7",      "Street Guy", "Suit Guy",      "Sensible Guy",
    "Geek Guy", "Old Guy",     "Tough Guy", "Street Girl", "Suit Girl",  "Sensible Girl", "Geek Girl",
    "Old Girl", "Tough Girl",  "Tramp",     "Tramp",       "Tourist",    "Prostitute",    "Criminal",
    "Busker",   "Taxi Driver", "Psycho",    "Steward",     "Sports Fan",
};
static_assert(std::size(pedStatNames) == NUM_PED_STAT_NAMES, "one name for each of the first characters");
