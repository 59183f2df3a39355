/*
 * Tests the module, its entities, systems, groups and matchers on a small world with an ID and
 * three parts. The parts and systems write what happens to them as lines of one shared trace,
 * which lives in `Runtime::State`. A test usually prepares its entities, empties the trace with
 * `TakeNotes`, makes one change and compares the new lines, so the order of events is checked
 * along with their content. The hooks `onRemoved` and `onExecute` let a test act in the middle of
 * an event or of a running system.
 */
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
    // Runs once, in the next removal that a `Watcher` reports.
    std::function<void()> onRemoved;
};

void Note(const std::string& line) {
    Runtime::State<Notes>().trace.push_back(line);
}

Trace TakeNotes() {
    // Also empties the trace, so the next call returns only what was noted since this one.
    return std::exchange(Runtime::State<Notes>().trace, {});
}

/// Returns the name of the component that an event reports. Fast changes report the entity's ID instead: returns any
/// other number unchanged.
std::string NameOf(int index) {
    // An ID below 4 would come out as a component name, whereas 77 stays "77".
    static constexpr const char* kNames[] = {"Id", "Body", "Gun", "Resting"};
    return index < 4 ? kNames[index] : std::to_string(index);
}

template <int Index>
class Part final : public IComponent {
public:
    // Equals the class's index while the part is in use, for example 2 for `Gun`, and 0 after it
    // was cleared. This shows a handler whether it still sees the living component.
    int value = 0;
    static constexpr int kInitial = 7;
    /// `InternalDestroy` doesn't reset this field.
    std::vector<int> forgotten = {kInitial};
    void Reactivate(Entity&) override { value = Index; }
    void InternalDestroy() override {
        value = 0;
        // The line shows at which point among the events the component is cleared.
        Note("cleared " + NameOf(Index));
    }
};

using Body = Part<1>;
using Gun = Part<2>;
using Resting = Part<3>;

}  // namespace

// The index must equal the part's position in `SmallConfig::components`.
template <int Index>
struct ComponentIndex<Part<Index>> : std::integral_constant<int, Index> {};

namespace {

constexpr int kBody = ComponentIndex<Body>::value;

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
        // Clears the hook before calling it. Otherwise a hook that destroys another entity would
        // be called again by the removals it causes.
        if (auto& react = Runtime::State<Notes>().onRemoved) std::exchange(react, nullptr)();
    }
    void Updated(Group&, ModuleThing& entity, int index, IComponent*, IComponent* next) {
        Write("updated", entity, index, next);
    }
    // Writes for example "guns: entity 0 added by Gun". Events of fast changes have no component
    // and read "guns: entity 0 added by 77 fast".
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
        // Unlike `onRemoved`, this hook stays in place after the call and runs again with the next
        // `Execute`.
        if (onExecute) onExecute();
    }
    // The count shows whether the entities have left the system before it is torn down.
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

// Has the same condition as `Bodies` but adds no handlers, so it leaves nothing in the trace.
class Silent final : public CommonSystem<ModuleThing> {
public:
    Silent() : CommonSystem(Matcher::AllOf<Body>()) {}
};

struct SmallConfig : Config {
    SmallConfig() {
        // Static, because the lists below store pointers to the factories.
        static const Factory<IComponent> parts[] = {MakeNew<IComponent, Body>, MakeNew<IComponent, Gun>,
                                                    MakeNew<IComponent, Resting>};
        static const Factory<ISystem> rules[] = {MakeNew<ISystem, Bodies>, MakeNew<ISystem, Guns>,
                                                 MakeNew<ISystem, Silent>};
        name = "Small";
        components = {{"Id", &FactoryOf<IComponent, IdComponent>},
                      {"Body", &parts[0]},
                      {"Gun", &parts[1]},
                      {"Resting", &parts[2]}};
        // This order shows in the traces: "bodies" is notified and executed before "guns".
        systems = {{"Bodies", &rules[0]}, {"Guns", &rules[1]}, {"Silent", &rules[2]}};
        initComponentIndices = {0};
        // The single entity gets a gun and a body but no ID, so it belongs to the systems like an
        // armed entity.
        singleComponentIndices = {2, 1};
    }
};

