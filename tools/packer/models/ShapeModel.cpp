/*
 * Turns the text of a `.model` file into a flat list of shapes, together with bones, pieces, clips
 * and settings. Read first loads the main file, which sets its parts aside, and then runs the
 * remaining lines in order. A Placement accompanies the lines: `bone` changes it for the lines
 * that follow, while each copy made by `use` runs its lines with a Placement of its own. Shape
 * commands are multiplied into copies, and Add writes each copy to the model. Invalid input ends
 * in ModelLine::Fail, and the code after such calls relies on them not returning.
 */
#include "ShapeModel.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>
#include <utility>

#include "ModelClips.h"
#include "ModelLine.h"
#include "engine/base/Format.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

// A short file can expand enormously: a part used with `n` 1000 inside another part used with `n`
// 1000 would already need a million copies. Steps count both the lines that are run and the copies
// that are made.
constexpr size_t kMaxModelShapes = 20000, kMaxModelSteps = 200000, kMaxModelBones = 128;
// There are at most four levels of detail, 0 to 3, so a drop level of 99 is above each of them.
constexpr int kMaxUseDepth = 16, kNeverDropped = 99;

/// Position and settings that apply to the shapes in the lines being read.
struct Placement {
    // Contains rotation, translation and mirroring, but no size. The size is kept in `scale`,
    // which CopiesOf applies to positions and Add to the dimensions of the shape.
    Matrix4x4 toModel;
    float scale = 1;
    // Index in the model's bones, or -1 for the root. Stays in effect until the next `bone` line.
    int bone = -1;
    int dropLevel = kNeverDropped;
    /// Colour for shapes whose colour in the file is `team`. If null, the material's team colour is used.
    std::optional<ModelPaint> team;
    /// Number of nested `use` commands that are being carried out. If it isn't 0, bones, clips and settings are
    /// ignored.
    int uses = 0;
    // Counts `include` as well as `use`. It is 1 while the lines of the main file are run.
    int depth = 0;
    /// True for every second copy made by `mirror` or `ring`. These copies can have a different team colour.
    bool isSecondOfPair = false;
};

class ModelReader {
public:
    explicit ModelReader(const ShapeModel::Files& files) : mFiles(files) {}

    /// Splits the text of a model into lines. Stores the lines between `part` and `end`, which `use` can insert later,
    /// and returns all others.
    std::vector<ModelLine> Load(std::string_view text, const std::string& file);
    void Run(const std::vector<ModelLine>& lines, Placement& placement);

    ShapeModel model;

private:
    const std::vector<ModelLine>& LinesOf(const std::string& file, const ModelLine& requester);
    /// Carries out one command. docs/models.md explains all commands and their options.
    void RunLine(ModelLine& line, Placement& placement);
    /// Carries out a command that adds a bone or changes a setting of the model. Returns false for other commands.
    bool RunSetting(ModelLine& line, Placement& placement);
    void ReadColors(ModelLine& line);
    ModelPaint PaintOf(const std::string& name, const ModelLine& line, const Placement& placement) const;
    /// Adds a bone. If its name ends in "R", also adds the mirrored bone of the left side, whose name ends in "L".
    void ReadBone(ModelLine& line, Placement& placement);
    int MirroredBone(int bone) const;
    /// Reads the options that every shape and `use` can have, such as `n`, `ring` and `mirror`. Returns where to place
    /// each copy.
    std::vector<Placement> CopiesOf(ModelLine& line, const Vector3& position, const Placement& placement);
    /// Inserts the lines of a part or of another model.
    void ReadUse(ModelLine& line, const Placement& placement);
    void ReadShape(ModelLine& line, ModelShape::Kind kind, const Placement& placement);
    /// Covers an area with square tiles. Their colours alternate like those of a chessboard, with random differences.
    void ReadTiles(ModelLine& line, const Placement& placement);
    void Add(ModelShape shape, const Placement& copy, const ModelLine& line);
    void CountSteps(size_t steps, const ModelLine& line);

