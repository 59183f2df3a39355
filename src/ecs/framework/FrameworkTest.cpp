#include "ecs/framework/CommonSystem.h"
#include "ecs/framework/ComponentStringExtension.h"
#include "ecs/framework/IdComponent.h"
#include "ecs/framework/Module.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;
using Trace = std::vector<std::string>;

struct Notes {
    Trace trace;
    std::function<void()> onRemoved;
};

void Note(const std::string& line) {
    Runtime::State<Notes>().trace.push_back(line);
}

Trace TakeNotes() {
    return std::exchange(Runtime::State<Notes>().trace, {});
}

/// Returns the name of a component. Fast changes report another number instead of a component, which stays as it is.
std::string NameOf(int index) {
    static constexpr const char* kNames[] = {"Id", "Body", "Gun", "Resting"};
    return index < 4 ? kNames[index] : std::to_string(index);
}

template <int Index>
class Part final : public IComponent {
public:
    int value = 0;
    static constexpr int kInitial = 7;
    std::vector<int> forgotten = {kInitial};
    void Reactivate(Entity&) override { value = Index; }
    void InternalDestroy() override {
        value = 0;
        Note("cleared " + NameOf(Index));
    }
};

using Body = Part<1>;
using Gun = Part<2>;
using Resting = Part<3>;

}  // namespace

template <int Index>
struct ComponentIndex<Part<Index>> : std::integral_constant<int, Index> {};

namespace {

class ModuleThing final : public Entity {};

/// Records each event with its type, entity and component.
class Watcher : public CommonSystem<ModuleThing> {
public:
    Watcher(std::string name, const Matcher& matcher) : CommonSystem(matcher), mName(std::move(name)) {
        OnEntityAdded.Add(GroupChanged::Bind<&Watcher::Added>(this));
        OnEntityRemoved.Add(GroupChanged::Bind<&Watcher::Removed>(this));
        OnEntityUpdated.Add(GroupUpdated::Bind<&Watcher::Updated>(this));
    }

private:
    void Added(Group&, ModuleThing& entity, int index, IComponent* component) {
        Write("added", entity, index, component);
    }
    void Removed(Group&, ModuleThing& entity, int index, IComponent* component) {
        Write("removed", entity, index, component);
        if (auto& react = Runtime::State<Notes>().onRemoved) std::exchange(react, nullptr)();
    }
    void Updated(Group&, ModuleThing& entity, int index, IComponent*, IComponent* next) {
        Write("updated", entity, index, next);
    }
    void Write(const char* change, const ModuleThing& entity, int index, const IComponent* component) {
        Note(mName + ": entity " + std::to_string(entity.creationIndex()) + " " + change + " by " + NameOf(index) +
             (component ? "" : " fast"));
    }

    std::string mName;
};

class Bodies final : public Watcher, public IInitializeSystem, public IExecuteSystem, public ITearDownSystem {
public:
    Bodies() : Watcher("bodies", Matcher::AllOf<Body>()) {}
    void Initialize() override { Note("initialize"); }
    void Execute() override {
        Note("bodies execute");
        if (onExecute) onExecute();
    }
    void TearDown() override { Note("tear down with " + std::to_string(count())); }

    std::function<void()> onExecute;
};

class Guns final : public Watcher, public ISetupSystem, public IFixedExecuteSystem, public IExecuteSystem {
public:
    Guns() : Watcher("guns", Matcher::AllOf<Body, Gun>().NoneOf<Resting>()) {}
    void SetUp() override { Note("set up"); }
    void FixedExecute() override { Note("guns fixed"); }
    void Execute() override { Note("guns execute"); }
};

class Silent final : public CommonSystem<ModuleThing> {
public:
    Silent() : CommonSystem(Matcher::AllOf<Body>()) {}
};

struct SmallConfig : Config {
    SmallConfig() {
        static const Factory<IComponent> parts[] = {MakeNew<IComponent, Body>, MakeNew<IComponent, Gun>,
                                                    MakeNew<IComponent, Resting>};
        static const Factory<ISystem> rules[] = {MakeNew<ISystem, Bodies>, MakeNew<ISystem, Guns>,
                                                 MakeNew<ISystem, Silent>};
        name = "Small";
        components = {{"Id", &FactoryOf<IComponent, IdComponent>},
                      {"Body", &parts[0]},
                      {"Gun", &parts[1]},
                      {"Resting", &parts[2]}};
        systems = {{"Bodies", &rules[0]}, {"Guns", &rules[1]}, {"Silent", &rules[2]}};
        initComponentIndices = {0};
        singleComponentIndices = {2, 1};
    }
};

using SmallModule = Module<ModuleThing, Context<ModuleThing>, SmallConfig>;

}  // namespace