using SmallModule = Module<ModuleThing, Context<ModuleThing>, SmallConfig>;

}  // namespace

class FrameworkTest : public GameTest {
protected:
    // The order matters for the traces: the entity joins "bodies" with its body, and "guns" only
    // with the gun that follows.
    ModuleThing& CreateArmed() {
        ModuleThing& entity = module.CreateEntity();
        entity.AddComponent<Body>();
        entity.AddComponent<Gun>();
        return entity;
    }

    /// Lets the group of entities with a gun note its changes, as the systems do.
    void NoteChangesOfGunGroup() {
        auto& group = module.GetGroup(Matcher::AllOf<Gun>());
        group.OnEntityAdded.Add(
            {this, [](Group<ModuleThing>&, ModuleThing&, int, IComponent*) { Note("group: added"); }});
        // The cast is valid because the group's condition consists of `Gun` alone, so a single
        // removal reports the gun. Fast changes would pass null, but they raise no events in such
        // groups.
        group.OnEntityRemoved.Add({this, [](Group<ModuleThing>&, ModuleThing&, int, IComponent* component) {
                                       const int value = static_cast<Gun*>(component)->value;
                                       Note("group: removed with value " + std::to_string(value));
                                   }});
    }

    SmallModule module;
    /// Indices of these components.
    const std::vector<int> idBodyAndGun = {0, 1, 2};
};

// The system "bodies" selects the entities with a body, and "guns" those that also have a gun and aren't resting. Both
// note the changes of their members, and which component has caused them.

TEST_F(FrameworkTest, SystemsAreNotifiedBeforeGroupsAndComponentIsClearedLast) {
    NoteChangesOfGunGroup();
    ModuleThing& entity = CreateArmed();
    EXPECT_THAT(TakeNotes(),
                ElementsAre("bodies: entity 0 added by Body", "guns: entity 0 added by Gun", "group: added"));
    entity.RemoveComponent<Gun>();
    // The value 2 proves that the gun was still intact in the last handler. It would be 0 if the
    // part had been cleared earlier.
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 removed by Gun", "group: removed with value 2", "cleared Gun"))
        << "the group should still see the value";
}

TEST_F(FrameworkTest, AddingExistingComponentRaisesNoEvents) {
    NoteChangesOfGunGroup();
    ModuleThing& entity = CreateArmed();
    TakeNotes();
    entity.AddComponent<Gun>();
    // There is no "cleared Gun" either, so no second gun was taken from the pool and returned.
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

TEST_F(FrameworkTest, ExcludedComponentRemovesEntityFromSystem) {
    NoteChangesOfGunGroup();
    ModuleThing& entity = CreateArmed();
    TakeNotes();
    entity.AddComponent<Resting>();
    // The group of the gun stays silent, because `Resting` isn't part of its condition.
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 removed by Resting"));
    entity.RemoveComponent<Resting>();
    EXPECT_THAT(TakeNotes(), ElementsAre("guns: entity 0 added by Resting", "cleared Resting"));
}

TEST_F(FrameworkTest, ReplacingComponentRaisesEventsButKeepsMembership) {
    ModuleThing& entity = CreateArmed();
    TakeNotes();
    IComponent* old = entity.GetComponent<Body>();
    entity.ReplaceComponent(kBody, entity.CreateComponent(kBody));
    EXPECT_NE(entity.GetComponent<Body>(), old);
    // Each system handles the replacement completely, as removed, added and updated, before the
    // next one is notified. The old body is cleared after both.
    EXPECT_THAT(TakeNotes(),
                ElementsAre("bodies: entity 0 removed by Body", "bodies: entity 0 added by Body",
                            "bodies: entity 0 updated by Body", "guns: entity 0 removed by Body",
                            "guns: entity 0 added by Body", "guns: entity 0 updated by Body", "cleared Body"));
    EXPECT_EQ(entity.CreateComponent(kBody), old) << "the replaced component should be in the pool";
}

TEST_F(FrameworkTest, ReplacingComponentWithItselfRaisesEventsButDoesNotClearIt) {
    ModuleThing& entity = CreateArmed();
    TakeNotes();
    entity.ReplaceComponent(kBody, entity.GetComponent<Body>());
    // There is no "cleared Body" at the end: the component is still in use, so it must not go to
    // the pool.
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 0 removed by Body", "bodies: entity 0 added by Body",
                                         "bodies: entity 0 updated by Body", "guns: entity 0 removed by Body",
                                         "guns: entity 0 added by Body", "guns: entity 0 updated by Body"));
}

