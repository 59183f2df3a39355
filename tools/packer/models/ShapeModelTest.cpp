#include "ShapeModel.h"

#include "../testing/PackTest.h"
#include "ShapeMesh.h"
#include "engine/physics/Physics.h"
#include "engine/render/LODGroup.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

/// The body is a small box at a height of 1 m. The arms start at (±1, 2, 0) and hold balls at (±1, 1, 0), which the
/// simpler mesh for great distances omits. The clip turns the left arm to the side while the body moves up and down.
/// docs/models.md explains the commands.
const std::string kRobot = R"(include Model/Paints.shapes
look team=red outline
levels .3
bone Body - 0 1 0
box 0 1 0 .2 .2 .2 team
bone ArmR Body 1 2 0
node GripR ArmR 1 1 0 rot=0,90,0
ball 1 1 0 .2 .2 .2 red mirror drop=1
clip Wave 2 plays
keys ArmL roll 0:0 1:-90
swing Body y 0 .5 .25
)";

/// Returns the volume of a mesh. Negative if the triangles face inwards, and wrong if the surface has a hole.
float VolumeOf(const MeshData& mesh) {
    float sum = 0;
    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
        const auto corner = [&](size_t n) { return mesh.vertices[mesh.indices[i + n]]; };
        sum += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
    }
    return sum;
}

}  // namespace

class ShapeModelTest : public PackTest {
protected:
    ShapeModelTest() {
        Put("Model/Paints.shapes", "colors red ff0000 // and nothing else\npart post\nbox 0 1 0 1 2 1 team solid\nend");
        Put("Model/Robot.model", kRobot);
    }

    /// Writes a template with a robot at z = 7, which has another robot, the pet, in its left hand.
    void PutRobotWithPet() {
        Put("Prefab/Shell.prefab",
            R"({"name": "Shell", "children": [{"name": "Inner", "position": [0, 0, 7], "model": "Model/Robot",
            "material": "Material/Other", "children": [{"name": "Pet", "on": "GripL", "model": "Model/Robot"}]}]})");
        Put("Material/Other.mat", R"({"shader": "Quillory/Unlit"})");
    }
    /// Creates the robot with its pet from the packed template. Returns the outer robot.
    const Transform& MakeRobotWithPet() {
        StartAssets();
        return *Make("Prefab/Shell").GetTransform().Find("Inner");
    }
    static constexpr const char* kPathOfPet = "Body/ArmL/GripL/Pet";
};

TEST_F(ShapeModelTest, ShapesAreClosedAndHaveCorrectVolume) {
    // The first three numbers of a shape are its centre, the next three its size.
    const std::pair<const char*, float> cases[] = {
        {"box 3 2 1 1 2 3 team r=0", 6},
        // With rounded edges: a cube of 2 x 2 x 2, a slab on each of its faces, 12 quarters of a cylinder, and a ball.
        {"box 3 2 1 3 3 3 team r=.5 seg=8", 8 + 6 * 4 * 0.5f + 6 * kPi * 0.25f + kPi / 6},
        {"box 3 2 1 2 3 2 team r=0 taper=0", 4},
        {"ball 3 2 1 2 4 6 team seg=64", 8 * kPi},
        {"cyl 3 2 1 2 3 2 team r=0 seg=64 flat", 3 * kPi},
        {"cyl 3 2 1 2 3 2 team r=0 seg=64 hole=.5", 2.25f * kPi},
        {"cyl 3 2 1 2 3 2 team taper=0 seg=64", kPi},
        {"ramp 3 2 1 2 1 4 team", 4}};
    for (const auto& [line, volume] : cases) {
        const ShapeModel model = ShapeModel::Read(std::string(line) + " rot=20,30,40 mirror scale=2", {});
        ASSERT_EQ(model.shapes.size(), 2u);
        for (const ModelShape& shape : model.shapes) {
            MeshData mesh;
            AppendShape(shape, 0, mesh);
            constexpr float kScaledVolume = 2 * 2 * 2;
            EXPECT_NEAR(VolumeOf(mesh) / kScaledVolume, volume, volume * 0.005f) << line;
        }
    }
}

