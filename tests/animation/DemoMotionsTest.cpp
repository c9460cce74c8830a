#include "DemoArchive.h"
#include "animation/AnimTables.h"
#include <array>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <map>
#include <vector>

// The game waits for moments inside some animations, and measures others to find the place beside a car's door. The
// motions of the demo city must have those moments and lead to those places.

struct Motion {
    float length = 0;
    float end[3] = {};                     // where the root has gone
    std::vector<std::array<float, 2>> way; // seconds, and how far forward it is then
};

static std::string ReadWhole(const std::string &path) {
    std::ifstream file(path, std::ios::binary);
    return { std::istreambuf_iterator<char>(file), {} };
}

static std::string AnimationFile(const std::string &block) {
    if(block == "ped")
        return ReadWhole(TestData("ANIM/PED.IFP"));
    static std::map<std::string, std::vector<uint8_t>> files = DemoArchive(".ifp");
    const std::vector<uint8_t> &file = files[block + ".ifp"];
    return { file.begin(), file.end() };
}

// Only what the tests ask for: names, the last time of any bone, the last place of the root.
static std::map<std::string, Motion> ReadMotions(const std::string &block) {
    const std::string data = AnimationFile(block);
    std::map<std::string, Motion> motions;
    std::string name;
    const auto word = [&](size_t at) {
        int32_t value = 0;
        memcpy(&value, data.data() + at, 4);
        return value;
    };
    const auto number = [&](size_t at) {
        float value = 0;
        memcpy(&value, data.data() + at, 4);
        return value;
    };
    for(size_t at = 8; at + 8 <= data.size() && at < size_t(word(4)) + 8;) {
        const std::string id = data.substr(at, 4);
        const size_t size = size_t(word(at + 4)), payload = at + 8;
        at = payload + (id == "ANIM" || id == "TRAK" ? 0 : size); // these hold further sections
        if(id == "NAME") {
            name = data.c_str() + payload;
            for(char &c : name)
                c = char(tolower(c));
        } else if(id == "KR00" || id == "KRT0") {
            Motion &motion = motions[name];
            motion.length = std::max(motion.length, number(payload + size - 4));
            if(id != "KRT0")
                continue;
            memcpy(motion.end, data.data() + payload + size - 16, sizeof(motion.end));
            for(size_t key = payload; key < payload + size; key += 32)
                motion.way.push_back({ number(key + 28), number(key + 20) });
        }
    }
    return motions;
}

static Motion Find(AssocGroupId group, AnimationId id) {
    const AnimAssocDefinition &definition = ms_aAnimAssocDefinitions[group];
    std::string name = definition.animNames[id - definition.animDescs[0].animId];
    for(char &c : name)
        c = char(tolower(c));
    return ReadMotions(definition.blockName)[name];
}

TEST(DemoMotions, LastUntilTheMomentsThatCodeWaitsFor) {
    const struct {
        AssocGroupId group;
        AnimationId id;
        float moment; // seconds
    } moments[] = {
        { ANIMGROUP_MAN, ANIM_CAR_QJACK, 0.89f },         { ANIMGROUP_MAN, ANIM_CAR_OPEN_LHS, 0.89f },
        { ANIMGROUP_MAN, ANIM_CAR_CLOSEDOOR_LHS, 0.45f }, { ANIMGROUP_MAN, ANIM_CAR_ROLLDOOR, 0.95f },
        { ANIMGROUP_MAN, ANIM_CAR_GETOUT_LHS, 0.43f },    { ANIMGROUP_MAN, ANIM_CAR_CLOSE_LHS, 0.23f },
        { ANIMGROUP_MAN, ANIM_CAR_JACKEDLHS, 1.4f },      { ANIMGROUP_MAN, ANIM_CAR_LJACKEDRHS, 1.4f },
        { ANIMGROUP_MAN, ANIM_CAR_ROLLOUT_LHS, 0.07f },   { ANIMGROUP_MAN, ANIM_FALL_BACK, 0.667f },
        { ANIMGROUP_MAN, ANIM_FALL_FRONT, 0.667f },       { ANIMGROUP_MAN, ANIM_IDLE_CHAT, 3.0f },
        { ANIMGROUP_MAN, ANIM_PHONE_IN, 0.85f },          { ANIMGROUP_MAN, ANIM_PHONE_OUT, 0.5f },
        { ANIMGROUP_MAN, ANIM_KICK_FLOOR, 0.47f },        { ANIMGROUP_MAN, ANIM_BIKE_PICKUPR, 0.4667f },
        { ANIMGROUP_MAN, ANIM_BIKE_FALLR, 0.4f },         { ANIMGROUP_BIKEH, ANIM_BIKE_KICK, 0.4f },
        { ANIMGROUP_BIKES, ANIM_BIKE_GETOFFBACK, 0.35f }, { ANIMGROUP_VAN, ANIM_VAN_CLOSEL, 0.8f },
        { ANIMGROUP_COACH, ANIM_COACH_OPNL, 0.8f },       { ANIMGROUP_COLT45, ANIM_ATTACK_3, 0.6333f },
    };
    for(const auto &m : moments)
        EXPECT_GT(Find(m.group, m.id).length, m.moment) << ms_aAnimAssocDefinitions[m.group].name << " " << m.id;
}

