#include "assets/pools/AssetPoolManager.h"

#include "assets/AssetServices.h"
#include "assets/Assets.h"
#include "assets/bundle/TextAsset.h"
#include "assets/pools/PoolHandle.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"
#include "engine/sound/AudioClip.h"
#include "engine/tween/Tween.h"

namespace Quillory {

namespace {

/// A copyable asset, like a behaviour tree.
struct TestTree {
    static constexpr std::string_view kAssetKind = "tree";
    int steps = 0;

    FIELDS(TestTree, steps)
};

REGISTER_ASSET(TestTree)

/// Releases all pools whenever it is enabled.
class PoolEmptier final : public Component {
    void OnEnable() override { AssetPoolManager::Instance()->ReleaseMemory(); }
};

REGISTER_COMPONENT(PoolEmptier)

}  // namespace

class AssetPoolTest : public AssetTest {
protected:
    void SetUp() override {
        const AudioClip::Header sound{2};
        TestContent()
            .Bundle("a.vessand")
            .Add("GFX/Spark", "template", R"({"name": "Spark", "layer": "Ground"})")
            .Add("Model/Hero", "template", R"({"name": "Hero"})")
            .Add("GFX/Emptier", "template", R"({"name": "Emptier", "components": [{"class": "PoolEmptier"}]})")
            .Add("Data/Tree", "tree", R"({"steps": 3})")
            .Add("Sound/Shot", "audio", std::string(reinterpret_cast<const char*>(&sound), sizeof sound))
            .Text("Data/Text", "text")
            .Write();
        StartAssets();
        SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>().RegisterManager(pools, "global");
    }
    void TearDown() override {
        pools.Terminate();
        RunFrames(3);
        for (const char* path : {"GFX/Spark", "Model/Hero", "Data/Tree", "Sound/Shot", "Data/Text"}) {
            EXPECT_FALSE(Assets::Find(path)) << path;
        }
        AssetTest::TearDown();
    }

    SceneObject* Borrow(const std::string& path) { return pools.Allocated(AssetPool::GameObject, path).Object(); }
    void Return(const std::string& path, const PoolItem& object) {
        pools.Deallocated(AssetPool::GameObject, path, object);
    }

    AssetPoolManager pools;
};

TEST_F(AssetPoolTest, LendsObjectOffScreenWithLayerOfItsTemplate) {
    SceneObject* spark = Borrow("GFX/Spark");
    EXPECT_FALSE(pools.IsObjectInPool(AssetPool::GameObject, "GFX/Spark", spark));
    for (const char* use : {"first", "second"}) {
        EXPECT_TRUE(spark->ActiveSelf()) << use;
        EXPECT_EQ(spark->Layer(), Layers::NameToLayer("Ground")) << use;
        EXPECT_EQ(spark->GetTransform().Position(), AssetPool::OutScreenPosition) << use;
        spark->GetTransform().SetPosition({1, 2, 3});
        Return("GFX/Spark", spark);
        EXPECT_EQ(Borrow("GFX/Spark"), spark);
    }
}

TEST_F(AssetPoolTest, HidesReturnedObjectAndStopsItsTweens) {
    SceneObject* spark = Borrow("GFX/Spark");
    const Tween flight = Tween::Move(spark->GetTransform(), {}, 1);
    Return("GFX/Spark", spark);
    EXPECT_TRUE(pools.IsObjectInPool(AssetPool::GameObject, "GFX/Spark", spark));
    EXPECT_FALSE(flight.IsPlaying());
    EXPECT_FALSE(spark->ActiveSelf());
    EXPECT_EQ(spark->Layer(), Layers::NameToLayer("PoolItem"));
}

TEST_F(AssetPoolTest, LendsObjectOnlyOnceIfItIsReturnedTwice) {
    SceneObject* spark = Borrow("GFX/Spark");
    Return("GFX/Spark", spark);
    Return("GFX/Spark", spark);
    EXPECT_EQ(Borrow("GFX/Spark"), spark);
    EXPECT_NE(Borrow("GFX/Spark"), spark);
}

TEST_F(AssetPoolTest, SkipsDestroyedObject) {
    SceneObject* hero = Borrow("Model/Hero");
    Return("Model/Hero", hero);
    // Idle objects are only deactivated if their path contains certain words, such as "GFX".
    EXPECT_TRUE(hero->ActiveSelf()) << "should only move objects of this path off screen";
    hero->DestroyImmediate();
    EXPECT_TRUE(pools.Allocated(AssetPool::GameObject, "Model/Hero"));
}

TEST_F(AssetPoolTest, ReservesFullCountWhenFewerAreIdle) {
    const auto countIdle = [] {
        return std::ranges::count(SceneObject::Roots(), "Hero(Clone)", [](const auto* root) { return root->Name(); });
    };
    // If fewer copies are idle than requested, the pool creates the requested number, not only the missing ones.
    pools.Reserve(AssetPool::GameObject, "Model/Hero", 3);
    pools.Reserve(AssetPool::GameObject, "Model/Hero", 5);
    EXPECT_EQ(countIdle(), 3 + 5);
    pools.Reserve(AssetPool::GameObject, "Model/Hero", 8);
    EXPECT_EQ(countIdle(), 8) << "enough copies are idle";
    pools.Reserve(AssetPool::GameObject, "Model/Hero", 9999999);
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("9999999 copies of Model/Hero")))
        << "should reject an absurd number";
    pools.ReleaseMemory("Model/Hero");
    EXPECT_EQ(countIdle(), 0);
    pools.ReleaseMemory("");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("Path is Null or Empty!!!"));
}

