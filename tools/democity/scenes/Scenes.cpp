/*
 * Builds three cutscenes and the two things handled in them, a suitcase and a deed, and puts them
 * into the game's data. Each scene function first tells what its people do as Role objects, then
 * samples their hands to move the things, and lists the camera's shots last. That order matters: a
 * hand can only be asked for once its role's motion is there. Times in roles, tracks and shots are
 * seconds of the same scene and have to be changed together.
 */
#include "scenes/Scenes.h"
#include "base/Problem.h"
#include "scenes/FilmCamera.h"
#include "scenes/Role.h"
#include "vehicles/Shell.h"

namespace democity {

// A scene as the game loads it: one animation for each actor and thing, by a name that begins like its model's, and the
// way of the camera. x and y count from the stage, which the script sets up; heights are those of the town.
struct Scene {
    // Also the base name of the two files the scene gets in the archive.
    const char *name;
    std::vector<std::pair<std::string, Bytes>> animations;
    std::vector<Shot> shots;
};

// ---------------------------------------------------------------- things

static const char *const CASE = "cscase", *const DEED = "csdeed";

// The scenes give the same "_part" name to MakeAnimation, so it has to be changed in both places.
static Model MakeThing(const char *name, const Shell &shell) {
    Model model;
    model.frames.emplace_back().name = name;
    model.Add(std::string(name) + "_part", shell.Part(0, {}), 0); // animations move what hangs at the first frame
    return model;
}

static void AddThings(DataFolder &data) {
    Shell suitcase, deed;
    // The origin lies in the handle and the bottom 0.42 below it, which is the height the scenes
    // add to the ground to stand the case on it.
    suitcase.Use(0, SKIN, SEAT), suitcase.Box({ -0.30f, -0.09f, -0.42f }, { 0.30f, 0.09f, -0.04f }, 0.03f);
    suitcase.Use(0, SKIN, CHROME);
    // The bands stand out 0.005 from the sides, so their faces do not coincide with those of the
    // case.
    for(float x : { -0.18f, 0.18f })
        suitcase.Box({ x - 0.02f, -0.095f, -0.10f }, { x + 0.02f, 0.095f, -0.035f });
    suitcase.Use(0, SKIN, BLACK), suitcase.Box({ -0.07f, -0.015f, -0.04f }, { 0.07f, 0.015f, 0.01f });
    // The sheet begins 0.04 beside the origin, where the hand is, and its middle lies at 0.19
    // along x. MakeDeeds counts on that middle.
    deed.Use(0, SKIN, WHITE), deed.Box({ 0.04f, -0.003f, -0.11f }, { 0.34f, 0.003f, 0.11f });
    deed.Use(0, SKIN, RED), deed.Box({ 0.27f, -0.005f, 0.03f }, { 0.31f, 0.005f, 0.07f }); // its seal

    SectionFile &definitions = data.Sections("DATA/SCENES.IDE");
    int id = 6100; // behind what lies about to be taken
    for(const auto &[name, shell] : { std::pair{ CASE, &suitcase }, { DEED, &deed } }) {
        // Smoothing has to come before the model is written from the shell.
        shell->Smooth(30);
        definitions.Add("hier", "%d, %s, %s", id++, name, VEHICLE_TEXTURES);
        data.AddToArchive(std::string(name) + ".dff", WriteModel(MakeThing(name, *shell)));
    }
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "IDE", "DATA/SCENES.IDE");
}

// The handle is in his right hand, and the case hangs upright.
static TrackKey HangingFrom(const Role &role, float time) {
    const Matrix hand = role.HandAt(time, true);
    // Dropping the height of the hand's direction leaves only its turn about the vertical, so the
    // case does not tip when the arm swings.
    const Vec3 ahead = Vec3(hand.at.x, hand.at.y, 0).Unit();
    // The hand's own position is not where the handle goes: that is 0.08 further along its right
    // axis.
    const Vec3 grip = hand.pos + hand.right * 0.08f;
    return { time, Quat::Of({ ahead, Cross({ 0, 0, 1 }, ahead), { 0, 0, 1 }, {} }), grip };
}