class FrameworkTest : public GameTest {
protected:
    ModuleThing& CreateArmed() {
        ModuleThing& entity = module.CreateEntity();
        entity.AddComponent<Body>();
        entity.AddComponent<Gun>();
        return entity;
    }

    SmallModule module;
    /// Indices of the ID, the body and the gun.
    const std::vector<int> armed = {0, 1, 2};
};

TEST_F(FrameworkTest, SystemsAreNotifiedBeforeGroupsAndComponentIsClearedLast) {
    auto& group = module.GetGroup(Matcher::AllOf<Gun>());
    group.OnEntityAdded.Add({this, [&](Group<ModuleThing>&, ModuleThing&, int, IComponent*) { Note("group+"); }});
    group.OnEntityRemoved.Add({this, [&](Group<ModuleThing>&, ModuleThing&, int, IComponent* component) {
                                   Note("group- of " + std::to_string(static_cast<Gun*>(component)->value));
                               }});

    ModuleThing& entity = CreateArmed();
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 0 added by Body", "guns: entity 0 added by Gun", "group+"));
    entity.AddComponent<Gun>();
    EXPECT_THAT(TakeNotes(), IsEmpty());
    entity.AddComponent<Resting>();
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 removed by Resting"));
    entity.RemoveComponent<Resting>();
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 added by Resting", "cleared Resting"));
    entity.RemoveComponent<Gun>();
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 removed by Gun", "group- of 2", "cleared Gun"));
}

TEST_F(FrameworkTest, ReplacingComponentRaisesEventsButKeepsMembership) {
    ModuleThing& entity = CreateArmed();
    TakeNotes();
    IComponent* old = entity.GetComponent<Body>();
    entity.ReplaceComponent(1, entity.CreateComponent(1));
    EXPECT_NE(entity.GetComponent<Body>(), old);
    EXPECT_THAT(TakeNotes(),
                ElementsAre("bodies: entity 0 removed by Body", "bodies: entity 0 added by Body",
                            "bodies: entity 0 updated by Body", "guns: entity 0 removed by Body",
                            "guns: entity 0 added by Body", "guns: entity 0 updated by Body", "cleared Body"));
    EXPECT_EQ(entity.CreateComponent(1), old) << "the replaced component should be in the pool";

    entity.ReplaceComponent(1, entity.GetComponent<Body>());
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 0 removed by Body", "bodies: entity 0 added by Body",
                                         "bodies: entity 0 updated by Body", "guns: entity 0 removed by Body",
                                         "guns: entity 0 added by Body", "guns: entity 0 updated by Body"))
        << "the same component should raise events, but not be cleared";
    entity.Destroy();
    entity.ReplaceComponent(1, nullptr);
    EXPECT_THAT(TakeErrors(), ElementsAre("This entity is not enabled, cannot replace component'Body'"));
}

TEST_F(FrameworkTest, FastChangesRaiseOneEventPerSystemAndNoneInOtherGroups) {
    auto& group = module.GetGroup(Matcher::AllOf<Gun>());
    group.OnEntityAdded.Add({this, [&](Group<ModuleThing>&, ModuleThing&, int, IComponent*) { Note("group+"); }});
    ModuleThing& entity = module.context().CreateEntityNoComponent();
    entity.AddComponentFast(armed, 77);
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 0 added by 77 fast", "guns: entity 0 added by 77 fast"));
    EXPECT_TRUE(group.ContainsEntity(entity));

    entity.GetComponent<IdComponent>()->Index = 77;
    entity.DestroyFast();
    EXPECT_THAT(TakeNotes(), ElementsAre("cleared Body", "cleared Gun", "bodies: entity 0 removed by 77 fast",
                                         "guns: entity 0 removed by 77 fast"));
    EXPECT_EQ(group.count(), 0);
    EXPECT_TRUE(entity.GetComponentSet().none());
}

TEST_F(FrameworkTest, EntitiesAndComponentsAreReusedButOldReferencesStayNull) {
    ModuleThing& first = CreateArmed();
    const Ref<ModuleThing> kept(&first);
    IComponent* body = first.GetComponent<Body>();
    first.GetComponent<Body>()->value = 9;
    first.Destroy();
    EXPECT_FALSE(kept);
    EXPECT_TRUE(first.BeDestory());
    EXPECT_EQ(first.AddComponent<Body>(), nullptr);

    ModuleThing& second = CreateArmed();
    EXPECT_EQ(&second, &first);
    EXPECT_EQ(second.creationIndex(), 1);
    EXPECT_EQ(second.GetComponent<Body>(), body);
    EXPECT_EQ(second.GetComponent<Body>()->value, 1);
    EXPECT_FALSE(kept) << "a reference to the destroyed entity should stay null";
    EXPECT_TRUE(Ref<ModuleThing>(&second));
}

