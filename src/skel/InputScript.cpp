#include "skel/InputScript.h"

#include "control/places/Garages.h"
#include "control/places/KillFrenzy.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Clock.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/pictures/AutoShot.h"
#include "extras/pictures/FlyCamera.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "renderer/sky/Weather.h"
#include "skel/PsGlobal.h"
#include "skel/ScriptedPlaces.h"
#include "skel/ScriptedWay.h"
#include "skel/Skeleton.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sstream>
#include <string>
#include <vector>

// DUNX_INPUT_SCRIPT names a text file that plays in place of a person. One command a line, '#' begins a comment. Times
// are milliseconds of the frame clock, so a run with a fixed step is the same every time.
//
//     wait 500              nothing happens for so long
//     key W 2000            holds a key for so long (without a number: for one press)
//     hold LSHIFT           until "release LSHIFT"
//     mouse 30 -10          moves it by so many pixels
//     click left 100        left, right or middle, for so long
//     scroll 1
//     pad 0 leftx -0.5      a stick, a trigger or a button (1 and 0) of game controller 0
//     unplug 0              pulls it out
//     shot quay             writes the picture quay.png with its record
//     measure               from here on everything is drawn, as fast as it goes
//     measured quay         up to here; the log tells what a frame took
//     debug Physics|Explosion    presses an entry of the debug menu
//     view 40 -60 25 90 -10      the camera stands there and looks to 90 degrees (0 north, 90 west), 10 down
//     fly 400 -60 40 60          it flies there at 60 m a second, looking ahead
//     follow                the game's own camera again
//     film 40 3 0.3         pictures show the player from 3 m away, to 40 degrees of him and 0.3 m above his middle,
//                           while he is played with the game's own camera; "film" ends it
//     stand -62 40 10 90    the player is put there, with his vehicle, and looks to 90 degrees, the camera behind him
//     drive 199 0 300 5 90  he sits in a new vehicle of this model, which stands there and looks to 90 degrees
//     park 135 60 101 9 90  an empty vehicle of this model is left there
//     lay lamppost1 60 101 9 90   a thing of this name has fallen over there
//     weapon 23             he holds this weapon, loaded
//     near 20               he is put 20 m behind what the radar marks last; "near 20 1" behind the one before
//     destroy               whoever the radar marks last dies, and a vehicle bursts; "destroy 1" the one before
//     await M_PASS 20000    until this text of the game is on the screen, at most so long; "M_PASS/M_FAIL" for either
//     await GO 9000 LSHIFT  the same, and meanwhile this key is pressed again and again: so one skips talk
//     tail GUESTS 90000 40  the same, and every few seconds he is put 40 m behind what the radar marks last
//     travel PIER 90000     the same, and meanwhile he goes to what the radar marks last: by street, water, air or on
//                           foot, as he is; "travel PIER 90000 1" to the mark before that one
//     travel there 9000 40 -60 30    to this place, until he is there; at 30 m/s where the streets allow it
//     travel WON 9000 40 -60 30      the same, but he stops on the way when this text comes
//     take 192 60000        he walks to the nearest vehicle of this model and gets in, whoever sits there
//     fight KF_3 90000      until this text, and meanwhile he fights whoever is out to kill him
//     pace 30               on all ways to marks from now on he is in such a hurry (m/s); 0 ends it
//     until M_PASS 3        from here to "repeat" until this text was seen, at most three times
//     repeat
//     mission 4             begins this mission of the script
//     time 18 30
//     weather 2             from now on
//     stars 3               so badly the police want him
//     restart               a new game
//     say now comes the bridge
//     quit

using namespace platform;