static TrackKey InHand(const Role &role, float time) {
    // Unlike the case, a sheet takes over the whole rotation of the hand and tilts with it.
    const Matrix hand = role.HandAt(time, true);
    return { time, Quat::Of(hand), hand.pos };
}

// ---------------------------------------------------------------- the arrival

// The last ferry is in, its lamps go out, and a man with a suitcase owns a lighthouse.
static Scene MakeArrival(const GroundOf &ground) {
    // Camera heights count from the ground at the middle of the stage, while people and things ask
    // for the ground under themselves.
    const float z = ground({ 0, 0 });
    const auto at = [z](float x, float y, float height) { return Vec3(x, y, z + height); };
    // Ned's role keeps pointers to these arms, so they must outlive its last key.
    const Arm carries{ 0.04f, 0.03f, -0.535f }, looksAtDeed{ -0.10f, 0.30f, -0.22f, 12, 30 };
    const Arm deedDown{ 0.05f, 0.07f, -0.515f };
    constexpr float PUT_DOWN = 12.6f, END = 26;

    Role ned(ground, { -9.5f, 6.2f }, -90);
    ned.Carry(&deedDown, &carries);
    ned.Hold(0.6f).Walk({ -3.4f, 5.4f }, 1.55f).Walk({ 1, 1 }, 1.55f).Turn(-200);
    // How long he walks follows from distances and turns. If he came late, Until would add nothing
    // and everything after it would slip behind the suitcase and the camera, so this stops the
    // build instead.
    Require(ned.Now() < PUT_DOWN - 0.7f, "he walks for %.1f s", double(ned.Now()));
    // He starts to bend 0.7 s early, at 11.9, and so the hand is down at 12.6, just when the case
    // is let go.
    ned.Until(PUT_DOWN - 0.7f);
    const Posed bend = STAND.Hips(0, -0.12f, 0.74f).Pelvis(30).Back(18).Head(-18).R(0.10f, 0.02f, -0.535f);
    // The right arm is freed first, or the carrying arm would override the one in the bend.
    ned.Carry(&deedDown, nullptr).Do(0.7f, bend).Do(0.2f, bend).Do(0.7f, STAND);
    const Posed reads = STAND.Head(24, 0, 4).Back(4);
    ned.Carry(&looksAtDeed, nullptr).Do(0.5f, reads).Hold(1.8f).Do(0.4f, STAND.Head(-6, 0, 36)); // at the mate
    ned.Hold(2.2f).Do(0.4f, reads).Hold(0.8f);
    ned.Do(0.6f, STAND.Head(-10)).Until(END); // at the town

    Role mate(ground, { -11.5f, 6.4f }, -90);
    mate.Hold(2.4f).Walk({ -4.8f, 5.6f }, 1.5f).Walk({ -0.7f, 2.4f }, 1.4f).TurnTo({ 1, 1 });
    const Posed points = STAND.R(0.16f, 0.20f, 0.02f, 10).Head(-4, 0, -30); // with a thumb over his shoulder
    // The same pose twice keeps him still for a moment, where Hold would let him breathe.
    mate.Hold(0.6f).Do(0.4f, points).Do(0.5f, points).Do(0.5f, STAND).Hold(1.6f);
    const Posed shrugs = STAND.LR(0.22f, 0.20f, -0.28f, 10, -60).Head(-4, 8).Back(-3);
    mate.Do(0.4f, shrugs).Do(0.6f, shrugs).Do(0.5f, STAND).Hold(0.3f).Walk({ -9, 6 }, 1.4f);
    // Fills his motion up to the end of the scene; if he is still walking then, the time to hold
    // is zero.
    mate.Until(std::max(END, mate.Now()));

    std::vector<TrackKey> suitcase;
    // The hand's way comes from a whole body in motion, so it is sampled 30 times a second instead
    // of being described by a few keys.
    for(float t = 0; t < PUT_DOWN; t += 1 / 30.0f)
        suitcase.push_back(HangingFrom(ned, t));
    TrackKey put = HangingFrom(ned, PUT_DOWN);
    // Only the height is replaced, by the ground plus the 0.42 from handle to bottom; place and
    // turn stay as the hand left them.
    put.move.z = ground(put.move.Flat()) + 0.42f;
    suitcase.push_back(put);
    // The same key again at the end keeps the case where it stands.
    put.time = END, suitcase.push_back(put);

    // Each shot begins at the time the one before it ends, and WriteCurve makes the gap for the
    // cut.
    return { "INT_A",
             { { "csplay", MakeAnimation(ned.Get()) },
               { "csmate", MakeAnimation(mate.Get()) },
               { CASE, MakeAnimation(std::string(CASE) + "_part", suitcase) } },
             { { { 0, at(15, -3, 2.0f), at(-10, 9, 4.5f), 64 }, { 6.5f, at(11, -2, 1.7f), at(-6, 7, 2.4f), 58 } },
               { { 6.5f, at(3.4f, 5.4f, 0.55f), at(-5, 5.4f, 1.3f), 52 },
                 { 11.8f, at(4.2f, 3.6f, 0.75f), at(0.4f, 1.6f, 1.1f), 52 } },
               { { 11.8f, at(1.9f, -2.3f, 1.55f), at(0.3f, 1.5f, 1.35f), 48 },
                 { 19.6f, at(1.2f, -1.9f, 1.6f), at(0.4f, 1.6f, 1.4f), 44 } },
               { { 19.6f, at(-0.6f, 4.4f, 1.8f), at(1.4f, 0, 1.7f), 58 },
                 { 22.5f, at(-0.9f, 6.0f, 3.0f), at(2.6f, -4, 2.6f), 62 },
                 { END, at(-1.2f, 8.5f, 6.5f), at(6, -14, 4.5f), 66 } } } };
}

