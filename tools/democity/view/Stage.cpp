/*
 * Gathers triangles in one shared space and paints them without perspective, so that sizes can be
 * compared anywhere in a picture. The Add functions turn shapes, posed people, floors and marks
 * into triangles, Draw can then paint the same set from several directions, and Clear empties it
 * for the next scene. The two sheet functions at the end repeat this for each blow or vehicle,
 * collect the pictures in a Sheet and save them as one PNG.
 */
#include "view/Stage.h"
#include "art/Lettering.h"
#include "base/Problem.h"
#include "check/Blows.h"
#include "view/TextureStore.h"
#include <algorithm>

namespace democity {

// A picture of 400 by 320 is painted as 800 by 640 and then shrunk, which smooths its edges.
constexpr int SAMPLES = 2; // each way
// Depth of the point looked at. Depth falls with distance: 2 m beyond that point gives 998, 2 m
// before it 1002.
constexpr float MIDDLE_DEPTH = 1000;

// The corners are copies in the space of the stage, so a shape may go once it is added. The
// texture is only pointed at and belongs to Stage::Data.
struct StageTriangle {
    Vec3 pos[3];
    Vec2 uv[3];
    const ReadTexture *texture;
    float brightness; // of its colour
};

// Keeps a reference to the folder, which must therefore outlive the stage.
struct Stage::Data {
    const ReadFolder &folder;
    TextureStore textures;
    // Triangles point at these entries. A std::map leaves its elements in place when others are
    // added, and a vector would not.
    std::map<uint32_t, ReadTexture> colours;
    std::vector<StageTriangle> triangles;

    explicit Data(const ReadFolder &f) : folder(f), textures(f) {}

    // A texture of one pixel, made on first request and shared afterwards. The key packs the four
    // channels: { 120, 150, 175, 255 } becomes 0x7896AFFF.
    const ReadTexture *Plain(Rgba colour) {
        ReadTexture &texture =
            colours[uint32_t(colour.r) << 24 | uint32_t(colour.g) << 16 | uint32_t(colour.b) << 8 | colour.a];
        // The lookup above has just made an empty entry if the colour is new. An alpha below 255
        // sends its triangles to the see-through list in Draw.
        if(texture.levels.empty())
            texture.levels.push_back(Image(1, 1, colour)), texture.alpha = colour.a < 255;
        return &texture;
    }
    // Tries the two paint colours first, then a material without a texture, then the texture by
    // name. A material in a paint colour thus loses its texture. The result is never null, which
    // Draw relies on.
    const ReadTexture *Find(const std::string &dictionary, const ReadMaterial &material) {
        // Paint that the game replaces by the vehicle's own colours.
        const Rgba c = material.colour;
        if(c.r == 60 && c.g == 255)
            return Plain({ 120, 150, 175, 255 });
        if(c.r == 255 && c.b == 175)
            return Plain({ 225, 225, 220, 255 });
        if(material.texture.empty())
            return Plain(c);
        // A texture that cannot be found shows as magenta instead of stopping the tool.
        const ReadTexture *texture = textures.Find(dictionary, material.texture);
        return texture ? texture : Plain({ 255, 0, 255, 255 });
    }
};

Stage::Stage(const ReadFolder &folder) : m_data(std::make_unique<Data>(folder)) {}
// Must stand here, where Data is complete, because unique_ptr deletes it.
Stage::~Stage() = default;
// Textures and plain colours stay, so the next scene need not read them again.
void Stage::Clear() { m_data->triangles.clear(); }

// The indices of the shape's meshes are used on these vertices directly, so there must be one for
// each of its positions, in the same order.
void Stage::Add(const ReadAtomic &shape, const std::vector<Vec3> &vertices, const std::string &dictionary) {
    for(const ReadMesh &mesh : shape.meshes) {
        const ReadTexture *texture = m_data->Find(dictionary, shape.materials[size_t(mesh.material)]);
        // Written as a sum because the size is unsigned: with an empty list, size() - 2 would wrap
        // to a huge number. One or two indices left over at the end are ignored.
        for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
            StageTriangle t;
            for(size_t k = 0; k < 3; k++) {
                const uint32_t index = mesh.indices[i + k];
                t.pos[k] = vertices[index], t.uv[k] = shape.uvs.empty() ? Vec2{} : shape.uvs[index];
            }
            // One normal for the whole triangle. It depends on the order of the corners: swapping
            // two of them lights the other side.
            const Vec3 normal = Cross(t.pos[1] - t.pos[0], t.pos[2] - t.pos[0]).Unit();
            // The light is fixed in the stage and does not follow the view. Brightness goes from
            // 0.24 facing away from it to 1 facing it.
            t.brightness = 0.62f + 0.38f * Dot(normal, Vec3(-0.45f, 0.25f, 0.85f).Unit());
            t.texture = texture;
            m_data->triangles.push_back(t);
        }
    }
}

