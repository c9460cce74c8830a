#include "weapons/Weapons.h"
#include "anims/AttackTimes.h"
#include "base/Problem.h"
#include "formats/Collision.h"
#include "people/Skeleton.h"
#include "weapons/Icons.h"
#include "weapons/Things.h"

namespace democity {

// Bits of a weapon's last column but one.
enum WeaponFlag : uint32_t {
    SLOWS_DOWN = 0x2,
    RANDOM_SPEED = 0x8,
    SPREADS = 0x10,
    CAN_AIM = 0x40,
    ONE_HAND = 0x80, // aims with the arm and fires on the run
    HEAVY = 0x200,   // nobody sprints or jumps with it
    THROWN = 0x400,
    SECOND_SWING = 0x1000,
    GROUND_2 = 0x2000, // the second attack is for those who lie
    THIRD_SWING = 0x4000,
    RELOADS = 0x8000,
    FIGHTS = 0x10000,
    CROUCHES = 0x20000,
    POLICE_SHOT = 0x40000,
    GROUND_3 = 0x80000,
    ON_THE_MOVE = 0x100000,
    PRESSED = 0x200000
};

struct Weapon {
    const char *type, *fire; // as the game calls them
    float range;
    int rate, reload, clip, damage; // milliseconds (rate 0: as fast as the motion), rounds
    float speed, radius, life, spread;
    Vec3 muzzle; // from the middle of the grip
    const char *motions;
    int slot, model;
    uint32_t flags;
};

static constexpr uint32_t MELEE = FIGHTS | SECOND_SWING | ON_THE_MOVE;
static constexpr Vec3 REACH = { 0, 0.7f, 0.3f }; // of blows, from the middle of the person

// A table to be read down its columns.
// clang-format off
static const Weapon weapons[] = {
    //type               fire            range  rate  reload  clip  damage  speed  radius  life  spread muzzle                motions      slot  model flags
    { "Unarmed",         "MELEE",        2.0f,    0,    100,    1,      8,     0,   0.6f,    0,      0, REACH,                "unarmed",     0,    -1, GROUND_2 | ON_THE_MOVE },
    { "BrassKnuckle",    "MELEE",        2.0f,    0,    100,    1,     16,     0,   0.6f,    0,      0, REACH,                "unarmed",     0,   259, GROUND_2 | ON_THE_MOVE },
    { "ScrewDriver",     "MELEE",        1.8f,    0,    100,    1,     35,     0,   1.1f,    0,      0, REACH,                "screwdrv",    1,   260, FIGHTS | ON_THE_MOVE },
    { "GolfClub",        "MELEE",        2.0f,    0,    100,    1,     21,     0,   1.0f,    0,      0, REACH,                "golfclub",    1,   261, MELEE | GROUND_2 },
    { "NightStick",      "MELEE",        2.0f,    0,    100,    1,     21,     0,   1.1f,    0,      0, REACH,                "baseball",    1,   262, MELEE | GROUND_3 },
    { "Knife",           "MELEE",        1.8f,    0,    100,    1,     21,     0,   1.1f,    0,      0, REACH,                "knife",       1,   263, MELEE | THIRD_SWING },
    { "BaseballBat",     "MELEE",        2.1f,    0,    100,    1,     21,     0,   1.1f,    0,      0, REACH,                "baseball",    1,   264, MELEE | GROUND_3 },
    { "Hammer",          "MELEE",        1.9f,    0,    100,    1,     21,     0,   1.1f,    0,      0, REACH,                "knife",       1,   265, MELEE | THIRD_SWING },
    { "Cleaver",         "MELEE",        1.8f,    0,    100,    1,     24,     0,   1.1f,    0,      0, REACH,                "knife",       1,   266, MELEE | THIRD_SWING },
    { "Machete",         "MELEE",        2.0f,    0,    100,    1,     24,     0,   1.1f,    0,      0, REACH,                "knife",       1,   267, MELEE | THIRD_SWING },
    { "Katana",          "MELEE",        2.1f,    0,    100,    1,     30,     0,   1.1f,    0,      0, REACH,                "knife",       1,   268, MELEE | THIRD_SWING },
    { "Chainsaw",        "MELEE",        1.7f,    0,    100,    1,     35,     0,   0.7f,    0,      0, REACH,                "chainsaw",    1,   269, HEAVY | GROUND_2 | ON_THE_MOVE },
    { "Grenade",         "PROJECTILE",     30,  100,      1,    1,     75, 0.25f,      0,  800,      1, { 0.06f, 0, 0.05f },  "grenade",     2,   270, THROWN },
    { "DetonateGrenade", "PROJECTILE",     30,  100,      1,    1,     75, 0.25f,      0,  800,      1, { 0.06f, 0, 0.05f },  "grenade",     2,   270, THROWN },
    { "TearGas",         "PROJECTILE",     30,  100,      1,    1,      0, 0.25f,      0,  800,      1, { 0.06f, 0, 0.05f },  "grenade",     2,   271, THROWN },
    { "Molotov",         "PROJECTILE",     25,  100,      1,    1,     75, 0.25f,      5, 2000,      5, { 0.06f, 0, 0.05f },  "grenade",     2,   272, THROWN },
    { "Rocket",          "PROJECTILE",     30,    0,      1,    1,     75,     2,      0, 1000,      1, { 0, 0, 0 },          "unarmed",     2,   273, 0 },
    { "Colt45",          "INSTANT_HIT",    30,  240,    450,   17,     25,     0,      0,    0,      0, { 0.19f, 0, 0.05f },  "colt45",      3,   274, CAN_AIM | ONE_HAND | RELOADS | CROUCHES | POLICE_SHOT },
    { "Python",          "INSTANT_HIT",    30,  780,    900,    6,     50,     0,      0,    0,      0, { 0.25f, 0, 0.055f }, "python",      3,   275, CAN_AIM | RELOADS | CROUCHES },
    { "Shotgun",         "INSTANT_HIT",    40,  780,   1200,    1,    120,     0,      0,    0,      0, { 0.76f, 0, 0.056f }, "shotgun",     4,   277, CAN_AIM | CROUCHES },
    { "Spas12Shotgun",   "INSTANT_HIT",    30,  390,   1200,    7,     60,     0,      0,    0,      0, { 0.64f, 0, 0.056f }, "buddy",       4,   278, CAN_AIM | CROUCHES },
    { "StubbyShotgun",   "INSTANT_HIT",    15,  390,   1200,    1,    120,     0,      0,    0,      0, { 0.42f, 0, 0.056f }, "buddy",       4,   279, CAN_AIM | CROUCHES },
    { "Tec9",            "INSTANT_HIT",    30,  120,    500,   50,     20,     0,      0,    0,      0, { 0.32f, 0, 0.06f },  "tec",         5,   281, CAN_AIM | ONE_HAND | RELOADS | CROUCHES },
    { "Uzi",             "INSTANT_HIT",    45,   90,    500,   30,     15,     0,      0,    0,      0, { 0.28f, 0, 0.06f },  "uzi",         5,   282, CAN_AIM | ONE_HAND | RELOADS | CROUCHES },
    { "SilencedIngram",  "INSTANT_HIT",    30,   90,    500,   30,     15,     0,      0,    0,      0, { 0.40f, 0, 0.06f },  "uzi",         5,   283, CAN_AIM | ONE_HAND | RELOADS | CROUCHES },
    { "Mp5",             "INSTANT_HIT",    45,   90,    500,   30,     15,     0,      0,    0,      0, { 0.42f, 0, 0.06f },  "uzi",         5,   284, CAN_AIM | ONE_HAND | RELOADS | CROUCHES },
    { "m4",              "INSTANT_HIT",    90,  120,   1000,   30,     18,     0,      0,    0,      0, { 0.66f, 0, 0.056f }, "rifle",       6,   280, CAN_AIM | RELOADS | CROUCHES },
    { "Ruger",           "INSTANT_HIT",    90,  120,   1000,   30,     18,     0,      0,    0,      0, { 0.66f, 0, 0.056f }, "rifle",       6,   276, CAN_AIM | RELOADS | CROUCHES },
    { "SniperRifle",     "INSTANT_HIT",   100,  900,   1400,    1,    125,     0,      0,    0,      0, { 0.84f, 0, 0.056f }, "sniper",      8,   285, CAN_AIM | HEAVY },
    { "LaserScope",      "INSTANT_HIT",   100,  300,   1400,    7,    125,     0,      0,    0,      0, { 0.84f, 0, 0.056f }, "sniper",      8,   286, CAN_AIM | HEAVY },
    { "RocketLauncher",  "PROJECTILE",     55, 1200,   1200,    1,     75,     2,      0, 1000,      1, { 0.62f, 0, 0.10f },  "sniper",      7,   287, HEAVY },
    { "FlameThrower",    "AREA_EFFECT",  5.1f,  180,    100,  500,     25, 0.35f, 0.075f,  700,      3, { 0.62f, 0, 0.42f },  "flame",       7,   288, SLOWS_DOWN | RANDOM_SPEED | SPREADS | HEAVY },
    { "M60",             "INSTANT_HIT",    75,  120,    500,  100,     20,     0,      0,    0,      0, { 0.90f, 0, 0.056f }, "m60",         7,   289, CAN_AIM | HEAVY | RELOADS },
    { "Minigun",         "INSTANT_HIT",    75,   60,    350,  500,     10,     0,      0,    0,      0, { 0.98f, 0, 0.35f },  "flame",       7,   290, CAN_AIM | HEAVY },
    { "Detonator",       "PROJECTILE",     25,    0,      1,    1,      0,     0,      0,    0,      0, { 0, 0, 0 },          "unarmed",     9,   291, PRESSED },
    { "HeliCannon",      "INSTANT_HIT",   100,  120,    150,  100,    130,     0,      0,    0,      0, { 0, 0, 0 },          "m60",         7,    -1, CAN_AIM | HEAVY },
    { "Camera",          "CAMERA",        100, 1200,   1400,   36,      0,     0,      0,    0,      0, { 0, 0, 0 },          "unarmed",     9,   292, HEAVY },
};
// clang-format on

constexpr int ROCKET = 273, FIRST_THROWN = 270, LAST_THROWN = ROCKET; // these hit the ground
constexpr int SPINNING_BARRELS = 294;                                 // a model of their own, beside that of the gun

// The file that holds the motions of whoever holds this model; those of bare hands are always there.
static const char *AnimFileOf(int model) {
    for(const Weapon &weapon : weapons) {
        const std::string motions = weapon.motions;
        if(weapon.model == model && motions != "unarmed" && motions != "screwdrv")
            return motions == "golfclub" ? "baseball" : weapon.motions;
    }
    return "null";
}

// The game takes the rate from the part of the motion that is repeated: 30 ms for each of its frames.
static constexpr int RATE_OF_FRAME = 30;

static AttackTimes TimesOf(const Weapon &w) {
    AttackTimes t = TimesOf(w.motions);
    if(w.fire == std::string("CAMERA"))
        t.end = t.end2 = PLAYED_ONCE; // by nobody: it is held to the eye
    if(w.rate == 0 || t.end == PLAYED_ONCE)
        return t;
    const float repeated = float(w.rate) / RATE_OF_FRAME;
    Require(t.start + repeated <= t.end && t.start2 + repeated <= t.end2, "%s fires more slowly than its motion",
            w.type);
    t.end = t.start + repeated, t.end2 = t.start2 + repeated;
    return t;
}

static std::string LineOf(const Weapon &w) {
    const AttackTimes t = TimesOf(w);
    const int rate = w.rate ? w.rate : int(t.end - t.start) * RATE_OF_FRAME;
    const auto d = [](float f) { return double(f); };
    const Vec3 muzzle = w.fire == std::string("MELEE") ? w.muzzle : w.muzzle + HELD;
    char line[256]; // as long as the reader's
    const int length = std::snprintf(
        line, sizeof line,
        "%s %s %.1f %d %d %d %d %.2f %.3f %.0f %.1f %.2f %.2f %.2f %s %.0f %.0f %.0f %.0f %.0f %.0f "
        "%.0f %d %d %x %d\n",
        w.type, w.fire, d(w.range), rate, w.reload, w.clip, w.damage, d(w.speed), d(w.radius), d(w.life), d(w.spread),
        d(muzzle.x), d(muzzle.y), d(muzzle.z), w.motions, d(t.start), d(t.end), d(t.fire), d(t.start2), d(t.end2),
        d(t.fire2), d(t.breakOff), w.model, std::string(w.type) == "Minigun" ? SPINNING_BARRELS : -1, w.flags, w.slot);
    Require(length < int(sizeof line), "the line of %s is too long", w.type);
    return line;
}

static ModelGeometry Make(const Thing &thing) {
    Shell shell;
    thing.make(shell);
    shell.Smooth(40);
    const bool isHeld = thing.id && thing.id != ROCKET && thing.id != SPINNING_BARRELS;
    return shell.Part(0, isHeld ? HELD * -1 : Vec3{});
}

static Bytes WriteThing(const Thing &thing) {
    Model model;
    model.Add(thing.name, Make(thing));
    return WriteModel(model);
}

static Bytes WriteBall(const char *name, float radius) {
    Collision ball;
    ball.spheres.push_back({ radius, {}, SURFACE_DEFAULT, 0 });
    ball.Include({ -radius, -radius, -radius }), ball.Include({ radius, radius, radius });
    return WriteCollision(name, ball);
}

void AddWeapons(DataFolder &data) {
    std::string table = "# how weapons work: range, milliseconds, rounds and damage, muzzle, motions, model, flags, "
                        "place in the hand\n";
    for(const Weapon &weapon : weapons)
        table += LineOf(weapon);
    data.AddText("DATA/WEAPON.DAT", table + "ENDWEAPONDATA\n");

    SectionFile &definitions = data.Sections("DATA/WEAPONS.IDE");
    // The game finds a weapon's icon beside its textures, under the name of its model.
    constexpr const char *ARMS = "arms";
    const Image skin = PaintVehicleSkin();
    std::vector<Texture> textures{ { VEHICLE_TEXTURES, skin } };
    Bytes collision;
    const auto addBall = [&](const char *name, float radius) {
        const Bytes ball = WriteBall(name, radius);
        collision.insert(collision.end(), ball.begin(), ball.end());
    };
    for(const Thing &arm : MakeArms()) {
        definitions.Add("weap", "%d, %s, %s, %s, 1, 50", arm.id, arm.name, ARMS, AnimFileOf(arm.id));
        data.AddToArchive(std::string(arm.name) + ".dff", WriteThing(arm));
        textures.push_back(MakeIcon(arm.name, Make(arm), skin));
        if(arm.id >= FIRST_THROWN && arm.id <= LAST_THROWN)
            addBall(arm.name, 0.08f);
    }
    data.AddToArchive(std::string(ARMS) + ".txd", WriteTextureDictionary(textures));
    int id = 6000; // behind the map's
    for(const Thing &pickup : MakePickups()) {
        definitions.Add("objs", "%d, %s, %s, 1, 60, 0", id++, pickup.name, VEHICLE_TEXTURES);
        data.AddToArchive(std::string(pickup.name) + ".dff", WriteThing(pickup));
        addBall(pickup.name, 0.25f);
    }
    data.AddFile("models/coll/weapons.col", std::move(collision));
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "IDE", "DATA/WEAPONS.IDE");
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "COLFILE", "models/coll/weapons.col");
}

} // namespace democity
