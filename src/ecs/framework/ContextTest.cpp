/*
 * Applies long seeded runs of random changes to a small world and compares three views of
 * membership after each step: what the groups contain, what their events reported, and what their
 * conditions select. The handlers share one `Reaction` through `Runtime::State`, so a test can
 * make them change entities while an event is still being raised. `CheckMembers` then compares the
 * views for the objects collected in `entities`, including destroyed ones. A second test checks
 * that destroying the entities ends although the handlers keep creating new ones.
 */
#include "ecs/framework/Context.h"

#include <random>
#include <set>

#include "ecs/framework/CommonSystem.h"
#include "ecs/framework/IdComponent.h"
#include "ecs/framework/Module.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

// The pieces have the indices 1 to 4, because index 0 belongs to `IdComponent`. `RandomPart`
// relies on this range.
constexpr int kParts = 4;

/// Callback that runs in every event handler of the test systems.
struct Reaction {
    std::function<void()> act;
};

template <int Index>
class Piece final : public IComponent {
public:
    // If a component reaches a second entity without `InternalDestroy` in between, `mOwner` is
    // still set and the check fails.
    void Reactivate(Entity& entity) override {
        EXPECT_EQ(mOwner, nullptr) << "a component should belong to only one entity";
        mOwner = &entity;
    }
    void InternalDestroy() override { mOwner = nullptr; }

private:
    Entity* mOwner = nullptr;
};

}  // namespace

// A specialization must be declared in a namespace that encloses the primary template, so the
// unnamed namespace is closed before this and reopened after it.
template <int Index>
struct ComponentIndex<Piece<Index>> : std::integral_constant<int, Index> {};

namespace {

class Thing final : public Entity {};

/// Uses the group's events to keep track of its members. Tests compare the resulting set `members` with the members
/// that the group returns.
class Listener : public CommonSystem<Thing> {
public:
    explicit Listener(const Matcher& matcher) : CommonSystem(matcher) {
        OnEntityAdded.Add({this, [](Group&, Thing&, int, IComponent*) { Runtime::State<Reaction>().act(); }});
        OnEntityRemoved.Add({this, [](Group&, Thing&, int, IComponent*) { Runtime::State<Reaction>().act(); }});
        OnEntityAdded.Add({this, [this](Group&, Thing& entity, int, IComponent*) { members.insert(&entity); }});
        OnEntityRemoved.Add({this, [this](Group&, Thing& entity, int, IComponent*) { members.erase(&entity); }});
    }

    std::set<const Entity*> members;
};

struct One final : Listener {
    One() : Listener(Matcher::AllOf<Piece<1>>()) {}
};
struct TwoWithoutThird final : Listener {
    TwoWithoutThird() : Listener(Matcher::AllOf<Piece<1>, Piece<2>>().NoneOf<Piece<3>>()) {}
};
struct EitherOfTwo final : Listener {
    EitherOfTwo() : Listener(Matcher().AnyOf<Piece<2>, Piece<4>>()) {}
};
struct WithoutThird final : Listener {
    // An entity without components satisfies this condition too, even if it hasn't joined the
    // group. `CheckMembers` therefore skips that case.
    WithoutThird() : Listener(Matcher().NoneOf<Piece<3>>()) {}
};

struct TestConfig : Config {
    TestConfig() {
        // The lists in `Config` store pointers to these factories, so the arrays are static and
        // outlive the constructor.
        static const Factory<IComponent> pieces[] = {MakeNew<IComponent, Piece<1>>, MakeNew<IComponent, Piece<2>>,
                                                     MakeNew<IComponent, Piece<3>>, MakeNew<IComponent, Piece<4>>};
        static const Factory<ISystem> listeners[] = {MakeNew<ISystem, One>, MakeNew<ISystem, TwoWithoutThird>,
                                                     MakeNew<ISystem, EitherOfTwo>, MakeNew<ISystem, WithoutThird>};
        name = "Test";
        // A component's position in this list must equal its `ComponentIndex`: the ID comes first,
        // then the pieces 1 to 4 in order.
        components = {{"Id", &FactoryOf<IComponent, IdComponent>}};
        for (const auto& piece : pieces) components.push_back({"Piece", &piece});
        for (const auto& listener : listeners) systems.push_back({"Listener", &listener});
        // Ordinary entities start with the ID. The single entity gets the pieces 2 and 1 instead,
        // and no ID.
        initComponentIndices = {0};
        singleComponentIndices = {2, 1};
    }
};

}  // namespace

class ContextTest : public GameTest {
protected:
    ContextTest() {
        React(nullptr);
        for (const auto& system : world.context().systems().GetAllSystems()) {
            listeners.push_back(&dynamic_cast<Listener&>(*system));
        }
    }
    // Replaces null with a function that does nothing, because the handlers call `act` without
    // checking it and an empty `std::function` throws.
    static void React(std::function<void()> act) {
        Runtime::State<Reaction>().act = act ? std::move(act) : [] {};
    }