namespace {

const int PRESS_TIME = 100; // ms; long enough for a frame at any speed

struct Command {
    std::string verb;
    std::vector<std::string> words;
    std::string text; // all words as written
    int line;
};

std::vector<Command> commands;
size_t nextCommand;
uint32_t lastClock;
int32_t timeLeft; // until the next command
CScriptedWay way; // to where he travels meanwhile
int pace;         // m/s, 0 for that of somebody who has time
size_t loopStart; // its "until"
int roundsLeft;
bool isLoopOver;                   // what it is played for has come
void (*whenOver)(const Command &); // ends what the waiting command began
// What goes on in each frame while the last one waits for a text; once more when that has come, and no time is left.
void (*meanwhile)(const Command &, int32_t passed);
GamepadState scriptedPads[2];
int virtualPads[2] = { -1, -1 }; // number of each at the platform

const struct {
    const char *name;
    int key;
} keyNames[] = {
    { "SPACE", KEY_SPACE },
#define KEY(name, state, text, number, device, script) { script, KEY_##device },
#include "skel/Keys.inc"
#undef KEY
    { "A", KEY_A },         { "B", KEY_B }, { "C", KEY_C }, { "D", KEY_D }, { "E", KEY_E }, { "F", KEY_F },
    { "G", KEY_G },         { "H", KEY_H }, { "I", KEY_I }, { "J", KEY_J }, { "K", KEY_K }, { "L", KEY_L },
    { "M", KEY_M },         { "N", KEY_N }, { "O", KEY_O }, { "P", KEY_P }, { "Q", KEY_Q }, { "R", KEY_R },
    { "S", KEY_S },         { "T", KEY_T }, { "U", KEY_U }, { "V", KEY_V }, { "W", KEY_W }, { "X", KEY_X },
    { "Y", KEY_Y },         { "Z", KEY_Z }, { "0", KEY_0 }, { "1", KEY_1 }, { "2", KEY_2 }, { "3", KEY_3 },
    { "4", KEY_4 },         { "5", KEY_5 }, { "6", KEY_6 }, { "7", KEY_7 }, { "8", KEY_8 }, { "9", KEY_9 },
};

const char *const padButtons[NUM_PAD_BUTTONS] = {
    "south",     "east",       "west", "north", "l1",   "r1",   "back", "start", "guide",
    "leftstick", "rightstick", "up",   "right", "down", "left", "l2",   "r2",
};

void complain(const Command &command, const char *what) {
    kx7_usererror("input script, line %d: %s", command.line, what);
}

void report(const Command &command, const char *problem) { // null: there is none
    if(problem)
        complain(command, problem);
}

int number(const Command &command, size_t word, int otherwise) {
    return word < command.words.size() ? atoi(command.words[word].c_str()) : otherwise;
}

float coordinate(const Command &command, size_t word) {
    return word < command.words.size() ? float(atof(command.words[word].c_str())) : 0.0f;
}

CVector point(const Command &command, size_t word = 0) {
    return CVector(coordinate(command, word), coordinate(command, word + 1), coordinate(command, word + 2));
}

float degree(const Command &command, size_t word) { return DegToRad(float(number(command, word, 0))); }

bool isShown(const std::string &keys) {
    if(const size_t end = keys.find('/'); end != std::string::npos)
        return isShown(keys.substr(0, end)) || isShown(keys.substr(end + 1));
    const std::string &key = keys;
    const wchar *text = TheText.Get(key.c_str());
    bool isShown = CMessages::BriefMessages[0].m_pText == text || (key == "KF_3" && CKillFrenzy::IsPraised()) ||
                   (Now() < CGarages::MessageEndTime && key == CGarages::MessageIDString);
    for(const auto &style : CMessages::BIGMessages)
        isShown |= style[0].m_pText == text;
    // In the names of keys it differs from what is written.
    const int ENOUGH = 20;
    const int firstKey = static_cast<int>(std::find(text, text + CMessages::GetWideStringLength(text), '~') - text);
    const auto isSame = [&](const wchar *shown) {
        return CMessages::WideStringCompare(shown, text, firstKey > ENOUGH ? firstKey : CHud::MESSAGE_LENGTH);
    };
    return isShown || (CHud::IsHelpMessageBeingDisplayed() && isSame(CHud::m_LastHelpMessage));
}

void press(const Command &command, bool down) {
    const std::string name = command.words.empty() ? "" : command.words[0];
    for(const auto &row : keyNames)
        if(!name.empty() && strcasecmp(row.name, name.c_str()) == 0) {
            InputEvent event = {};
            event.kind = INPUT_KEY;
            event.key = row.key;
            event.down = down;
            psInputEvent(event.kind, &event);
            return;
        }
    complain(command, "no such key");
}

void click(const Command &command, bool down) {
    static const char *const names[] = { "left", "right", "middle" };
    const std::string name = command.words.empty() ? "left" : command.words[0];
    for(int i = 0; i < 3; i++)
        if(name == names[i]) {
            InputEvent event = {};
            event.kind = INPUT_MOUSE_BUTTON;
            event.button = i;
            event.down = down;
            psInputEvent(event.kind, &event);
            return;
        }
    complain(command, "no such button");
}

void moveMouse(const Command &command) {
    static float x, y; // for the menus, which ask where it is
    InputEvent event = {};
    event.kind = INPUT_MOUSE_MOVED;
    event.deltaX = number(command, 0, 0);
    event.deltaY = number(command, 1, 0);
    event.x = x += event.deltaX;
    event.y = y += event.deltaY;
    psInputEvent(event.kind, &event);
}

void movePad(const Command &command) {
    const int pad = number(command, 0, 0);
    if(pad < 0 || pad > 1 || command.words.size() < 3)
        return complain(command, "pad 0 or 1, what to move, and a value");
    if(virtualPads[pad] == -1)
        virtualPads[pad] = plugVirtualGamepad();
    GamepadState &state = scriptedPads[pad];
    const std::string &what = command.words[1];
    const float value = atof(command.words[2].c_str());
    const struct {
        const char *name;
        float *axis;
    } axes[] = { { "leftx", &state.leftX },   { "lefty", &state.leftY },    { "rightx", &state.rightX },
                 { "righty", &state.rightY }, { "lt", &state.leftTrigger }, { "rt", &state.rightTrigger } };
    bool isKnown = false;
    for(const auto &row : axes)
        if(what == row.name) {
            *row.axis = value;
            isKnown = true;
        }
    for(int i = 0; i < NUM_PAD_BUTTONS; i++)
        if(what == padButtons[i]) {
            state.buttons[i] = value != 0.0f;
            isKnown = true;
        }
    if(!isKnown)
        return complain(command, "a controller has no such part");
    moveVirtualGamepad(virtualPads[pad], state);
}

void unplug(int pad) {
    if(pad < 0 || pad > 1)
        return;
    unplugVirtualGamepad(virtualPads[pad]);
    virtualPads[pad] = -1;
    scriptedPads[pad] = {};
}

bool isThere(const Command &command) {
    const float REACH = 8.0f; // m: a boat never gets nearer
    const CVector place(float(number(command, 2, 0)), float(number(command, 3, 0)), 0.0f);
    return command.verb == "travel" && command.words.size() > 3 && (FindPlayerCoors() - place).Magnitude2D() < REACH;
}

void moveScriptedPad() {
    if(virtualPads[0] == -1)
        virtualPads[0] = plugVirtualGamepad();
    if(timeLeft <= 0)
        scriptedPads[0] = {}; // he lets go
    moveVirtualGamepad(virtualPads[0], scriptedPads[0]);
}

// Between two marks he stands and waits.
void travel(const Command &command, int32_t) {
    const bool hasPlace = command.words.size() > 3;
    const sRadarTrace *mark = hasPlace ? nullptr : FindRadarMark(number(command, 2, 0));
    const CEntity *marked = mark && mark->m_nEntityHandle != -1 ? CRadar::FindEntity(*mark) : nullptr;
    CVector place = marked ? marked->GetPosition() : mark ? mark->m_vecPos : FindPlayerCoors();
    if(hasPlace)
        place = CVector(float(number(command, 2, 0)), float(number(command, 3, 0)), FindPlayerCoors().z);
    way.Follow(place, marked, scriptedPads[0]);
    moveScriptedPad();
}

void fight(const Command &, int32_t) {
    CScriptedWay::Fight(scriptedPads[0]);
    moveScriptedPad();
}

bool hasTaken(const Command &command) {
    const CVehicle *vehicle = FindPlayerVehicle();
    return command.verb == "take" && vehicle && vehicle->m_modelIndex == number(command, 0, 0) &&
           FindPlayerPed()->m_nPedState == PED_DRIVING;
}

void take(const Command &command, int32_t) {
    const float AT_THE_DOOR = 4.5f; // m
    const CVehicle *vehicle = FindNearestVehicle(number(command, 0, 0));
    way.Follow(vehicle ? vehicle->GetPosition() : FindPlayerCoors(), vehicle, scriptedPads[0]);
    if(vehicle && vehicle->pDriver && !FindPlayerVehicle() && !FindPlayerPed()->IsGettingIn() &&
       (vehicle->GetPosition() - FindPlayerCoors()).Magnitude2D() < AT_THE_DOOR)
        scriptedPads[0].buttons[PAD_NORTH] = Now() % 1000 < PRESS_TIME; // out with him
    moveScriptedPad();
}

void tail(const Command &command, int32_t passed) {
    const int32_t OFTEN = 5000; // ms
    if(timeLeft > 0 && timeLeft / OFTEN != (timeLeft + passed) / OFTEN)
        report(command, PutNearMark(float(number(command, command.words.size() - 1, 0)), 0));
}

void tap(const Command &command, int32_t) {
    static bool isDown;
    if(command.words.size() < 3)
        return; // it only waits
    const bool presses = timeLeft > 0 && timeLeft / PRESS_TIME % 2 == 0;
    if(presses != isDown)
        press({ "", { command.words[2] }, "", command.line }, isDown = presses);
}

void scroll(const Command &command) {
    InputEvent event = {};
    event.kind = INPUT_SCROLL;
    event.deltaY = number(command, 0, 1);
    psInputEvent(event.kind, &event);
}

// Each begins its command; what takes time sets timeLeft.
const struct {
    const char *name;
    void (*perform)(const Command &);
} verbs[] = {
    // --- time
    { "wait", [](const Command &c) { timeLeft = number(c, 0, 0); } },
    { "await",
      [](const Command &c) {
          timeLeft = number(c, 1, 20000);
          meanwhile = tap;
      } },
    { "tail",
      [](const Command &c) {
          timeLeft = number(c, 1, 90000);
          meanwhile = tail;
      } },
    { "travel",
      [](const Command &c) {
          timeLeft = number(c, 1, 90000);
          way.SetOut();
          if(const int hurry = number(c, 4, pace))
              way.SetHurry(hurry);
          meanwhile = travel;
      } },
    { "take",
      [](const Command &c) {
          timeLeft = number(c, 1, 60000);
          way.SetOut();
          meanwhile = take;
      } },
    { "fight",
      [](const Command &c) {
          timeLeft = number(c, 1, 90000);
          meanwhile = fight;
      } },
    { "pace", [](const Command &c) { pace = number(c, 0, 0); } },
    { "until",
      [](const Command &c) {
          loopStart = nextCommand;
          roundsLeft = number(c, 1, 2);
          isLoopOver = false;
      } },
    { "repeat",
      [](const Command &c) {
          if(isLoopOver)
              return;
          if(--roundsLeft > 0)
              nextCommand = loopStart;
          else
              complain(c, "what it was for did not come");
      } },
    { "shot",
      [](const Command &c) {
          CAutoShot::Request(c.words.empty() ? "shot" : c.words[0].c_str());
          timeLeft = 1; // the next frame is the one
      } },
    // --- keys, mouse and controllers
    { "key",
      [](const Command &c) {
          press(c, true);
          timeLeft = number(c, 1, PRESS_TIME);
          whenOver = [](const Command &over) { press(over, false); };
      } },
    { "hold", [](const Command &c) { press(c, true); } },
    { "release", [](const Command &c) { press(c, false); } },
    { "click",
      [](const Command &c) {
          click(c, true);
          timeLeft = number(c, 1, PRESS_TIME);
          whenOver = [](const Command &over) { click(over, false); };
      } },
    { "mouse", moveMouse },
    { "scroll", scroll },
    { "pad", movePad },
    { "unplug", [](const Command &c) { unplug(number(c, 0, 0)); } },

    // --- the player and the camera
    { "stand", [](const Command &c) { report(c, PutPlayer(point(c), degree(c, 3))); } },
    { "drive", [](const Command &c) { report(c, PutInNewVehicle(number(c, 0, 0), point(c, 1), degree(c, 4))); } },
    { "park", [](const Command &c) { report(c, ParkVehicle(number(c, 0, 0), point(c, 1), degree(c, 4))); } },
    { "lay",
      [](const Command &c) {
          report(c, LayThing(c.words.empty() ? "" : c.words[0].c_str(), point(c, 1), degree(c, 4)));
      } },
    { "weapon",
      [](const Command &c) {
          const eWeaponType type = static_cast<eWeaponType>(number(c, 0, WEAPONTYPE_COLT45));
          if(CPlayerPed *player = FindPlayerPed(); player && IsWeaponType(type)) {
              player->GiveWeaponNow(type, 200);
              player->MakeChangesForNewWeapon(type);
          }
      } },
    { "near", [](const Command &c) { report(c, PutNearMark(float(number(c, 0, 0)), number(c, 1, 0))); } },
    { "destroy", [](const Command &c) { report(c, DestroyMarked(number(c, 0, 0))); } },
    { "follow", [](const Command &) { CFlyCamera::Hold(false); } },
    { "view",
      [](const Command &c) {
          CFlyCamera::Hold(true);
          CFlyCamera::Place(point(c), degree(c, 3), degree(c, 4));
      } },
    { "film", [](const Command &c) { CFlyCamera::Film(degree(c, 0), coordinate(c, 1), coordinate(c, 2)); } },
    { "fly",
      [](const Command &c) {
          CFlyCamera::Hold(true);
          timeLeft = CFlyCamera::FlyTo(point(c), std::max(number(c, 3, 20), 1));
      } },

    // --- the game
    { "measure", [](const Command &) { CAutoShot::BeginMeasuring(); } },
    { "measured", [](const Command &c) { CAutoShot::EndMeasuring(c.text.c_str()); } },
    { "debug",
      [](const Command &c) {
          if(!DebugMenuPress(c.text.c_str()))
              complain(c, "the debug menu has no such entry");
      } },
    { "mission", [](const Command &c) { CTheScripts::SwitchToMission(number(c, 0, 0)); } },
    { "time", [](const Command &c) { CClock::SetGameClock(uint8_t(number(c, 0, 12)), uint8_t(number(c, 1, 0))); } },
    { "weather", [](const Command &c) { CWeather::ForceWeatherNow(int16_t(number(c, 0, 0))); } },
    { "stars",
      [](const Command &c) {
          if(CPlayerPed *player = FindPlayerPed())
              player->m_pWanted->CheatWantedLevel(number(c, 0, 1));
      } },
    { "restart", [](const Command &) { MenuState.m_bRestartRequested = true; } },
    { "say", [](const Command &c) { kx7_debug("[DBG]: %s\n", c.text.c_str()); } },
    { "quit", [](const Command &) { RsEventHandler(RSEV_QUIT, nullptr); } },
};

void perform(const Command &command) {
    for(const auto &verb : verbs)
        if(command.verb == verb.name)
            return verb.perform(command);
    complain(command, "no such command");
}

Command parse(const std::string &text, int line) {
    Command command;
    command.line = line;
    std::istringstream in(text);
    in >> command.verb >> std::ws;
    std::getline(in, command.text);
    command.text.erase(command.text.find_last_not_of(" \t\r") + 1);
    std::istringstream words(command.text);
    for(std::string word; words >> word;)
        command.words.push_back(word);
    return command;
}

} // namespace

