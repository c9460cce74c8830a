#include "Studio.h"

#include "core/files/ByteReader.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cstring>

// Files of animations: what is in them, and a strip of each one with the player's model.

namespace {

struct Key {
    RtQuat turn;
    RwV3d move;
    float time; // seconds
};
struct Track {
    std::string bone;
    int tag = -1;
    bool moves = false;
    std::vector<Key> keys;
};
struct Motion {
    std::string name;
    std::vector<Track> tracks;

    float Length() const {
        float length = 0.0f;
        for(const Track &track : tracks)
            length = std::max(length, track.keys.empty() ? 0.0f : track.keys.back().time);
        return length;
    }
};

// A section is four letters, a size and so many bytes, which are padded to four.
CByteReader Section(CByteReader &reader, char (&letters)[5]) {
    reader.ReadText(letters, 4);
    const uint32_t size = reader.Get<uint32_t>();
    return reader.Chunk((size + 3) & ~3u);
}
CByteReader Section(CByteReader &reader) {
    char letters[5];
    return Section(reader, letters);
}

bool ReadTrack(CByteReader track, Track &out) {
    CByteReader bone = Section(track);
    char name[29];
    bone.ReadText(name, 28);
    out.bone = name;
    const uint32_t count = bone.Get<uint32_t>();
    if(bone.BytesLeft() >= 12)
        bone.Skip(8), out.tag = bone.Get<int32_t>();
    if(count == 0)
        return !bone.HasFailed();
    char kind[5];
    CByteReader keys = Section(track, kind); // KR00: turns; KRT0: and moves; KRTS: and grows
    out.moves = kind[2] == 'T';
    const size_t size = (out.moves ? 32 : 20) + (kind[3] == 'S' ? 12 : 0);
    if(!keys.Holds(count, size))
        return keys.Fail("%u keys do not fit", count);
    for(uint32_t i = 0; i < count; i++) {
        Key key = {};
        keys.Read(key.turn);
        key.turn = { -key.turn.x, -key.turn.y, -key.turn.z, key.turn.w }; // stored the other way round
        if(out.moves)
            keys.Read(key.move);
        if(kind[3] == 'S')
            keys.Skip(12);
        keys.Read(key.time);
        out.keys.push_back(key);
    }
    return !keys.HasFailed();
}

bool ReadMotions(const PeekFile &file, std::vector<Motion> &motions) {
    CByteReader reader(file.bytes.data(), file.bytes.size(), file.path.c_str());
    CByteReader package = Section(reader);
    const uint32_t numMotions = Section(package).Get<uint32_t>();
    for(uint32_t i = 0; i < numMotions && !package.HasFailed(); i++) {
        Motion motion;
        CByteReader name = Section(package);
        while(const char c = name.Get<char>())
            motion.name += c;
        CByteReader tracks = Section(package);
        const uint32_t numTracks = Section(tracks).Get<uint32_t>();
        for(uint32_t t = 0; t < numTracks; t++) {
            motion.tracks.emplace_back();
            if(!ReadTrack(Section(tracks), motion.tracks.back()))
                return false;
        }
        motions.push_back(std::move(motion));
    }
    return !package.HasFailed() && !reader.HasFailed();
}

bool Print(const PeekFile &file, const Facts &facts) {
    std::vector<Motion> motions;
    const bool isSound = ReadMotions(file, motions);
    for(size_t i = 0; i < motions.size(); i++) {
        const Motion &motion = motions[i];
        const Facts one = facts.At("animations", i);
        one.Say("name", motion.name);
        one.Say("seconds", motion.Length());
        one.Say("bones", motion.tracks.size());
        for(const Track &track : motion.tracks)
            if(track.moves && !track.keys.empty()) {
                const RwV3d way = rw::sub(track.keys.back().move, track.keys.front().move);
                one.Say("way of " + track.bone, { way.x, way.y, way.z });
            }
    }
    return isSound;
}

// ---------------------------------------------------------------- pictures

const int CELL_WIDTH = 400; // pixels for one animation
const int CELL_HEIGHT = 150;
const int COLUMNS = 4;
const int POSES = 6;            // side by side, from the first moment to the last
const float POSE_WIDTH = 0.95f; // metres

Key At(const Track &track, float time) {
    size_t next = 0;
    while(next < track.keys.size() && track.keys[next].time <= time)
        next++;
    if(next == 0 || next == track.keys.size())
        return track.keys[next == 0 ? 0 : next - 1];
    const Key &a = track.keys[next - 1], &b = track.keys[next];
    const float t = (time - a.time) / (b.time - a.time);
    return { rw::slerp(a.turn, b.turn, t), rw::add(rw::scale(a.move, 1.0f - t), rw::scale(b.move, t)), time };
}

class Actor {
public:
    explicit Actor(const GameData &data) : m_model(data, "player.dff", "player.txd") {
        m_bones = m_model.clump ? GetAnimHierarchyFromClump(m_model.clump) : nullptr;
        if(!m_bones)
            return;
        m_bones->attach();
        for(int32_t i = 0; i < m_bones->numNodes; i++)
            m_rest.push_back(*RwFrameGetMatrix(m_bones->nodeInfo[i].frame));
        RpSkinAtomicSetHAnimHierarchy(GetFirstAtomic(m_model.clump), m_bones);
    }
    bool IsThere() const { return m_bones; }