// ---------------------------------------------------------------- four deeds

// Out of her bag, onto the grass.
static std::vector<TrackKey> LayDown(const Role &role, float time, Quat lies, Vec3 place) {
    // Until it is needed the sheet waits half a unit below the height where it will lie, out of
    // sight.
    const Vec3 hidden(0, 0, place.z - 0.5f);
    // For a sheet laid at 2.4 it stays hidden until 1.9, is in the hand at 1.95 and 2.2 and lies
    // at 2.4. The second hidden key keeps it from creeping up towards the hand from 0 on.
    return { { 0, lies, hidden },
             { time - 0.5f, lies, hidden },
             InHand(role, time - 0.45f),
             InHand(role, time - 0.2f),
             { time, lies, place } };
}

// From where it lies; no two fly alike.
static void BlowAway(std::vector<TrackKey> &keys, float time, float number) {
    constexpr float FLIGHT = 5, STEP = 0.1f;
    // Goes on from the last key, so the track must not be empty.
    const Quat lies = keys.back().turn;
    const Vec3 place = keys.back().move;
    // Repeats the resting place at the moment of departure; without it the sheet would start to
    // drift as soon as it was laid down.
    keys.push_back({ time, lies, place });
    for(float t = STEP; t < FLIGHT; t += STEP) {
        // At 0.1 s this is 0.01 / 0.7 = 0.014, at 4.9 s it is 24.01 / 5.5 = 4.37, nearly as fast
        // as time itself.
        const float gust = t * t / (0.6f + t); // slow at first
        // The number shifts the phase of both waves, which sets the sheets apart. The bobbing in
        // height fades in over the first second.
        const Vec3 away(2.6f * gust + 0.3f * std::sin(t * 2.1f + number), 1.7f * gust,
                        0.75f * gust + 0.35f * std::sin(t * 3.0f + number * 2) * std::min(t, 1.0f));
        const Quat tumbles = Quat::About({ 0.6f, 1, 0.2f * number }, -5.0f * gust);
        // The tumbling is applied on top of the way the sheet lay, so it starts from that
        // attitude.
        keys.push_back({ time + t, tumbles * lies, place + away });
    }
}

