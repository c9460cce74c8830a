/*
 * Builds the ground between a block's outer streets and the bottom of the sea. The kind of street
 * picks a profile, a list of steps outwards and downwards; each step becomes a row of points along
 * the street, and neighbouring rows are joined by bands of faces. Steps above the water use the
 * profile's own picture, those below it a shared one that darkens with depth. The same underwater
 * wall can be put around any outline, for things that stand in the water.
 */
#include "art/GroundTextures.h"
#include "art/Paint.h"
#include "city/GroundParts.h"

#include <algorithm>

namespace democity {

constexpr float DARK = -3; // no light comes down here
constexpr float BED = -22; // of the open sea; nobody may look in below a wall

// How the shore falls: metres out from the edge, and the height there; a value above 100 keeps the edge's own. What
// lies under water has a picture of its own, which ends in darkness: so one never sees where it ends.
struct Profile {
    const char *texture;
    DeepBand deepBand;
    float tile;
    uint8_t surface;
    FarColour far;
    // Ordered from the edge outwards. The step at firstDeep lies at WATERLINE, so that the change
    // of picture falls on the surface of the water.
    std::vector<Vec2> steps;
    size_t firstDeep; // from this step on
};
static const Profile &ProfileOf(StreetKind kind) {
    static const Profile quay{
        "quaywall", DEEP_WALL,
        5,          SURFACE_DEFAULT,
        FAR_SETTS,  { { 0, 999 }, { 0, WATERLINE }, { 0, DARK }, { 0, BED } }, // upright: corners stay shut
        1
    };
    static const Profile beach{ "sand",
                                DEEP_SAND,
                                6,
                                SURFACE_SAND,
                                FAR_SAND,
                                { { 0, 999 },
                                  { 2.8f, SEA_LEVEL + 0.9f }, // up to here the waves wet it
                                  { 4.3f, SEA_LEVEL + 0.4f },
                                  { 6.5f, WATERLINE },
                                  { 10, 4.4f },
                                  { 15, 2.9f },
                                  { 22, 0.8f },
                                  { 34, DARK },
                                  { 60, -11 } },
                                3 };
    static const Profile cliff{
        "rock",   DEEP_ROCK,
        9,        SURFACE_STEEP,
        FAR_ROCK, { { 0, 999 }, { 2.2f, 7.4f }, { 4.2f, WATERLINE }, { 11, DARK }, { 14, BED } },
        2
    };
    // Any kind that is neither quay nor beach gets the cliff, so callers ask first whether the
    // street is a coast at all.
    return kind == QUAY ? quay : kind == BEACH ? beach : cliff;
}

// 0 at the waterline, below 0 above the water, and beyond 1 deeper than DARK; whoever needs 0 to 1
// must clamp it.
static float DepthOf(float z) { return (WATERLINE - z) / (WATERLINE - DARK); } // 1 where it is dark

// The colour from afar of the band between this step and the next, so step must not be the last
// one.
static Vec2 FarPointOf(const Profile &profile, size_t step) {
    const float LEAST = 0.1f;
    if(step < profile.firstDeep)
        return FarPoint(profile.far);
    // A band needs some height in the picture. The quay's lowest one, from DARK to BED, would run
    // from 1 to 1; the clamps make it 0.9 to 1.
    const float bottom = Clamp(DepthOf(profile.steps[step + 1].y), LEAST, 1);
    const float top = Clamp(DepthOf(profile.steps[step].y), 0, bottom - LEAST);
    return FarPoint("ground", "depths", { 0, DeepV(profile.deepBand, top), 1, DeepV(profile.deepBand, bottom) });
}

// Walls from the waterline to the bed; what stands above the water is the caller's part. The
// outline must run anticlockwise seen from above, or the walls face inwards.
void AddFoot(Piece &piece, const std::vector<Vec2> &outline) {
    const Profile &wall = ProfileOf(QUAY);
    for(size_t step = wall.firstDeep; step + 1 < wall.steps.size(); step++) {
        const float top = wall.steps[step].y, bottom = wall.steps[step + 1].y;
        // The helpers below work on all faces from this number on, so it has to be taken before
        // the first quad.
        const size_t firstFace = piece.mesh.faces.size();
        for(size_t i = 0; i < outline.size(); i++) {
            // The remainder leads from the last corner back to the first and so closes the ring.
            const Vec2 p = outline[i], q = outline[(i + 1) % outline.size()];
            piece.mesh.Quad("depths", { p, bottom }, { q, bottom }, { q, top }, { p, top },
                            { 0, DeepV(wall.deepBand, DepthOf(bottom)) },
                            { (q - p).Length() / wall.tile, DeepV(wall.deepBand, DepthOf(top)) });
        }
        AddSolidFaces(piece, firstFace, wall.surface);
        AddFarFaces(piece, firstFace, FarPointOf(wall, step));
    }
}

// The coast of one block. It only refers to network and block, so both must outlive it.
class Shore {
public:
    Shore(const StreetNetwork &network, const Block &block) : m_network(network), m_block(block) {}