    const ShapeModel::Files& mFiles;
    // Run iterates over lines in these maps while nested commands can load more files and add
    // entries. This needs a container whose elements stay where they are, as std::map guarantees.
    std::map<std::string, std::vector<ModelLine>> mLoaded, mParts;
    std::map<std::string, Color> mColors;
    size_t mSteps = 0;
};

std::vector<ModelLine> ModelReader::Load(std::string_view text, const std::string& file) {
    std::vector<ModelLine> lines;
    std::vector<ModelLine>* target = &lines;
    std::optional<ModelLine> openPart;
    for (ModelLine& line : ModelLine::Split(text, file)) {
        if (line.Command() == "part" && !openPart) {
            // All files share one set of part names, so a file can use the parts of another that
            // has been loaded, but can't define the same name again.
            const auto [part, isNew] = mParts.try_emplace(line.Word("the name"));
            if (!isNew) line.Fail("there is already a part " + part->first);
            line.Finish();
            // The pointer stays valid because the map doesn't move its elements.
            target = &part->second;
            openPart = line;
        } else if (line.Command() == "end" && openPart) {
            target = &lines;
            openPart.reset();
        } else {
            target->push_back(std::move(line));
        }
    }
    // Reports the line that opened the part, which is why a copy of it is kept.
    if (openPart) openPart->Fail("the part has no line \"end\"");
    return lines;
}

const std::vector<ModelLine>& ModelReader::LinesOf(const std::string& file, const ModelLine& requester) {
    // A file is loaded only once, even if many copies use it. Loading it again would also fail if
    // it has parts, because their names would already exist.
    if (const auto loaded = mLoaded.find(file); loaded != mLoaded.end()) return loaded->second;
    std::string text;
    try {
        text = mFiles(file);
    } catch (const std::exception& error) {
        requester.Fail(error.what());
    }
    return mLoaded[file] = Load(text, file);
}

void ModelReader::CountSteps(size_t steps, const ModelLine& line) {
    // The sum covers the whole run and is never reduced, so nested repetitions can't get around
    // the limit.
    if ((mSteps += steps) > kMaxModelSteps) line.Fail("the model is too large");
}

void ModelReader::Run(const std::vector<ModelLine>& lines, Placement& placement) {
    ++placement.depth;
    // Each line is copied because reading its words and options changes it, and the same stored
    // line is run again for the next copy of a part.
    for (ModelLine line : lines) {
        // Checked per line so that the message can name one. A file that includes itself stops
        // here at the 17th level.
        if (placement.depth > kMaxUseDepth) line.Fail("use and include are nested too deeply, or form a circle");
        CountSteps(1, line);
        RunLine(line, placement);
    }
    --placement.depth;
}

void ModelReader::RunLine(ModelLine& line, Placement& placement) {
    static const std::set<std::string, std::less<>> kIgnoredInUse{"bone", "node",  "piece", "levels", "look", "shade",
                                                                  "clip", "swing", "hold",  "keys",   "like", "event"};
    const std::string command = line.Command();
    // The rest of an ignored line isn't examined. `colors` isn't in the list, so colours defined
    // by a used model replace those of the same name and remain after the `use`.
    if (placement.uses > 0 && kIgnoredInUse.contains(command)) return;
    if (command == "box") ReadShape(line, ModelShape::Kind::Box, placement);
    else if (command == "ball") ReadShape(line, ModelShape::Kind::Ball, placement);
    else if (command == "cyl") ReadShape(line, ModelShape::Kind::Cylinder, placement);
    else if (command == "ramp") ReadShape(line, ModelShape::Kind::Ramp, placement);
    else if (command == "tiles") ReadTiles(line, placement);
    else if (command == "use") ReadUse(line, placement);
    else if (command == "include") Run(LinesOf(line.Word("the file"), line), placement);
    else if (command == "colors") ReadColors(line);
    else if (!RunSetting(line, placement) && !ReadClipLine(line, model)) line.Fail("there is no command " + command);
    line.Finish();
}