TEST_F(ShapeModelTest, UseRepeatsMirrorsAndRecolours) {
    // Each line has a position, and each ball also a size. A pair consists of 2 balls (`n=2`), one 1 m above the other
    // (`step`). The first line with "use" draws it twice (mirrored), and the second one 4 times (in a ring): 12 balls.
    // The last line scatters 50 more (`wild`).
    const ShapeModel model = ShapeModel::Read(R"(colors red ff0000 blue 0000ff
        part pair
        ball 0 0 1 1 1 1 team n=2 step=0,1,0
        end
        use pair 5 0 0 rot=0,90,0 scale=2 mirror team=red,blue
        use pair 0 0 5 ring=4
        ball 0 0 0 1 1 1 red n=50 wild=10,2)",
                                              {});
    ASSERT_EQ(model.shapes.size(), 62u);
    // The first pair is twice as large, and rotated so that its z axis points to the right. The second pair in the ring
    // is a quarter turn away from the first one, whose balls are at z = 5 + 1.
    const std::pair<size_t, Vector3> places[] = {
        {0, {5 + 2 * 1, 0, 0}}, {1, {5 + 2 * 1, 2 * 1, 0}}, {2, {-(5 + 2 * 1), 0, 0}}, {7, {5 + 1, 1, 0}}};
    for (const auto& [index, place] : places) EXPECT_LT(Distance(model.shapes[index].toModel.Position(), place), 1e-4f);
    EXPECT_EQ(model.shapes[1].top.color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(model.shapes[2].top.color, (Color{0, 0, 1, 1}));
    EXPECT_TRUE(model.shapes[2].top.team == 0 && model.shapes[4].top.team == 1);
    // The other balls are scattered over an area of 10 x 2, and come close to its edges.
    Bounds scattered;
    for (size_t i = 12; i < 62; ++i) scattered.Encapsulate(model.shapes[i].toModel.Position());
    EXPECT_NEAR(scattered.extents.x, 4.5f, 0.5f);
    EXPECT_NEAR(scattered.extents.z, 0.9f, 0.1f);
}

TEST_F(ShapeModelTest, CollidersMatchVisibleShapes) {
    // `solid` adds a collider, on the layer "Ground" if there is no other name.
    Put("Model/Yard.model", R"(include Model/Paints.shapes
        box 4 1 0 2 1 3 red r=0 rot=10,30,20 mirror solid
        cyl 4 1 6 3 2 3 red r=0 seg=8 rot=0,10,15 mirror solid
        cyl 4 1 -6 3 2 3 red r=0 taper=.3 mirror solid=Decorate
        ramp 8 1 0 2 2 4 red rot=0,70,0 mirror solid
        ball 0 1 0 2 2 2 red seg=64 solid)");
    PackAll();
    StartAssets();
    const MeshData& mesh = Make("Model/Yard").GetComponent<MeshRenderer>()->mesh->Data();
    ASSERT_GT(mesh.indices.size(), 300u);
    // Cast a ray at the middle of each triangle. It should hit the collider exactly there. After the first 300
    // triangles, skip most of them: they belong to the ball, which has many.
    for (size_t i = 0; i < mesh.indices.size(); i += i < 900 ? 3 : 150) {
        const Vector3 a = mesh.vertices[mesh.indices[i]], b = mesh.vertices[mesh.indices[i + 1]],
                      c = mesh.vertices[mesh.indices[i + 2]];
        // The factor keeps the cross product of a small triangle long enough for `Normalized`.
        const Vector3 centre = (a + b + c) / 3, out = Cross((b - a) * 100, (c - a) * 100).Normalized();
        RaycastHit hit;
        ASSERT_TRUE(Physics::Raycast(centre + out * 0.2f, -out, 1, {}, &hit)) << i;
        ASSERT_NEAR(hit.distance, 0.2f, 0.01f) << i;
        const bool isTaperedCylinder = centre.z < -4;
        ASSERT_EQ(Layers::LayerToName(hit.Object()->Layer()), isTaperedCylinder ? "Decorate" : "Ground");
    }
}

TEST_F(ShapeModelTest, OnlyCornersAreDarkened) {
    // A post stands on a floor of tiles, from x = -5 to -4. Only the corner between them should be darkened: the bottom
    // of the post, and the vertices of the tiles next to it, which are 2 wide. The alpha of a vertex colour is its
    // brightness.
    Put("Model/Room.model", "include Model/Paints.shapes\nshade .5\ntiles 0 0 0 12 2 2 red r=0\nuse post -4.5 0 0");
    PackAll();
    StartAssets();
    const MeshData& mesh = AssetRef<Mesh>("Model/Room/Mesh")->Data();
    int dark = 0;
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        const Vector3& at = mesh.vertices[i];
        ASSERT_TRUE(mesh.colors[i].a == 255 || (at.x <= -3 && at.y <= 1)) << i;
        dark += at.y == 0 && mesh.colors[i].a < 128;
    }
    EXPECT_GT(dark, 0);
}

TEST_F(ShapeModelTest, ChangedIncludeRepacksModelsAndTemplates) {
    PutRobotWithPet();
    PackAll();
    Put("Model/Paints.shapes", "colors red 00ff00");
    EXPECT_GE(PackAll(), 2) << "should repack the models that include the file, and the templates that nest them";
    const Transform* mesh = MakeRobotWithPet().Find(kPathOfPet)->Find("Mesh_LOD1");
    EXPECT_EQ(mesh->Object().GetComponent<SkinnedMeshRenderer>()->SharedMaterial()->GetColor("_TeamColor"),
              (Color{0, 1, 0, 1}));
}