void Stage::AddPart(const Riders::Part &part, const std::string &dictionary) {
    std::vector<Vec3> vertices;
    for(const Vec3 p : part.shape->positions)
        vertices.push_back(part.place.Point(p));
    Add(*part.shape, vertices, dictionary);
}

// Bends the skin into the pose first and moves the whole person afterwards, so that motions need
// not know where somebody stands. Only the first atomic is drawn. An id without a definition
// throws.
void Stage::AddPerson(const Riders &riders, int id, const std::vector<Playing> &motions, const Matrix &place) {
    const ReadModel &person = riders.Person(id);
    std::vector<Vec3> skin = PoseSkin(person, PoseFrames(person, motions));
    for(Vec3 &p : skin)
        p = place.Point(p);
    Add(person.atomics[0], skin, m_data->folder.definitions.at(id).dictionary);
}

void Stage::AddFloor(Vec3 middle, float size) {
    // The 8 by 8 squares lie evenly round the middle: size 8 gives squares of 1 m, from -4 m to 4
    // m.
    for(int i = 0; i < 64; i++) { // squares of half a metre or more, to measure by
        const float step = size / 8, x = middle.x + (float(i % 8) - 4) * step, y = middle.y + (float(i / 8) - 4) * step;
        // The row is added to shift the pattern by one: square 0 gives an even sum, square 8 below
        // it gives 9. With i alone all rows would look alike.
        const ReadTexture *texture =
            m_data->Plain((i / 8 + i) & 1 ? Rgba{ 150, 150, 145, 255 } : Rgba{ 165, 165, 160, 255 });
        const Vec3 a = { x, y, middle.z }, b = { x + step, y, middle.z }, c = { x + step, y + step, middle.z },
                   d = { x, y + step, middle.z };
        m_data->triangles.push_back({ { a, b, c }, {}, texture, 1 });
        m_data->triangles.push_back({ { a, c, d }, {}, texture, 1 });
    }
}

// Eight triangles: four corners at the height of m, with one tip above and one below, all r away
// from it.
void Stage::AddMark(Vec3 m, float r, Rgba colour) {
    const ReadTexture *texture = m_data->Plain(colour);
    for(int i = 0; i < 4; i++) {
        const auto corner = [&](int k) {
            return m + Vec3(std::cos(float(k) * PI / 2), std::sin(float(k) * PI / 2), 0) * r;
        };
        m_data->triangles.push_back({ { corner(i), corner(i + 1), m + Vec3(0, 0, r) }, {}, texture, 1 });
        // The two corners change places so that this side too turns outward. It is a little
        // darker, to set it off from the upper one.
        m_data->triangles.push_back({ { corner(i + 1), corner(i), m - Vec3(0, 0, r) }, {}, texture, 0.8f });
    }
}