    // `end` must be positive, as zero would be a division by zero. For 10, the result is 0 to 9.
    int RandomBelow(int end) { return static_cast<int>(random() % end); }
    int RandomPart() { return 1 + RandomBelow(kParts); }

    /// Creates, changes or destroys a random entity.
    void ChangeRandomly() {
        Thing& entity =
            entities.empty() ? world.CreateEntity() : *entities[RandomBelow(static_cast<int>(entities.size()))];
        const int part = RandomPart();
        // The cases 0 to 7 have a chance of one in ten each. Adding a component gets the remaining
        // two numbers, 8 and 9.
        switch (RandomBelow(10)) {
            case 0: return AddToEntities(world.CreateEntity(RandomBelow(20)));
            case 1: return AddToEntities(world.context().CreateEntityNoComponent());
            case 2: {
                Thing& created = world.context().CreateEntityNoComponent();
                // Both random parts can be the same, as in {0, 3, 3}, which also tests duplicate
                // indices.
                created.AddComponentFast(std::array{0, part, RandomPart()}, 7);
                return AddToEntities(created);
            }
            case 3: return entity.Destroy();
            case 4: return entity.DestroyFast();
            case 5: return AddToEntities(world.GetSingleEntity());
            // The list keeps destroyed entities, and replacing a component of one would log an
            // error.
            case 6: return entity.isEnabled() ? entity.ReplaceComponent(part, entity.CreateComponent(part)) : void();
            case 7: return entity.RemoveComponent(part);
            default: return entity.AddComponent(part);
        }
    }
    void AddToEntities(Thing& entity) {
        // The same object can arrive again, either because its ID already exists or because a
        // destroyed entity was reused.
        if (std::ranges::find(entities, &entity) == entities.end()) entities.push_back(&entity);
    }

    /// Checks that each group contains exactly the entities that match its condition, that its events reported the same
    /// members, and that each entity's reference count is the number of its owners.
    void CheckMembers() {
        for (const Thing* entity : entities) {
            // An enabled entity has one owner besides its groups. For example, the expected count
            // is 3 if it is in two groups, and 0 once it is destroyed.
            int owners = entity->isEnabled();
            for (const Listener* listener : listeners) {
                const bool member = listener->ContainsEntity(*entity);
                owners += member;
                EXPECT_EQ(member, listener->members.contains(entity)) << listener->ToString();
                // Skip enabled entities without components: an entity only joins groups when it receives its first
                // component.
                if (entity->isEnabled() && entity->GetComponentSet().none()) continue;
                EXPECT_EQ(member, entity->isEnabled() && listener->matcher().Matches(*entity)) << listener->ToString();
            }
            EXPECT_EQ(entity->retainCount(), owners);
        }
    }

    Module<Thing, Context<Thing>, TestConfig> world;
    std::vector<Listener*> listeners;
    std::vector<Thing*> entities;
    std::mt19937 random;
};

TEST_F(ContextTest, GroupsStayCorrectWhateverHandlersDo) {
    // Make random changes to the entities, and compare the groups with their conditions after each of them.
    for (int seed = 0; seed < 30 && !HasFailure(); ++seed) {
        // Restarts only the random numbers. `entities` carries over, so the choices of a later
        // seed also depend on the seeds before it.
        random.seed(seed);
        // Every third event handler changes entities itself, which calls further handlers.
        constexpr int kMaxDepth = 3;
        int depth = 0;
        // The function refers to the local `depth`, so it has to be replaced before this iteration
        // of the loop ends.
        React([&] {
            if (depth == kMaxDepth || RandomBelow(3) > 0) return;
            ++depth;
            ChangeRandomly();
            --depth;
        });
        for (int step = 0; step < 200 && !HasFailure(); ++step) {
            SCOPED_TRACE(::testing::Message() << "seed " << seed << ", step " << step);
            ChangeRandomly();
            CheckMembers();
        }

        // After the battle, the groups are empty.
        React(nullptr);
        world.InternalDestroy();
        CheckMembers();
        for (const Listener* listener : listeners) EXPECT_EQ(listener->count(), 0);
    }
}

TEST_F(ContextTest, DestroyingAllEntitiesStopsDespiteEndlessCreation) {
    world.CreateEntity().AddComponent<Piece<1>>();
    // `inside` blocks the events that the creation itself raises. Without it, each new entity
    // would create another one recursively, and the call would never return to
    // `DestroyAllEntities`.
    React([this, inside = false]() mutable {
        if (std::exchange(inside, true)) return;
        world.CreateEntity().AddComponent<Piece<1>>();
        inside = false;
    });
    world.DestroyAllEntities();
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("Test: destroying the entities creates new ones again and again"));
}

}  // namespace Quillory
