/*
 * Checks object reuse, template loading and release against real bundles instead of mocks. `SetUp`
 * writes the door templates, starts the asset layer and then the managers, after which the tests
 * call the recycler, the instantiate manager or a pool directly. Some effects happen within the
 * call, while others need later frames, so the tests look at the state both before and after
 * `RunFrames`. User counts show whether objects still hold their template, and logged warnings and
 * errors are taken and compared as part of the expected result.
 */
#include "assets/pools/PrefabRecycler.h"
#include "engine/content/ObjectTemplate.h"

#include "assets/Assets.h"
#include "assets/pools/GameObjectPool.h"
#include "assets/pools/IInstantiateManager.h"
#include "assets/pools/ReleaseAssetOnDestroy.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

// Counts the callbacks of `RecycleInterface`, so that a test can see how often an object was
// handed out and returned.
class Watcher final : public Component, public RecycleInterface {
public:
    void OnUse() override { ++used; }
    void OnRecycle() override { ++recycled; }
    int used = 0;
    int recycled = 0;
};

// `kDoor` refers to the component by this class name, as text.
REGISTER_COMPONENT(Watcher)

/// A door whose animation moves it from x = 7 to x = 9.
constexpr const char* kDoor = R"({"name": "Door", "components": [{"class": "Watcher"},
    {"class": "Animation", "clips": [{"name": "open", "tracks": {
        ".": {"position": [[0, [7, 0, 0]], [2, [9, 0, 0]]]}}}]}]})";

}  // namespace

class PrefabRecyclerTest : public AssetTest {
protected:
    // The order matters: the bundles must be on disk before the asset layer starts, and the
    // managers must be registered before `Init`.
    void SetUp() override {
        TestContent content;
        content.Bundle("a.vessand");
        for (int i = 0; i < 12; ++i) content.Add(Path(i), "template", kDoor);
        content.Write();
        StartAssets();
        SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        Manager::RegisterManager<DefaultInstantiate>("global");
        Manager::RegisterManager<CoroutineManager>("global");
        Manager::RegisterManager<PrefabRecycler>("global");
        // A fatal failure here makes GoogleTest skip the test body, which would otherwise use a
        // null `recycler`.
        ASSERT_TRUE(Manager::Init());
        recycler = Manager::Get<PrefabRecycler>();
    }

    /// Path of a template. There are 12, which are all equal to `kDoor`.
    static std::string Path(int i) { return "Prefab/" + std::to_string(i); }
    /// Returns the number of users of an asset.
    static int UserCount(const std::string& path) {
        // An asset without a record counts as 0 users, so paths that were never loaded can be
        // queried too.
        const auto record = Assets::Find(path);
        return record ? record->references : 0;
    }
    /// Returns the number of objects that the recycler keeps for reuse.
    static size_t HiddenObjects() {
        return SceneObject::FindObjectOfType<PrefabRecycler>()->GetTransform().Find("PrefabBin")->ChildCount();
    }

    PrefabRecycler* recycler = nullptr;
};

TEST_F(PrefabRecyclerTest, PreparesOneHiddenObjectPerPathOfGroup) {
    // Path 1 is added twice, so four calls lead to three objects.
    for (int i : {0, 1, 2, 1}) recycler->AddPrefab(Path(i), "stage");
    recycler->EnableRecycler("stage");
    EXPECT_EQ(HiddenObjects(), 3u);
    recycler->EnableRecycler("stage");
    RunFrames(2);
    EXPECT_EQ(HiddenObjects(), 3u) << "should replace the objects, not add more";
    // A count of 1 shows that the replaced object gave up its use of the template.
    EXPECT_EQ(UserCount(Path(0)), 1);
}