bool ModelReader::RunSetting(ModelLine& line, Placement& placement) {
    const std::string command = line.Command();
    if (command == "bone" || command == "node") {
        ReadBone(line, placement);
    } else if (command == "piece") {
        // The new piece applies to all shapes that follow, because Add assigns each shape to the
        // last piece.
        model.pieces.push_back({line.Word("the name"), line.NumberOption("cell", 0, 1, 1000), !line.Flag("noshadow")});
    } else if (command == "levels") {
        for (model.levels.clear(); !line.AtEnd();) model.levels.push_back(line.Number("a height"));
        // The last level has no minimum height. For example, the heights 0.5 and 0.2 become 0.5,
        // 0.2, 0, which makes three levels.
        model.levels.push_back(0);
        // Looks for a neighbouring pair that doesn't descend. Since 0 is already at the end, this
        // also rejects heights of 0 or less.
        const bool isDescending = std::ranges::adjacent_find(model.levels, std::less_equal()) == model.levels.end();
        if (!isDescending || model.levels.size() > 4)
            line.Fail("levels needs up to three heights above 0, in descending order");
    } else if (command == "look") {
        if (const auto team = line.Option("team")) model.team = PaintOf(*team, line, placement).color;
        model.rim = line.Flag("rim");
        model.outline = line.Flag("outline");
    } else if (command == "shade") {
        model.shadeReach = line.Number("the reach");
        if (model.shadeReach < 0.01f) line.Fail("the reach must be at least 0.01");
        model.shadeFloor = line.Flag("floor");
    } else {
        return false;
    }
    return true;
}

void ModelReader::ReadColors(ModelLine& line) {
    while (!line.AtEnd()) {
        const std::string name = line.Word("the name"), digits = line.Word("the colour");
        uint32_t value = 0;
        const char* end = digits.data() + digits.size();
        // Comparing the end pointer rejects text that is only partly a number, such as "12g456".
        // With exactly six digits, the value fits into 24 bits: "ff8000" gives 255, 128 and 0.
        if (digits.size() != 6 || std::from_chars(digits.data(), end, value, 16).ptr != end) {
            line.Fail(Format("\"{0}\" is not a colour of six hexadecimal digits", digits));
        }
        mColors[name] = Color32{uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)}.ToColor();
    }
}

ModelPaint ModelReader::PaintOf(const std::string& name, const ModelLine& line, const Placement& placement) const {
    // Checked before the named colours, so `team` takes precedence over them. Without a
    // replacement from `use`, the paint leaves the choice to the material.
    if (name == "team") return placement.team.value_or(ModelPaint{.team = 1});
    const auto found = mColors.find(name);
    if (found == mColors.end()) line.Fail("there is no colour " + name);
    return {found->second};
}

void ModelReader::ReadBone(ModelLine& line, Placement& placement) {
    ShapeModel::Bone bone{.name = line.Word("the name"), .isNode = line.Command() == "node"};
    if (const std::string parent = line.Word("the parent"); parent != "-") {
        bone.parent = model.FindBone(parent);
        // The parent must already exist. This puts parents before their children, which PathOf and
        // the converter's ChildrenOf rely on.
        if (bone.parent < 0 || model.bones[bone.parent].isNode) line.Fail("there is no bone " + parent);
    }
    bone.position = line.Vector("the position");
    const auto add = [&] {
        if (model.FindBone(bone.name) >= 0) line.Fail("there is already a bone " + bone.name);
        // PathOf joins names with "/", and the converter uses "." as the path of the root.
        if (bone.name.find('/') != bone.name.npos || bone.name == ".") line.Fail("a bone cannot have this name");
        if (model.bones.size() == kMaxModelBones) line.Fail("there are too many bones");
        model.bones.push_back(bone);
    };
    if (bone.isNode) bone.angles = line.VectorOption("rot");
    else placement.bone = int(model.bones.size());
    add();
    if (!bone.name.ends_with('R')) return;
    bone.name.back() = 'L';
    // A parent "ArmR" becomes "ArmL", while a parent without a twin, such as "Spine", is shared by
    // both sides.
    bone.parent = MirroredBone(bone.parent);
    bone.position.x = -bone.position.x;
    // Mirroring along x keeps the rotation around x and reverses those around y and z.
    bone.angles = Scale(bone.angles, {1, -1, -1});
    add();
}