TEST_F(FrameworkTest, RetainedEntityIsNotReused) {
    ModuleThing& entity = CreateArmed();
    const int owners = entity.retainCount();
    entity.Retain(this);
    entity.Retain(this);
    EXPECT_EQ(entity.retainCount(), owners + 1);
    EXPECT_THAT(TakeErrors(), ElementsAre("Entity is already retained by owner"));
    entity.Destroy();
    EXPECT_NE(&module.CreateEntity(), &entity);
    entity.Release(this);
    EXPECT_EQ(&module.CreateEntity(), &entity);
    entity.Release(this);
    EXPECT_THAT(TakeErrors(), ElementsAre("Entity is not retained by owner"));
}

TEST_F(FrameworkTest, IterationSkipsEntitiesThatLeaveOrJoinDuringIt) {
    for (int i = 0; i < 5; ++i) CreateArmed();
    auto& group = module.GetGroup(Matcher::AllOf<Gun>());
    std::vector<ModuleThing*> all;
    group.GetEntities(all);
    std::vector<int> visited;
    for (ModuleThing& entity : group.GetEntities()) {
        visited.push_back(entity.creationIndex());
        if (entity.creationIndex() != 1) continue;
        // While visiting entity 1, remove 0, 1 and 2 from the group, and add 5.
        all[0]->Destroy();
        all[2]->RemoveComponent<Gun>();
        entity.Destroy();
        CreateArmed();
        for (ModuleThing& inner : group.GetEntities()) all[3] = &inner;
    }
    EXPECT_THAT(visited, ElementsAre(0, 1, 3, 4));
    EXPECT_EQ(all[3]->creationIndex(), 5);
    EXPECT_EQ(group.count(), 3);
    visited.clear();
    for (ModuleThing& entity : group.GetEntities()) visited.push_back(entity.creationIndex());
    EXPECT_THAT(visited, ElementsAre(3, 4, 5));
}

TEST_F(FrameworkTest, HandlerMayDestroyOtherEntityAndThrow) {
    ModuleThing& first = CreateArmed();
    ModuleThing& second = CreateArmed();
    Runtime::State<Notes>().onRemoved = [&] {
        second.Destroy();
        throw Error("handler failed");
    };
    first.Destroy();
    EXPECT_THAT(TakeErrors(), ElementsAre("handler failed"));
    for (const auto& system : module.context().systems().GetAllSystems()) {
        EXPECT_EQ(dynamic_cast<GroupBase&>(*system).count(), 0);
    }
    EXPECT_EQ(module.context().IdleComponentCount(ComponentIndex<Body>::value), 2)
        << "the bodies of both entities should be in the pool";
}

TEST_F(FrameworkTest, EntityIsFoundByIdItWasCreatedWith) {
    ModuleThing& entity = module.CreateEntity(5);
    EXPECT_EQ(&module.CreateEntity(5), &entity);
    EXPECT_EQ(entity.Index(), 5u);
    // An entity that was created without an ID isn't listed.
    module.CreateEntity();
    std::vector<uint64_t> listed;
    for (ModuleThing& other : module.GetEntities()) listed.push_back(other.Index());
    EXPECT_THAT(listed, ElementsAre(5u));

    entity.GetComponent<IdComponent>()->Index = 6;
    entity.Destroy();
    EXPECT_EQ(module.FindEntity(5), nullptr);
}

TEST_F(FrameworkTest, SystemsRunInOrderOfList) {
    module.InitializeSystems();
    module.SetUpSystems();
    module.FixedExecuteSystems();
    module.ExecuteSystems();
    EXPECT_THAT(TakeNotes(), ElementsAre("initialize", "set up", "guns fixed", "bodies execute", "guns execute"));
    module.isActive = false;
    module.SetUpSystems();
    module.ExecuteSystems();
    EXPECT_THAT(TakeNotes(), ElementsAre("set up"));
    module.isActive = true;

    ModuleThing& single = module.GetSingleEntity();
    EXPECT_TRUE(single.BeDestory()) << "the single entity should have no id";
    CreateArmed();
    Runtime::State<Notes>().onRemoved = [&] { EXPECT_EQ(&module.GetSingleEntity(), &single); };
    TakeNotes();
    module.InternalDestroy();
    const Trace end = TakeNotes();
    EXPECT_THAT(Trace(end.end() - 2, end.end()), ElementsAre("tear down with 0", "initialize"));
    EXPECT_NE(module.GetSingleEntity().creationIndex(), 0);
}

