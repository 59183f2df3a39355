#include <thread>

#include "core/managers/MonoSingletion.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/managers/Singleton.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;

namespace {

/// The calls that the managers below have received, such as "a init". A test can choose a manager, such as "b", that
/// behaves differently.
struct Trace {
    std::vector<std::string> calls;
    /// The functions of this manager return false.
    std::string refuses;
    /// The functions of this manager throw.
    std::string throws;
    /// Called once, by the manager that `refuses`.
    std::function<void()> reaction;

    static std::vector<std::string> Taken() { return std::exchange(Runtime::State<Trace>().calls, {}); }
};

bool Note(const std::string& name, const std::string& what) {
    auto& trace = Runtime::State<Trace>();
    trace.calls.push_back(name + " " + what);
    if (trace.throws == name) throw Error(name + " is broken");
    if (trace.reaction && trace.refuses == name) std::exchange(trace.reaction, nullptr)();
    return trace.refuses != name;
}

template <char Letter>
class Plain : public IManager, public ITickable {
public:
    bool Init() override { return Note({Letter}, "init"); }
    void Terminate() override { Note({Letter}, "end"); }
    bool Tick(float) override { return Note({Letter}, "tick"); }
};
using A = Plain<'a'>;
using B = Plain<'b'>;
using C = Plain<'c'>;

class SoundManager final : public Component, public IManager {
public:
    bool Init() override { return Note("sound", "init"); }
    void Terminate() override { Note("sound", "end"); }
};

struct Unmakable : A {
    Unmakable() { throw Error("no memory"); }
};

}  // namespace

class ManagerTest : public GameTest {
protected:
    ManagerTest() : container(SceneObject::Create("Entry").AddComponent<SimpleMgrContainer>()) {}

    SimpleMgrContainer& container;
};

TEST_F(ManagerTest, StartsTicksAndEndsGroupsInOrder) {
    // `A`, `B`, `C` and `SoundManager` note each call. `SoundManager` is a component and has no `Tick`. The managers
    // belong to `container`.
    Manager::RegisterManager<A>("first");
    Manager::RegisterManager<B>("second");
    Manager::RegisterManager<SoundManager>("first");
    EXPECT_TRUE(Manager::Init("first"));
    RunFrames(1);
    EXPECT_THAT(Trace::Taken(), ElementsAre("a init", "sound init", "a tick"));
    Manager::RegisterManager<C>("first");
    EXPECT_TRUE(Manager::Init());
    EXPECT_TRUE(Manager::Init());
    RunFrames(1);
    EXPECT_THAT(Trace::Taken(), ElementsAre("b init", "c init", "a tick", "b tick", "c tick"));

    Manager::Terminate("first");
    RunFrames(1);
    EXPECT_THAT(Trace::Taken(), ElementsAre("a end", "sound end", "c end", "b tick"));
    // The managers exist as long as the container, and `B` is still active.
    EXPECT_NE(container.GetComponent<SoundManager>(), nullptr);
    container.Object().DestroyImmediate();
    EXPECT_THAT(Trace::Taken(), ElementsAre("b end"));
    EXPECT_EQ(Manager::Get<B>(), nullptr);
}

TEST_F(ManagerTest, FindsManagerByClassOrItsName) {
    Manager::RegisterManager<SoundManager>("global");
    auto* waiting = Manager::Get<SoundManager>();
    ASSERT_NE(waiting, nullptr) << "should be found even before it is active";
    EXPECT_EQ(Manager::Get("SoundManager"), waiting);
    EXPECT_EQ(Manager::Get("Common.SoundManager"), nullptr);
    EXPECT_EQ(Manager::Get("Manager"), nullptr);
}

TEST_F(ManagerTest, FindsActiveManagerWithInterfaceBeforeWaitingOne) {
    Manager::RegisterManager<A>("late");
    Manager::RegisterManager<B>("early");
    EXPECT_EQ(Manager::Get<ITickable>(), Manager::Get<A>());
    Manager::Init("early");
    EXPECT_EQ(Manager::Get<ITickable>(), Manager::Get<B>());
}

TEST_F(ManagerTest, UnregistersOnlyManagersThatAreNotActiveYet) {
    Manager::RegisterManager<A>("late");
    Manager::RegisterManager<B>("early");
    Manager::Init("early");
    Trace::Taken();
    Manager::UnRegisterManager<B>("early");
    Manager::UnRegisterManager<A>("late");
    EXPECT_THAT(Trace::Taken(), ElementsAre("a end"));
    EXPECT_EQ(Manager::Get<A>(), nullptr);
    EXPECT_NE(Manager::Get<B>(), nullptr);
    EXPECT_TRUE(Manager::Init("late"));
    EXPECT_THAT(TakeWarnings(), ElementsAre("Can't find manager group late, skip init."));
}

TEST_F(ManagerTest, DropsAllManagersIfOneFailsToStart) {
    Manager::RegisterManager<A>("global");
    Manager::RegisterManager<B>("global");
    Manager::RegisterManager<C>("other");
    Runtime::State<Trace>().refuses = "b";  // The `Init` of `B` returns false.
    EXPECT_FALSE(Manager::Init());
    // `B` is `Plain<'b'>`, and the compiler writes the letter as a number.
    EXPECT_THAT(TakeErrors(), ElementsAre("Manager Plain<(char)98> failed to start"));

    // No manager is left, so none is called any more. `A` was started, but isn't terminated either.
    EXPECT_TRUE(Manager::Init());
    RunFrames(1);
    Manager::Terminate();
    EXPECT_THAT(Trace::Taken(), ElementsAre("a init", "b init"));

    // A manager whose constructor throws isn't registered at all.
    Manager::RegisterManager<Unmakable>("global");
    EXPECT_THAT(TakeErrors(), ElementsAre("no memory", "Can't create manager of Unmakable, register failed."));
}