// Heading 0 looks along y and 90 along x; a positive pitch looks down. The height shown follows
// from the shape of the picture: 2.9 m wide at 400 by 320 shows 2.32 m.
Image Stage::Draw(Vec3 middle, float heading, float pitch, float wide, int width, int height) const {
    const float h = Radians(heading), p = Radians(pitch);
    const Vec3 forward = { std::sin(h) * std::cos(p), std::cos(h) * std::cos(p), -std::sin(p) };
    // Right stays level and does not depend on pitch, so a view from straight above still has a
    // clear up.
    const Vec3 right = { std::cos(h), -std::sin(h), 0 }, up = Cross(right, forward);
    Frame frame(width * SAMPLES, height * SAMPLES, true);
    std::fill(frame.colours.begin(), frame.colours.end(), Vec3(0.80f, 0.84f, 0.88f));
    // Samples for each metre: 800 / 2.9 is about 276.
    const float scale = float(frame.width) / wide;
    std::vector<ScreenTriangle> solid, seeThrough;
    for(const StageTriangle &t : m_data->triangles) {
        ScreenTriangle s;
        s.texture = t.texture, s.distance = 0;
        for(size_t k = 0; k < 3; k++) {
            const Vec3 d = t.pos[k] - middle;
            // Up is subtracted because the rows of an image count downward. Distance changes only
            // the depth, not the size.
            s.v[k] = { float(frame.width) / 2 + Dot(d, right) * scale,
                       float(frame.height) / 2 - Dot(d, up) * scale,
                       MIDDLE_DEPTH - Dot(d, forward),
                       t.uv[k].x,
                       t.uv[k].y,
                       t.brightness,
                       t.brightness,
                       t.brightness };
        }
        (t.texture->alpha ? seeThrough : solid).push_back(s);
    }
    // Solid things go first, so that glass is painted over what stands behind it.
    PaintTriangles(frame, solid, 0, frame.height, false, {});
    PaintTriangles(frame, seeThrough, 0, frame.height, true, {});
    return frame.Shrunk(SAMPLES);
}

// Pictures side by side, each with a name in its corner.
class Sheet {
public:
    Sheet(int columns, int width, int height) : m_columns(columns), m_width(width), m_height(height) {}

    // The picture must be at least as large as a cell, since it is read at each pixel of the cell.
    // Its alpha is dropped.
    void Add(const Image &picture, const std::string &name) {
        Canvas canvas(m_width, m_height);
        canvas.Each([&](int x, int y, Colour) {
            const Rgba p = picture.At(x, y);
            return Colour(float(p.r) / 255, float(p.g) / 255, float(p.b) / 255);
        });
        WriteLetters(canvas, name, 8, 22, 12, 0.12f, Colour(0x202030u));
        m_cells.push_back(canvas.ToImage());
    }
    void Save(const std::string &path) const {
        // Rounded up: 9 pictures in 4 columns need 3 rows.
        const int rows = (int(m_cells.size()) + m_columns - 1) / m_columns;
        Image all(m_columns * m_width, rows * m_height);
        // Cells fill row by row: in 4 columns, picture 5 goes to column 1 of row 1, both counted
        // from 0.
        for(size_t i = 0; i < m_cells.size(); i++)
            for(int y = 0; y < m_height; y++)
                for(int x = 0; x < m_width; x++)
                    all.At(int(i) % m_columns * m_width + x, int(i) / m_columns * m_height + y) = m_cells[i].At(x, y);
        Require(all.SavePng(path), "cannot write %s", path.c_str());
    }

private:
    int m_columns, m_width, m_height;
    std::vector<Image> m_cells;
};

