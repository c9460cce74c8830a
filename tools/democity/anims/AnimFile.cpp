#include "anims/AnimFile.h"

namespace democity {

// Leaves out every key that lies between its neighbours anyway.
static std::vector<TrackKey> Thinned(const std::vector<TrackKey> &keys) {
    constexpr float ANGLE = 0.004f; // of a half turn in radians: under half a degree
    constexpr float DISTANCE = 0.002f;
    const auto between = [&](size_t from, size_t to) {
        for(size_t i = from + 1; i < to; i++) {
            const float t = (keys[i].time - keys[from].time) / (keys[to].time - keys[from].time);
            if(std::abs(Dot(Mix(keys[from].turn, keys[to].turn, t), keys[i].turn)) < 1 - ANGLE * ANGLE / 2 ||
               (Mix(keys[from].move, keys[to].move, t) - keys[i].move).Length() > DISTANCE)
                return false;
        }
        return true;
    };
    std::vector<TrackKey> kept{ keys[0] };
    for(size_t from = 0; from + 1 < keys.size();) {
        size_t to = from + 1;
        while(to + 1 < keys.size() && between(from, to + 1))
            to++;
        kept.push_back(keys[to]);
        from = to;
    }
    return kept;
}

// Sections are {letters, size, payload}. A size covers the payload only, and is a multiple of four.
static void Begin(ByteWriter &out, const char *letters, size_t size) {
    out.Letters(letters);
    out.U32(uint32_t((size + 3) / 4 * 4));
}

static void WriteName(ByteWriter &out, const std::string &name) {
    const size_t size = (name.size() + 4) / 4 * 4;
    Begin(out, "NAME", size);
    out.Field(name, size);
}

// Bones are found by their tag, what has none by its name.
static Bytes WriteTrack(const std::string &part, int tag, bool moves, const std::vector<TrackKey> &keys) {
    ByteWriter out;
    Begin(out, "BONE", tag < 0 ? 40 : 44);
    out.Field(part, 28);
    out.U32(uint32_t(keys.size()));
    out.U32(0), out.U32(0);
    if(tag >= 0)
        out.I32(tag);
    Begin(out, moves ? "KRT0" : "KR00", keys.size() * (moves ? 32 : 20));
    for(const TrackKey &key : keys) {
        // Stored the other way round.
        out.F32(-key.turn.x), out.F32(-key.turn.y), out.F32(-key.turn.z), out.F32(key.turn.w);
        if(moves)
            out.Point(key.move);
        out.F32(key.time);
    }
    return out.Take();
}

static Bytes WriteTracks(const std::vector<Bytes> &tracks) {
    ByteWriter out;
    Begin(out, "INFO", 8);
    out.U32(uint32_t(tracks.size())), out.U32(0);
    for(const Bytes &track : tracks) {
        Begin(out, "TRAK", track.size());
        out.Raw(track);
    }
    return out.Take();
}

Bytes MakeAnimation(const std::string &part, const std::vector<TrackKey> &keys) {
    return WriteTracks({ WriteTrack(part, -1, true, Thinned(keys)) });
}

Bytes MakeAnimation(const Motion &motion) {
    // Poses between the keys are curves; the game draws straight lines between what is stored.
    constexpr float STEP = 1.0f / 30.0f;
    const int steps = std::max(int(std::ceil(motion.Length() / STEP - 0.01f)), 1);
    std::vector<std::vector<TrackKey>> tracks(NUM_BONES);
    for(int i = 0; i <= steps; i++) {
        const float time = motion.Length() * float(i) / float(steps);
        const BonePose pose = Solve(motion.At(time));
        for(size_t bone = 0; bone < NUM_BONES; bone++)
            tracks[bone].push_back({ time, pose.turn[bone], bone == BONE_ROOT ? pose.root : Vec3() });
    }
    std::vector<Bytes> written;
    for(int bone = 0; bone < NUM_BONES; bone++)
        if(motion.bones >> bone & 1) {
            const BoneInfo &info = boneInfo[size_t(bone)];
            const bool moves = bone == BONE_ROOT; // the root carries the whole person
            written.push_back(WriteTrack(info.name, info.tag, moves, Thinned(tracks[size_t(bone)])));
        }
    return WriteTracks(written);
}

Bytes WriteAnimFile(const std::string &block, const std::vector<std::pair<std::string, Bytes>> &animations) {
    ByteWriter content;
    Begin(content, "INFO", 4 + (block.size() + 4) / 4 * 4);
    content.U32(uint32_t(animations.size()));
    content.Field(block, (block.size() + 4) / 4 * 4);
    for(const auto &[name, animation] : animations) {
        WriteName(content, name);
        Begin(content, "ANIM", animation.size());
        content.Raw(animation);
    }
    ByteWriter out;
    Begin(out, "BOOK", content.Data().size());
    out.Raw(content.Data());
    return out.Take();
}

} // namespace democity
