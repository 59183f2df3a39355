#include "engine/content/ObjectTemplate.h"
#include "engine/render/LineRenderer.h"
#include "engine/scenery/BoneCloth.h"
#include "engine/scenery/BoxOctree.h"
#include "engine/scenery/LightningPath.h"
#include "engine/scenery/MeshCombiner.h"
#include "engine/scenery/SkyManager.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using SceneryTest = GameTest;

TEST_F(SceneryTest, OctreeFindsSameBoxesAsLinearSearch) {
    RandomSequence random;
    // Use whole numbers, so that many boxes touch without overlapping. A third of the boxes are outside the tree, and
    // many have the same position.
    const auto anyBox = [&] {
        const auto whole = [&](int from, int to) { return float(random.Range(from, to)); };
        return Bounds{{whole(-30, 30), whole(-3, 3), whole(-30, 30)}, {whole(0, 4), whole(0, 2), whole(0, 9)}};
    };
    BoxOctree tree(Bounds::OfSize({}, {48, 8, 48}));
    std::vector<Bounds> boxes(100, Bounds{{1, 1, 1}, {}});
    while (boxes.size() < 2000) boxes.push_back(anyBox());
    for (size_t i = 0; i < boxes.size(); ++i) tree.Insert(boxes[i], int32_t(i));
    // An invalid box must never be found.
    tree.Insert({{NAN, 0, 0}, {}}, -1);
    for (int round = 0; round < 100; ++round) {
        const Bounds range = anyBox();
        std::vector<int32_t> found, expected;
        tree.Query(range, [&](int32_t value, const Bounds&) { found.push_back(value); });
        for (size_t i = 0; i < boxes.size(); ++i) {
            if (boxes[i].Intersects(range)) expected.push_back(int32_t(i));
        }
        std::ranges::sort(found);
        ASSERT_EQ(found, expected);
    }
}

/// A row of boxes with two materials in turn. The first four are close together, so they are merged into one mesh for
/// each material. The others remain: one is too far away, and one too long.
class MeshCombinerTest : public GameTest {
protected:
    static constexpr size_t kMerged = 2, kRemaining = 2;

    void SetUp() override {
        const std::shared_ptr<Material> materials[] = {std::make_shared<Material>(), std::make_shared<Material>()};
        SceneObject& town = SceneObject::Create("town");
        for (const float x : {0.0f, 2.0f, 4.0f, 6.0f, 20.0f, 0.0f}) {
            auto& box = SceneObject::Create("box", &town.GetTransform()).AddComponent<MeshRenderer>();
            box.mesh = Mesh::BuiltIn("Builtin/Box");
            box.materials = {materials[boxes.size() % 2]};
            box.GetTransform().SetPosition({x, 0, 0});
            boxes.push_back(&box);
        }
        boxes.back()->GetTransform().SetLocalScale({1, 1, 100});
        combiner.GetTransform().SetPositionAndRotation({7, 7, 7}, Quaternion::Euler(0, 90, 0));
        combiner.searchParent = &town;
        combiner.Combine();
    }
    /// Whether merged or not, each box must be shown once.
    void ExpectAllBoxesShown() const {
        size_t triangles = 0;
        for (const Renderer* shown : Renderer::All())
            triangles += static_cast<const MeshRenderer*>(shown)->mesh->Indices(0).size() / 3;
        EXPECT_EQ(triangles, boxes.size() * 12);
    }

    std::vector<MeshRenderer*> boxes;
    MeshCombiner& combiner = SceneObject::Create("combiner").AddComponent<MeshCombiner>();
};

TEST_F(MeshCombinerTest, MergesNearBoxesWithSameMaterial) {
    combiner.Combine();  // The second call changes nothing.
    EXPECT_EQ(Renderer::All().size(), kMerged + kRemaining);
    ExpectAllBoxesShown();
    EXPECT_TRUE(combiner.IsDone());
    const MeshRenderer& longBox = *boxes.back();
    EXPECT_FALSE(combiner.CellOf(longBox));
}

TEST_F(MeshCombinerTest, MergedMeshIsWhereItsBoxesWere) {
    EXPECT_EQ(combiner.GetBounds().Max(), (Vector3{20.5f, 0.5f, 50}));
    // The first merged mesh consists of the boxes at x = 0 and x = 4.
    const CombinedCell& cell = *combiner.CellOf(*boxes[1]);
    const Bounds merged = cell.Object().GetComponentInChildren<MeshRenderer>()->WorldBounds();
    EXPECT_LT(Distance(merged.center, {2, 0, 0}) + Distance(merged.Size(), {5, 1, 1}), 1e-4f);
}

TEST_F(MeshCombinerTest, CellCanShowItsOriginalBoxes) {
    combiner.CellOf(*boxes[1])->SetCombined(false);
    EXPECT_EQ(Renderer::All().size(), boxes.size());
    ExpectAllBoxesShown();
    combiner.RestoreCells();
    EXPECT_EQ(Renderer::All().size(), kMerged + kRemaining);
}

TEST_F(MeshCombinerTest, DestroyedCombinerRestoresBoxes) {
    combiner.Object().DestroyImmediate();
    EXPECT_TRUE(std::ranges::all_of(boxes, &Component::Enabled));
}

