#include "anims/Motion.h"

namespace democity {

// Tangents after Fritsch and Carlson: never steeper than three times the smaller neighbouring slope, flat at a turning
// point.
static float Tangent(float before, float after) {
    if(before * after <= 0.0f)
        return 0.0f;
    return 2.0f * before * after / (before + after);
}

Pose Motion::At(float time) const {
    size_t next = 1;
    while(next + 1 < keys.size() && keys[next].time < time)
        next++;
    if(keys.size() < 2)
        return keys[0].pose;
    const Key &a = keys[next - 1], &b = keys[next];
    const float span = b.time - a.time, t = Clamp((time - a.time) / span, 0, 1);
    const size_t last = keys.size() - 1;
    Pose pose;
    for(int i = 0; i < Pose::NUM_VALUES; i++) {
        const auto slope = [&](size_t key) { // towards this key from the one before it
            return (keys[key].pose.Values()[i] - keys[key - 1].pose.Values()[i]) /
                   (keys[key].time - keys[key - 1].time);
        };
        const float here = slope(next);
        const float before = next > 1 ? slope(next - 1) : repeats ? slope(last) : 0.0f;
        const float after = next < last ? slope(next + 1) : repeats ? slope(1) : 0.0f;
        const float m0 = Tangent(before, here) * span, m1 = Tangent(here, after) * span;
        const float p0 = a.pose.Values()[i], p1 = b.pose.Values()[i], t2 = t * t, t3 = t2 * t;
        pose.Values()[i] =
            (2 * t3 - 3 * t2 + 1) * p0 + (t3 - 2 * t2 + t) * m0 + (3 * t2 - 2 * t3) * p1 + (t3 - t2) * m1;
    }
    return pose;
}

Motion Mirrored(Motion motion) {
    for(Key &key : motion.keys)
        key.pose = Mirrored(key.pose);
    uint32_t bones = motion.bones & ~(BONES_LEFT_ARM | BONES_RIGHT_ARM);
    if(motion.bones & BONES_LEFT_ARM)
        bones |= BONES_RIGHT_ARM;
    if(motion.bones & BONES_RIGHT_ARM)
        bones |= BONES_LEFT_ARM;
    motion.bones = bones;
    return motion;
}

Motion Only(uint32_t bones, Motion motion) {
    motion.bones = bones;
    return motion;
}

Motion Repeated(Motion motion) {
    motion.repeats = true;
    return motion;
}

Motion Slower(float factor, Motion motion) {
    for(Key &key : motion.keys)
        key.time *= factor;
    return motion;
}

Motion Reversed(Motion motion) {
    Motion reversed = motion;
    reversed.keys.clear();
    for(size_t i = motion.keys.size(); i-- > 0;)
        reversed.keys.push_back({ motion.Length() - motion.keys[i].time, motion.keys[i].pose });
    return reversed;
}

Arm ArmAt(float raise, float aside, float bend) {
    const float upper = UPPERARM, lower = FOREARM;
    const float a = Radians(raise), b = Radians(raise + bend), o = Radians(aside);
    const float in = std::sin(Radians(bend)) * 0.25f; // a bent forearm comes across the body
    Arm arm;
    arm.out = std::sin(o) * upper + std::sin(o) * lower - in * lower;
    arm.forward = std::cos(o) * (std::sin(a) * upper + std::sin(b) * lower);
    arm.up = -std::cos(o) * (std::cos(a) * upper + std::cos(b) * lower);
    return arm;
}

Pose Placed(Pose pose, float degrees, Vec2 move) {
    const float c = std::cos(Radians(degrees)), s = std::sin(Radians(degrees));
    const auto turn = [&](float &x, float &y) {
        const Vec2 p = { x * c - y * s + move.x, x * s + y * c + move.y };
        x = p.x, y = p.y;
    };
    turn(pose.hips.x, pose.hips.y);
    pose.pelvis.left += degrees;
    pose.leftLeg.out = -pose.leftLeg.out;
    turn(pose.leftLeg.out, pose.leftLeg.forward);
    pose.leftLeg.out = -pose.leftLeg.out;
    turn(pose.rightLeg.out, pose.rightLeg.forward);
    pose.leftLeg.turn += degrees;
    pose.rightLeg.turn -= degrees;
    return pose;
}

// Where the ankle is while the foot stands on its heel, its sole or its ball, seen from the place under the ankle of
// the flat foot.
static void RollFoot(float toes, float &forward, float &up) {
    constexpr float HEEL = 0.05f, BALL = 0.13f, ANKLE = ANKLE_HEIGHT;
    const float c = std::cos(Radians(std::abs(toes))), s = std::sin(Radians(std::abs(toes)));
    if(toes >= 0) {
        forward = -HEEL + HEEL * c - ANKLE * s;
        up = HEEL * s + ANKLE * c - ANKLE;
    } else {
        forward = BALL - BALL * c + ANKLE * s;
        up = BALL * s + ANKLE * c - ANKLE;
    }
}

Vec2 SolePlace(const Leg &leg, float side) {
    float forward, up;
    RollFoot(leg.toes, forward, up);
    const float turn = Radians(leg.turn);
    return { (leg.out - forward * std::sin(turn)) * side, leg.forward - forward * std::cos(turn) };
}

namespace {

// One moment of a gait after the other.
class Walker {
public:
    explicit Walker(const Gait &walked) : gait(walked) {}

