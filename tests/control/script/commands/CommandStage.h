#pragma once

#include "ScriptText.h"
#include "TestDemoCity.h"
#include "TestWorld.h"
#include "animation/AnimManager.h"
#include "control/script/Script.h"
#include "core/player/PlayerInfo.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"

#include <span>
#include <vector>

// Tables of mission commands, each called on a corner of the demo city's market. The script knows who and what stands
// there: $player $man $woman $car $bike $boat $heli $gunship $plane $crate; the market is at X Y Z, and what commands
// answer goes into $a to $h.

// What a piece of script must have done, one frame later.
struct CommandDeed {
    const char *script;
    bool (*isDone)();
};
#define DOES(script, done)                                                                                             \
    {                                                                                                                  \
        script, [] { return static_cast<bool>(done); }                                                                 \
    }

// The same, of something that it finds: the script waits for a moment, in which that is brought about.
#define DOES_AFTER(change, script, done) DOES("WAIT 80\n" script, (change, RunScripts(0.2f), done))

// A condition at the end of a piece of script: no at first, yes after something has changed.
struct CommandQuestion {
    const char *script;
    void (*change)();
};
#define ASKS(script, change)                                                                                           \
    {                                                                                                                  \
        script, [] { change; }                                                                                         \
    }

// Each table is known from the start, so that a test can tell which commands are in none.
class CommandTable {
public:
    CommandTable(std::initializer_list<CommandDeed> deeds, std::initializer_list<CommandQuestion> questions)
        : deeds(deeds), questions(questions) {
        All().push_back(this);
    }
    CommandTable(const CommandTable &) = delete;
    static std::vector<const CommandTable *> &All() {
        static std::vector<const CommandTable *> all;
        return all;
    }

    std::vector<CommandDeed> deeds;
    std::vector<CommandQuestion> questions;
};

class CommandStage : public testing::Test {
protected:
    CommandStage();
    ~CommandStage() override;
    void Check(const CommandTable &table);

private:
    void Run(const char *text, bool isQuestion);
    void BackToPlaces(); // everybody on his feet, where he began

    struct Animations { // the city's files are listed there
        Animations() { CAnimManager::Initialise(); }
        ~Animations() { CAnimManager::Shutdown(); }
    };

    CTestWorld m_world;
    Animations m_animations;
    TestDemoCity m_city;
};

// --- Who is there, and what the last piece of script answered
inline CPlayerInfo &info = FindPlayerInfo();
inline CPlayerPed *player;
inline CPed *man, *woman;
inline CAutomobile *car, *heli, *gunship, *plane;
inline CBike *bike;
inline CBoat *boat;
inline CObject *crate;
inline const CVector market{ -93.5f, 92.0f, 9.2f };

tScriptParam &Answer(char variable); // 'a' to 'h'
// Whoever stands where the ground is not loaded.
inline void WaitFarAway(CPhysical &entity) {
    entity.SetPosition(CVector(560.0f, -100.0f, 12.0f));
    entity.bTreatAsStatic = true;
}
inline int Int(char variable) { return Answer(variable).i; }
inline float Float(char variable) { return Answer(variable).f; }
CPed *PedIn(char variable);
CVehicle *VehicleIn(char variable);
CObject *ObjectIn(char variable);
void LookAway();                        // the camera sees none of them
void RunScripts(float seconds);         // goes on with the last piece
void Sit(CPed *ped, CVehicle *vehicle); // at the wheel, for who asks him
inline bool IsNear(float a, float b) { return std::abs(a - b) < 0.01f; }