TEST_F(PrefabRecyclerTest, KeepsOnlyFirstReturnedObject) {
    recycler->AddPrefab(Path(0), "stage");
    recycler->EnableRecycler("stage");
    // Takes the prepared object out of the recycler. It is still inactive, so the caller has to
    // activate it.
    SceneObject* door = recycler->CreateWithPreserve(Path(0));
    EXPECT_FALSE(door->ActiveSelf()) << "should be the hidden object";
    // Nothing is left for this path, so this creates another object. The `Ref` can be tested after
    // the object is destroyed, unlike a plain pointer.
    const Ref<SceneObject> second = recycler->CreateWithPreserve(Path(0));
    EXPECT_NE(second, door);

    // The animation of the returned object is rewound, which takes a frame, before the object is hidden.
    door->SetActive(true);
    // The door takes the only place for its path at once, although its animation is still playing.
    // That is why both of the following returns are rejected.
    recycler->RecycleGameObject(Path(0), *door);
    EXPECT_TRUE(door->GetComponent<Animation>()->IsPlaying());
    recycler->RecycleGameObject(Path(0), *second);
    recycler->RecycleGameObject(Path(0), *door);
    RunFrames(2);
    EXPECT_FALSE(door->ActiveSelf());
    EXPECT_FALSE(second) << "should be destroyed, because there is only room for one object";
    EXPECT_THAT(TakeWarnings(),
                testing::Contains(testing::HasSubstr("Can't recycle. " + Path(0) + " already exist.")).Times(2))
        << "should reject the second object, and the first one when it is returned again";
}

TEST_F(PrefabRecyclerTest, ReportsMissingGroupAndTemplate) {
    recycler->AddPrefab(Path(0), /*group=*/"");
    EXPECT_FALSE(recycler->CreateWithPreserve("Prefab/Missing"));
    // `ElementsAre` also fixes the number and order of the errors: one for the empty group, then
    // one for the missing template.
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("Prewarm group can't be none for " + Path(0)),
                                                   testing::HasSubstr("Can't create prefab from Prefab/Missing")));
}

TEST_F(PrefabRecyclerTest, LeavesObjectAloneThatIsReusedInSameFrame) {
    // Recycling rewinds the animation, which takes a frame, and then deactivates the object. Use it again before that.
    recycler->RegisterInStage(Path(0));
    SceneObject* door = recycler->CreateWithPreserve(Path(0));
    recycler->RecycleGameObject(Path(0), *door);
    // The door is available again immediately, even though the rewinding from its return is still
    // pending.
    EXPECT_EQ(recycler->CreateWithPreserve(Path(0)), door);
    EXPECT_FALSE(door->ActiveSelf());
    door->SetActive(true);
    door->GetComponent<Animation>()->Play();
    // Rewinding takes one frame, so after three frames a leftover deactivation would have shown
    // itself.
    RunFrames(3);
    EXPECT_TRUE(door->ActiveSelf()) << "the earlier recycling should no longer affect the door";
    EXPECT_TRUE(door->GetComponent<Animation>()->IsPlaying());
}

TEST_F(PrefabRecyclerTest, NotifiesDontDestroyObjects) {
    // Objects in the group `DontDestroy` survive `ClearRecycler`.
    // Preparing the same path twice replaces the first object.
    for (int i = 0; i < 2; ++i) recycler->Prewarm(Path(0), PrefabRecycler::DontDestroy);
    recycler->ClearRecycler();
    RunFrames(1);
    EXPECT_EQ(HiddenObjects(), 1u);
    // Two objects were prepared, but only the remaining one still uses the template.
    EXPECT_EQ(UserCount(Path(0)), 1);

    // The `Watcher` of the door counts the notifications.
    SceneObject* door = recycler->CreateDontDestroyWithPreserve(Path(0));
    const Watcher& watcher = *door->GetComponent<Watcher>();
    recycler->RecycleDontDestroyGameObject(Path(0), *door);
    EXPECT_EQ(watcher.used, 1);
    EXPECT_EQ(watcher.recycled, 1);

    // The recycler keeps one object per path, so it rejects another one.
    SceneObject& other = SceneObject::Create("Other");
    // The path is occupied by the door. In contrast to `RecycleGameObject`, which destroys a
    // surplus object and logs a warning, this call leaves the object alone and logs an error.
    recycler->RecycleDontDestroyGameObject(Path(0), other);
    RunFrames(2);
    EXPECT_TRUE(other.Alive()) << "the rejected object should stay unchanged";
    EXPECT_EQ(TakeErrors().size(), 1u) << "should log that it was rejected";
}