    // Phase: 0 to 1, from the first of two steps to the end of the second.
    Pose At(float phase) const {
        Pose pose = Trunk(phase);
        for(float side : { -1.0f, 1.0f })
            PutFoot(pose, side, phase);
        return gait.sideways != 0 ? Aside(pose) : pose;
    }

private:
    const Gait &gait;
    const float firstLanding = 1.0f / 15.0f / gait.length;
    const float stride = gait.speed * gait.length;
    const bool backwards = gait.speed < 0;

    Pose Trunk(float phase) const {
        Pose pose;
        if(gait.upper) {
            pose.left = gait.upper->left, pose.right = gait.upper->right;
            pose.back = gait.upper->back, pose.head = gait.upper->head;
        }
        const float turnOfStep = 2 * PI * (phase - firstLanding); // 0 when the left foot lands
        // Walking, the hips are highest over the standing leg; running, they sink into it.
        const float middle = 4 * PI * (phase - firstLanding - gait.contact / 2);
        const bool runs = gait.contact < 0.5f;
        const float travel = stride * phase;
        pose.hips.y = travel;
        pose.hips.z -= gait.sink - (runs ? -gait.bob : gait.bob) * std::cos(middle);
        pose.hips.x = -gait.sway * std::cos(turnOfStep - PI * gait.contact);
        pose.pelvis.forward = gait.lean;
        pose.pelvis.left = -gait.hipTurn * std::cos(turnOfStep) * (backwards ? -1.0f : 1.0f);
        pose.pelvis.right = gait.hipTilt * std::cos(turnOfStep - PI * gait.contact);
        pose.back.left -= pose.pelvis.left * 1.9f;
        pose.back.right -= pose.pelvis.right;
        pose.head.left += pose.pelvis.left * 0.9f;
        pose.head.forward -= gait.lean * 0.7f;
        if(!gait.upper) {
            const float swing = gait.armSwing * std::cos(turnOfStep) * (backwards ? -1.0f : 1.0f);
            const float more = gait.armBend * 0.35f * std::cos(turnOfStep);
            const float rest = gait.armBend * 0.15f;
            pose.left = ArmAt(-swing - rest, gait.armOut, gait.armBend - more);
            pose.right = ArmAt(swing - rest, gait.armOut, gait.armBend + more);
        }
        return pose;
    }

    void PutFoot(Pose &pose, float side, float phase) const {
        Leg &leg = side < 0 ? pose.leftLeg : pose.rightLeg;
        leg.out = gait.width;
        leg.turn = gait.toesOut;
        float own = phase - firstLanding - (side < 0 ? 0.0f : 0.5f);
        own -= std::floor(own); // 0 when this foot lands
        // Lands before the hips and leaves behind them.
        const float before = gait.contact * gait.ahead;
        const float put = pose.hips.y + stride * (before - own);
        const Vec3 hip = pose.hips + Vec3(side * HIP_SIDE, 0, -HIP_DROP);
        const auto stand = [&](float toes) {
            float forward, up;
            RollFoot(toes, forward, up);
            leg.forward = put + forward, leg.up = up, leg.toes = toes;
        };
        const auto reach = [&] { return (Vec3(leg.out * side, leg.forward, leg.up + ANKLE_HEIGHT) - hip).Length(); };
        const float land = backwards ? -gait.push * 0.6f : gait.strike;
        const float leave = backwards ? gait.strike : -gait.push;
        if(own < gait.contact) {
            const float u = own / gait.contact;
            const float toes = land * (1 - SmoothStep(0, 0.2f, u)) + leave * SmoothStep(0.55f, 1, u);
            stand(toes);
            // A leg that is too short for its step rises on the ball of the foot.
            for(float more = 1; reach() > (THIGH + CALF) * 0.985f && more < 45 && leg.toes <= 0; more++)
                stand(toes - more);
        } else {
            const float s = (own - gait.contact) / (1 - gait.contact);
            float forward0, up0, forward1, up1;
            RollFoot(leave, forward0, up0);
            RollFoot(land, forward1, up1);
            const float from = pose.hips.y - stride * (own - before) + forward0;
            const float to = pose.hips.y + stride * (1 + before - own) + forward1;
            leg.forward = Mix(from, to, SmoothStep(0, 1, s));
            const float high = std::sin(PI * std::pow(s, 0.75f)); // highest early: the heel goes up first
            leg.up = Mix(up0, up1, s) + gait.lift * high;
            leg.toes = Mix(leave, land, SmoothStep(0.1f, 0.9f, s)) - gait.lift * 90 * high * (1 - s);
        }
    }

    Pose Aside(Pose pose) const {
        // Hips and feet turn most of the way, the chest comes back to the front.
        const float stay = Clamp(gait.sideways * 0.3f, -27, 27), twist = gait.sideways - stay;
        pose = Placed(pose, gait.sideways);
        pose.pelvis.left -= stay;
        pose.leftLeg.turn -= stay, pose.rightLeg.turn += stay;
        pose.back.left -= twist * 0.85f;
        pose.head.left -= twist * 0.15f;
        return pose;
    }
};

} // namespace

Motion Walk(const Gait &gait) {
    constexpr int STEPS = 24;
    const Walker walker(gait);
    Motion motion;
    motion.repeats = true;
    for(int step = 0; step <= STEPS; step++) {
        const float phase = float(step) / STEPS;
        motion.keys.push_back({ phase * gait.length, walker.At(phase) });
    }
    return motion;
}

} // namespace democity
