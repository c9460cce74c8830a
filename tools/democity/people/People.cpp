#include "people/People.h"
#include "base/Parallel.h"
#include "formats/Problem.h"
#include "formats/Textures.h"
#include "people/Wardrobe.h"

// Who lives here. The numbers have meanings in the game: 0 is the player, 1 to 6 are those who come when called, 7
// stands in for anybody, 28 drives taxis, 17 to 20, 38 to 41 and 57 to 60 lie on the beach, 63, 64 and 83 to 96 are in
// gangs, 97 to 104 are the special police in pairs, 109 and up are free for stories. 24, 43 and 66 come to the window
// of a car that stops near them, and get in: only she does who lives by it.
namespace democity {

template <typename Change>
static Look With(Look look, Change change) {
    change(look);
    return look;
}

// Bits of the classes of cars: 0 normal, 1 poor, 2 rich, 3 executive, 4 worker, 5 big, 6 taxi, 7 moped, 8 motorbike.
constexpr uint32_t ANY_CAR = 0x03F, RICH_CAR = 0x00D, POOR_CAR = 0x193, YOUNG_CAR = 0x187, WORK_CAR = 0x033, NO_CAR = 0;

static std::vector<Person> MakePeople() {
    std::vector<Person> people;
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

    // Numbers 9 to 82: the people of the streets. The game knows which of them are women. Couples keep step: only women
    // who walk like "man" ever have one.
    const struct {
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
    for(const auto &c : crowd)
        add({ c.id, c.name, c.woman ? "CIVFEMALE" : "CIVMALE", c.stats, c.animGroup, c.cars,
              Dress(c.kind, c.woman, c.name), c.kind == SKATER ? "skate" : "null" });

    // Two who live by what others own: he steals cars and purses, she keeps drivers company for money.
    add({ 82, "rogue_m1", "CRIMINAL", "TOUGH_MAN", "gang2", POOR_CAR,
          With(Dress(STUDENT, false, "rogue_m1"), [](Look &l) {
              l.topColour = Colour(0x24262Cu), l.topSecond = Colour(0x8A2420u), l.legsColour = Colour(0x2E3138u);
              l.hat = Hat::BERET, l.hatColour = Colour(0x1A1A1Eu), l.shoes = Colour(0xD8D4CCu), l.beard = true;
          }) });
    add({ 66, "company_w1", "PROSTITUTE", "STREET_WOMAN", "woman", RICH_CAR,
          With(Dress(PARTY, true, "company_w1"), [](Look &l) {
              l.top = Top::SUIT, l.topColour = Colour(0x8A2A4Au), l.topSecond = Colour(0xF0E8E0u);
              l.legs = Legs::TROUSERS, l.legsColour = Colour(0x22222Au);
          }) });

    // Gangs: two faces each, told apart by their colours.
    const struct {
        int id;
        const char *type, *name;
        Top top;
        uint32_t top1, top2, legs, hat;
        Hat head;
    } gangs[] = {
        { 83, "GANG1", "dockers", Top::VEST, 0xD8D4C8u, 0x2A4470u, 0x33415Au, 0x2A4470u, Hat::BERET },
        { 85, "GANG2", "kites", Top::SHIRT, 0x6A3A8Au, 0xE8E0D0u, 0x2A2A34u, 0x6A3A8Au, Hat::BANDANA },
        { 87, "GANG3", "gulls", Top::SUIT, 0xD8D0C0u, 0x304A60u, 0xD8D0C0u, 0x304A60u, Hat::NONE },
        { 89, "GANG4", "embers", Top::TSHIRT, 0xB8342Au, 0xF0E0C0u, 0x3A3A40u, 0x8A2420u, Hat::CAP },
        { 91, "GANG5", "watchmen", Top::UNIFORM, 0x8A8468u, 0xC0B080u, 0x4A4638u, 0x4A4638u, Hat::PEAKED },
        { 93, "GANG6", "thunderers", Top::JACKET, 0x22201Eu, 0xA0A098u, 0x2E3A50u, 0x22201Eu, Hat::BANDANA },
        { 95, "GANG7", "divers", Top::HOODIE, 0x2A7A78u, 0xE0E8E4u, 0x26302Eu, 0x1E4A48u, Hat::CAP },
        { 63, "GANG8", "greens", Top::SHIRT, 0x4A8A4Au, 0xF0F0E8u, 0xD8D0B8u, 0xF0F0E8u, Hat::CAP },
    };
    static std::vector<std::string> names;
    names.reserve(16);
    for(const auto &g : gangs)
        for(int member = 0; member < 2; member++) {
            names.push_back(std::string(g.name) + "_" + char('a' + member));
            Look l = Dress(CASUAL, false, names.back().c_str());
            l.top = g.top, l.topColour = Colour(g.top1), l.topSecond = Colour(g.top2), l.pattern = Pattern::PLAIN;
            l.legsColour = Colour(g.legs), l.hat = member ? Hat::NONE : g.head, l.hatColour = Colour(g.hat);
            l.strong = 0.5f + 0.4f * float(member), l.beard = member == 1, l.sunglasses = g.top == Top::SUIT,
            l.glasses = false;
            add({ g.id + member, names.back().c_str(), g.type, "GANG", member ? "gang2" : "gang1", ANY_CAR, l });
        }

    // The special police drive in pairs: one in white, one in a colour.
    static const char *const pairs[] = { "special_1a", "special_1b", "special_2a", "special_2b",
                                         "special_3a", "special_3b", "special_4a", "special_4b" };
    for(int i = 0; i < 8; i++) {
        Look l = Dress(PARTY, false, pairs[i]);
        l.top = Top::SUIT, l.legs = Legs::TROUSERS, l.sunglasses = i & 1, l.glasses = false;
        l.topColour = l.legsColour =
            i & 1 ? Colour(std::initializer_list<uint32_t>{ 0x4A8A90u, 0xC07A8Au, 0x5A6AA0u, 0xC0A050u }.begin()[i / 2])
                  : Colour(0xE0DCD2u);
        l.topSecond = Colour(0x2A2A34u);
        add({ 97 + i, pairs[i], "COP", "COP", "man", ANY_CAR, l });
    }
    return people;
}

const std::vector<Person> &AllPeople() {
    static const std::vector<Person> people = MakePeople();
    return people;
}

// The player in other clothes. Scripts call for them by the names of these files, the menus by the texts OUTFT2 to 13.
static std::vector<std::pair<std::string, Look>> MakeOutfits(const Look &player) {
    const struct {
        Top top;
        uint32_t top1, top2;
        Legs legs;
        uint32_t legs1, shoes;
        Hat hat = Hat::NONE;
        uint32_t hat1 = 0;
    } outfits[] = {
        { Top::SUIT, 0x1C1C24u, 0xF0F0F0u, Legs::TROUSERS, 0x1C1C24u, 0x101014u },                        // evening
        { Top::VEST, 0x2E5A8Au, 0xC8C4B8u, Legs::JEANS, 0x2E5A8Au, 0x4A3A2Au },                           // overalls
        { Top::SHIRT, 0xE8B0B8u, 0xF0F0E8u, Legs::TROUSERS, 0xE8E0C8u, 0xF0F0F0u, Hat::CAP, 0xF0F0E8u },  // golf
        { Top::JACKET, 0x5A6A3Au, 0xB8A878u, Legs::TROUSERS, 0x6A5A3Au, 0x3A2A1Au, Hat::CAP, 0x5A4A2Au }, // country
        { Top::VEST, 0xD8D4C8u, 0x2A4470u, Legs::TROUSERS, 0x33415Au, 0x2B2622u, Hat::BERET, 0x2A4470u }, // dockers
        { Top::SUIT, 0x5A6270u, 0xE8E4DAu, Legs::TROUSERS, 0x5A6270u, 0x1A1A1Eu },                        // bank clerk
        { Top::TSHIRT, 0xD8803Au, 0xF0E8D8u, Legs::JEANS, 0x4A5A78u, 0xE8E8E8u },                         // casual
        { Top::HOODIE, 0x3A3A44u, 0xB03A30u, Legs::JEANS, 0x26262Eu, 0xD0D0D0u },                         // street
        { Top::UNIFORM, 0x5A7EA8u, 0x26324Au, Legs::TROUSERS, 0x26324Au, 0x16161Au, Hat::PEAKED, 0x26324Au },
        { Top::HOODIE, 0x2A7A5Au, 0xF0F0F0u, Legs::TROUSERS, 0x2A7A5Au, 0xF0F0F0u },                       // tracksuit
        { Top::VEST, 0xE0D040u, 0x202028u, Legs::SHORTS, 0x202028u, 0xF0F0F0u },                           // runner
        { Top::COAT, 0x1E2A44u, 0xE0C060u, Legs::TROUSERS, 0xF0F0E8u, 0x1A1A1Eu, Hat::PEAKED, 0xF0F0F0u }, // skipper
    };
    std::vector<std::pair<std::string, Look>> looks;
    for(const auto &o : outfits) {
        Look l = player;
        l.top = o.top, l.topColour = Colour(o.top1), l.topSecond = Colour(o.top2), l.legs = o.legs;
        l.legsColour = Colour(o.legs1), l.shoes = Colour(o.shoes), l.hat = o.hat, l.hatColour = Colour(o.hat1);
        l.tie = o.top == Top::SUIT;
        looks.push_back({ "player" + std::to_string(looks.size() + 2), l });
    }
    return looks;
}

// Whom the story is about. Nobody else in town looks like them.
static std::vector<std::pair<std::string, Look>> MakeStoryPeople() {
    Look orla = Dress(OLD, true, "orla"), oakum = Dress(SAILOR, false, "oakum"), tib = Dress(SKATER, true, "tib");
    Look pell = Dress(OFFICE, false, "pell"), ines = Dress(OFFICE, true, "ines"), vane = Dress(OFFICE, false, "vane");
    Look mate = Dress(SAILOR, false, "csmate");
    orla.topColour = Colour(0x7A3A50u), orla.pattern = Pattern::PLAIN, orla.skin = Colour(0xE3B08Cu);
    oakum.top = Top::COAT, oakum.topColour = Colour(0x1E2A44u), oakum.topSecond = Colour(0xE0C060u);
    oakum.pattern = Pattern::PLAIN, oakum.hat = Hat::PEAKED, oakum.hatColour = Colour(0xF0F0F0u);
    oakum.old = oakum.beard = true, oakum.fat = 0.5f;
    tib.top = Top::HOODIE, tib.topColour = Colour(0xE04A8Au), tib.legs = Legs::JEANS, tib.hat = Hat::BANDANA;
    tib.hatColour = Colour(0x40C0C0u), tib.hair = Hair::PONYTAIL, tib.hairColour = Colour(0x8A3E20u);
    pell.top = Top::UNIFORM, pell.topColour = pell.legsColour = Colour(0x26324Au), pell.tie = false;
    pell.hat = Hat::PEAKED, pell.hatColour = Colour(0x1A2236u), pell.moustache = pell.old = pell.belt = true;
    pell.fat = 0.7f;
    ines.skin = Colour(0xB07850u), ines.hair = Hair::BUN, ines.hairColour = Colour(0x241A16u), ines.glasses = true;
    ines.topColour = ines.legsColour = Colour(0x2E5A4Au), ines.legs = Legs::TROUSERS, ines.fat = 0;
    vane.topColour = vane.legsColour = Colour(0x3A2A4Au), vane.topSecond = Colour(0xF0F0F0u), vane.fat = 0.9f;
    vane.hair = Hair::CROP, vane.old = true, vane.glasses = vane.beard = vane.moustache = false;
    mate.hat = Hat::BERET, mate.strong = 0.8f;
    for(Look *look : { &orla, &oakum, &tib, &pell, &ines, &vane, &mate })
        look->isAlwaysNear = true; // films show their faces
    return { { "orla", orla }, { "oakum", oakum }, { "tib", tib },    { "pell", pell },
             { "ines", ines }, { "vane", vane },   { "csmate", mate } };
}

// An uncompressed picture as every paint program writes it: rows from below, blue first.
static Bytes WriteBitmap(const Image &image) {
    const uint32_t row = uint32_t(image.width) * 3, size = row * uint32_t(image.height);
    Require(row % 4 == 0, "rows of a bitmap are multiples of four bytes");
    ByteWriter out;
    out.Letters("BM");
    out.U32(54 + size), out.U32(0), out.U32(54);
    out.U32(40), out.U32(uint32_t(image.width)), out.U32(uint32_t(image.height));
    out.U16(1), out.U16(24), out.U32(0), out.U32(size);
    out.U32(2835), out.U32(2835), out.U32(0), out.U32(0);
    for(int y = image.height; y-- > 0;)
        for(int x = 0; x < image.width; x++) {
            const Rgba p = image.At(x, y);
            out.U8(p.b), out.U8(p.g), out.U8(p.r);
        }
    return out.Take();
}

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
    "TAXI_DRIVER       20.0 15.0  35  65  55  20  1.0 1.0  6\n"
    "SPARE_22 20 15 50 50 50 50 1 1 0\nSPARE_23 20 15 50 50 50 50 1 1 0\nSPARE_24 20 15 50 50 50 50 1 1 0\n"
    "SPARE_25 20 15 50 50 50 50 1 1 0\nSPARE_26 20 15 50 50 50 50 1 1 0\nSPARE_27 20 15 50 50 50 50 1 1 0\n"
    "SPARE_28 20 15 50 50 50 50 1 1 0\nSPARE_29 20 15 50 50 50 50 1 1 0\nSPARE_30 20 15 50 50 50 50 1 1 0\n"
    "SPARE_31 20 15 50 50 50 50 1 1 0\nSPARE_32 20 15 50 50 50 50 1 1 0\nSPARE_33 20 15 50 50 50 50 1 1 0\n"
    "SPARE_34 20 15 50 50 50 50 1 1 0\nSPARE_35 20 15 50 50 50 50 1 1 0\nSPARE_36 20 15 50 50 50 50 1 1 0\n"
    "SKATER            20.0  8.0  60  40  50  60  0.8 1.1  0\n";

// Everybody fears guns and explosions; the police fears nothing; gangs have each other for enemies.
static std::string MakeTypes() {
    std::string text =
        "# What kinds of people run from (Threat) and walk round (Avoid). The five numbers are kept, not used.\n";
    const auto type = [&](const std::string &name, const std::string &threats, const std::string &avoids) {
        text += name + " 50 50 50 1 1\n";
        text += "Threat " + threats + "\nAvoid " + avoids + "\n";
    };
    for(const char *player : { "PLAYER1", "PLAYER2", "PLAYER3", "PLAYER4" })
        type(player, "", "");
    const std::string everyone =
        "PLAYER1 PLAYER2 PLAYER3 PLAYER4 CIVMALE CIVFEMALE COP EMERGENCY FIREMAN CRIMINAL SPECIAL";
    type("CIVMALE", "GUN COP_CAR FAST_CAR EXPLOSION DEADPEDS", everyone);
    type("CIVFEMALE", "GUN COP_CAR FAST_CAR EXPLOSION DEADPEDS", everyone);
    type("COP", "GUN", "PLAYER1 COP EMERGENCY FIREMAN");
    const int rivals[] = { 2, 1, 4, 3, 0, 7, 6, 0, 0 }; // gangs 1 and 2, 3 and 4, 6 and 7 quarrel
    for(int gang = 1; gang <= 9; gang++) {
        const int rival = rivals[gang - 1];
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

void AddPeople(DataFolder &data) {
    const std::vector<Person> &people = AllPeople();
    struct Files {
        Bytes model, textures;
    };
    std::vector<Files> files(people.size());
    InParallel(people.size(), [&](size_t i) {
        files[i].model = WriteModel(MakePersonModel(people[i].name, MakeBody(people[i].look)));
        files[i].textures = WriteTextureDictionary({ { people[i].name, PaintPerson(people[i].look) } });
    });

    // Players may wear a picture of their own: the menu lists this folder.
    const std::pair<const char *, uint32_t> skins[] = { { "red_jacket", 0xA03A30u },
                                                        { "sea_jacket", 0x2E6E8Au },
                                                        { "moss_jacket", 0x5E7040u } };
    for(const auto &[name, colour] : skins) {
        Look l = people[0].look;
        l.topColour = Colour(colour);
        data.AddFile(std::string("skins/") + name + ".bmp", WriteBitmap(PaintPerson(l)));
    }
    // Models that only scripts ask for, by name. In cutscenes the player is a "csplay" in the clothes that he wears.
    const auto addLook = [&data](const std::string &name, const std::string &filmName, const Look &look) {
        const Bytes model = WriteModel(MakePersonModel(name, MakeBody(look)));
        const Bytes textures = WriteTextureDictionary({ { name, PaintPerson(look) } });
        for(const std::string &file : { name, filmName })
            if(!file.empty()) {
                data.AddToArchive(file + ".dff", model);
                data.AddToArchive(file + ".txd", textures);
            }
    };
    addLook("csplay", "", people[0].look);
    for(const auto &[name, look] : MakeOutfits(people[0].look))
        addLook(name, "csplay" + name.substr(6), look);
    for(const auto &[name, look] : MakeStoryPeople())
        addLook(name, "", look);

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
    data.AddText("DATA/PEDSTATS.DAT", STATS);
    data.AddText("DATA/PED.DAT", MakeTypes());
    data.AddText("DATA/PEDGRP.DAT", GROUPS);
    // In the market one sees some ten people at noon. The numbers of zones.txt count with this.
    data.AddText("qor3.ini", "[Density]\nPedNumberMultiplier = 2.0\nCarNumberMultiplier = 1.0\n"
                             "[Display]\nSubtitles = 1\n"); // nobody understands the words
    data.AddFile("models/coll/peds.col", {}); // people bring their own volumes, but the game looks for the file
}

} // namespace democity