int ModelReader::MirroredBone(int bone) const {
    if (bone < 0) return bone;
    std::string name = model.bones[bone].name;
    // The exclusive or turns R into L and L into R.
    if (name.back() == 'R' || name.back() == 'L') name.back() ^= 'R' ^ 'L';
    const int twin = model.FindBone(name);
    // A bone in the middle has no twin, so mirrored shapes stay attached to the same bone.
    return twin < 0 ? bone : twin;
}

std::vector<Placement> ModelReader::CopiesOf(ModelLine& line, const Vector3& position, const Placement& placement) {
    const int count = line.CountOption("n", 1, 1, 1000), ring = line.CountOption("ring", 1, 1, 360);
    const int sides = line.Flag("mirror") ? 2 : 1, seed = line.CountOption("seed", 0, 0, 10000);
    const Vector3 step = line.VectorOption("step");
    const Quaternion rotation = Quaternion::Euler(line.VectorOption("rot"));
    const float scale = line.NumberOption("scale", 1, 0.01f, 100);
    // The lower level wins, so a shape in a used part can disappear earlier than the part, but not
    // later.
    const int dropLevel = std::min(placement.dropLevel, line.CountOption("drop", kNeverDropped, 1, 3));
    const std::optional<std::string> wild = line.Option("wild");
    const std::vector<float> area = wild ? line.ToNumbers(*wild, ',', 1, 2) : std::vector<float>();
    // Must come before the loop, so that an excessive number of copies fails before memory is
    // allocated for them.
    CountSteps(size_t(count) * ring * sides, line);

    // The copies form `count` rows, each `step` further than the last. All rows are repeated in each direction of the
    // ring. With `mirror`, each copy has a second one on the other side.
    std::vector<Placement> copies;
    for (int index = 0; index < count * ring * sides; ++index) {
        // With 3 rows, a ring of 2 and `mirror`, there are 12 copies. Index 7 is then spoke 1, row
        // 0, and the mirrored one of its pair.
        const int spoke = index / (count * sides), row = index / sides % count, mirrored = index % sides;
        Placement& copy = copies.emplace_back(placement);
        copy.toModel = placement.toModel * Matrix4x4::TRS({}, Quaternion::Euler(0, spoke * 360.0f / ring, 0),
                                                          {mirrored ? -1.0f : 1.0f, 1, 1});
        Vector3 at = position + step * float(row);
        Quaternion facing = rotation;
        copy.scale *= scale;
        if (wild) {
            // Move, turn and scale the copy at random. The same file always gives the same result.
            const Vector3 from = copy.toModel.MultiplyPoint3x4(at);
            // Each row has four numbers of its own, one per use. There are at most 1000 rows, so
            // different seeds never share a number.
            const auto random = [&](uint32_t use) { return RandomAt(from, (seed * 1000 + row) * 4 + use); };
            // With one number, front and back are the same, and the area is a square. With two,
            // they are its extent along x and z.
            at += {(random(0) - 0.5f) * area.front(), 0, (random(1) - 0.5f) * area.back()};
            facing = Quaternion::Euler(0, random(2) * 360, 0) * rotation;
            // A random value of 0.5 keeps the size, since 0.75 + 0.5 * 0.5 is 1.
            copy.scale *= 0.75f + 0.5f * random(3);
        }
        // The position is measured in the units of the surrounding part, so it uses the scale of
        // `placement`. The copy's own scale only affects what is inside it.
        copy.toModel = copy.toModel * Matrix4x4::TRS(at * placement.scale, facing, Vector3::One());
        copy.bone = mirrored ? MirroredBone(placement.bone) : placement.bone;
        copy.dropLevel = dropLevel;
        // Neighbours in a ring alternate, and so do the two sides of a mirrored pair. The rows
        // made by `n` make no difference.
        copy.isSecondOfPair = (mirrored + spoke) % 2;
    }
    return copies;
}