TEST(DemoMotions, LeadFromTheDoorToTheSeatAndBack) {
    const struct {
        AssocGroupId group;
        AnimationId id;
        float x, y; // right and forward of the person that stands beside the vehicle
    } ways[] = {
        { ANIMGROUP_MAN, ANIM_CAR_GETIN_LHS, 0.8f, 0.4f },  { ANIMGROUP_MAN, ANIM_CAR_GETINL_LHS, 0.8f, 0.4f },
        { ANIMGROUP_MAN, ANIM_CAR_JACKEDLHS, -0.8f, 0 },    { ANIMGROUP_MAN, ANIM_CAR_QJACKED, -0.8f, 0 },
        { ANIMGROUP_BIKES, ANIM_BIKE_JUMPONR, 0.8f, 0 },    { ANIMGROUP_BIKEV, ANIM_BIKE_JUMPONR, 0.8f, 0 },
        { ANIMGROUP_BIKEH, ANIM_BIKE_JUMPONR, 0.8f, 0 },    { ANIMGROUP_BIKED, ANIM_BIKE_JUMPONR, 0.8f, 0 },
        { ANIMGROUP_VAN, ANIM_VAN_GETINL, 0, 1.5f },        { ANIMGROUP_BIKEH, ANIM_BIKE_KICK, 0, 1.5f },
        { ANIMGROUP_MAN, ANIM_CAR_GETIN_RHS, -0.8f, 0.4f },
    };
    for(const auto &way : ways) {
        const Motion motion = Find(way.group, way.id);
        EXPECT_NEAR(motion.end[0], way.x, 0.05f) << ms_aAnimAssocDefinitions[way.group].name << " " << way.id;
        EXPECT_NEAR(motion.end[1], way.y, 0.05f) << ms_aAnimAssocDefinitions[way.group].name << " " << way.id;
    }
}

TEST(DemoMotions, CarryWalkersAsFastAsPeopleGo) {
    const auto speed = [](AnimationId id) {
        const Motion motion = Find(ANIMGROUP_PLAYER, id);
        return motion.end[1] / motion.length;
    };
    EXPECT_NEAR(speed(ANIM_WALK), 1.8f, 0.1f); // metres a second
    EXPECT_NEAR(speed(ANIM_RUN), 5.5f, 0.2f);
    EXPECT_NEAR(speed(ANIM_SPRINT), 8.0f, 0.3f);
}

TEST(DemoMotions, TheFirstStepIsSeenAtOnce) {
    const Motion start = Find(ANIMGROUP_PLAYER, ANIM_WALK_START);
    float way = 0.0f;
    for(size_t i = 1; i < start.way.size() && start.way[i - 1][0] < 0.1f; i++) {
        const auto &[t0, y0] = start.way[i - 1];
        const auto &[t1, y1] = start.way[i];
        way = y0 + (y1 - y0) * std::min((0.1f - t0) / (t1 - t0), 1.0f);
    }
    EXPECT_GT(way, 0.03f); // metres a tenth of a second after the key
}