TEST_F(PrefabRecyclerTest, LoadsAtMostFiveAtOnce) {
    for (int i = 0; i < 12; ++i) recycler->AddPrefab(Path(i), "stage");
    recycler->AddPrefab("Prefab/Missing", "stage");
    // The coroutine runs until its first wait before this returns, so the first loads have started
    // without any frame.
    const RoutineHandle work = recycler->StartCoroutine(recycler->AsyncEnableRecycler("stage"));
    int startedLoads = 0;
    // A load that has started counts as one user, so the sum over all paths is the number of loads
    // under way.
    for (int i = 0; i < 12; ++i) startedLoads += UserCount(Path(i));
    EXPECT_EQ(startedLoads, PrefabRecycler::MaxAsyncLoadingCount);

    // The limit turns a coroutine that never ends into a failed test instead of an endless loop.
    constexpr int kMaxFrames = 40;
    for (int frame = 0; frame < kMaxFrames && work.Running(); ++frame) RunFrames(1);
    EXPECT_FALSE(work.Running());
    // Of the 13 added paths, 12 have a template.
    EXPECT_EQ(HiddenObjects(), 12u);
    EXPECT_EQ(TakeErrors().size(), 1u) << "the missing template should be an error, but not stop the others";
}

TEST_F(PrefabRecyclerTest, CopyShowsFirstFrameOfAnimation) {
    // The animation of `kDoor` starts at x = 7. The copy shows this position, but doesn't play the animation.
    const auto* door = Assets::Load<ObjectTemplate>(Path(0));
    SceneObject& copy = Manager::Get<IInstantiateManager>()->Instantiate(*door);
    EXPECT_EQ(copy.GetTransform().Position().x, 7);
    // This covers 0.5 of the 2 seconds of the track, so a playing animation would have moved x
    // from 7 towards 9.
    RunFrames(5, 0.1f);
    EXPECT_EQ(copy.GetTransform().Position().x, 7);
    EXPECT_FALSE(Manager::Get<IInstantiateManager>()->Instantiate(/*_res=*/nullptr, /*pos=*/{}, /*rot=*/{}));
}

TEST_F(PrefabRecyclerTest, DestroyedCopyReleasesItsTemplate) {
    const auto* door = Assets::Load<ObjectTemplate>(Path(0));
    SceneObject& copy = Manager::Get<IInstantiateManager>()->Instantiate(*door);
    // Hands over the use that `Load` added. `Find` adds none, so the count stays at 1.
    ReleaseAssetOnDestroy::Register(copy, Assets::Find(Path(0)));
    EXPECT_EQ(UserCount(Path(0)), 1);
    // Runs `OnDestroy` within the call, so the count can be checked without running a frame.
    copy.DestroyImmediate();
    EXPECT_EQ(UserCount(Path(0)), 0);
}

TEST_F(PrefabRecyclerTest, GameObjectPoolLendsLastReturnedFirst) {
    SceneObject& root = SceneObject::Create("Root");
    // Declared before the pool, whose action refers to it, so that it outlives the pool.
    int gets = 0;
    GameObjectPool pool(*Assets::Load<ObjectTemplate>(Path(0)), GameObjectPool::Action([&](SceneObject&) { ++gets; }),
                        /*actionOnRelease=*/{}, &root);
    SceneObject& first = pool.Get();
    SceneObject& second = pool.Get();
    pool.Release(&first);
    pool.Release(&second);
    pool.Release(&first);  // An error: the pool already has this object.
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::StartsWith("Internal error.")));
    EXPECT_EQ(pool.countInactive(), 2);
    // `second` was returned after `first`, and the rejected third return didn't change this order.
    EXPECT_EQ(&pool.Get(), &second);
    EXPECT_EQ(gets, 3) << "should call the action for each `Get`";

    // After `TearDown`, the pool ignores returned objects.
    pool.TearDown();
    pool.Release(&second);
    // The pool no longer counts any objects, although both still exist.
    EXPECT_EQ(pool.countAll(), 0);
    EXPECT_EQ(root.GetTransform().ChildCount(), 2u) << "both objects should stay below the root";
}

}  // namespace Quillory