TEST_F(AssetPoolTest, CopiesTreesAndSharesSounds) {
    // Each user of a tree gets a copy, so a change of one doesn't affect the others. The tree in the file has 3 steps.
    const auto borrowTree = [this] { return pools.Allocated(AssetPool::BehaviourTree, "Data/Tree"); };
    const PoolItem tree = borrowTree();
    tree.As<TestTree>()->steps = 9;
    EXPECT_EQ(borrowTree().As<TestTree>()->steps, 3);
    pools.Deallocated(AssetPool::BehaviourTree, "Data/Tree", tree);
    pools.Deallocated(AssetPool::BehaviourTree, "Data/Tree", tree);
    EXPECT_EQ(TakeWarnings().size(), 1u) << "should warn about the second return";
    EXPECT_EQ(borrowTree(), tree);
    EXPECT_NE(borrowTree(), tree) << "should lend the tree only once, although it was returned twice";

    // All users of a sound share it.
    const PoolItem shot = pools.Allocated(AssetPool::AudioClip, "Sound/Shot");
    EXPECT_EQ(shot.As<AudioClip>()->Length(), 2);
    EXPECT_EQ(pools.Allocated(AssetPool::AudioClip, "Sound/Shot"), shot);
}

TEST_F(AssetPoolTest, DoesNotWaitForAsynchronousLoad) {
    int loads = 0;
    Assets::LoadAsync(Asset::Listener([&](AssetObject* asset) { loads += asset ? 1 : 0; }), "Model/Hero");
    EXPECT_TRUE(pools.Allocated(AssetPool::GameObject, "Model/Hero"));
    RunFrames(3);
    EXPECT_EQ(loads, 1) << "the listener should still be notified";
    Assets::Release("Model/Hero");
}

TEST_F(AssetPoolTest, LendsNothingWithoutSuitableAsset) {
    EXPECT_FALSE(pools.Allocated(AssetPool::GameObject, "Model/Missing"));
    EXPECT_FALSE(pools.Allocated(AssetPool::GameObject, "Data/Text"));
    EXPECT_FALSE(pools.Allocated(AssetPool::AssetType(-1), "Sound/Shot"));
    pools.Reserve(AssetPool::AssetType(7), "Model/Hero", 2);
    EXPECT_FALSE(pools.Allocated(AssetPool::GameObject, "Model/Hero"))
        << "the first call should determine the type of the pool";
}