TEST_F(FrameworkTest, ReplacingComponentOfDestroyedEntityIsError) {
    ModuleThing& entity = CreateArmed();
    entity.Destroy();
    // The entity is checked before the argument, so even null, which otherwise means removal,
    // gives the error.
    entity.ReplaceComponent(kBody, nullptr);
    EXPECT_THAT(TakeErrors(), ElementsAre("This entity is not enabled, cannot replace component'Body'"));
}

TEST_F(FrameworkTest, FastChangesRaiseOneEventPerSystemAndNoneInOtherGroups) {
    // A fast change adds or removes all components at once. Its events report the entity's ID instead of a component:
    // when adding, the given ID, and when removing, the one in its `IdComponent`.
    auto& group = module.GetGroup(Matcher::AllOf<Gun>());
    // This handler must not run. Its line would show up in the trace below.
    group.OnEntityAdded.Add({this, [&](Group<ModuleThing>&, ModuleThing&, int, IComponent*) { Note("group: added"); }});
    ModuleThing& entity = module.context().CreateEntityNoComponent();
    constexpr int kId = 77;
    entity.AddComponentFast(idBodyAndGun, kId);
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 0 added by 77 fast", "guns: entity 0 added by 77 fast"));
    EXPECT_TRUE(group.ContainsEntity(entity)) << "should join the group without an event";

    // `AddComponentFast` only passed 77 on to the events. The fast removal reads the ID from the
    // component, so it has to be stored there.
    entity.GetComponent<IdComponent>()->Index = kId;
    entity.DestroyFast();
    // Here the parts are cleared before the events, in contrast to a normal removal. That is
    // possible because these events carry no component.
    EXPECT_THAT(TakeNotes(), ElementsAre("cleared Body", "cleared Gun", "bodies: entity 0 removed by 77 fast",
                                         "guns: entity 0 removed by 77 fast"));
    EXPECT_EQ(group.count(), 0);
    EXPECT_TRUE(entity.GetComponentSet().none());
}

TEST_F(FrameworkTest, EntitiesAndComponentsAreReusedButOldReferencesStayNull) {
    ModuleThing& first = CreateArmed();
    const Ref<ModuleThing> kept(&first);
    IComponent* body = first.GetComponent<Body>();
    // A value that neither `Reactivate` nor `InternalDestroy` sets, so it would be noticed if it
    // survived the reuse.
    first.GetComponent<Body>()->value = 9;  // The initial value is 1.
    first.Destroy();
    EXPECT_FALSE(kept);
    EXPECT_TRUE(first.BeDestory());
    // The component isn't added, and the empty slot gives null.
    EXPECT_EQ(first.AddComponent<Body>(), nullptr) << "a destroyed entity should get no components";

    ModuleThing& second = CreateArmed();
    EXPECT_EQ(&second, &first) << "the object should be reused";
    EXPECT_EQ(second.creationIndex(), 1) << "the reused object should count as the second entity";
    EXPECT_EQ(second.GetComponent<Body>(), body);
    EXPECT_EQ(second.GetComponent<Body>()->value, 1) << "the value 9 should be replaced by the initial value";
    EXPECT_FALSE(kept) << "a reference to the destroyed entity should stay null";
    EXPECT_TRUE(Ref<ModuleThing>(&second));
}