TEST_F(FrameworkTest, ListedSystemWithoutClassThrows) {
    static const Factory<ISystem> kNone = nullptr;
    struct ConfigWithHole : SmallConfig {
        ConfigWithHole() { systems.push_back({"Lost", &kNone}); }
    };
    EXPECT_THROW((Module<ModuleThing, Context<ModuleThing>, ConfigWithHole>()), Error);
}

TEST_F(FrameworkTest, MatchersWithSameConditionAreEqual) {
    // Index 0 is the ID, 1 the body, 2 the gun, and 3 `Resting`.
    EXPECT_EQ(&module.GetGroup(Matcher::AllOf(Matcher::SetOf(std::vector{2, 1, 2}))),
              &module.GetGroup(Matcher::AllOf<Body, Gun>()));
    const Matcher matcher = Matcher::AllOf<Body>().AnyOf<Gun, Resting>().NoneOf<IdComponent>();
    EXPECT_EQ(matcher.ToString(), "AllOf(1).AnyOf(2, 3).NoneOf(0)");
    EXPECT_EQ(Matcher().NoneOf<Gun>().ToString(), ".NoneOf(2)");
    ModuleThing& entity = module.context().CreateEntityNoComponent();
    EXPECT_TRUE(Matcher().NoneOf<Gun>().Matches(entity));
    EXPECT_FALSE(Matcher().AnyOf<Gun>().Matches(entity));
    entity.AddComponent(armed);
    EXPECT_FALSE(matcher.Matches(entity));
    entity.RemoveComponent<IdComponent>();
    EXPECT_TRUE(matcher.Matches(entity));

    try {
        Matcher::SetOf(std::vector{Matcher::AllOf<Body, Gun>()});
        FAIL();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "matcher.indices.Length must be 1 but was 2");
    }
}

TEST(ComponentStringExtension, SuffixIsAddedAndRemovedOnce) {
    using Names = ComponentStringExtension;
    EXPECT_EQ(Names::AddComponentSuffix("Weapon"), "WeaponComponent");
    EXPECT_EQ(Names::AddComponentSuffix("WeaponComponent"), "WeaponComponent");
    EXPECT_EQ(Names::RemoveComponentSuffix("WeaponComponent"), "Weapon");
    EXPECT_EQ(Names::RemoveComponentSuffix("Weapon"), "Weapon");
}

TEST_F(FrameworkTest, EntityDestroyedByHandlerHasNoId) {
    auto& added = module.GetGroup(Matcher::AllOf<IdComponent>()).OnEntityAdded;
    added.Add({this, [](Group<ModuleThing>&, ModuleThing& entity, int, IComponent*) { entity.Destroy(); }});
    EXPECT_FALSE(module.CreateEntity(7).isEnabled());
    added.Clear();
    module.CreateEntity(8);
    EXPECT_EQ(module.FindEntity(7), nullptr);
    module.InternalDestroy();
    EXPECT_TRUE(module.CreateEntity(7).isEnabled());
}

TEST_F(FrameworkTest, RemovedComponentIsResetAfterRunningSystem) {
    ModuleThing& first = CreateArmed();
    Gun* gun = first.GetComponent<Gun>();
    gun->forgotten = {1, 2, 3};
    const Ref<Gun> kept = gun;
    module.context().GetSystem<Bodies>()->onExecute = [&] {
        first.Destroy();
        EXPECT_FALSE(kept);
        EXPECT_NE(CreateArmed().GetComponent<Gun>(), gun);
        EXPECT_THAT(gun->forgotten, ElementsAre(1, 2, 3));
    };
    module.ExecuteSystems();
    ModuleThing& next = CreateArmed();
    ASSERT_EQ(next.GetComponent<Gun>(), gun);
    EXPECT_THAT(gun->forgotten, ElementsAre(Gun::kInitial));

    gun->forgotten.clear();
    ResetComponent(*gun);
    EXPECT_THAT(gun->forgotten, ElementsAre(Gun::kInitial));
    EXPECT_EQ(gun->GetEntity<ModuleThing>(), &next);
}

TEST_F(FrameworkTest, SystemThatEndsBattleIsReconstructedAfterwards) {
    Bodies& bodies = *module.context().GetSystem<Bodies>();
    CreateArmed();
    bodies.onExecute = [&] {
        module.InternalDestroy();
        module.GetSingleEntity();
        EXPECT_TRUE(bodies.onExecute);
    };
    module.ExecuteSystems();
    EXPECT_FALSE(bodies.onExecute);
    EXPECT_EQ(bodies.count(), 1);
    TakeNotes();
    CreateArmed();
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 2 added by Body", "guns: entity 2 added by Gun"));
}

}  // namespace Quillory