// Three of them were never worth more than the wind that takes them.
static Scene MakeDeeds(const GroundOf &ground) {
    const float z = ground({ 0, 0 });
    const auto at = [z](float x, float y, float height) { return Vec3(x, y, z + height); };
    // The four sheets share their index in LAID, BLOWN and places. A time beyond END, like the 99,
    // marks the one that is not blown away.
    constexpr float END = 25, LAID[] = { 2.4f, 3.4f, 4.4f, 5.4f }, BLOWN[] = { 8.2f, 8.6f, 99, 9.3f };
    const Vec2 places[] = { { -0.66f, 0.62f }, { -0.24f, 0.70f }, { 0.20f, 0.66f }, { 0.62f, 0.56f } };

    const Posed kneels = STAND.Hips(0, -0.10f, 0.50f)
                             .Pelvis(20)
                             .Back(16)
                             .Head(-4)
                             .FL(0.13f, 0.22f, 0, 0, 6)
                             .FR(0.13f, -0.42f, 0.04f, -62, 8)
                             .LR(0.02f, 0.24f, -0.30f);
    Role ines(ground, { 0, 0 }, 0);
    ines.Do(1.4f, kneels);
    for(int i = 0; i < 4; i++) {
        const Vec2 p = places[i];
        // She turns her back towards the place: -0.66 gives 19.8 degrees, 0.62 gives -18.6.
        const Posed lays = kneels.Pelvis(34).Back(24, 0, -p.x * 30);
        // The hand arrives exactly at LAID, when the sheet's track has it on the ground. Coming up
        // takes 0.35 s, so from 2.4 she is ready at 2.75 and has 0.65 s to reach the next at 3.4;
        // laying times must leave room for that.
        ines.Do(LAID[i] - ines.Now(), lays.RTo({ p.x, p.y - 0.12f, 0.10f }));
        ines.Do(0.35f, kneels.RTo({ 0.20f, 0.28f, 0.46f }));
    }
    const Posed follows = kneels.Head(-18, 0, -50).Back(4, 0, -14);
    ines.Until(8.6f).Do(0.5f, follows).Do(2.0f, follows.Head(-24, 0, -60)).Do(0.5f, kneels.Head(10));
    // The same reach as for the third place: x 0.20, and y 0.66 - 0.12 = 0.54.
    const Posed picks = kneels.Pelvis(34).Back(24).RTo({ 0.20f, 0.54f, 0.10f });
    // Her hand is down at 11.8 + 0.5 = 12.3, the moment from which the third sheet follows it.
    ines.Until(11.8f).Do(0.5f, picks).Do(0.9f, STAND.R(0.0f, 0.30f, -0.16f, 8)).TurnTo({ 1.5f, 0.4f });
    const Posed hands = STAND.R(0.0f, 0.44f, -0.14f, 8).Head(2);
    // She holds the deed out from about 14.4 to 15.8, so her hand is still there when his arrives
    // at 15.3.
    ines.Do(0.5f, hands).Hold(1.4f).Do(0.5f, STAND).Hold(1.2f).TurnTo({ -4, -26 });
    ines.Do(0.4f, STAND.Head(-4)).Until(END);

    Role ned(ground, { 1.5f, 0.4f }, 80);
    const Posed looksDown = STAND.Head(22).Back(6);
    ned.Do(0.6f, looksDown).Until(8.8f).Do(0.4f, STAND.Head(-14, 0, -70).Back(0, 0, -20));
    ned.Do(1.8f, STAND.Head(-18, 0, -74).Back(0, 0, -24)).Do(0.5f, looksDown).Until(13.2f).TurnTo({ 0, 0 });
    const Posed takes = STAND.R(-0.02f, 0.40f, -0.16f, 8).Head(12);
    // 14.8 + 0.5 = 15.3 is when his hand reaches the deed and its track changes over to him.
    ned.Until(14.8f).Do(0.5f, takes).Do(0.5f, STAND.R(-0.06f, 0.28f, -0.16f, 8).Head(20)).Until(19.2f);
    ned.TurnTo({ -4, -26 }).Do(0.4f, STAND.Head(-4)).Until(END);

    Scene scene{ "COL_4A", { { "ines", MakeAnimation(ines.Get()) }, { "csplay", MakeAnimation(ned.Get()) } }, {} };
    const Quat flat = Quat::About({ 1, 0, 0 }, PI / 2); // a sheet stands, as a hand holds it
    for(int i = 0; i < 4; i++) {
        // The sheet's middle is 0.19 from its origin and points along y once it lies, so the
        // origin is put that much nearer to her. The 0.02 keeps it above the ground.
        const Vec3 place(places[i] - Vec2{ 0, 0.19f }, ground(places[i]) + 0.02f);
        // Each sheet is turned 0.2 radians further than the last, from -0.2 to 0.4 off straight,
        // so they do not lie in a neat row.
        const Quat lies = Quat::About({ 0, 0, 1 }, PI / 2 + 0.2f * float(i - 1)) * flat;
        std::vector<TrackKey> keys = LayDown(ines, LAID[i], lies, place);
        if(BLOWN[i] < END) {
            BlowAway(keys, BLOWN[i], float(i));
        } else {
            // The real one goes from hand to hand.
            keys.push_back({ 12.1f, lies, place });
            // From its last resting key at 12.1 it has 0.2 s to come up to her hand, and from then
            // on it copies a hand until the end.
            for(float t = 12.3f; t < 15.3f; t += 1 / 30.0f)
                keys.push_back(InHand(ines, t));
            for(float t = 15.3f; t < END; t += 1 / 30.0f)
                keys.push_back(InHand(ned, t));
        }
        // The number tells the four animations apart while the name still begins with that of the
        // one model.
        scene.animations.push_back({ DEED + std::to_string(i + 1), MakeAnimation(std::string(DEED) + "_part", keys) });
    }
    scene.shots = {
        { { 0, at(5.5f, -7, 1.2f), at(-1.5f, 6, 6.5f), 66 },
          { 4.6f, at(3.6f, -4.4f, 1.3f), at(0.5f, 0.4f, 1.0f), 56 } },
        { { 4.6f, at(-1.1f, 2.6f, 1.5f), at(0.1f, 0.5f, 0.15f), 50 },
          { 8.4f, at(-0.9f, 2.3f, 1.35f), at(0.1f, 0.5f, 0.2f), 48 },
          { 11.6f, at(-1.6f, -0.6f, 1.2f), at(5, 4, 2.4f), 58 } },
        { { 11.6f, at(0.7f, 3.3f, 1.45f), at(0.7f, 0.2f, 1.2f), 46 },
          { 19.0f, at(0.9f, 2.9f, 1.55f), at(0.75f, 0.2f, 1.35f), 42 } },
        { { 19.0f, at(0.8f, 3.9f, 1.9f), at(-0.8f, -12, 1.0f), 58 },
          { END, at(0.7f, 3.2f, 1.9f), at(-2, -24, 0.8f), 48 } },
    };
    return scene;
}