TEST_F(FrameworkTest, RetainedEntityIsNotReused) {
    ModuleThing& entity = CreateArmed();
    // The module and the groups own the entity too, so compare with their number and not with 0.
    const int owners = entity.retainCount();
    entity.Retain(this);
    // The second call by the same owner is refused with an error and doesn't count.
    entity.Retain(this);
    EXPECT_EQ(entity.retainCount(), owners + 1) << "each owner should count once";
    EXPECT_THAT(TakeErrors(), ElementsAre("Entity is already retained by owner"));

    entity.Destroy();
    // The test still owns the destroyed entity, so the module has to use another object.
    EXPECT_NE(&module.CreateEntity(), &entity);
    entity.Release(this);
    EXPECT_EQ(&module.CreateEntity(), &entity) << "should be reused after its last owner has released it";
    entity.Release(this);
    EXPECT_THAT(TakeErrors(), ElementsAre("Entity is not retained by owner"));
}

TEST_F(FrameworkTest, IterationSkipsEntitiesThatLeaveOrJoinDuringIt) {
    for (int i = 0; i < 5; ++i) CreateArmed();
    auto& group = module.GetGroup(Matcher::AllOf<Gun>());
    std::vector<ModuleThing*> all;
    // Copies the members in order, so `all[i]` is the entity with the creation index i.
    group.GetEntities(all);
    std::vector<int> visited;
    int lastOfInnerLoop = -1;
    for (ModuleThing& entity : group.GetEntities()) {
        visited.push_back(entity.creationIndex());
        if (entity.creationIndex() != 1) continue;
        // While visiting entity 1, remove 0, 1 and 2 from the group, and add 5.
        all[0]->Destroy();
        all[2]->RemoveComponent<Gun>();
        entity.Destroy();
        CreateArmed();
        // The outer loop is still running, so the holes at 0 to 2 stay open and are skipped. The
        // new entity is at position 5: this loop ends at 6 and reaches it, whereas the outer loop
        // keeps its end of 5.
        for (ModuleThing& inner : group.GetEntities()) lastOfInnerLoop = inner.creationIndex();
    }
    EXPECT_THAT(visited, ElementsAre(0, 1, 3, 4));
    EXPECT_EQ(lastOfInnerLoop, 5) << "a loop that starts later should visit the new entity";
    // Six entries minus three holes.
    EXPECT_EQ(group.count(), 3);
    visited.clear();
    // No other iteration is running now, so this loop first closes the holes and then finds three
    // entries in their old order.
    for (ModuleThing& entity : group.GetEntities()) visited.push_back(entity.creationIndex());
    EXPECT_THAT(visited, ElementsAre(3, 4, 5));
}

TEST_F(FrameworkTest, HandlerMayDestroyOtherEntityAndThrow) {
    ModuleThing& first = CreateArmed();
    ModuleThing& second = CreateArmed();
    // While the first entity leaves a group, destroy the second one, then fail.
    Runtime::State<Notes>().onRemoved = [&] {
        second.Destroy();
        // The exception must not leave `Destroy`. It is logged as an error, and the removal
        // continues.
        throw Error("handler failed");
    };
    first.Destroy();
    EXPECT_THAT(TakeErrors(), ElementsAre("handler failed"));
    for (const auto& system : module.context().systems().GetAllSystems()) {
        // The systems are listed as `ISystem`, and the cast leads to the group that each of them
        // also is.
        EXPECT_EQ(dynamic_cast<GroupBase&>(*system).count(), 0) << "both entities should have left all groups";
    }
    // `ReplaceOrRemove` returns a component after its events, so a body would be missing here if
    // the exception had skipped that step.
    EXPECT_EQ(module.context().IdleComponentCount(kBody), 2) << "the bodies of both entities should be in the pool";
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

    // Changing the component doesn't change the ID under which the module finds and forgets the entity.
    entity.GetComponent<IdComponent>()->Index = 6;
    // The module has to remove its entry for 5, although the component now says 6. The entity
    // remembers the original key in `mMapKey`.
    entity.Destroy();
    EXPECT_EQ(module.FindEntity(5), nullptr);
}