TEST_F(ManagerTest, OtherManagersContinueIfOneThrows) {
    Manager::RegisterManager<A>("global");
    Manager::RegisterManager<B>("global");
    Runtime::State<Trace>().throws = "b";
    EXPECT_THROW(Manager::Init(), Error);

    // After an exception, all managers can be started again.
    Runtime::State<Trace>().throws = "";
    EXPECT_TRUE(Manager::Init());

    // From now on, `Tick` and `Terminate` of `A` throw.
    Runtime::State<Trace>().throws = "a";
    TakeErrors();
    RunFrames(1);
    Manager::Terminate();
    EXPECT_THAT(Trace::Taken(),
                ElementsAre("a init", "b init", "a init", "b init", "a tick", "b tick", "a end", "b end"));
    EXPECT_THAT(TakeErrors(), ElementsAre("a is broken", "a is broken"));
}

TEST_F(ManagerTest, StartsManagersRegisteredDuringInit) {
    Manager::RegisterManager<A>("global");
    Manager::RegisterManager<B>("later");
    // While B starts, it registers C. (`refuses` selects the manager that runs `reaction`. The reaction clears it, so
    // that B starts after all.)
    Runtime::State<Trace>().refuses = "b";
    Runtime::State<Trace>().reaction = [] {
        Manager::RegisterManager<C>("global");
        Runtime::State<Trace>().refuses = "";
    };
    EXPECT_TRUE(Manager::Init());
    EXPECT_THAT(Trace::Taken(), ElementsAre("a init", "b init", "c init"));
}

namespace {

struct Counted : Singleton<Counted> {
    Counted() { ++made; }
    static inline std::atomic<int> made = 0;
};

class TextPool final : public MonoSingletion<TextPool> {};

}  // namespace

TEST(Singleton, RacingThreadsCreateOneInstance) {
    Counted::made = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([] { Counted::Instance(); });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(Counted::made, 1);
    Runtime::Reset();
}

using MonoSingletionTest = GameTest;

TEST_F(MonoSingletionTest, KeepsInstanceUntilDestroyed) {
    EXPECT_EQ(TextPool::Instance(), nullptr);
    TextPool::CreateSingleton();
    TextPool* first = TextPool::Instance();
    ASSERT_NE(first, nullptr);
    TextPool::CreateSingleton();
    SceneObject::UnloadScene();
    EXPECT_EQ(TextPool::Instance(), first) << "should survive a change of scene";
    TextPool::DestroySingleton();
    EXPECT_EQ(TextPool::Instance(), nullptr);
}

TEST_F(MonoSingletionTest, DestroysDuplicateInstance) {
    TextPool::CreateSingleton();
    TextPool* first = TextPool::Instance();
    const Ref<SceneObject> other = &SceneObject::Create("Other");
    other->AddComponent<TextPool>();
    EXPECT_THAT(TakeWarnings(), ElementsAre("SingleAccessPoint, Destroy duplicate instance Other of TextPool"));
    RunFrames(1);
    EXPECT_FALSE(other);
    EXPECT_EQ(TextPool::Instance(), first);
}

TEST_F(MonoSingletionTest, UsesExistingObjectWithNameOfClass) {
    SceneObject& present = SceneObject::Create("TextPool");
    TextPool::CreateSingleton();
    EXPECT_EQ(&TextPool::Instance()->Object(), &present);
}

TEST_F(MonoSingletionTest, DoesNotDestroyInstanceThatCameWithScene) {
    SceneObject::Create("Placed").AddComponent<TextPool>();
    TextPool::DestroySingleton();
    EXPECT_NE(TextPool::Instance(), nullptr);
}

TEST_F(ManagerTest, SkipsManagersDestroyedBeforeInit) {
    Manager::RegisterManager<SoundManager>("global");
    Manager::RegisterManager<A>("global");
    SceneObject::DestroyImmediate(*Manager::Get<SoundManager>());
    EXPECT_EQ(Manager::Get<SoundManager>(), nullptr);
    EXPECT_TRUE(Manager::Init());
    EXPECT_THAT(Trace::Taken(), ElementsAre("a init"));
}

TEST_F(ManagerTest, TerminatesEachManagerOnceIfOneTerminatesAll) {
    struct Quitter : B {
        void Terminate() override {
            B::Terminate();
            // The limit only prevents an endless recursion if the test fails.
            if (++ends < 5) Manager::Terminate();
        }
        int ends = 0;
    };
    Manager::RegisterManager<A>("global");
    Manager::RegisterManager<Quitter>("global");
    Manager::RegisterManager<C>("global");
    Manager::Init();
    Trace::Taken();
    Manager::Terminate();
    EXPECT_THAT(Trace::Taken(), ElementsAre("a end", "b end", "c end"));
}

TEST_F(ManagerTest, SearchesAgainWhenListsChange) {
    // There are two managers of the same class. `Get` prefers the active one, then the one that was registered first.
    A first, second;
    Manager::RegisterManager(first, "waits");
    EXPECT_EQ(Manager::Get<A>(), &first);
    Manager::RegisterManager(second, "runs");
    EXPECT_EQ(Manager::Get<A>(), &first);
    Manager::Init("runs");
    EXPECT_EQ(Manager::Get<A>(), &second);
    Manager::Terminate("runs");
    EXPECT_EQ(Manager::Get<A>(), &first);
    Manager::UnRegisterManager<A>("waits");
    EXPECT_EQ(Manager::Get<A>(), nullptr);
}

}  // namespace Quillory