class WeatherTest : public SceneryTest {
protected:
    /// Weather 1 has a sun of intensity 2. Weather 2 has rain, a vertical sun, and fog from 9 m. Without any weather,
    /// the fog starts at 3 m.
    WeatherTest() {
        SceneTemplate::Parse(R"({"objects": [{"name": "Air", "components": [{"class": "SceneLighting", "fogStart": 3}]},
            {"name": "Sky", "children": [{"name": "Rain"}], "components": [{"class": "SkyManager", "weather": 1, "profiles": [
                {"id": 1, "sunIntensity": 2}, {"id": 2, "fogStart": 9, "sunRotation": [90, 0, 0], "effects": ["Sky/Rain"]}]}]},
            {"name": "Sun", "components": [{"class": "Light"}]}]})",
                             "Field")
            ->Load();
        RunFrames(1);
    }
    static SkyManager& Sky() { return *SceneObject::FindObjectOfType<SkyManager>(); }
    /// `Find` only returns active objects.
    static bool IsRaining() { return SceneObject::Find("Rain") != nullptr; }
};

TEST_F(WeatherTest, SetsSunFogAndEffects) {
    EXPECT_EQ(Light::Sun()->intensity, 2);
    EXPECT_FALSE(IsRaining());
    EXPECT_TRUE(Sky().SetWeather(2));
    EXPECT_FALSE(Sky().SetWeather(7)) << "there is no weather 7";
    EXPECT_EQ(RenderSettings::Current().fogStart, 9);
    EXPECT_TRUE(IsRaining());
    EXPECT_EQ(Light::Sun()->GetTransform().Forward(), Vector3::Down());
}

TEST_F(WeatherTest, EndsWhenEffectsOrSkyAreDisabled) {
    Sky().SetWeather(2);
    Sky().SetEffectsAllowed(false);
    EXPECT_FALSE(IsRaining());
    Sky().SetEffectsAllowed(true);
    EXPECT_TRUE(IsRaining());
    Sky().SetEnabled(false);
    EXPECT_EQ(RenderSettings::Current().fogStart, 3);
    EXPECT_FALSE(IsRaining());
}

/// The parameter is the number of frames per second. The cloth must always behave in the same way.
class ClothTest : public SceneryTest, public ::testing::WithParamInterface<int> {
protected:
    /// A ribbon of four bones hangs down from the hero.
    ClothTest() {
        ClothManager::SetActive(true);
        for (int i = 0; i < 4; ++i) {
            tip = &SceneObject::Create("bone", tip).GetTransform();
            tip->SetLocalPosition({0, -0.25f, 0});
        }
        cloth.roots = {hero.Children()[0]};
    }
    void RunSeconds(int seconds) { RunFrames(seconds * GetParam(), frameTime); }
    /// Moves the hero by 3 m in a second.
    void WalkForOneSecond() {
        for (int frame = 0; frame < GetParam(); ++frame) {
            hero.Translate({3 * frameTime, 0, 0});
            RunFrames(1, frameTime);
        }
    }
    /// Returns how far the end of the ribbon is behind the hero.
    float Lag() const { return hero.Position().x - tip->Position().x; }

    const float frameTime = 1.0f / GetParam();
    BoneCloth& cloth = SceneObject::Create("hero").AddComponent<BoneCloth>();
    Transform& hero = cloth.GetTransform();
    Transform* tip = &hero;
};

TEST_P(ClothTest, TrailsBehindAndSettles) {
    WalkForOneSecond();
    EXPECT_GT(Lag(), 0.2f) << "should trail behind";
    RunSeconds(6);
    EXPECT_NEAR(Lag(), 0, 0.01f) << "should hang straight again after six seconds";
}

TEST_P(ClothTest, DoesntSwingAfterTeleport) {
    RunSeconds(1);
    hero.Translate({100, 0, 0});
    RunFrames(1, frameTime);
    EXPECT_NEAR(Lag(), 0, 0.01f);
}

TEST_P(ClothTest, ReturnsToRestPoseWhileClothIsDisabled) {
    WalkForOneSecond();
    ClothManager::SetActive(false);
    RunFrames(1, frameTime);
    EXPECT_EQ(Lag(), 0);
}

INSTANTIATE_TEST_SUITE_P(FramesPerSecond, ClothTest, ::testing::Values(15, 120));

TEST_F(SceneryTest, LightningFollowsItsObjectsForGivenTime) {
    auto& bolt = SceneObject::Create("bolt").AddComponent<LightningPath>();
    for (const float x : {0.0f, 4.0f, 8.0f}) {
        bolt.pathObjects.emplace_back(&SceneObject::Create("monster"))->GetTransform().SetPosition({x, 0, 0});
    }
    // Show the lightning for half a second.
    bolt.Trigger(0.5f);
    const LineRenderer& line = *bolt.GetComponent<LineRenderer>();
    EXPECT_TRUE(line.Enabled());
    EXPECT_GT(line.positions.size(), 10u) << "should be a zigzag line";
    EXPECT_EQ(line.positions.back().x, 8) << "should end at the last monster";

    // The last monster is destroyed, and the one before it moves.
    bolt.pathObjects[2]->DestroyImmediate();
    bolt.pathObjects[1]->GetTransform().SetPosition({5, 0, 0});
    RunFrames(4, 0.1f);
    EXPECT_TRUE(line.Enabled());
    EXPECT_EQ(line.positions.back().x, 5);
    // The points deviate from the straight line by up to `jitter`.
    const float height = line.WorldBounds().extents.y, heightIfStraight = line.width / 2;
    EXPECT_GT(height, 2 * heightIfStraight);
    EXPECT_LT(height, heightIfStraight + bolt.jitter + 0.01f);
    RunFrames(2, 0.1f);
    EXPECT_FALSE(line.Enabled());
}

}  // namespace Quillory