// Each blow takes two cells, so a row of four shows two blows.
void DrawBlowSheet(const ReadFolder &folder, const std::string &path) {
    constexpr int WIDTH = 400, HEIGHT = 320;
    const Riders riders(folder);
    const Blows blows(folder, riders);
    Stage stage(folder);
    Sheet sheet(4, WIDTH, HEIGHT);
    std::vector<ReadBlow> all = blows.All();
    const std::vector<ReadBlow> swings = blows.WithWeapons(folder);
    all.insert(all.end(), swings.begin(), swings.end());
    for(const ReadBlow &blow : all) {
        const float near = blows.FarthestHit(blow, false), far = blows.FarthestHit(blow, true);
        // Blows whose weapon has no definition go by the name of their motion, and no weapon is
        // drawn for them below.
        const auto weapon = folder.definitions.find(blow.weapon);
        const std::string name = weapon == folder.definitions.end() ? blow.motion : weapon->second.name;
        std::printf("%-12s %4.0f degrees aside, from %.2f m: reaches %.2f m, stretched %.2f m\n", name.c_str(),
                    double(blow.aside), double(blow.wanted), double(near), double(far));
        // The middle of the time in which the blow can hit: 0.2 to 0.4 gives 0.3.
        const float time = (blow.start + blow.end) * 0.5f, turn = Radians(blow.aside);
        // The other stands 0.1 m within the unstretched reach but never nearer than 0.6 m: a reach
        // of 1.2 gives 1.1, one of 0.5 gives 0.6.
        const Vec3 other = Matrix::Turned({}, turn).Direction({ 0, std::max(near - 0.1f, 0.6f), 0 });
        const Playing strike = { &riders.Motion(blow.motion), time };
        stage.Clear();
        stage.AddPerson(riders, 0, { strike }, {});
        if(weapon != folder.definitions.end()) {
            const ReadModel &person = riders.Person(0);
            const std::string file = name + ".dff";
            const ReadModel model = ReadModelFile(folder.archive.at(file), file);
            // The place of the hand comes from the same motion and time as the person, so the
            // weapon sits in the hand.
            stage.AddPart({ &model.atomics.at(0), PoseFrames(person, { strike })[size_t(FindFrame(person, "R Hand"))] },
                          weapon->second.dictionary);
        }
        // Half a turn more than the direction of the blow, to face the striker.
        stage.AddPerson(riders, 12, { { &riders.Motion("idle_stance"), 0 } }, Matrix::Turned(other, turn + PI));
        stage.AddMark(blows.StrikePoint(blow, time), 0.06f, { 230, 40, 30, 255 });
        stage.AddFloor({ 0, 0, -1.04f }, 8);
        // The heading turns with the blow: one that goes 30 degrees aside is drawn at heading 60.
        // The view is centred halfway between the two people.
        sheet.Add(stage.Draw(other * 0.5f, 90 - blow.aside, 0, 2.9f, WIDTH, HEIGHT), name);
        sheet.Add(stage.Draw(other * 0.5f, 0, 89, 2.9f, WIDTH, HEIGHT), "from above");
    }
    sheet.Save(path);
}

// Riders of bikes and whoever steers a boat, from the left and from above the front.
static void AddCraft(Sheet &sheet, Stage &stage, const Riders &riders, const Cabin &cabin) {
    // Must match the cells in DrawVehicleSheet, because Sheet reads a full cell from each picture.
    constexpr int WIDTH = 440, HEIGHT = 300;
    const std::string &kind = cabin.definition->words.at(3), &motions = cabin.definition->words.at(6);
    stage.Clear();
    float wide = 3.4f;
    for(const Riders::Part &part : riders.PartsOf(cabin)) {
        stage.AddPart(part, cabin.definition->dictionary);
        // Widens the view for long craft, with some room to spare: a hull that reaches 5 m from
        // the origin needs 10 m and gets 11.5 m.
        for(const Vec3 p : part.shape->positions)
            wide = std::max(wide, 2.3f * std::abs(part.place.Point(p).y));
    }
    const auto rider = [&](int person, const std::string &motion, Vec3 place) {
        stage.AddPerson(riders, person, { { &riders.Motion(motion), 0 } }, Matrix::At(place));
    };
    // Other kinds get neither floor nor rider, only their parts.
    if(kind == "bike") {
        stage.AddFloor({ 0, 0, cabin.ground }, 8);
        rider(0, motions + "_ride", cabin.frontSeat), rider(10, motions + "_passenger", cabin.backSeat);
    } else if(kind == "boat") {
        stage.AddMark({ 0, 0, 0 }, 0.1f, { 40, 120, 220, 255 });
        rider(0, riders.SittingAt(cabin, "door_lf"), cabin.frontSeat);
    }
    const Vec3 middle = { 0, 0, kind == "bike" ? 0.3f : wide * 0.14f };
    sheet.Add(stage.Draw(middle, 90, 0, wide, WIDTH, HEIGHT), cabin.definition->name);
    sheet.Add(stage.Draw(middle, 130, 25, wide, WIDTH, HEIGHT), "");
}