    void Build(Piece &piece) {
        for(Side side : m_block.sides) {
            const Street &street = StreetOf(side);
            if(!FormOf(street.kind).coast)
                continue;
            const Profile &profile = ProfileOf(street.kind);
            // One row for each step of the profile, one point in it for each station of the
            // street.
            std::vector<std::vector<Vec3>> rows(profile.steps.size());
            std::vector<float> along;
            for(size_t i = 0; i < street.stations.size(); i++) {
                // A side that runs against its street is read from the back, so that the block
                // always lies on the left.
                const Station &station = street.stations[side.forward ? i : street.stations.size() - 1 - i];
                Vec2 out = station.left * (side.forward ? -1.0f : 1.0f);
                // Only the ends can meet another street; the stations between keep their own
                // direction.
                if(i == 0 || i + 1 == street.stations.size())
                    out = JointDirection(side, i == 0, out);
                along.push_back(side.forward ? station.along : street.length - station.along);
                for(size_t k = 0; k < rows.size(); k++) {
                    const Vec2 step = profile.steps[k];
                    Vec2 p = station.middle.Flat() + out * step.x;
                    // The shore falls by at least 0.3 m for each metre outwards. With the street
                    // at 5 m, the beach step at 10 m out gets 5 - 3 = 2 m instead of 4.4, so the
                    // sand never climbs above a low street.
                    float z = step.y > 100 ? station.middle.z : std::min(step.y, station.middle.z - 0.3f * step.x);
                    // The first row stays as it is, to meet the street, and so does the last. The
                    // second is raised by 0.4 of its drop, which makes the top of the cliff
                    // steeper below: from a street at 12 m, a height of 7.4 becomes about 9.2
                    // before the noise.
                    if(street.kind == CLIFF && k > 0 && k + 1 < rows.size()) { // ledges and clefts
                        p = p + out * (2.6f * (Noise(p.x / 6, p.y / 6, 4096, 9) - 0.4f));
                        z += 2.2f * (Noise(p.x / 5, p.y / 5, 4096, 12) - 0.5f) +
                             (k == 1 ? (station.middle.z - z) * 0.4f : 0);
                    }
                    rows[k].push_back({ p, z });
                }
            }
            for(size_t k = 0; k + 1 < rows.size(); k++)
                AddShore(piece, profile, k, rows[k], rows[k + 1], along);
            if(street.kind == CLIFF) // rock ends beside a quay: close it
                for(bool atStart : { true, false })
                    if(!Continues(side, atStart))
                        AddCap(piece, profile, rows, atStart);
        }
    }

private:
    const Street &StreetOf(Side side) const { return m_network.StreetOf(side); }
    // The first other coastal street at that junction, or null where the coast ends.
    const Street *Neighbour(Side side, bool atStart) const {
        const int node = atStart ? m_network.NodeAtStart(side) : m_network.NodeAtEnd(side);
        for(Side arm : m_network.junctions[size_t(node)].arms)
            if(arm.street != side.street && FormOf(StreetOf(arm).kind).coast)
                return &StreetOf(arm);
        return nullptr;
    }
    // The coast goes on beyond this end in the same way.
    bool Continues(Side side, bool atStart) const {
        const Street *other = Neighbour(side, atStart);
        return other && other->kind == StreetOf(side).kind;
    }
    // Both neighbours must leave the edge in the same direction where they meet.
    Vec2 JointDirection(Side side, bool atStart, Vec2 own) const {
        // The steps of a quay do not lead outwards, so its direction has no effect on the points.
        if(!Continues(side, atStart) || StreetOf(side).kind == QUAY)
            return own;
        const int node = atStart ? m_network.NodeAtStart(side) : m_network.NodeAtEnd(side);
        Vec2 sum;
        for(Side arm : m_network.junctions[size_t(node)].arms)
            if(FormOf(StreetOf(arm).kind).coast) {
                const Street &street = StreetOf(arm);
                const Station &s = arm.forward ? street.stations.front() : street.stations.back();
                const Vec2 left = s.left;
                // A station's left may point to the land or to the sea, so each is turned to agree
                // with this side's own direction before it is added. Directions (1, 0) and (0.6,
                // 0.8) give about (0.89, 0.45).
                sum = sum + (Dot(left, own) > 0 ? left : left * -1);
            }
        return sum.Unit();
    }