// ---------------------------------------------------------------- the owner of record

// At dawn the wrong man owns the right lighthouse.
static Scene MakeEnd(const GroundOf &ground) {
    const float z = ground({ 0, 0 });
    const auto at = [z](float x, float y, float height) { return Vec3(x, y, z + height); };
    // The moment the deed changes hands; Ned's and Orla's poses below are timed around it.
    constexpr float END = 26, GIVEN = 15.2f;
    const Arm holdsDeed{ -0.08f, 0.30f, -0.14f, 12, 30 };

    Role pell(ground, { -1.4f, 1.2f }, -60);
    const Posed reads = STAND.Head(18, 0, 4).Back(4), looksUp = STAND.Head(-4, 0, 10);
    // Only the left arm is bound to the deed, so the right one stays free to point at it.
    pell.Carry(&holdsDeed, nullptr).Do(0.5f, reads).Until(5.2f).Do(0.3f, looksUp).Until(8.8f);
    const Posed points = looksUp.R(-0.10f, 0.34f, -0.10f, 10); // at a line of it
    pell.Do(0.4f, points).Until(11.4f).Do(0.4f, STAND).Walk({ 2.9f, 2.4f }, 1.3f).Walk({ 5, -9 }, 1.3f);
    pell.Until(std::max(END, pell.Now()));

    Role vane(ground, { -0.2f, 2.1f }, 130);
    const Posed proud = STAND.Back(-6).Head(-6).LR(0.16f, -0.06f, -0.44f, 30);
    vane.Do(0.4f, proud).Until(5.0f).Do(0.3f, STAND.Head(8).Back(4)).Until(6.0f);
    const Posed explains = STAND.LR(0.20f, 0.24f, -0.24f, 20, -60).Head(-4, -6).Back(-4);
    vane.Do(0.4f, explains).Do(0.6f, explains.R(0.06f, 0.36f, -0.12f, 10, -40)).Do(0.5f, explains).Do(0.5f, STAND);
    const Posed wipes = STAND.Head(10, 6).RTo({ 0.07f, 0.12f, 1.74f }, 40);
    vane.Until(9.6f).Do(0.5f, wipes).Do(0.5f, wipes.Head(10, -4)).Do(0.5f, wipes).Do(0.6f, STAND.Head(20).Back(10));
    // Both men leave at about the same time for nearby goals, and what is left up to END is filled
    // by holding.
    vane.Until(11.4f).Walk({ 3.4f, 3.2f }, 1.25f).Walk({ 6, -8.4f }, 1.25f).Until(std::max(END, vane.Now()));

    Role orla(ground, { 1.7f, 1.1f }, 120);
    const Posed offers = STAND.R(0.0f, 0.44f, -0.16f, 8).Head(4),
                wants = STAND.L(0.04f, 0.40f, -0.20f, 8, -70).Head(-2);
    // Her hand is out at 14.2 + 0.6 = 14.8 and stays until 15.4, a little past GIVEN, so that it
    // is not gone before his has closed.
    orla.Until(12.2f).Walk({ 0.85f, 0.62f }, 1.0f).TurnTo({ 0, 0 }).Until(14.2f).Do(0.6f, offers).Until(GIVEN + 0.2f);
    orla.Do(0.4f, STAND).Do(0.5f, wants).Until(18.6f).Do(0.5f, STAND).Until(END);

    Role ned(ground, { 0, 0 }, 0);
    const Posed takes = STAND.R(-0.02f, 0.42f, -0.16f, 8).Head(10), holds = STAND.R(-0.06f, 0.28f, -0.18f, 8).Head(16);
    // He reaches out from 14.6 and has the deed at 15.2, which is GIVEN. He turns back to 0
    // afterwards because the suitcase he sits down on stands straight behind him.
    ned.Until(12.8f).Turn(-50).Until(14.6f).Do(0.6f, takes).Do(0.5f, holds).Until(17.4f).Turn(0);
    const Posed bend = STAND.Hips(0, -0.22f, 0.76f).Pelvis(34).Back(10).Head(-20).LR(0.04f, 0.20f, -0.42f);
    ned.Do(0.5f, bend).Do(0.6f, SIT_BENCH).Until(21.0f).Do(0.7f, SIT_BENCH.Head(-22, 0, 34).Back(0, 0, 8)).Until(END);

    std::vector<TrackKey> envelope;
    // One track for both hands: before GIVEN it follows hers, after that his. The two hands must
    // be close together at that moment or the sheet would jump.
    for(float t = 0; t < END; t += 1 / 30.0f)
        envelope.push_back(InHand(t < GIVEN ? orla : ned, t));
    // It stands 0.46 behind Ned's place with its bottom on the ground, by the same 0.42 as in the
    // arrival. Two equal keys hold it there for the whole scene.
    const TrackKey stands{ 0, {}, Vec3(0, -0.46f, ground({ 0, -0.46f }) + 0.42f) };
    const std::vector<TrackKey> suitcase{ stands, { END, stands.turn, stands.move } };

    return { "FIN",
             { { "csplay", MakeAnimation(ned.Get()) },
               { "pell", MakeAnimation(pell.Get()) },
               { "vane", MakeAnimation(vane.Get()) },
               { "orla", MakeAnimation(orla.Get()) },
               { CASE, MakeAnimation(std::string(CASE) + "_part", suitcase) },
               { DEED + std::string("1"), MakeAnimation(std::string(DEED) + "_part", envelope) } },
             { { { 0, at(4.6f, -5.0f, 1.5f), at(-3, 6, 4.5f), 64 },
                 { 5.8f, at(3.0f, -3.0f, 1.6f), at(-0.8f, 2, 1.5f), 54 } },
               { { 5.8f, at(1.5f, -0.3f, 1.6f), at(-0.7f, 1.8f, 1.4f), 50 },
                 { 13.0f, at(1.3f, -0.1f, 1.6f), at(-0.7f, 1.8f, 1.45f), 44 } },
               { { 13.0f, at(-1.5f, 2.3f, 1.55f), at(0.5f, 0.1f, 1.3f), 54 },
                 { 17.6f, at(-1.2f, 2.2f, 1.55f), at(0.4f, 0.2f, 1.35f), 48 } },
               { { 17.6f, at(-0.9f, 3.4f, 1.0f), at(0.1f, -0.3f, 0.95f), 50 },
                 { 21.8f, at(-0.8f, 2.9f, 0.95f), at(0.1f, -0.3f, 0.95f), 46 } },
               { { 21.8f, at(2.4f, -8.0f, 1.4f), at(-8, 14, 17), 60 },
                 { END, at(2.6f, -8.6f, 1.6f), at(-8, 14, 19), 54 } } } };
}