// An empty list of names means all vehicles. Definitions outside the section "cars" or without a
// model in the archive are skipped. A car takes four cells, a full row of its own unless craft
// with two cells come before it.
void DrawVehicleSheet(const ReadFolder &folder, const std::string &path, const std::vector<std::string> &names) {
    constexpr int WIDTH = 440, HEIGHT = 300;
    const Riders riders(folder);
    Stage stage(folder);
    Sheet sheet(4, WIDTH, HEIGHT);
    for(const auto &[id, definition] : folder.definitions) {
        const auto file = folder.archive.find(definition.name + ".dff");
        if(definition.section != "cars" || file == folder.archive.end())
            continue;
        if(!names.empty() && std::find(names.begin(), names.end(), definition.name) == names.end())
            continue;
        const Cabin cabin = riders.Open(definition, file->second);
        if(definition.words.at(3) != "car") {
            AddCraft(sheet, stage, riders, cabin);
            continue;
        }
        const std::string &dictionary = definition.dictionary;
        const auto seated = [&](const char *door, int person) {
            stage.AddPerson(riders, person, { { &riders.Motion(riders.SittingAt(cabin, door)), 0 } },
                            Matrix::At(riders.SeatOf(cabin, door)));
        };
        // Starts a new picture, so it must come before the people are added. Cut open, it leaves
        // out the doors on the left, which would hide them.
        const auto place = [&](const std::string &openDoor, float degrees, bool cutOpen) {
            stage.Clear();
            for(const Riders::Part &part : riders.PartsOf(cabin, openDoor, degrees))
                if(!cutOpen || !part.shape->frame.starts_with("door_l"))
                    stage.AddPart(part, dictionary);
            stage.AddFloor({ 0, 0, cabin.ground }, 16);
        };
        const Vec3 seat = riders.SeatOf(cabin, "door_lf"), middle = { 0, seat.y - 0.1f, seat.z + 0.15f };
        const int driver = id == 156 ? 1 : id == 150 ? 28 : 0;

        place("door_lf", 72, false);
        seated("door_lf", driver), seated("door_rf", 12);
        // More than two doors mean that there are seats in the back as well.
        if(cabin.doors.size() > 2)
            seated("door_lr", 10), seated("door_rr", 26);
        sheet.Add(stage.Draw(middle, 125, 22, 4.4f, WIDTH, HEIGHT), definition.name);
        place("", 0, true);
        seated("door_lf", driver);
        if(cabin.doors.size() > 2)
            seated("door_lr", 10);
        sheet.Add(stage.Draw(middle, 90, 0, 3.2f, WIDTH, HEIGHT), "seated");
        // Shows person 0 at the front left door, at one moment of a motion and with the door
        // turned to suit it.
        const auto use = [&](const char *motion, float time, float outside, float degrees, const char *text) {
            place("door_lf", degrees, false);
            stage.AddPerson(riders, 0, { { &riders.Motion(motion), time } },
                            Matrix::At(riders.DoorPlace(cabin, "door_lf", outside)));
            sheet.Add(stage.Draw(middle + Vec3(-0.5f, 0, 0), 60, 30, 3.6f, WIDTH, HEIGHT), text);
        };
        // The door is on its way: 0.19 / 0.48 of 72 degrees is 28.5.
        use("car_open_lhs", 0.60f, 1, 72 * 0.19f / 0.48f, "opens");
        use(cabin.flags & 0x80 ? "car_getinl_lhs" : "car_getin_lhs", 0.50f, 0.48f, 72, "gets in");

        // Room above the head is measured with the same driver as in the pictures, and with person
        // 0 at the other doors.
        std::printf("%-12s", definition.name.c_str());
        for(const std::string &door : cabin.doors)
            std::printf("  %s: head %.2f, hand %.2f, swept %d", door.c_str(),
                        double(riders.RoomAboveHead(cabin, door, door == "door_lf" ? driver : 0)),
                        double(riders.HandToHandle(cabin, door)), riders.SweptByDoor(cabin, door));
        std::printf("\n");
    }
    sheet.Save(path);
}

} // namespace democity