TEST_F(FrameworkTest, SystemsRunInOrderOfList) {
    module.InitializeSystems();
    module.SetUpSystems();
    module.FixedExecuteSystems();
    module.ExecuteSystems();
    // Systems that don't implement a phase are left out: only "guns" has a fixed step, and the
    // silent system has none of the phases.
    EXPECT_THAT(TakeNotes(), ElementsAre("initialize", "set up", "guns fixed", "bodies execute", "guns execute"));
}

TEST_F(FrameworkTest, InactiveModuleSetsUpSystemsButDoesNotExecuteThem) {
    module.isActive = false;
    module.SetUpSystems();
    module.ExecuteSystems();
    EXPECT_THAT(TakeNotes(), ElementsAre("set up"));
}

TEST_F(FrameworkTest, SingleEntityIsReplacedAfterBattle) {
    // This is the first entity of the module, so it has the creation index 0.
    ModuleThing& single = module.GetSingleEntity();
    EXPECT_TRUE(single.BeDestory()) << "the single entity should have no ID, like an entity that was destroyed";
    CreateArmed();
    Runtime::State<Notes>().onRemoved = [&] {
        EXPECT_EQ(&module.GetSingleEntity(), &single) << "should still exist while the other entities are destroyed";
    };
    TakeNotes();
    module.InternalDestroy();
    const Trace notes = TakeNotes();
    // The lines before these two come from the removal of the entities. The count of 0 includes
    // the single entity, which was a member of "bodies" as well.
    EXPECT_THAT(Trace(notes.end() - 2, notes.end()), ElementsAre("tear down with 0", "initialize"))
        << "should destroy all entities, then tear down the systems, and initialize them for the next battle";
    EXPECT_NE(module.GetSingleEntity().creationIndex(), 0) << "the next battle should have a new single entity";
}

TEST_F(FrameworkTest, ListedSystemWithoutClassThrows) {
    // A null factory stands in the list just like that of a class without `REGISTER_FACTORY`. It
    // is static because a local class can't use automatic variables of its function.
    static const Factory<ISystem> kNone = nullptr;
    struct ConfigWithHole : SmallConfig {
        ConfigWithHole() { systems.push_back({"Lost", &kNone}); }
    };
    // The extra parentheses keep the macro from splitting its argument at the commas between the
    // template arguments.
    EXPECT_THROW((Module<ModuleThing, Context<ModuleThing>, ConfigWithHole>()), Error);
}

// In the tests of matchers, index 0 is the ID, 1 the body, 2 the gun, and 3 `Resting`.

TEST_F(FrameworkTest, MatchersWithSameConditionShareGroup) {
    // The set drops order and duplicates, so {2, 1, 2} is the same condition as body and gun.
    // Comparing the addresses shows that there is just one group.
    EXPECT_EQ(&module.GetGroup(Matcher::AllOf(Matcher::SetOf(std::vector{2, 1, 2}))),
              &module.GetGroup(Matcher::AllOf<Body, Gun>()));
}

TEST_F(FrameworkTest, MatcherSelectsEntitiesByComponents) {
    ModuleThing& entity = module.context().CreateEntityNoComponent();
    // Without components, a condition that only excludes is met, but one that asks for any of a
    // list is not.
    EXPECT_TRUE(Matcher().NoneOf<Gun>().Matches(entity));
    EXPECT_FALSE(Matcher().AnyOf<Gun>().Matches(entity));

    const Matcher matcher = Matcher::AllOf<Body>().AnyOf<Gun, Resting>().NoneOf<IdComponent>();
    // Body and gun meet the first two parts of the condition, so only the excluded ID can cause
    // the mismatch.
    entity.AddComponent(idBodyAndGun);
    EXPECT_FALSE(matcher.Matches(entity)) << "the entity has an ID";
    entity.RemoveComponent<IdComponent>();
    EXPECT_TRUE(matcher.Matches(entity));
}

TEST_F(FrameworkTest, MatcherDescribesItsCondition) {
    const Matcher matcher = Matcher::AllOf<Body>().AnyOf<Gun, Resting>().NoneOf<IdComponent>();
    // The numbers are component indices. If there is no `AllOf` part, the text starts with the dot
    // of the next part, as below.
    EXPECT_EQ(matcher.ToString(), "AllOf(1).AnyOf(2, 3).NoneOf(0)");
    EXPECT_EQ(Matcher().NoneOf<Gun>().ToString(), ".NoneOf(2)");
}