void ModelReader::ReadUse(ModelLine& line, const Placement& placement) {
    const std::string name = line.Word("the part");
    const Vector3 position = line.Vector("the position");
    const auto part = mParts.find(name);
    if (part == mParts.end() && !name.ends_with(".model")) line.Fail("there is no part " + name);
    // A part takes precedence over a file of the same name.
    const std::vector<ModelLine>& lines = part != mParts.end() ? part->second : LinesOf(name, line);
    const std::optional<std::string> team = line.Option("team");
    for (Placement& copy : CopiesOf(line, position, placement)) {
        if (team) {
            // "red,blue" gives the first copy red and the second blue. Without a comma, find
            // returns npos: npos + 1 wraps around to 0, so both cases take the whole text.
            const std::string own =
                copy.isSecondOfPair ? team->substr(team->find(',') + 1) : team->substr(0, team->find(','));
            // Uses the outer placement, so that the name `team` passes on the colour that an
            // enclosing `use` has set.
            copy.team = PaintOf(own, line, placement);
        }
        ++copy.uses;
        Run(lines, copy);
    }
}

void ModelReader::ReadShape(ModelLine& line, ModelShape::Kind kind, const Placement& placement) {
    using Kind = ModelShape::Kind;
    constexpr Color kBottomTint{0.86f, 0.85f, 0.905f, 1};
    const Vector3 position = line.Vector("the position");
    ModelShape shape{.kind = kind, .half = line.Vector("the size") / 2};
    const float thinnest = std::min({shape.half.x, shape.half.y, shape.half.z});
    if (thinnest < 0.001f) line.Fail("each size must be at least 0.002");
    const std::string color = line.Word("the colour");
    const bool hidden = color == "-";
    if (!hidden) shape.top = PaintOf(color, line, placement);
    const std::optional<std::string> from = line.Option("from");
    shape.bottom = from ? PaintOf(*from, line, placement) : ModelPaint{shape.top.color * kBottomTint, shape.top.team};
    // The radius can't exceed half of the thinnest side. For the size 1, 0.4, 2, it is 0.05 by
    // default and at most 0.2.
    shape.radius = std::min(thinnest, line.NumberOption("r", thinnest / 4, 0, 10000));
    shape.segments = kind == Kind::Box ? line.CountOption("seg", 1, 1, 8) : line.CountOption("seg", 12, 3, 64);
    if (kind != Kind::Ramp) shape.taper = line.NumberOption("taper", 1, 0, 10);
    if (kind == Kind::Cylinder) shape.hole = line.NumberOption("hole", 0, 0, 0.999f);
    shape.glow = line.NumberOption("glow", 0, 0, 1);
    shape.rough = line.NumberOption("rough", 0, 0, 0.5f);
    shape.flat = line.Flag("flat");
    if (const std::optional<std::string> layer = line.Option("solid")) {
        // A layer name that isn't empty is what marks the shape as solid for the converter.
        shape.colliderLayer = layer->empty() ? "Ground" : *layer;
        if (Layers::NameToLayer(shape.colliderLayer) < 0) line.Fail("there is no layer " + shape.colliderLayer);
        if (shape.hole > 0) line.Fail("a cylinder with a hole cannot be solid");
    }
    const float vary = line.NumberOption("vary", 0, 0, 1);
    for (Placement& copy : CopiesOf(line, position, placement)) {
        ModelShape repeated = shape;
        // The random value depends on the position, so copies differ from each other, but each
        // conversion gives the same colours. With `vary` at 0, the factor is exactly 1.
        const float tint = 1 + (RandomAt(copy.toModel.Position(), 7) - 0.5f) * vary;
        repeated.top.color = repeated.top.color * tint;
        repeated.bottom.color = repeated.bottom.color * tint;
        // Level 0 already drops the shape, so it is never drawn. It can still have a collider,
        // which makes invisible walls possible.
        if (hidden) copy.dropLevel = 0;
        Add(std::move(repeated), copy, line);
    }
}