TEST_F(ShapeModelTest, ClipMovesHandAndWhatItHolds) {
    PutRobotWithPet();
    PackAll();
    const Transform& robot = MakeRobotWithPet();
    const Transform* pet = robot.Find(kPathOfPet);
    ASSERT_TRUE(pet);
    EXPECT_LT(Distance(pet->Forward(), Vector3::Left()), 1e-4f);
    RunFrames(70);
    // At this time, the animation has stretched the arm out to the side, and raised the body to its highest point. The
    // last vertex belongs to the ball in the hand.
    const Vector3 model{0, 0, 7}, shoulder{-1, 2, 0}, arm{-1, 0, 0}, raised{0, 0.5f, 0};
    const Vector3 hand = model + shoulder + arm + raised;
    constexpr float kBallRadius = 0.1f;
    EXPECT_LT(Distance(pet->Position(), hand), 1e-3f);
    const auto& skin = *robot.Find("Mesh")->Object().GetComponent<SkinnedMeshRenderer>();
    EXPECT_NEAR(Distance(SkinnedVertex(skin, skin.mesh->VertexCount() - 1), hand), kBallRadius, 1e-3f);
}

TEST_F(ShapeModelTest, TemplateReplacesMaterialOfItsModel) {
    PutRobotWithPet();
    PackAll();
    const Transform& robot = MakeRobotWithPet();
    EXPECT_EQ(robot.Find("Mesh")->Object().GetComponent<SkinnedMeshRenderer>()->materials[0].Path(), "Material/Other");
}

TEST_F(ShapeModelTest, SimplerMeshOmitsSmallShapes) {
    PutRobotWithPet();
    PackAll();
    const Transform& pet = *MakeRobotWithPet().Find(kPathOfPet);
    const auto& coarse = *pet.Find("Mesh_LOD1")->Object().GetComponent<SkinnedMeshRenderer>();
    EXPECT_EQ(pet.Object().GetComponent<LODGroup>()->levels[1].renderers[0].Get(), &coarse);
    // Without the balls, only the box is left. It has 6 faces, 12 bevelled edges and 8 corners.
    constexpr size_t kTriangles = (6 + 12) * 2 + 8;
    EXPECT_EQ(coarse.mesh->Data().indices.size(), kTriangles * 3);
}

TEST_F(ShapeModelTest, ErrorNamesLineAndReason) {
    Put("Model/Circle.shapes", "include Model/Circle.shapes");
    const std::pair<const char*, const char*> cases[] = {
        {"cube 0 0 0", "line 12: there is no command cube"},
        {"box 0 0 0 1 1", "the size is missing"},
        {"box 0 0 0 1 1 nan red", "not a number"},
        {"box 0 0 0 1 1 0 red", "each size"},
        {"box 0 0 0 1 1 1 mauve", "no colour mauve"},
        {"box 0 0 0 1 1 1 red shiny", "no option \"shiny\""},
        {"box 0 0 0 1 1 1 red rot=1,2", "3 numbers"},
        {"box 0 0 0 1 1 1 red solid=Lava", "no layer Lava"},
        {"ball 0 0 0 1 1 1 red seg=1000", "seg"},
        {"box 0 0 0 1 1 1 red n=1000 ring=360", "too large"},
        {"tiles 0 0 0 9000 .1 9000 red", "too many shapes"},
        {"part a\nuse a 0 0 0 ring=9\nend\nuse a 0 0 0", "circle"},
        {"include Model/Circle.shapes", "line 1 of Model/Circle.shapes"},
        {"include ../../secret", "no file"},
        {"part open", "no line \"end\""},
        {"colors x 12345g", "six hexadecimal digits"},
        {"bone ArmL - 0 0 0", "already"},
        {"bone Tip GripR 0 0 0", "no bone GripR"},
        {"levels .1 .2", "descending"},
        {"keys Body yaw .5:0 .4:1", "sorted by time"},
        {"swing Body twist 0 0 0", "no channel"},
        {"like Wave", "no earlier clip"}};
    ASSERT_EQ(PackError("Bad.model", kRobot), "");
    for (const auto& [line, reason] : cases) {
        const std::string said = PackError("Bad.model", kRobot + line);
        EXPECT_NE(said.find(reason), said.npos) << line << ": " << said;
    }
}

TEST_F(ShapeModelTest, ErrorNamesMissingModelOrPartOfTemplate) {
    EXPECT_NE(PackError("Bad.prefab", R"({"model": "Model/Gone"})").find("Model/Gone"), std::string::npos);
    EXPECT_NE(
        PackError("Bad.prefab", R"({"model": "Model/Robot", "children": [{"on": "Tail"}]})").find("no object Tail"),
        std::string::npos);
}

TEST_F(ShapeModelTest, TruncatedFileGivesErrorOrModel) {
    size_t rejected = 0;
    for (size_t length = 0; length < kRobot.size(); ++length)
        rejected += !PackError("Cut.model", kRobot.substr(0, length)).empty();
    EXPECT_GT(rejected, 0u);
}

}  // namespace Quillory
