// The commands that ask where somebody is: their names say what they answer.
#include "control/script/ScriptCity.h"

#include "core/player/PlayerInfo.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

static bool Has(const std::string &name, const char *part) { return name.find(part) != std::string::npos; }

static bool IsAboutCar(const std::string &name) {
    return name.starts_with("IS_CAR_") || name.starts_with("LOCATE_CAR_") || name.starts_with("LOCATE_STOPPED_CAR_");
}
// LOCATE_PLAYER_IN_CAR_2D has a point, LOCATE_PLAYER_IN_CAR_CAR_2D a car.
static bool IsAroundCar(const std::string &name) {
    // The names that begin with the car itself also end in _CAR_2D or _CAR_3D, but they are
    // followed by a point, so they are sorted out here.
    return (Has(name, "_CAR_2D") || Has(name, "_CAR_3D")) && !Has(name, "_IN_CAR_2D") && !Has(name, "_IN_CAR_3D") &&
           !IsAboutCar(name);
}

// Takes each question about a place from the table of commands, builds its arguments from its
// name, and asks it once where the answer depends on the name and once where it must be no.
class ScriptAreas : public ScriptCity {
protected:
    // Somebody to ask about, with the car next to him or around him and one that is out of his
    // reach.
    struct Subject {
        int handle;
        CVector place;
        bool isInCar;
        int carHere, carElsewhere;
    };

    ScriptAreas() {
        Run("global man\nglobal parked\nglobal car\nglobal driver\n"
            "CREATE_CHAR 4 7 X Y Z $man\nCREATE_CAR 135 -89.0 92.0 Z $parked\n"
            "CREATE_CAR 135 -60.0 92.0 Z $car\nCREATE_CHAR_INSIDE_CAR $car 4 7 $driver\n");
        // Every question runs as a script of its own and overwrites the globals, so the handles
        // are kept here.
        const int handle = Global(0).i, parked = Global(1).i, car = Global(2).i, driver = Global(3).i;
        // The parked car is 4.5 metres from the man, within the reach of 8, and the other one 33.5
        // metres away.
        man = { handle, CPools::GetPed(handle)->GetPosition(), false, parked, car };
        this->driver = { driver, CPools::GetVehicle(car)->GetPosition(), true, car, parked };
        // Set by hand, like the distances below, so that the questions about people on foot and
        // stopped cars can be answered with yes.
        CPools::GetPed(handle)->bIsStanding = true;
        for(int each : { parked, car })
            CPools::GetVehicle(each)->m_fDistanceTravelled = 0.0f;
    }
    ~ScriptAreas() override { FindPlayerInfo() = CPlayerInfo(); }

    // The question of this name about him, at his own place or at one where he is not.
    std::string Ask(const std::string &name, const Subject &subject, bool isHere) const {
        const bool is3D = name.ends_with("3D");
        const auto point = [is3D](const CVector &p) { return is3D ? Line(p.x, p.y, p.z) : Line(p.x, p.y); };
        const CVector reach(8.0f, 8.0f, 8.0f);
        // One metre off is well within the reach of 8 metres, 30 metres north is outside it.
        const CVector place = subject.place + (isHere ? CVector(1.0f, 1.0f, 1.0f) : CVector(0.0f, 30.0f, 0.0f));
        const int handle = Has(name, "PLAYER") ? 0 : IsAboutCar(name) ? subject.carHere : subject.handle;
        std::string text = Line(name, handle);
        if(Has(name, "_CHAR_2D") || Has(name, "_CHAR_3D"))
            text += Line(isHere ? subject.handle : subject.isInCar ? man.handle : driver.handle);
        else if(IsAroundCar(name))
            text += Line(isHere ? subject.carHere : subject.carElsewhere);
        else if(Has(name, "LOCATE"))
            text += point(place);
        else // the corners come in any order
            return text + point(place + reach) + point(place - reach) + "0";
        return text + point(reach) + "0";
    }

    int AskAll(const Subject &subject, bool isMoving, bool isPlayer) {
        int asked = 0;
        for(const ScriptCommand &command : scriptCommands) {
            const std::string name = command.name;
            // Names with _IN_ANGLED_AREA_ do not match, as they take other arguments.
            const bool isArea = name.starts_with("LOCATE_") || Has(name, "_IN_AREA_");
            if(!isArea || command.number >= 600 || Has(name, "PLAYER") != isPlayer)
                continue;
            // A name with neither ON_FOOT nor IN_CAR accepts any means, and a question about a car
            // does not care who is in it.
            const bool isRightMeans = IsAboutCar(name) || (Has(name, "ON_FOOT")  ? !subject.isInCar
                                                           : Has(name, "IN_CAR") ? subject.isInCar
                                                                                 : true);
            const bool isExpected = isRightMeans && !(isMoving && Has(name, "STOPPED"));
            EXPECT_EQ(Is(Ask(name, subject, true)), isExpected) << Ask(name, subject, true);
            EXPECT_FALSE(Is(Ask(name, subject, false))) << Ask(name, subject, false);
            asked++;
        }
        // The number lets a test notice when the filter above passes over commands, since a loop
        // that asks nothing would succeed.
        return asked;
    }

    Subject man, driver;
};

TEST_F(ScriptAreas, PeopleAndCarsAreFoundWhereTheyAre) {
    AskAll(man, false, false);
    AskAll(driver, false, false);
    // From here on the car counts as moving, so the questions with STOPPED must say no even at the
    // right place.
    CPools::GetVehicle(driver.carHere)->m_fDistanceTravelled = 0.5f;
    EXPECT_EQ(AskAll(driver, true, false), 12 + 6 + 6 + 4 + 12 + 4);
}

TEST_F(ScriptAreas, PlayerIsFoundWhereHeIs) {
    // He appears three metres from the man, near enough to be asked about at the man's place.
    Run("global player\nCREATE_PLAYER 0 X 95.0 Z $player\n");
    CPlayerPed *player = FindPlayerInfo().m_pPed;
    player->bIsStanding = true;
    AskAll(man, false, true);
    // Once he is in the car he is looked for at its place, so the questions use the driver's data.
    player->m_bInVehicle = true;
    player->m_pMyVehicle = CPools::GetVehicle(driver.carHere);
    EXPECT_EQ(AskAll(driver, false, true), 12 + 6 + 6 + 12);
}
