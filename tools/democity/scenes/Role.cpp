/*
 * Records what one person does as a list of timed poses. The calls are chained, and each goes on
 * from the place, heading and pose the last one left. Poses are made as if at 0 and looking along
 * y; Add alone moves them onto the stage, sets them on the ground and appends them. HandAt reads
 * the finished motion, so that things can follow a hand.
 */
#include "scenes/Role.h"

namespace democity {

Role::Role(GroundOf ground, Vec2 place, float heading)
    : m_ground(std::move(ground)), m_place(place), m_heading(heading) {
    // The first key lies at 0, and Now relies on there being one.
    Add(0, m_pose);
}

void Role::Add(float after, Posed local) {
    // Carried arms win over those of the pose, also while walking, turning and breathing.
    if(m_left)
        local.left = *m_left;
    if(m_right)
        local.right = *m_right;
    const Posed placed = Placed(local, m_heading, m_place);
    const float time = m_motion.keys.empty() ? 0 : Now() + after;
    // The ground is looked up under the hips after placing, so slopes and steps are followed.
    m_motion.keys.push_back({ time, placed.Move(0, 0, m_ground(placed.hips.Flat()) + ORIGIN_HEIGHT) });
}

Role &Role::Carry(const Arm *left, const Arm *right) {
    // Only the pointers are kept: the arms must live as long as keys are added. A null pointer
    // frees that arm, and the change shows from the next key on.
    m_left = left, m_right = right;
    return *this;
}

Role &Role::Do(float seconds, const Posed &pose) {
    m_pose = pose;
    Add(seconds, pose);
    return *this;
}

Role &Role::Hold(float seconds) {
    constexpr float BREATH = 3.6f;
    // 8 s make two breaths of 3.6 s and a rest of 0.8 s. A negative time, as Until gives for a
    // moment already past, adds nothing.
    const int breaths = int(seconds / BREATH);
    for(int i = 0; i < breaths; i++)
        for(size_t k = 1; k < 5; k++) {
            const Motion breath = Breathe(m_pose, BREATH);
            Add(breath.keys[k].time - breath.keys[k - 1].time, breath.keys[k].pose);
        }
    if(seconds - BREATH * float(breaths) > 0.02f)
        Add(seconds - BREATH * float(breaths), m_pose);
    return *this;
}

// The nearest way round, so that nobody spins.
static float Nearest(float heading, float from) { return heading - 360 * std::round((heading - from) / 360); }

Role &Role::Turn(float heading) {
    constexpr float MOST = 70; // degrees from one step to the next
    const float from = m_heading, to = Nearest(heading, from);
    // A turn of 100 degrees takes two steps of 50. From 170 to -170 the goal becomes 190, which is
    // one step of 20.
    const int steps = int(std::ceil(std::abs(to - from) / MOST));
    for(int i = 0; i < steps; i++) {
        // The foot on the inner side goes first, the other one follows.
        const bool isLeft = (to > from) == (i % 2 == 0);
        Posed lifted = m_pose;
        (isLeft ? lifted.leftLeg : lifted.rightLeg).up += 0.05f;
        lifted.head.left += to > from ? 14.0f : -14.0f;
        // Add reads m_heading, so it is set before each key: halfway round with the foot up, then
        // all the way with it down.
        m_heading = Mix(from, to, (float(i) + 0.5f) / float(steps));
        Add(0.18f, lifted);
        m_heading = Mix(from, to, float(i + 1) / float(steps));
        Add(0.18f, m_pose);
    }
    m_heading = to;
    return *this;
}

Role &Role::TurnTo(Vec2 point) { return Turn(TurnOfY(point - m_place) * 180 / PI); }

Role &Role::Walk(Vec2 to, float speed) {
    constexpr float START = 0.42f, STOP = 0.5f; // seconds
    TurnTo(to);
    m_pose = STAND;
    Gait gait;
    gait.speed = speed;
    const float distance = (to - m_place).Length();
    // A whole number of cycles, at least one: 7 with a stride of 1.5 gives round(4.67) = 5, and
    // the speed is then adjusted to arrive exactly.
    const int cycles = std::max(int(std::round(distance / (speed * gait.length))), 1);
    Motion walk, start;
    Vec2 begin, end;             // of the first moment of the walk, and of standing behind its last one
    for(int i = 0; i < 4; i++) { // longer steps also begin and end a little further
        walk = democity::Walk(gait), start = StepOff(STAND, walk, START);
        begin = start.keys.back().pose.hips.Flat() - walk.keys[0].pose.hips.Flat();
        // The left foot lands, and the right one comes beside it.
        end = begin + SolePlace(walk.keys[2].pose.leftLeg, -1) - SolePlace(STAND.leftLeg, -1);
        gait.speed = (distance - end.y) / (gait.length * float(cycles));
    }
    const float stride = gait.speed * gait.length;
    // The first key of each motion is skipped, because the one before it already ends there.
    // m_place stays at the start until the walk is over, and the offsets along y count from it.
    for(size_t k = 1; k < start.keys.size(); k++)
        Add(start.keys[k].time - start.keys[k - 1].time, start.keys[k].pose);
    for(int i = 0; i < cycles; i++)
        for(size_t k = 1; k < walk.keys.size(); k++)
            Add(walk.keys[k].time - walk.keys[k - 1].time,
                Posed(walk.keys[k].pose).Move(begin.x, begin.y + stride * float(i)));
    const Posed last = Posed(walk.keys[0].pose).Move(begin.x, begin.y + stride * float(cycles));
    const Posed stands = STAND.Move(end.x, end.y + stride * float(cycles));
    Posed over = last;
    for(int i = 0; i < Pose::NUM_VALUES; i++)
        over.Values()[i] = Mix(last.Values()[i], stands.Values()[i], 0.6f);
    over.leftLeg = stands.leftLeg, over.rightLeg.up = 0.07f, over.rightLeg.toes = -16;
    Add(STOP * 0.45f, over);
    // The origin moves to the goal only now, so that STAND lands where the last step has led.
    m_place = to;
    Add(STOP * 0.55f, STAND);
    return *this;
}

Matrix Role::HandAt(float time, bool isRight) const {
    return Solve(m_motion.At(time)).Matrices()[isRight ? BONE_R_HAND : BONE_L_HAND];
}

} // namespace democity
