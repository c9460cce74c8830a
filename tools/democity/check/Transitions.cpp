/*
 * Lays the last pose of one motion and the first pose of its follower on the same skeleton, and
 * reports a pair when one of its joints does not meet. The horizontal way of the root between both
 * poses is taken out first, so that falling or walking some way does not count as a jump.
 */
#include "check/Transitions.h"
#include "check/Mistakes.h"

namespace democity {

// Left is the motion that ends, right the one that follows. A motion may stand in several pairs:
// bikes_hit is tested against both of its followers.
static const char *const pairs[][2] = {
    { "ko_shot_arml", "getup_front" },
    { "ko_shot_armr", "getup_front" },
    { "kd_left", "getup_front" },
    { "kd_right", "getup_front" },
    { "ko_skid_back", "getup_front" },
    { "fall_front", "getup_front" },
    { "ko_shot_legl", "getup" },
    { "ko_shot_legr", "getup" },
    { "ko_spin_l", "getup" },
    { "ko_spin_r", "getup" },
    { "ko_skid_front", "getup" },
    { "fall_back", "getup" },
    { "car_jackedlhs", "getup" },
    { "car_jackedrhs", "getup" },
    { "car_ljackedlhs", "getup" },
    { "car_ljackedrhs", "getup" },
    { "fall_glide", "fall_land" },
    { "fall_fall", "fall_collapse" },
    { "bikes_hit", "bike_fall_off" },
    { "bikes_hit", "bike_fallr" },
    { "car_open_lhs", "car_getin_lhs" },
    { "car_open_rhs", "car_getin_rhs" },
    { "car_getin_lhs", "car_closedoor_lhs" },
    { "car_getinl_lhs", "car_closedoorl_lhs" },
    { "car_getout_lhs", "car_close_lhs" },
    { "car_pullout_lhs", "car_getin_lhs" },
};

void CheckTransitions(const Riders &riders) {
    constexpr float MOST = 0.05f; // metres that any joint may jump
    const ReadModel &person = riders.Person(0);
    // Used below as an index into both poses, so the person must have this frame.
    const int root = FindFrame(person, "Root");
    for(const auto &[before, after] : pairs) {
        const ReadMotion &first = riders.Motion(before), &next = riders.Motion(after);
        const std::vector<Matrix> ended = PoseFrames(person, { { &first, first.length } }),
                                  begins = PoseFrames(person, { { &next, 0 } });
        // The game moves the person to where the root has gone.
        const Vec3 moved = { (ended[size_t(root)].pos - begins[size_t(root)].pos).Flat(), 0 };
        // Height is not taken out: a body that ends 0.1 m higher than the next motion begins is
        // reported too.
        for(const int bone : person.bones)
            if(const float jump = (ended[size_t(bone)].pos - moved - begins[size_t(bone)].pos).Length(); jump > MOST) {
                // One message for a pair is enough: it names the first bone beyond the limit,
                // which need not be the worst.
                Wrong("%s ends with %s %.2f m from where %s begins", before, person.frames[size_t(bone)].c_str(),
                      double(jump), after);
                break;
            }
    }
}

} // namespace democity