    // Between this step and the next one.
    void AddShore(Piece &piece, const Profile &profile, size_t step, const std::vector<Vec3> &upper,
                  const std::vector<Vec3> &lower, const std::vector<float> &along) {
        const bool isDeep = step >= profile.firstDeep;
        const size_t firstFace = piece.mesh.faces.size();
        std::vector<Vec2> upperUv, lowerUv;
        // Sand takes its picture from the position on the map, as if seen from above. Walls and
        // rock take it from the way along the edge and downwards, or it would be stretched on
        // steep faces.
        const bool flat = profile.surface == SURFACE_SAND;
        const auto deepUv = [&](size_t i, Vec3 p) {
            return Vec2{ along[i] / profile.tile, DeepV(profile.deepBand, DepthOf(p.z)) };
        };
        for(size_t i = 0; i < upper.size(); i++) {
            if(isDeep) {
                upperUv.push_back(deepUv(i, upper[i])), lowerUv.push_back(deepUv(i, lower[i]));
                continue;
            }
            upperUv.push_back(flat ? upper[i].Flat() * (1 / profile.tile)
                                   : Vec2{ along[i] / profile.tile, -upper[i].z / profile.tile });
            // Measured along the slope, not by height. With a tile of 5 m, an upper point at 8 m
            // and 5 m of slope, v runs from -1.6 to -0.6: exactly one picture.
            const float fall = (lower[i] - upper[i]).Length();
            lowerUv.push_back(flat ? lower[i].Flat() * (1 / profile.tile)
                                   : Vec2{ along[i] / profile.tile, (fall - upper[i].z) / profile.tile });
        }
        // The land lies on the left of the way along the edge.
        AddBand(piece.mesh, isDeep ? "depths" : profile.texture, upper, lower, upperUv, lowerUv);
        // Both calls read the faces that the band has just added, so they must follow it.
        AddSolidFaces(piece, firstFace, profile.surface);
        AddFarFaces(piece, firstFace,
                    FarPointOf(profile, step)); // the deep ones too: seen through water near the camera
    }

    // Seen from both sides. Below the water it is as dark as the rest.
    void AddCap(Piece &piece, const Profile &profile, const std::vector<std::vector<Vec3>> &rows, bool atStart) {
        const auto at = [&](size_t k) { return atStart ? rows[k].front() : rows[k].back(); };
        const auto add = [&](size_t step, Vec3 a, Vec3 b, Vec3 c) {
            const bool isDeep = step >= profile.firstDeep;
            const auto uv = [&](Vec3 p) {
                return Vec2{ (p.x + p.y) / profile.tile,
                             isDeep ? DeepV(profile.deepBand, DepthOf(p.z)) : -p.z / profile.tile };
            };
            const char *texture = isDeep ? "depths" : profile.texture;
            const size_t firstFace = piece.mesh.faces.size();
            // The same triangle in both orders, to be seen from either side.
            piece.mesh.Triangle(texture, a, b, c, uv(a), uv(b), uv(c));
            piece.mesh.Triangle(texture, a, c, b, uv(a), uv(c), uv(b));
            AddFarFaces(piece, firstFace, FarPointOf(profile, step));
        };
        // Both lie straight below the end of the edge and serve as centres of two fans, one for
        // the rock above the water and one for that below.
        const Vec3 shore{ at(0).Flat(), WATERLINE }, foot{ at(0).Flat(), BED };
        for(size_t k = 0; k + 1 < rows.size(); k++)
            add(k, k >= profile.firstDeep ? foot : shore, at(k), at(k + 1));
        // Fills the triangle that remains between the two fans.
        add(profile.firstDeep, foot, shore, at(profile.firstDeep));
    }

    const StreetNetwork &m_network;
    const Block &m_block;
};

void BuildCoast(Town &town, const Block &block) {
    const auto isCoast = [&](Side side) { return FormOf(town.network.StreetOf(side).kind).coast; };
    // The piece is asked for only when there is a coast, so blocks inland leave no empty one
    // behind.
    if(std::any_of(block.sides.begin(), block.sides.end(), isCoast))
        Shore(town.network, block)
            .Build(town.NewPiece(std::string("co_") + block.area->name, "ground", block.area->district));
}

} // namespace democity
