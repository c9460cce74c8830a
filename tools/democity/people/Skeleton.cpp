/*
 * Turns a pose of a few dozen numbers into a rotation for each bone, and bone rotations into
 * places in the model. Solve first finds how each bone is turned in the space of the person, the
 * trunk from its bends and the limbs from where hands and soles should be, then rewrites that
 * against the parents. BonePose::Matrices goes down the tree from the root to place the bones.
 * FromShoulder and FromHand run both steps to measure a pose. They share the standing places in
 * boneInfo, so solving and placing agree on where the joints are.
 */
#include "people/Skeleton.h"

namespace democity {

// Rows stand in the order of Bone, which indexes them, and a parent stands before its children.
// Heights add up from the proportions: a foot is at 0.98 - 0.05 - 0.43 - 0.41 = 0.09, which is
// ANKLE_HEIGHT.
const std::array<BoneInfo, NUM_BONES> boneInfo = { {
    { "Root", 0, BONE_ROOT, { 0, 0, ORIGIN_HEIGHT } },
    { "Pelvis", 1, BONE_ROOT, { 0, 0, 0.98f } },
    { "Spine", 2, BONE_PELVIS, { 0, 0, 1.08f } },
    { "Spine1", 3, BONE_SPINE, { 0, -0.01f, 1.22f } },
    { "Neck", 4, BONE_CHEST, { 0, -0.01f, 1.48f } },
    { "Head", 5, BONE_NECK, { 0, 0.01f, 1.57f } },
    { "Bip01 L Clavicle", 31, BONE_CHEST, { -0.04f, 0, 1.43f } },
    { "L UpperArm", 32, BONE_L_CLAVICLE, { -0.185f, -0.01f, 1.42f } },
    { "L Forearm", 33, BONE_L_UPPERARM, { -0.185f, -0.01f, 1.42f - UPPERARM } },
    { "L Hand", 34, BONE_L_FOREARM, { -0.185f, -0.01f, 1.42f - UPPERARM - FOREARM } },
    { "L Fingers", 35, BONE_L_HAND, { -0.185f, -0.01f, 1.42f - UPPERARM - FOREARM - 0.09f } },
    { "Bip01 R Clavicle", 21, BONE_CHEST, { 0.04f, 0, 1.43f } },
    { "R UpperArm", 22, BONE_R_CLAVICLE, { 0.185f, -0.01f, 1.42f } },
    { "R Forearm", 23, BONE_R_UPPERARM, { 0.185f, -0.01f, 1.42f - UPPERARM } },
    { "R Hand", 24, BONE_R_FOREARM, { 0.185f, -0.01f, 1.42f - UPPERARM - FOREARM } },
    { "R Fingers", 25, BONE_R_HAND, { 0.185f, -0.01f, 1.42f - UPPERARM - FOREARM - 0.09f } },
    { "L Thigh", 41, BONE_PELVIS, { -HIP_SIDE, 0, 0.98f - HIP_DROP } },
    { "L Calf", 42, BONE_L_THIGH, { -HIP_SIDE, 0, 0.98f - HIP_DROP - THIGH } },
    { "L Foot", 43, BONE_L_CALF, { -HIP_SIDE, 0, 0.98f - HIP_DROP - THIGH - CALF } },
    { "R Thigh", 51, BONE_PELVIS, { HIP_SIDE, 0, 0.98f - HIP_DROP } },
    { "R Calf", 52, BONE_R_THIGH, { HIP_SIDE, 0, 0.98f - HIP_DROP - THIGH } },
    { "R Foot", 53, BONE_R_CALF, { HIP_SIDE, 0, 0.98f - HIP_DROP - THIGH - CALF } },
} };

static constexpr Vec3 UP = { 0, 0, 1 }, FORWARD = { 0, 1, 0 }, RIGHT = { 1, 0, 0 };

// Axes of a bone that runs along x and whose z leans as far as it can towards the given side.
static Quat Along(Vec3 x, Vec3 towards) {
    // What is left of `towards` without its part along x is square to x, provided x has length 1.
    // If the two are parallel nothing useful is left, and z is taken square to x and RIGHT
    // instead.
    Vec3 z = towards - x * Dot(x, towards);
    z = z.Length() > 1e-4f ? z.Unit() : Cross(x, RIGHT).Unit();
    return Quat::Of({ x, Cross(z, x), z, {} });
}

static const Quat TRUNK = Along(UP, RIGHT);

// The rightmost turn acts first: lean sideways, then forward, then turn about the upright axis,
// which carries the lean along. Forward is negated because a positive turn about RIGHT raises what
// is in front.
static Quat Turned(Bend bend) {
    return Quat::About(UP, Radians(bend.left)) * Quat::About(RIGHT, Radians(-bend.forward)) *
           Quat::About(FORWARD, Radians(bend.right));
}

// Two bones that reach from a joint to a goal; the middle joint goes to the side of the hint.
struct TwoBones {
    Vec3 middle, end;
};
static TwoBones Reach(Vec3 from, Vec3 goal, float first, float second, Vec3 hint) {
    Vec3 way = goal - from;
    // Short of fully stretched and fully folded, the middle joint keeps a side to bend to. A
    // standing leg would span 0.84 and is held to 0.84 * 0.999 = 0.839, so `end` can differ from
    // the goal.
    const float longest = (first + second) * 0.999f, shortest = std::abs(first - second) * 1.05f + 0.05f;
    const float distance = Clamp(way.Length(), shortest, longest);
    way = way.Unit();
    // The law of cosines tells how far along the way the middle joint lies, and Pythagoras how far
    // beside it. The default arm spans 0.522, which gives 0.276 along and 0.045 aside.
    const float along = (distance * distance + first * first - second * second) / (2 * distance);
    const float aside = std::sqrt(std::max(first * first - along * along, 0.0f));
    const Vec3 side = (hint - way * Dot(way, hint)).Unit();
    return { from + way * along + side * aside, from + way * distance };
}

static void SolveArm(const Arm &arm, float side, Quat chest, Vec3 shoulder, std::array<Quat, NUM_BONES> &world,
                     Bone upperArm) {
    const Vec3 offset = chest.Turn({ arm.out * side, arm.forward, arm.up });
    // Elbows hang down and back, and a little outwards.
    Vec3 hint = chest.Turn({ 0.35f * side, -0.75f, -0.55f });
    const Vec3 way = offset.Unit();
    // Made square to the way before turning about it, so that lifting the elbow swings it round
    // the line from shoulder to hand and leaves the hand where it is.
    hint = hint - way * Dot(way, hint);
    hint = Quat::About(way, Radians(arm.elbow) * -side).Turn(hint);
    const TwoBones bones = Reach(shoulder, shoulder + offset, UPPERARM, FOREARM, hint);
    // z points away from the elbow, which is forward in a hanging arm. Upper arm and forearm take
    // the same side, so their y axes agree and the elbow bends about y alone.
    const Vec3 bendSide = hint.Unit() * -1.0f;
    const Vec3 lower = (bones.end - bones.middle).Unit();
    world[upperArm] = Along((bones.middle - shoulder).Unit(), bendSide);
    const Quat forearm = Along(lower, bendSide);
    // Multiplied from the left, since `lower` is an axis in the space of the person. The forearm
    // takes half of the twist and the hand all of it, which spreads it along the arm.
    const auto twisted = [&](float share) { return Quat::About(lower, Radians(arm.twist) * side * share) * forearm; };
    world[upperArm + 1] = twisted(0.5f);
    const Quat hand = twisted(1.0f);
    // The palm is on the inner side: y of the right hand, -y of the left.
    Quat wrist = hand * Quat::About({ 0, 0, 1 }, Radians(arm.wrist) * side);
    // The direction to point in is not turned by the chest, so a hand with `point` at 1 keeps its
    // aim however the body leans.
    wrist = Mix(wrist, Quat::About(UP, Radians(arm.aim)) * Quat::About(RIGHT, Radians(-arm.dip)) * Along(FORWARD, UP),
                arm.point);
    world[upperArm + 2] = wrist;
    world[upperArm + 3] = wrist * Quat::About({ 0, 0, 1 }, Radians(arm.fingers) * side);
}

static void SolveLeg(const Leg &leg, float side, Vec3 hip, std::array<Quat, NUM_BONES> &world, Bone thigh,
                     Quat pelvis) {
    const Quat foot = Quat::About(UP, Radians(leg.turn) * -side) * Quat::About(RIGHT, Radians(leg.toes));
    // Neither ankle nor foot is turned by the pelvis: the soles keep their place while the hips
    // move or lean.
    const Vec3 ankle = { leg.out * side, leg.forward, leg.up + ANKLE_HEIGHT };
    const Vec3 toes = foot.Turn(FORWARD);
    // A knee points where the toes point, and never into the body.
    const Vec3 front = pelvis.Turn(FORWARD);
    Vec3 hint = (toes * 0.5f + front).Unit();
    hint = Quat::About((ankle - hip).Unit(), Radians(leg.knee) * side).Turn(hint);
    const TwoBones bones = Reach(hip, ankle, THIGH, CALF, hint);
    world[thigh] = Along((bones.middle - hip).Unit(), hint);
    world[thigh + 1] = Along((bones.end - bones.middle).Unit(), hint);
    world[thigh + 2] = Along(toes, foot.Turn(UP));
}

static Quat WorldToLocal(const std::array<Quat, NUM_BONES> &world, int bone) {
    return world[boneInfo[bone].parent].Inverse() * world[bone];
}

BonePose Solve(const Pose &pose) {
    std::array<Quat, NUM_BONES> world;
    const Quat pelvis = Turned(pose.pelvis);
    const Quat back = Turned(pose.back);
    const Quat chest = pelvis * back;
    // The root is never turned; turning the whole body is left to the pelvis. Every bone must be
    // set before the loop at the end reads it.
    world[BONE_ROOT] = {};
    world[BONE_PELVIS] = pelvis * TRUNK;
    world[BONE_SPINE] = pelvis * Mix(Quat{}, back, 0.5f) * TRUNK;
    world[BONE_CHEST] = chest * TRUNK;
    const Quat head = Turned(pose.head);
    world[BONE_NECK] = chest * Mix(Quat{}, head, 0.4f) * TRUNK;
    world[BONE_HEAD] = chest * head * TRUNK;
    world[BONE_L_CLAVICLE] = chest * Along({ -1, 0, 0 }, FORWARD);
    world[BONE_R_CLAVICLE] = chest * Along({ 1, 0, 0 }, FORWARD);

    const auto rest = [](Bone bone, Bone parent) { return boneInfo[bone].rest - boneInfo[parent].rest; };
    // Without TRUNK this is how far the spine has turned from standing, which is what offsets
    // between places of rest need.
    const Quat spine = world[BONE_SPINE] * TRUNK.Inverse();
    const Vec3 chestAt =
        pose.hips + pelvis.Turn(rest(BONE_SPINE, BONE_PELVIS)) + spine.Turn(rest(BONE_CHEST, BONE_SPINE));
    // The clavicles turn with the chest and no further, so the shoulder can be found from the
    // chest directly.
    SolveArm(pose.left, -1, chest, chestAt + chest.Turn(rest(BONE_L_UPPERARM, BONE_CHEST)), world, BONE_L_UPPERARM);
    SolveArm(pose.right, 1, chest, chestAt + chest.Turn(rest(BONE_R_UPPERARM, BONE_CHEST)), world, BONE_R_UPPERARM);
    SolveLeg(pose.leftLeg, -1, pose.hips + pelvis.Turn(rest(BONE_L_THIGH, BONE_PELVIS)), world, BONE_L_THIGH, pelvis);
    SolveLeg(pose.rightLeg, 1, pose.hips + pelvis.Turn(rest(BONE_R_THIGH, BONE_PELVIS)), world, BONE_R_THIGH, pelvis);

    BonePose result;
    for(int i = 0; i < NUM_BONES; i++)
        result.turn[i] = WorldToLocal(world, i);
    result.root = pose.hips - boneInfo[BONE_PELVIS].rest;
    return result;
}

// The reverse of how SolveArm reads its offset. Hips, pelvis and back decide the result; the arms
// already in the pose do not.
Vec3 FromShoulder(const Pose &pose, float side, Vec3 point) {
    const std::array<Matrix, NUM_BONES> bones = Solve(pose).Matrices();
    const Quat chest = Quat::Of(bones[BONE_CHEST]) * TRUNK.Inverse();
    const Vec3 shoulder = bones[side < 0 ? BONE_L_UPPERARM : BONE_R_UPPERARM].pos + Vec3(0, 0, ORIGIN_HEIGHT);
    const Vec3 offset = chest.Inverse().Turn(point - shoulder);
    return { offset.x * side, offset.y, offset.z };
}

// Starts from where the hand really gets to, so the arm must be set before. y changes sign on the
// left because the palm is on the other side there.
Vec3 FromHand(const Pose &pose, float side, Vec3 place) {
    const Matrix hand = Solve(pose).Matrices()[side < 0 ? BONE_L_HAND : BONE_R_HAND];
    return hand.pos + Quat::Of(hand).Turn({ place.x, place.y * side, place.z }) + Vec3(0, 0, ORIGIN_HEIGHT);
}

const std::array<Matrix, NUM_BONES> &RestMatrices() {
    static const std::array<Matrix, NUM_BONES> matrices = [] {
        std::array<Matrix, NUM_BONES> m;
        for(int i = 0; i < NUM_BONES; i++) {
            const Vec3 at = boneInfo[i].rest - Vec3(0, 0, ORIGIN_HEIGHT);
            // Fits what hangs down, from upper arms to fingers and from thighs to calves. The
            // tests below rely on the order of Bone, and the root comes first because it would
            // also pass as trunk.
            Quat turn = Along({ 0, 0, -1 }, FORWARD);
            if(i == BONE_ROOT)
                turn = {};
            else if(i <= BONE_HEAD)
                turn = TRUNK;
            else if(i == BONE_L_CLAVICLE || i == BONE_R_CLAVICLE)
                turn = Along({ i == BONE_L_CLAVICLE ? -1.0f : 1.0f, 0, 0 }, FORWARD);
            else if(i == BONE_L_FOOT || i == BONE_R_FOOT)
                turn = Along(FORWARD, UP);
            m[i] = turn.ToMatrix(at);
        }
        return m;
    }();
    return matrices;
}

std::array<Matrix, NUM_BONES> BonePose::Matrices() const {
    const std::array<Matrix, NUM_BONES> &rest = RestMatrices();
    std::array<Matrix, NUM_BONES> m;
    m[BONE_ROOT] = turn[BONE_ROOT].ToMatrix(root);
    for(int i = 1; i < NUM_BONES; i++) {
        // Bones keep their length: a hand lies at { 0.25, 0, 0 } in its forearm whatever the pose.
        // Parents come earlier in the list, so theirs is ready when a child needs it.
        const Vec3 offset = Inverse(rest[boneInfo[i].parent]).Point(rest[i].pos);
        m[i] = Under(turn[i].ToMatrix(offset), m[boneInfo[i].parent]);
    }
    return m;
}

Pose Mirrored(const Pose &pose) {
    Pose m = pose;
    m.hips.x = -m.hips.x;
    for(Bend *bend : { &m.pelvis, &m.back, &m.head })
        bend->right = -bend->right, bend->left = -bend->left;
    std::swap(m.left, m.right);
    // Arms and legs are told outwards from their own side, so swapping them is enough. `aim` is
    // left of straight ahead for both arms and has to change sign: 20 on the right becomes -20 on
    // the left.
    m.left.aim = -m.left.aim, m.right.aim = -m.right.aim;
    std::swap(m.leftLeg, m.rightLeg);
    return m;
}

} // namespace democity