// ---------------------------------------------------------------- the archive

void AddCutscenes(const Town &town, DataFolder &data) {
    AddThings(data);
    const auto groundAt = [&town](Vec2 stage) {
        // The stage is copied but the town only referred to, so these functions must not outlive
        // it. The roles that keep them are gone when the scenes are made.
        return [&town, stage](Vec2 p) { return town.ground.At(stage + p, town.ground.At(stage, 0)); };
    };
    const Scene scenes[] = { MakeArrival(groundAt({ 80, 121 })), MakeDeeds(groundAt({ 399, 374 })),
                             MakeEnd(groundAt({ -276, 243 })) };

    Archive archive;
    for(const Scene &scene : scenes) {
        // Motion and camera of a scene go in under the same base name and differ only in their
        // ending.
        archive.Add(std::string(scene.name) + ".IFP", WriteAnimFile(scene.name, scene.animations));
        const std::string path = WriteCameraPath(scene.shots);
        archive.Add(std::string(scene.name) + ".DAT", Bytes(path.begin(), path.end()));
    }
    // Directory and image are taken from the archive only after the last scene is in, so that both
    // cover all six entries.
    data.AddFile("ANIM/CUTS.DIR", archive.Directory());
    data.AddFile("ANIM/CUTS.IMG", archive.Image());
}

} // namespace democity