void ModelReader::ReadTiles(ModelLine& line, const Placement& placement) {
    const Vector3 position = line.Vector("the position"), size = line.Vector("the size");
    if (std::min({size.x, size.y, size.z}) < 0.1f) line.Fail("each size must be at least 0.1");
    const ModelPaint light = PaintOf(line.Word("the colour"), line, placement);
    const std::optional<std::string> from = line.Option("from");
    const ModelPaint dark = from ? PaintOf(*from, line, placement) : light;
    // The y size is the desired edge length of a tile. Tiles are stretched to fill the area
    // exactly: 10 by 6.5 with edge length 2 gives 5 by 3 tiles, each 2 by about 2.17.
    const int columns = std::max(1, RoundToInt(size.x / size.y)), rows = std::max(1, RoundToInt(size.z / size.y));
    ModelShape tile{.kind = ModelShape::Kind::Tile, .half = {size.x / columns / 2, 0, size.z / rows / 2}, .top = light};
    tile.bottom = {dark.color * Color{0.86f, 0.8f, 0.77f, 1}, dark.team};
    tile.radius = line.NumberOption("r", size.y / 70, 0, std::min(tile.half.x, tile.half.z) / 2);
    tile.segments = line.CountOption("seg", 3, 1, 8);
    for (const Placement& floor : CopiesOf(line, position, placement)) {
        for (int column = 0; column < columns; ++column) {
            for (int row = 0; row < rows; ++row) {
                // Centres the grid on the position. Four columns with a half width of 0.5 are
                // placed at -1.5, -0.5, 0.5 and 1.5.
                const Vector3 at{(2 * column + 1 - columns) * tile.half.x, 0, (2 * row + 1 - rows) * tile.half.z};
                Placement copy = floor;
                // Unlike in CopiesOf, the scale includes that of the copy itself, because Add
                // enlarges the tiles by the same factor. Otherwise, they would overlap or leave
                // gaps.
                copy.toModel = floor.toModel * Matrix4x4::TRS(at * floor.scale, {}, Vector3::One());
                // Tiles alternate like the squares of a chessboard. Each is also a little darker by chance.
                const float darkness = (column + row) % 2 * 0.55f + 0.45f * RandomAt(copy.toModel.Position(), 7);
                tile.top.color = Lerp(light.color, dark.color, darkness);
                Add(tile, copy, line);
            }
        }
    }
}

void ModelReader::Add(ModelShape shape, const Placement& copy, const ModelLine& line) {
    if (model.shapes.size() == kMaxModelShapes) line.Fail("the model has too many shapes");
    shape.toModel = copy.toModel;
    shape.half *= copy.scale;
    shape.radius *= copy.scale;
    // Nested scales multiply, so the result can leave the range even if each option is valid. Only
    // x is compared with the minimum, because the height of a tile is 0. NaN fails as well, since
    // it makes the comparisons false.
    const bool fits = shape.half.Length() + shape.toModel.Position().Length() < 50000 && shape.half.x > 1e-5f;
    if (!fits) line.Fail("the shape is too small, too large or too far away");
    shape.bone = copy.bone;
    shape.dropLevel = copy.dropLevel;
    // There is always at least the default piece "Mesh", which receives the shapes before the
    // first `piece` line.
    shape.piece = model.pieces.size() - 1;
    model.shapes.push_back(std::move(shape));
}

}  // namespace

ShapeModel ShapeModel::Read(std::string_view text, const Files& files) {
    ModelReader reader(files);
    Placement placement;
    // The whole file is loaded before its first line runs, so `use` can precede the part that it
    // names.
    reader.Run(reader.Load(text, ""), placement);
    return std::move(reader.model);
}

int ShapeModel::FindBone(std::string_view name) const {
    const auto found = std::ranges::find(bones, name, &Bone::name);
    return found == bones.end() ? -1 : int(found - bones.begin());
}

// The index must be valid; -1 isn't accepted. The recursion ends because each parent has a lower
// index than its child.
std::string ShapeModel::PathOf(int bone) const {
    const Bone& own = bones[bone];
    return own.parent < 0 ? own.name : PathOf(own.parent) + "/" + own.name;
}

Vector3 ShapeModel::LocalPosition(int bone) const {
    const Bone& own = bones[bone];
    // Subtracting is enough because only nodes have a rotation, and a node can't be a parent.
    return own.parent < 0 ? own.position : own.position - bones[own.parent].position;
}

}  // namespace Quillory
