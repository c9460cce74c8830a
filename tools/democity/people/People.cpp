#include "people/People.h"
#include "base/Parallel.h"
#include "formats/Textures.h"
#include "people/Habits.h"
#include "people/Outfits.h"
#include "people/Wardrobe.h"

// Who lives here. The numbers have meanings in the game: 0 is the player, 1 to 6 are those who come when called, 7
// stands in for anybody, 28 drives taxis, 17 to 20, 38 to 41 and 57 to 60 lie on the beach, 63, 64 and 83 to 96 are in
// gangs, 97 to 104 are the special police in pairs, 109 and up are free for stories. 24, 43 and 66 come to the window
// of a car that stops near them, and get in: only she does who lives by it.
namespace democity {

// Somebody of the town, as the game numbers and names them.
struct Person {
    int id;
    const char *name;
    const char *type;      // who they are to others: CIVMALE, COP ...
    const char *stats;     // their character: a line of PEDSTATS.DAT
    const char *animGroup; // how they walk
    uint32_t carClasses;   // cars they may sit in, one bit for each class
    Look look;
    const char *animFile = "null";
};

template <typename Change>
static Look With(Look look, Change change) {
    change(look);
    return look;
}

// Bits of the classes of cars: 0 normal, 1 poor, 2 rich, 3 executive, 4 worker, 5 big, 6 taxi, 7 moped, 8 motorbike.
constexpr uint32_t ANY_CAR = 0x03F, RICH_CAR = 0x00D, POOR_CAR = 0x193, YOUNG_CAR = 0x187, WORK_CAR = 0x033, NO_CAR = 0;

// The player, and those who come when called.
static void AddServices(std::vector<Person> &people) {
    const auto add = [&](Person person) { people.push_back(std::move(person)); };
    Look player;
    player.seed = 4, player.hair = Hair::SHORT, player.hairColour = Colour(0x35241Au), player.top = Top::JACKET;
    player.topColour = Colour(0x6E4A2Eu), player.topSecond = Colour(0xE6E2D8u), player.legs = Legs::JEANS;
    player.legsColour = Colour(0x39496Au), player.shoes = Colour(0x3A2A20u), player.strong = 0.4f;
    player.isAlwaysNear = true;
    add({ 0, "player", "PLAYER1", "PLAYER", "player", ANY_CAR, player });
    add({ 1, "police", "COP", "COP", "man", ANY_CAR,
          With(Officer(0x5A7EA8u, 0x26324Au, Hat::PEAKED, 1), [](Look &l) { l.moustache = true; }) });
    add({ 2, "swat", "COP", "COP", "man", ANY_CAR, With(Officer(0x2A2E36u, 0x22262Cu, Hat::HELMET, 2), [](Look &l) {
              l.armour = true, l.topSecond = Colour(0x1A1C20u), l.hasBadge = true;
          }) });
    add({ 3, "agent", "COP", "COP", "man", ANY_CAR, With(Dress(OFFICE, false, "agent"), [](Look &l) {
              l.topColour = l.legsColour = Colour(0x1C1E24u), l.sunglasses = true, l.glasses = l.beard = false;
          }) });
    add({ 4, "army", "COP", "COP", "man", ANY_CAR, With(Officer(0x6A7048u, 0x5E6440u, Hat::HELMET, 5), [](Look &l) {
              l.pattern = Pattern::CAMOUFLAGE, l.topSecond = Colour(0x4A3E2Au), l.hatColour = Colour(0x565C3Cu),
              l.armour = true;
          }) });
    add({ 5, "medic", "EMERGENCY", "MEDIC", "man", ANY_CAR,
          With(Officer(0xE8ECE8u, 0x2E5A50u, Hat::NONE, 7), [](Look &l) { l.stripes = true, l.hasBadge = true; }),
          "medic" });
    add({ 6, "fireman", "FIREMAN", "FIREMAN", "man", ANY_CAR,
          With(Officer(0x8A6A30u, 0x7A5E2Cu, Hat::FIREMAN, 8),
               [](Look &l) { l.stripes = true, l.hatColour = Colour(0xB02A24u); }) });
    add({ 7, "neighbour", "CIVMALE", "STREET_MAN", "man", ANY_CAR, Dress(CASUAL, false, "neighbour") });
    add({ 8, "postman", "CIVMALE", "STREET_MAN", "man", ANY_CAR, Officer(0x9AB4CCu, 0x34507Au, Hat::CAP, 10) });
}

// The people of the streets. The game knows which of them are women. Couples keep step: only women who walk like "man"
// ever have one.
static const struct {
    int id;
    const char *name;
    Kind kind;
    bool woman;
    const char *stats, *animGroup;
    uint32_t cars;
} crowd[] = {
    { 9, "student_w1", STUDENT, true, "STREET_WOMAN", "man", YOUNG_CAR },
    { 10, "casual_w1", CASUAL, true, "STREET_WOMAN", "man", ANY_CAR },
    { 11, "student_m1", STUDENT, false, "STREET_MAN", "gang2", YOUNG_CAR },
    { 12, "casual_m1", CASUAL, false, "STREET_MAN", "man", ANY_CAR },
    { 13, "casual_w2", CASUAL, true, "STREET_WOMAN", "man", ANY_CAR },
    { 14, "old_w1", OLD, true, "OLD_WOMAN", "oldwoman", POOR_CAR },
    { 15, "old_m1", OLD, false, "OLD_MAN", "oldman", POOR_CAR },
    { 16, "casual_m2", CASUAL, false, "STREET_MAN", "man", ANY_CAR },
    { 17, "beach_w1", BEACH, true, "BEACH_WOMAN", "woman", NO_CAR },
    { 18, "beach_w2", BEACH, true, "BEACH_WOMAN", "sexywoman", NO_CAR },
    { 19, "beach_m1", BEACH, false, "BEACH_MAN", "man", NO_CAR },
    { 20, "beach_m2", BEACH, false, "BEACH_MAN", "fatman", NO_CAR },
    { 21, "office_w1", OFFICE, true, "BUSINESS_WOMAN", "busywoman", RICH_CAR },
    { 22, "party_w1", PARTY, true, "STREET_WOMAN", "sexywoman", RICH_CAR },
    { 23, "party_w2", PARTY, true, "STREET_WOMAN", "sexywoman", RICH_CAR },
    { 105, "shopper_w1", SHOPPER, true, "SHOPPER", "shopping", ANY_CAR },
    { 25, "shopper_w2", SHOPPER, true, "SHOPPER", "shopping", ANY_CAR },
    { 26, "office_m1", OFFICE, false, "BUSINESS_MAN", "man", RICH_CAR },
    { 27, "worker_m1", WORKER, false, "TOUGH_MAN", "man", WORK_CAR },
    { 28, "taxi_driver", CASUAL, false, "TAXI_DRIVER", "man", 0x7F },
    { 29, "sailor_m1", SAILOR, false, "TOUGH_MAN", "man", POOR_CAR },
    { 30, "worker_m2", WORKER, false, "TOUGH_MAN", "fatman", WORK_CAR },
    { 31, "tourist_w1", TOURIST, true, "TOURIST_WOMAN", "man", ANY_CAR },
    { 32, "office_w2", OFFICE, true, "BUSINESS_WOMAN", "busywoman", RICH_CAR },
    { 33, "tourist_m1", TOURIST, false, "TOURIST_MAN", "man", ANY_CAR },
    { 34, "tourist_m2", TOURIST, false, "TOURIST_MAN", "fatman", ANY_CAR },
    { 35, "jogger_w1", JOGGER, true, "SPORTY_WOMAN", "jogwoman", NO_CAR },
    { 36, "student_w2", STUDENT, true, "STREET_WOMAN", "woman", YOUNG_CAR },
    { 37, "jogger_m1", JOGGER, false, "SPORTY_MAN", "jogger", NO_CAR },
    { 38, "beach_w3", BEACH, true, "BEACH_WOMAN", "woman", NO_CAR },
    { 39, "beach_m3", BEACH, false, "BEACH_MAN", "man", NO_CAR },
    { 40, "beach_w4", BEACH, true, "BEACH_WOMAN", "man", NO_CAR },
    { 41, "beach_m4", BEACH, false, "BEACH_MAN", "man", NO_CAR },
    { 42, "office_m2", OFFICE, false, "BUSINESS_MAN", "man", RICH_CAR },
    { 106, "casual_w3", CASUAL, true, "STREET_WOMAN", "man", ANY_CAR },
    { 44, "party_w3", PARTY, true, "STREET_WOMAN", "sexywoman", RICH_CAR },
    { 45, "party_m1", PARTY, false, "STREET_MAN", "gang1", RICH_CAR },
    { 46, "skater_m1", SKATER, false, "SKATER", "skate", NO_CAR },
    { 47, "worker_m3", WORKER, false, "TOUGH_MAN", "man", WORK_CAR },
    { 48, "student_m2", STUDENT, false, "STREET_MAN", "gang1", YOUNG_CAR },
    { 49, "skater_w1", SKATER, true, "SKATER", "skate", NO_CAR },
    { 50, "old_w2", OLD, true, "OLD_WOMAN", "oldwoman", POOR_CAR },
    { 51, "old_m2", OLD, false, "OLD_MAN", "oldfatman", POOR_CAR },
    { 52, "sailor_m2", SAILOR, false, "TOUGH_MAN", "man", POOR_CAR },
    { 53, "casual_w4", CASUAL, true, "STREET_WOMAN", "fatwoman", ANY_CAR },
    { 54, "shopper_w3", SHOPPER, true, "SHOPPER", "shopping", ANY_CAR },
    { 55, "casual_m3", CASUAL, false, "STREET_MAN", "fatman", ANY_CAR },
    { 56, "shopper_m1", SHOPPER, false, "STREET_MAN", "man", ANY_CAR },
    { 57, "beach_w5", BEACH, true, "BEACH_WOMAN", "woman", NO_CAR },
    { 58, "beach_m5", BEACH, false, "BEACH_MAN", "man", NO_CAR },
    { 59, "beach_w6", BEACH, true, "BEACH_WOMAN", "sexywoman", NO_CAR },
    { 60, "beach_m6", BEACH, false, "BEACH_MAN", "jogger", NO_CAR },
    { 61, "office_m3", OFFICE, false, "BUSINESS_MAN", "man", RICH_CAR },
    { 62, "casual_m4", CASUAL, false, "STREET_MAN", "man", ANY_CAR },
    { 65, "tourist_w2", TOURIST, true, "TOURIST_WOMAN", "fatwoman", ANY_CAR },
    { 107, "casual_m5", CASUAL, false, "STREET_MAN", "shuffle", POOR_CAR },
    { 67, "office_w3", OFFICE, true, "BUSINESS_WOMAN", "man", RICH_CAR },
    { 68, "tourist_m3", TOURIST, false, "TOURIST_MAN", "man", ANY_CAR },
    { 69, "jogger_m2", JOGGER, false, "SPORTY_MAN", "jogger", NO_CAR },
    { 70, "jogger_w2", JOGGER, true, "SPORTY_WOMAN", "jogger", NO_CAR },
    { 71, "party_w4", PARTY, true, "STREET_WOMAN", "man", RICH_CAR },
    { 72, "party_m2", PARTY, false, "STREET_MAN", "man", RICH_CAR },
    { 73, "student_m3", STUDENT, false, "STREET_MAN", "man", YOUNG_CAR },
    { 74, "old_m3", OLD, false, "OLD_MAN", "oldman", POOR_CAR },
    { 75, "student_w3", STUDENT, true, "STREET_WOMAN", "man", YOUNG_CAR },
    { 76, "shopper_m2", SHOPPER, false, "STREET_MAN", "man", ANY_CAR },
    { 77, "casual_w5", CASUAL, true, "STREET_WOMAN", "man", ANY_CAR },
    { 78, "sailor_m3", SAILOR, false, "TOUGH_MAN", "gang1", POOR_CAR },
    { 79, "shopper_w4", SHOPPER, true, "SHOPPER", "man", ANY_CAR },
    { 80, "old_w3", OLD, true, "OLD_WOMAN", "oldwoman", POOR_CAR },
    { 81, "office_w4", OFFICE, true, "BUSINESS_WOMAN", "busywoman", RICH_CAR },
};

// He steals cars and purses, she keeps drivers company for money.
static void AddRogues(std::vector<Person> &people) {
    people.push_back({ 82, "rogue_m1", "CRIMINAL", "TOUGH_MAN", "gang2", POOR_CAR,
                       With(Dress(STUDENT, false, "rogue_m1"), [](Look &l) {
                           l.topColour = Colour(0x24262Cu), l.topSecond = Colour(0x8A2420u),
                           l.legsColour = Colour(0x2E3138u);
                           l.hat = Hat::BERET, l.hatColour = Colour(0x1A1A1Eu), l.shoes = Colour(0xD8D4CCu),
                           l.beard = true;
                       }) });
    people.push_back({ 66, "company_w1", "PROSTITUTE", "STREET_WOMAN", "woman", RICH_CAR,
                       With(Dress(PARTY, true, "company_w1"), [](Look &l) {
                           l.top = Top::SUIT, l.topColour = Colour(0x8A2A4Au), l.topSecond = Colour(0xF0E8E0u);
                           l.legs = Legs::TROUSERS, l.legsColour = Colour(0x22222Au);
                       }) });
}

// Two faces each, told apart by their colours.
static const struct {
    int id;
    const char *type;
    const char *names[2];
    Top top;
    uint32_t top1, top2, legs, hat;
    Hat head;
} gangs[] = {
    { 83, "GANG1", { "dockers_a", "dockers_b" }, Top::VEST, 0xD8D4C8u, 0x2A4470u, 0x33415Au, 0x2A4470u, Hat::BERET },
    { 85, "GANG2", { "kites_a", "kites_b" }, Top::SHIRT, 0x6A3A8Au, 0xE8E0D0u, 0x2A2A34u, 0x6A3A8Au, Hat::BANDANA },
    { 87, "GANG3", { "gulls_a", "gulls_b" }, Top::SUIT, 0xD8D0C0u, 0x304A60u, 0xD8D0C0u, 0x304A60u, Hat::NONE },
    { 89, "GANG4", { "embers_a", "embers_b" }, Top::TSHIRT, 0xB8342Au, 0xF0E0C0u, 0x3A3A40u, 0x8A2420u, Hat::CAP },
    { 91,
      "GANG5",
      { "watchmen_a", "watchmen_b" },
      Top::UNIFORM,
      0x8A8468u,
      0xC0B080u,
      0x4A4638u,
      0x4A4638u,
      Hat::PEAKED },
    { 93,
      "GANG6",
      { "thunderers_a", "thunderers_b" },
      Top::JACKET,
      0x22201Eu,
      0xA0A098u,
      0x2E3A50u,
      0x22201Eu,
      Hat::BANDANA },
    { 95, "GANG7", { "divers_a", "divers_b" }, Top::HOODIE, 0x2A7A78u, 0xE0E8E4u, 0x26302Eu, 0x1E4A48u, Hat::CAP },
    { 63, "GANG8", { "greens_a", "greens_b" }, Top::SHIRT, 0x4A8A4Au, 0xF0F0E8u, 0xD8D0B8u, 0xF0F0E8u, Hat::CAP },
};

static void AddGangs(std::vector<Person> &people) {
    for(const auto &g : gangs)
        for(int member = 0; member < 2; member++) {
            const char *name = g.names[member];
            Look l = Dress(CASUAL, false, name);
            l.top = g.top, l.topColour = Colour(g.top1), l.topSecond = Colour(g.top2), l.pattern = Pattern::PLAIN;
            l.legsColour = Colour(g.legs), l.hat = member ? Hat::NONE : g.head, l.hatColour = Colour(g.hat);
            l.strong = 0.5f + 0.4f * float(member), l.beard = member == 1, l.sunglasses = g.top == Top::SUIT,
            l.glasses = false;
            people.push_back({ g.id + member, name, g.type, "GANG", member ? "gang2" : "gang1", ANY_CAR, l });
        }
}

// They drive in pairs: one in white, one in a colour.
static void AddSpecialPolice(std::vector<Person> &people) {
    static const char *const names[] = { "special_1a", "special_1b", "special_2a", "special_2b",
                                         "special_3a", "special_3b", "special_4a", "special_4b" };
    static const uint32_t colours[] = { 0x4A8A90u, 0xC07A8Au, 0x5A6AA0u, 0xC0A050u };
    for(int i = 0; i < 8; i++) {
        Look l = Dress(PARTY, false, names[i]);
        l.top = Top::SUIT, l.legs = Legs::TROUSERS, l.sunglasses = i & 1, l.glasses = false;
        l.topColour = l.legsColour = Colour(i & 1 ? colours[i / 2] : 0xE0DCD2u);
        l.topSecond = Colour(0x2A2A34u);
        people.push_back({ 97 + i, names[i], "COP", "COP", "man", ANY_CAR, l });
    }
}

static std::vector<Person> MakePeople() {
    std::vector<Person> people;
    AddServices(people);
    for(const auto &c : crowd)
        people.push_back({ c.id, c.name, c.woman ? "CIVFEMALE" : "CIVMALE", c.stats, c.animGroup, c.cars,
                           Dress(c.kind, c.woman, c.name), c.kind == SKATER ? "skate" : "null" });
    AddRogues(people);
    AddGangs(people);
    AddSpecialPolice(people);
    return people;
}

void AddPeople(DataFolder &data) {
    const std::vector<Person> people = MakePeople();
    struct Files {
        Bytes model, textures;
    };
    std::vector<Files> files(people.size());
    InParallel(people.size(), [&](size_t i) {
        files[i].model = WriteModel(MakePersonModel(people[i].name, MakeBody(people[i].look)));
        files[i].textures = WriteTextureDictionary({ { people[i].name, PaintPerson(people[i].look) } });
    });

    AddOutfits(data, people[0].look);
    SectionFile &definitions = data.Sections("DATA/PEDS.IDE");
    for(size_t i = 0; i < people.size(); i++) {
        const Person &p = people[i];
        data.AddToArchive(std::string(p.name) + ".dff", std::move(files[i].model));
        data.AddToArchive(std::string(p.name) + ".txd", std::move(files[i].textures));
        definitions.Add("peds", "%d, %s, %s, %s, %s, %s, %x, %s, %d, %d", p.id, p.name, p.name, p.type, p.stats,
                        p.animGroup, p.carClasses, p.animFile, p.id % 9, (p.id + 4) % 9);
    }
    // Places for people of stories, who have their files and names from elsewhere.
    for(int i = 0; i < 21; i++)
        definitions.Add("peds", "%d, special%02d, generic, CIVMALE, STREET_MAN, man, 0, null, 0, 0", 109 + i, i + 1);
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "IDE", "DATA/PEDS.IDE");
    AddHabits(data);
    // In the market one sees some ten people at noon. The numbers of zones.txt count with this.
    data.AddText("qor3.ini", "[Density]\nPedNumberMultiplier = 2.0\nCarNumberMultiplier = 1.5\n"
                             "[Display]\nSubtitles = 1\n"); // nobody understands the words
    data.AddFile("models/coll/peds.col", {}); // people bring their own volumes, but the game looks for the file
}

} // namespace democity