bool psInputScriptInit() {
    const char *path = getenv("DUNX_INPUT_SCRIPT");
    if(!path)
        return true;
    FILE *file = fopen(path, "r");
    char text[512];
    for(int line = 1; file && fgets(text, sizeof(text), file); line++) {
        text[strcspn(text, "#\n")] = '\0';
        Command command = parse(text, line);
        if(!command.verb.empty())
            commands.push_back(command);
    }
    const bool isRead = file && !ferror(file); // a folder opens, too
    if(file)
        fclose(file);
    if(!isRead)
        kx7_usererror("the input script %s cannot be read", path);
    return isRead;
}

void psInputScriptFrame() {
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const int32_t passed = int32_t(now - lastClock);
    lastClock = now;
    const bool hasStarted = gGameState >= GS_FRONTEND || gbModelViewer;
    if(nextCommand >= commands.size() || passed <= 0 || !hasStarted || CAutoShot::IsBusy())
        return;
    timeLeft -= passed;
    if(roundsLeft > 0 && !commands[loopStart].words.empty())
        isLoopOver |= isShown(commands[loopStart].words[0]);
    if(meanwhile) {
        const Command &command = commands[nextCommand - 1];
        if(!command.words.empty() && (isShown(command.words[0]) || isThere(command) || hasTaken(command)))
            timeLeft = 0;
        else if(timeLeft <= 0)
            complain(command, command.verb == "take" ? "no such vehicle came" : "this text did not come");
        meanwhile(command, passed);
    }
    while(timeLeft <= 0 && nextCommand < commands.size()) {
        const int32_t late = timeLeft;
        timeLeft = 0;
        if(whenOver) {
            whenOver(commands[nextCommand++]);
            whenOver = nullptr;
            continue;
        }
        const size_t current = nextCommand;
        meanwhile = nullptr;
        perform(commands[current]);
        if(!whenOver)
            nextCommand++;
        if(timeLeft > 0)
            timeLeft += late; // what a frame lasted too long is not lost
        if(commands[current].verb == "shot")
            return;
    }
}

bool psIsInputScripted() { return !commands.empty(); }

// What is plugged into this machine must not disturb a script.
bool psGetGamepadState(int number, GamepadState &outState) {
    if(!psIsInputScripted())
        return gamepadState(number, outState);
    return number >= 0 && number < 2 && virtualPads[number] != -1 && gamepadState(virtualPads[number], outState);
}