TEST_F(AssetPoolTest, CreatesPoolFromCallersObject) {
    // The asset at this path is a text, from which the pool couldn't create an object.
    Assets::Load<TextAsset>("Data/Text");
    SceneObject& mine = SceneObject::Create("Mine");
    mine.SetLayer(Layers::NameToLayer("Ground"));
    // The first call creates the pool from the last argument, but leaves the returned object to the caller.
    pools.Deallocated(AssetPool::GameObject, "Data/Text", mine, mine);
    EXPECT_FALSE(pools.IsObjectInPool(AssetPool::GameObject, "Data/Text", mine));
    Return("Data/Text", mine);
    EXPECT_EQ(Borrow("Data/Text"), &mine);
    EXPECT_EQ(mine.Layer(), Layers::NameToLayer("Ground"));
    EXPECT_EQ(Borrow("Data/Text")->Name(), "Mine(Clone)");
    pools.ReleaseMemory();
    EXPECT_EQ(Assets::Find("Data/Text")->references, 1) << "should not release an asset that the pool hasn't loaded";
    Assets::Release("Data/Text");
}

/// An effect may return to its pool when its owner is destroyed, even while all pools are being released.
TEST_F(AssetPoolTest, ReleasesObjectsReturnedDuringRelease) {
    SceneObject* spark = Borrow("GFX/Spark");
    pools.Reserve(AssetPool::GameObject, "Model/Hero", 1);
    Runtime::State<AssetServices>().returnTexts = Delegate<void(SceneObject&)>([&](SceneObject& object) {
        if (object.Name() == "Hero(Clone)") Return("GFX/Spark", spark);
    });
    pools.ReleaseMemory();
    Return("GFX/Spark", spark);
    // There must be no crash, and `TearDown` checks that no asset is still loaded.
}

TEST_F(AssetPoolTest, HandleReturnsObjectWhenItIsCleared) {
    PooledObject spark("GFX/Spark");
    const Ref<SceneObject> object = spark.Get();
    PooledObject moved = std::move(spark);
    EXPECT_FALSE(pools.IsObjectInPool(AssetPool::GameObject, "GFX/Spark", object.Get()))
        << "moving the handle should not return the object";
    moved = {};
    moved = PooledObject("GFX/Spark");
    EXPECT_EQ(object, moved.Get()) << "should lend the returned object again";
    pools.ReleaseMemory();
    moved = {};
    RunFrames(1);
    EXPECT_FALSE(object) << "should destroy the object if its pool no longer exists";
}

TEST_F(AssetPoolTest, HandleReturnsOtherAssets) {
    // The tree in the file has 3 steps.
    PooledAsset<TestTree>("Data/Tree")->steps = 4;
    const PooledAsset<TestTree> again("Data/Tree"), other("Data/Tree");
    EXPECT_EQ(again->steps, 4) << "should lend the changed tree again";
    EXPECT_EQ(other->steps, 3) << "should be a new copy of the asset";
    EXPECT_FALSE(PooledAsset<AudioClip>("Data/Tree")) << "should not lend a tree as a sound";
}

TEST_F(AssetPoolTest, HandleWarnsOnceAboutMissingAsset) {
    for (int times = 0; times < 2; ++times) EXPECT_FALSE(PooledObject("GFX/Missing"));
    EXPECT_THAT(TakeWarnings(), testing::ElementsAre(testing::HasSubstr("GFX/Missing")));
}

TEST_F(AssetPoolTest, ObjectMayReleaseItsPoolWhenEnabled) {
    // A `PoolEmptier` releases all pools when it is enabled. New objects are enabled when they are created.
    pools.Reserve(AssetPool::GameObject, "GFX/Emptier", 3);
    for (const SceneObject* root : SceneObject::Roots()) EXPECT_FALSE(root->Name().starts_with("Emptier"));

    // When the pool lends this spark again, it enables the spark, whose new component then releases the pool.
    PooledObject spark("GFX/Spark");
    spark->SetActive(false);
    spark->AddComponent<PoolEmptier>();
    spark = {};
    EXPECT_EQ(PooledObject("GFX/Spark")->Layer(), Layers::NameToLayer("Ground"))
        << "should lend an object that has the layer of its template, not that of idle objects";
}

}  // namespace Quillory