    // The way that the animation goes is left out; the height is not.
    void Draw(const Motion &motion, float time, float y) {
        for(size_t i = 0; i < m_rest.size(); i++)
            RwFrameTransform(m_bones->nodeInfo[i].frame, &m_rest[i], rwREPLACE);
        float height = 0.0f;
        for(const Track &track : motion.tracks) {
            const int32_t bone = RpHAnimIDGetIndex(m_bones, track.tag);
            if(bone < 0 || track.keys.empty())
                continue;
            const Key key = At(track, time);
            RwMatrix pose;
            RwMatrixSetIdentity(&pose);
            RtQuatConvertToMatrix(&key.turn, &pose);
            pose.pos = m_rest[size_t(bone)].pos;
            RwMatrixUpdate(&pose);
            RwFrameTransform(m_bones->nodeInfo[bone].frame, &pose, rwREPLACE);
            height += key.move.z;
        }
        for(int32_t i = 0; i < m_bones->numNodes; i++) {
            m_bones->matrices[i] = *RwFrameGetLTM(m_bones->nodeInfo[i].frame);
            m_bones->matrices[i].pos.y += y;
            m_bones->matrices[i].pos.z += height;
        }
        RpAtomicRender(GetFirstAtomic(m_model.clump));
    }

private:
    TexturedModel m_model;
    RpHAnimHierarchy *m_bones;
    std::vector<RwMatrix> m_rest;
};

bool Draw(const PeekFile &file, Picture &picture) {
    std::vector<Motion> motions;
    ReadMotions(file, motions);
    const int rows = (int(motions.size()) + COLUMNS - 1) / COLUMNS;
    picture.width = uint32_t(COLUMNS * CELL_WIDTH), picture.height = uint32_t(rows * CELL_HEIGHT);
    picture.rgba.assign(size_t(picture.width) * picture.height * 4, 255);
    Studio studio(CELL_WIDTH, CELL_HEIGHT);
    Actor actor{ GameData(file.path) };
    if(!actor.IsThere() || motions.empty())
        return false;
    for(size_t i = 0; i < motions.size(); i++) {
        const auto draw = [&] {
            for(int pose = 0; pose < POSES; pose++)
                actor.Draw(motions[i], motions[i].Length() * float(pose) / (POSES - 1),
                           (float(pose) - (POSES - 1) * 0.5f) * POSE_WIDTH);
        };
        const float distance = POSES * POSE_WIDTH * 0.5f / Studio::VIEW;
        studio.Take({ distance, 0, 0.2f }, { 0, 0, -0.05f }, motions[i].name, draw, picture,
                    int(i) % COLUMNS * CELL_WIDTH, int(i) / COLUMNS * CELL_HEIGHT);
    }
    return true;
}

const RegisterPeekFormat animations({ "animations", { ".ifp" }, Print, nullptr, Draw });

} // namespace
