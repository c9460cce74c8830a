/*
 * Writes three tables as text and puts them into the data folder under fixed names. Characters and
 * kinds of people are put together in code, as many of their rows follow a count or a pattern; the
 * groups are plain text. Rows of the first table are known by their place, so their order must
 * stay.
 */
#include "people/Habits.h"

#include <string>

// How people are: the tables of characters, of what they fear, and of who meets where.
namespace democity {

// Twenty-two rows, from place 0 for PLAYER to 21 for TAXI_DRIVER. A row put in between would shift
// all that follow, and one added at the end must raise FIRST_SPARE too, or SKATER leaves place 37.
static const char *const STATS =
    "# How people are. The line's place counts: 3 is that of the police, 16 that of killers, 37 that of skaters.\n"
    "# name            distance turn fear temper law  looks attack weak flags\n"
    "PLAYER            20.0 15.0  50  50  50  50  1.0 1.0  0\n"
    "COP               20.0 15.0   0  60 100  40  1.2 0.7  14\n"
    "MEDIC             20.0 15.0  30  20 100  40  0.8 1.0  0\n"
    "POLICE_CHIEF      20.0 15.0   0  60 100  40  1.2 0.7  14\n"
    "FIREMAN           20.0 15.0  20  30 100  40  1.2 0.9  0\n"
    "GANG              15.0 15.0  10  80  20  30  1.1 0.9  14\n"
    "STREET_MAN        20.0 15.0  60  50  60  40  0.9 1.0  6\n"
    "STREET_WOMAN      20.0 15.0  75  30  70  60  0.7 1.1  2\n"
    "BUSINESS_MAN      20.0 15.0  75  40  80  40  0.7 1.1  2\n"
    "BUSINESS_WOMAN    20.0 15.0  70  45  80  60  0.7 1.1  2\n"
    "OLD_MAN           20.0 10.0  80  30  85  10  0.5 1.4  0\n"
    "OLD_WOMAN         20.0 10.0  85  30  90  10  0.5 1.5  0\n"
    "TOUGH_MAN         20.0 15.0  25  70  50  30  1.2 0.9  14\n"
    "TOURIST_MAN       20.0 12.0  80  20  80  20  0.7 1.1  0\n"
    "TOURIST_WOMAN     20.0 12.0  85  20  80  30  0.6 1.2  0\n"
    "SHOPPER           20.0 14.0  80  25  80  50  0.6 1.2  0\n"
    "KILLER            20.0 15.0   0 100   0  30  1.3 0.8  14\n"
    "SPORTY_MAN        20.0 15.0  50  45  70  60  1.1 0.9  22\n"
    "SPORTY_WOMAN      20.0 15.0  60  40  70  70  0.9 1.0  18\n"
    "BEACH_MAN         20.0 15.0  55  45  60  70  1.0 1.0  6\n"
    "BEACH_WOMAN       20.0 15.0  70  30  60  90  0.7 1.1  2\n"
    "TAXI_DRIVER       20.0 15.0  35  65  55  20  1.0 1.0  6\n";
constexpr int FIRST_SPARE = 22, LAST_SPARE = 36; // places that nobody has
static const char *const LAST_STATS = "SKATER            20.0  8.0  60  40  50  60  0.8 1.1  0\n";

// The fixed rows fill 0 to 21 and fifteen middling spares fill 22 to 36, so the last row lands on
// 37.
static std::string MakeStats() {
    std::string text = STATS;
    for(int i = FIRST_SPARE; i <= LAST_SPARE; i++)
        text += "SPARE_" + std::to_string(i) + " 20 15 50 50 50 50 1 1 0\n";
    return text + LAST_STATS;
}

// Everybody fears guns and explosions; the police fears nothing; gangs have each other for enemies.
static std::string MakeTypes() {
    std::string text =
        "# What kinds of people run from (Threat) and walk round (Avoid). The five numbers are kept, not used.\n";
    // Each kind takes three lines: its name with the numbers, then what it fears, then whom it
    // avoids. With an empty list the key word still stands there, followed by nothing.
    const auto type = [&](const std::string &name, const std::string &threats, const std::string &avoids) {
        text += name + " 50 50 50 1 1\n";
        text += "Threat " + threats + "\nAvoid " + avoids + "\n";
    };
    for(const char *player : { "PLAYER1", "PLAYER2", "PLAYER3", "PLAYER4" })
        type(player, "", "");
    // The gangs are not in this list, so those who use it are not told to walk round them.
    const std::string everyone =
        "PLAYER1 PLAYER2 PLAYER3 PLAYER4 CIVMALE CIVFEMALE COP EMERGENCY FIREMAN CRIMINAL SPECIAL";
    type("CIVMALE", "GUN COP_CAR FAST_CAR EXPLOSION DEADPEDS", everyone);
    type("CIVFEMALE", "GUN COP_CAR FAST_CAR EXPLOSION DEADPEDS", everyone);
    type("COP", "GUN", "PLAYER1 COP EMERGENCY FIREMAN");
    // Place gang - 1 holds the gang it quarrels with, and 0 stands for none. A quarrel must be
    // entered twice to be mutual: gang 6 reads 7 and gang 7 reads 6. The loop below runs to 9, so
    // nine numbers are needed.
    const int rivals[] = { 2, 1, 4, 3, 0, 7, 6, 0, 0 }; // gangs 1 and 2, 3 and 4, 6 and 7 quarrel
    for(int gang = 1; gang <= 9; gang++) {
        const int rival = rivals[gang - 1];
        // Gang 1 gets GANG2 as its threat; gang 5 has no rival and gets EXPLOSION instead, so its
        // list is not empty. Each gang also walks round its own members and the first player.
        type("GANG" + std::to_string(gang), rival ? "GANG" + std::to_string(rival) : "EXPLOSION",
             "PLAYER1 GANG" + std::to_string(gang));
    }
    type("EMERGENCY", "GUN EXPLOSION", everyone);
    type("FIREMAN", "GUN", everyone);
    type("CRIMINAL", "COP COP_CAR", everyone);
    type("PROSTITUTE", "GUN COP COP_CAR EXPLOSION", everyone);
    type("SPECIAL", "", everyone);
    return text;
}

// Sixteen people each, by who meets where.
static const char *const GROUPS = "# 0: everywhere\n"
                                  "casual_m1 casual_w1 casual_m2 casual_w2 student_m1 student_w1 shopper_w1 shopper_m1 "
                                  "office_m1 office_w1 old_m1 old_w1 tourist_m1 tourist_w1 jogger_m1 casual_m4\n"
                                  "# 1: offices\n"
                                  "office_m1 office_w1 office_m2 office_w2 office_m3 office_w3 office_w4 casual_m3 "
                                  "casual_w3 shopper_w2 shopper_m2 student_m3 student_w3 old_m2 casual_m1 casual_w1\n"
                                  "# 2: beach\n"
                                  "beach_m1 beach_w1 beach_m2 beach_w2 beach_m3 beach_w3 beach_m4 beach_w4 beach_m5 "
                                  "beach_w5 tourist_m1 tourist_w1 jogger_m1 jogger_w1 skater_m1 skater_w1\n"
                                  "# 3: harbour\n"
                                  "sailor_m1 sailor_m2 sailor_m3 worker_m1 worker_m2 worker_m3 casual_m5 casual_m2 "
                                  "casual_w4 old_m3 tourist_m2 tourist_w2 casual_w1 student_m2 casual_m4 rogue_m1\n"
                                  "# 4: where people live\n"
                                  "old_m1 old_w1 old_m2 old_w2 old_w3 casual_m1 casual_w1 casual_m3 casual_w4 "
                                  "casual_w5 shopper_w3 shopper_w4 student_m1 student_w2 jogger_m2 jogger_w2\n"
                                  "# 5: at night\n"
                                  "party_m1 party_w1 party_m2 party_w2 party_w3 party_w4 student_m3 student_w3 "
                                  "casual_m2 casual_w3 office_m3 office_w3 sailor_m1 casual_m4 company_w1 rogue_m1\n";

// The groups rest on no count in the code: whoever changes them must keep the six lines of sixteen
// names by hand.
void AddHabits(DataFolder &data) {
    data.AddText("DATA/PEDSTATS.DAT", MakeStats());
    data.AddText("DATA/PED.DAT", MakeTypes());
    data.AddText("DATA/PEDGRP.DAT", GROUPS);
}

} // namespace democity