TEST_F(FrameworkTest, OnlyMatchersWithOneComponentCanBeJoined) {
    try {
        Matcher::SetOf(std::vector{Matcher::AllOf<Body, Gun>()});
        // Reached only if nothing was thrown, which would otherwise go unnoticed.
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
    // The handler destroys the entity as soon as it receives its ID, that is, before
    // `CreateEntity` returns. The returned object still exists but is disabled.
    EXPECT_FALSE(module.CreateEntity(7).isEnabled());
    // Remove the handler, otherwise it would destroy the following entities too.
    added.Clear();
    // The next entity may reuse the destroyed object, but must not be found under the old ID.
    module.CreateEntity(8);
    EXPECT_EQ(module.FindEntity(7), nullptr);
    module.InternalDestroy();
    // The ID 7 must be usable again, and give a living entity instead of the one destroyed before.
    EXPECT_TRUE(module.CreateEntity(7).isEnabled());
}

TEST_F(FrameworkTest, RemovedComponentIsResetAfterRunningSystem) {
    ModuleThing& first = CreateArmed();
    // The gun has a field that isn't cleared when it is removed, only when it is reconstructed.
    Gun* gun = first.GetComponent<Gun>();
    gun->forgotten = {1, 2, 3};
    const Ref<Gun> kept = gun;
    module.context().GetSystem<Bodies>()->onExecute = [&] {
        // Destroys the entity while `Bodies` is running, so its gun is removed but must stay
        // untouched until the system has finished.
        first.Destroy();
        EXPECT_FALSE(kept);
        EXPECT_NE(CreateArmed().GetComponent<Gun>(), gun) << "should not be reused while a system runs";
        EXPECT_THAT(gun->forgotten, ElementsAre(1, 2, 3)) << "the system may still read the removed component";
    };
    module.ExecuteSystems();
    ModuleThing& next = CreateArmed();
    // Stop here on failure, because the checks below treat `gun` as the component of `next`.
    ASSERT_EQ(next.GetComponent<Gun>(), gun) << "should be reused after the system has run";
    EXPECT_THAT(gun->forgotten, ElementsAre(Gun::kInitial));

    // A component that is in use can be reset, too. It still belongs to its entity.
    gun->forgotten.clear();
    ResetComponent(*gun);
    EXPECT_THAT(gun->forgotten, ElementsAre(Gun::kInitial));
    // Resetting restores the initial values of the fields but keeps the link to the owner.
    EXPECT_EQ(gun->GetEntity<ModuleThing>(), &next);
}

TEST_F(FrameworkTest, SystemThatEndsBattleIsReconstructedAfterwards) {
    // The reference is used again after the reconstruction, so the system has to keep its address.
    Bodies& bodies = *module.context().GetSystem<Bodies>();
    CreateArmed();
    bodies.onExecute = [&] {
        module.InternalDestroy();  // Ends the battle.
        module.GetSingleEntity();
        // The closure that is running is stored in this very field. Reconstructing the system now
        // would destroy it during its own call.
        EXPECT_TRUE(bodies.onExecute) << "should not be reconstructed while it runs";
    };
    module.ExecuteSystems();
    EXPECT_FALSE(bodies.onExecute) << "a reconstructed system should have its initial values";
    // The single entity joined before the reconstruction, so its membership has to survive
    // although the fields are reset.
    EXPECT_EQ(bodies.count(), 1) << "should contain the new single entity, which has a body";

    // The next entity follows the one from the old battle (0) and the new single entity (1).
    ASSERT_EQ(module.GetSingleEntity().creationIndex(), 1);
    TakeNotes();
    CreateArmed();
    // One line per system shows that the handlers were neither lost nor added twice by the
    // reconstruction.
    EXPECT_THAT(TakeNotes(), ElementsAre("bodies: entity 2 added by Body", "guns: entity 2 added by Gun"));
}

}  // namespace Quillory
