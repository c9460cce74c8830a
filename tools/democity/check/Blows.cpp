#include "check/Blows.h"
#include "animation/AnimTables.h"
#include "check/Mistakes.h"
#include <algorithm>

namespace democity {

// What the game knows of the rows of fistfite.dat that strike.
struct Use {
    size_t row;
    const char *bone;
    float aside, wanted;
};
static const Use uses[] = {
    { 4, "R Calf", 0, 0.95f },    { 6, "L Hand", 0, 1.4f },    { 7, "R Hand", 0, 1.4f },
    { 8, "R Foot", 0, 2.0f },     { 9, "R Foot", 0, 2.0f },    { 10, "R Foot", 60, 2.0f },
    { 11, "Head", -60, 2.0f },    { 12, "L Foot", 180, 2.0f }, { 14, "L UpperArm", 120, 2.0f },
    { 15, "R Foot", -120, 2.0f },
};

// The balls of a person that blows and shots meet.
static const struct {
    const char *bone;
    float x, z, radius;
} body[] = {
    { "Head", 0, 0.05f, 0.15f },    { "Spine1", 0, 0.15f, 0.2f },           { "Spine1", 0, -0.05f, 0.25f },
    { "Spine1", 0, -0.25f, 0.25f }, { "L UpperArm", 0.03f, -0.05f, 0.16f }, { "R UpperArm", -0.03f, -0.05f, 0.16f },
    { "L Calf", 0, 0.15f, 0.2f },   { "R Calf", 0, 0.15f, 0.2f },           { "L Foot", 0, 0.15f, 0.15f },
    { "R Foot", 0, 0.15f, 0.15f },
};

Blows::Blows(const ReadFolder &folder, const Riders &riders) : m_riders(riders) {
    const std::vector<std::vector<std::string>> rows = folder.Table("data/fistfite.dat");
    if(rows.size() != 33 || rows.back()[0] != "ENDWEAPONDATA") {
        Wrong("fistfite.dat does not have one line for each of 32 moves");
        return;
    }
    for(const Use &use : uses) {
        const std::vector<std::string> &row = rows[use.row];
        m_blows.push_back({ Lower(row.at(7)), std::stof(row.at(1)) / 30, std::stof(row.at(2)) / 30,
                            std::stof(row.at(4)), std::stof(row.at(5)), use.bone, use.aside, use.wanted });
    }
}

std::vector<ReadBlow> Blows::WithWeapons(const ReadFolder &folder) const {
    constexpr uint32_t FIGHTS = 0x10000, SECOND = 0x1000, THIRD = 0x4000;
    std::vector<ReadBlow> blows;
    for(const std::vector<std::string> &w : folder.Table("data/weapon.dat")) {
        if(w.size() < 26 || w[1] != "MELEE")
            continue;
        const uint32_t flags = uint32_t(std::stoul(w[24], nullptr, 16));
        const auto group = std::find_if(std::begin(ms_aAnimAssocDefinitions), std::end(ms_aAnimAssocDefinitions),
                                        [&](const AnimAssocDefinition &g) { return w[14] == g.name; });
        if(!(flags & FIGHTS) || group == std::end(ms_aAnimAssocDefinitions))
            continue;
        const auto frames = [&](size_t column) { return std::stof(w[column]) / 30; };
        for(int i = 0; i < group->numAnims; i++) {
            const int id = group->animDescs[i].animId;
            const bool isFirst = id == ANIM_ATTACK_1, isSecond = id == ANIM_ATTACK_2, isThird = id == ANIM_ATTACK_3;
            if(!isFirst && !(isSecond && flags & (SECOND | THIRD)) && !(isThird && flags & THIRD))
                continue;
            blows.push_back({ Lower(group->animNames[i]), frames(isFirst ? 17 : 20), frames(isFirst ? 16 : 19),
                              std::stof(w[8]), 1, "R Hand", 0, 2, std::stoi(w[22]) });
        }
    }
    return blows;
}

Vec3 Blows::StrikePoint(const ReadBlow &blow, float time) const {
    const ReadModel &person = m_riders.Person(0);
    return PoseFrames(person, { { &m_riders.Motion(blow.motion), time } })[size_t(FindFrame(person, blow.bone))].pos;
}

float Blows::FarthestHit(const ReadBlow &blow, bool stretched) const {
    const ReadModel &person = m_riders.Person(0);
    const std::vector<Matrix> standing = PoseFrames(person, { { &m_riders.Motion("idle_stance"), 0 } });
    const Vec3 way = Matrix::Turned({}, Radians(blow.aside)).Direction({ 0, 1, 0 });
    float farthest = 0;
    for(float time = blow.start + 0.01f; time <= blow.end; time += 1 / 60.0f) {
        const Vec3 point = StrikePoint(blow, time);
        for(const float stretch : { 1.0f, stretched ? blow.reach : 1.0f })
            for(float distance = 0.4f; distance < 3; distance += 0.05f)
                for(const auto &ball : body) {
                    // The other one looks back at the attacker.
                    const Vec3 own = standing[size_t(FindFrame(person, ball.bone))].pos + Vec3(ball.x, 0, ball.z);
                    const Vec3 at = Matrix::Turned(way * distance, Radians(blow.aside + 180)).Point(own);
                    if((at - Vec3(point.x * stretch, point.y * stretch, point.z)).Length() < blow.radius + ball.radius)
                        farthest = std::max(farthest, distance);
                }
    }
    return farthest;
}

void CheckBlows(const ReadFolder &folder, const Riders &riders) {
    const Blows blows(folder, riders);
    for(const ReadBlow &blow : blows.All())
        if(const float hit = blows.FarthestHit(blow, true); hit < blow.wanted * 0.9f)
            Wrong("%s is struck from %.2f m and reaches %.2f m", blow.motion.c_str(), double(blow.wanted), double(hit));
}

} // namespace democity
