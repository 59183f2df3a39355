#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"
#include "battle/actors/ragdoll/PVEBehaviourFall.h"
#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/crowd/AIMassAgentComponent.h"
#include "battle/crowd/PVE2MassActionComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "engine/physics/Collider.h"
#include "engine/ragdoll/Ragdoll.h"
#include "engine/scene/Layers.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

class MonsterDeathTest : public MonsterBattleTest {
protected:
    static void Kill(const GameEntity& monster) {
        GetSceneComponent<DamageInfoComponent>()->DoHPChangeEffect(/*sourceIndex=*/1, ActorIndex(monster),
                                                                   /*hpChange=*/-1000, /*bChangeByPercent=*/false,
                                                                   /*bShowNum=*/false, /*bSkipClientDeadAction=*/false);
    }
    static float FlashOf(const GameEntity& monster) {
        return monster.renderTransformComponent()->actorRendererList.front()->properties.GetFloat("_FresnalIntensity");
    }
    static Vector3 TrunkPositionOf(const GameEntity& monster) {
        return monster.ragdollComponent()->Controller()->Muscles().front().body->Position();
    }
    static size_t OrbsLying() { return CollectableItemManager::Instance()->LyingCount(); }
    static float DistanceToPlayer(const EntityRef& monster) {
        return Distance(PositionOf(*monster), PositionOf(LocalPlayer()));
    }
    /// Lets the monster flash and slide back, as when the player hits it.
    static void HitBack(const EntityRef& monster) {
        PVE2GamePlayUtils::AddHitEffectAction(/*actionId=*/1, &LocalPlayer(), monster.Get(), /*enablePunchBack=*/true);
    }

    /// Creates a monster that doesn't move.
    static EntityRef SpawnStanding(const Vector3& position) {
        GameEntity& monster = SpawnMonster(position);
        monster.RemoveComponent<AIMassAgentComponent>();
        return &monster;
    }
    static SceneObject& AddWall(const Vector3& centre, const Vector3& size) {
        SceneObject& wall = SceneObject::Create("Wall");
        wall.SetLayer(Layers::NameToLayer("Ground"));
        wall.AddComponent<BoxCollider>().SetBox(centre, size);
        return wall;
    }
    /// Returns the monster at which the player aims automatically, or null.
    static GameEntity* Target() { return LocalPlayer().screenAimingComponent()->pveCacheEnemyTarget.Get(); }
    static bool PlayerFires() { return LocalPlayer().weaponComponent()->isTrigger; }
};

TEST_F(MonsterDeathTest, HitMonsterSlidesBackAndContinuesAndKilledOneDropsOrb) {
    ASSERT_TRUE(EnterEmptyCave());
    // Without ragdolls, a killed monster slides back like one that was only hit.
    PVE2GamePlayConstant::Get().MaxActiveRagdoll = {};
    // Each round ends with the start of a boss fight, which removes a monster that is still reacting to a hit. The
    // second round reuses that monster's entity.
    for (int round = 0; round < 2; ++round) {
        const EntityRef hit = &SpawnMonster({-2, 0, -18}), killed = &SpawnMonster({2, 0, -18});
        Play(0.6f);
        const float hitAt = DistanceToPlayer(hit), killedAt = DistanceToPlayer(killed);
        const size_t orbs = OrbsLying();

        // Both flash and slide back.
        HitBack(hit);
        Kill(*killed);
        ASSERT_TRUE(PlayUntil([&] { return FlashOf(*hit) > 0.8f; }, 0.2f));
        Play(0.4f);
        EXPECT_EQ(FlashOf(*hit), 0);
        EXPECT_FALSE(hit->meshAnimatorComponent()->IsPlaying("Run1"));
        constexpr float kSlide = 1.2f;  // `punch_back_distance` of this monster in ActorInfos.
        EXPECT_NEAR(DistanceToPlayer(hit), hitAt + kSlide, 0.3f);
        EXPECT_NEAR(DistanceToPlayer(killed), killedAt + kSlide, 0.3f);

        // The killed monster disappears and leaves an orb. The other one runs towards the player again.
        Play(1.2f);
        EXPECT_FALSE(killed);
        EXPECT_EQ(OrbsLying(), orbs + 1);
        EXPECT_TRUE(hit->meshAnimatorComponent()->IsPlaying("Run1"));
        EXPECT_LT(DistanceToPlayer(hit), hitAt);

        // Hit it again, and start a boss fight (which is reported twice).
        HitBack(hit);
        for (int notice = 0; notice < 2; ++notice) PVE2GamePlayUtils::SetBossFightState(*SceneEntity());
        EXPECT_EQ(OrbsLying(), orbs + 2) << "the removed monster should leave its orb";
        Play(0.2f);
        EXPECT_FALSE(hit);
        EXPECT_TRUE(GetSceneComponent<PVE2MassActionComponent>()->HitEffectMonsterList.empty());
    }
}

TEST_F(MonsterDeathTest, RagdollRecoversFromPunchAndReturnsToPoolAfterDeath) {
    ASSERT_TRUE(EnterEmptyCave());
    const EntityRef monster = &SpawnMonster({0, 0, -16});
    Play(0.2f);
    RagdollComponent& ragdoll = *monster->ragdollComponent();
    ASSERT_TRUE(ragdoll.SetUp(PositionOf(*monster), {}));
    const Vector3 stood = TrunkPositionOf(*monster);

    // A punch pushes the body to the left for half a second. Then the monster returns to its pose.
    ragdoll.ActivePunchbackRagdoll(Vector3::Left(), /*force=*/600, /*duration=*/0.5f, /*unpin=*/0.9f,
                                   /*resetTime=*/0.1f);
    EXPECT_TRUE(PlayUntil([&] { return TrunkPositionOf(*monster).x < stood.x - 0.1f; }, 0.6f));
    ASSERT_TRUE(PlayUntil([&] { return !ragdoll.InRagdollSim(); }, 1));
    const Ref<Ragdoll> body = ragdoll.Controller();

    // The dead monster flies up and back, lands, sinks into the ground and disappears.
    Kill(*monster);
    ASSERT_TRUE(PlayUntil([&] { return ragdoll.State() == RagdollState::DeadFly; }, 0.3f));
    EXPECT_EQ(ragdoll.Controller(), body.Get());
    EXPECT_EQ(OrbsLying(), 1u);
    ASSERT_TRUE(PlayUntil([&] { return TrunkPositionOf(*monster).y > 1; }, 1));
    ASSERT_TRUE(PlayUntil([&] { return !body->Enabled(); }, 2));
    EXPECT_LT(TrunkPositionOf(*monster).z, stood.z - 2);
    ASSERT_TRUE(PlayUntil([&] { return !ragdoll.Controller(); }, 1));
    EXPECT_LT(body->TargetRoot()->Position().y, -0.8f);
    ASSERT_TRUE(PlayUntil([&] { return !monster; }, 2));

    // The next monster can use the ragdoll.
    const GameEntity& next = SpawnMonster({0, 0, -16});
    Play(0.2f);
    ASSERT_TRUE(next.ragdollComponent()->SetUp({0, 0, -16}, {}));
    EXPECT_EQ(next.ragdollComponent()->Controller(), body.Get());
}

TEST_F(MonsterDeathTest, MonsterLosesControlOfRagdollTakenByPool) {
    ASSERT_TRUE(EnterEmptyCave());
    GameEntity &first = SpawnMonster({0, 0, -16}), &second = SpawnMonster({2, 0, -16});
    Play(0.2f);
    ASSERT_TRUE(first.ragdollComponent()->SetUp({0, 0, -16}, {}));
    const Ref<Ragdoll> body = first.ragdollComponent()->Controller();
    GetSceneComponent<PVE2SceneRagdollPoolComponent>()->ForceClearPool();
    ASSERT_TRUE(second.ragdollComponent()->SetUp({2, 0, -16}, {}));
    first.Destroy();
    EXPECT_EQ(second.ragdollComponent()->Controller(), body.Get());
    EXPECT_TRUE(body->IsActiveAndEnabled());
}

TEST_F(MonsterDeathTest, RagdollFallsOffLedgeAndGetsUp) {
    ASSERT_TRUE(EnterEmptyCave());
    GameEntity& monster = SpawnMonster({2, 0, -16});
    Play(0.2f);
    RagdollComponent& ragdoll = *monster.ragdollComponent();
    ASSERT_TRUE(ragdoll.SetUp({2, 1, -16}, {}));
    const Ref<Ragdoll> body = ragdoll.Controller();
    auto& fall = body->GetTransform().Parent()->Object().AddComponent<PVEBehaviourFall>();
    fall.SetEnabled(false);
    fall.raycastLayers = Layers::Mask({"Ground"});
    fall.canEnd = true;
    fall.onEnd.switchToBehaviour = "BehaviourPuppet";

    auto& falling = *monster.AddComponent<PVE2MonsterFallingComponent>();
    EXPECT_FALSE(ragdoll.ActiveFaillingRagdoll(falling)) << "should need a deeper drop ahead";
    ASSERT_TRUE(ragdoll.SetUp({-14, 3, -6}, {}));
    ASSERT_TRUE(ragdoll.ActiveFaillingRagdoll(falling));
    ASSERT_TRUE(PlayUntil([&] { return ragdoll.State() == RagdollState::None; }, 12));
    EXPECT_FALSE(body->IsActiveAndEnabled());
    EXPECT_NEAR(PositionOf(monster).y, 0, 0.6f);
}

TEST_F(MonsterDeathTest, PlayerShootsNearestVisibleMonsterUntilNoneIsLeft) {
    ASSERT_TRUE(EnterEmptyCave());
    const Vector3 player{8, 0, -6};
    PlacePlayer(player);
    Play(0.5f);
    // The player looks along z. Monsters behind the player, far to the side or behind a wall aren't targets.
    SceneObject& wall = AddWall(/*centre=*/player + Vector3{1.6f, 1, 4}, /*size=*/{1.6f, 2, 0.2f});
    const EntityRef behind = SpawnStanding(player + Vector3{0, 0, -2}),
                    aside = SpawnStanding(player + Vector3{4, 0, 1}), hidden = SpawnStanding(player + Vector3{2, 0, 5});
    const EntityRef near = SpawnStanding(player + Vector3{0, 0, 7}), far = SpawnStanding(player + Vector3{-1, 0, 11});
    Play(0.2f);

    LetPlayerFire();
    for (const EntityRef& next : {near, far}) {
        ASSERT_TRUE(PlayUntil([&] { return Target() && !HasState(*Target(), State::Dead); }, 1));
        EXPECT_EQ(Target(), next.Get());
        EXPECT_TRUE(PlayerFires());
        ASSERT_TRUE(PlayUntil([&] { return HasState(*next, State::Dead); }, 3));
    }
    ASSERT_TRUE(PlayUntil([] { return !Target() && !PlayerFires(); }, 0.5f));
    for (const EntityRef& spared : {behind, aside, hidden}) EXPECT_FALSE(HasState(*spared, State::Dead));

    // Without the wall, there is another target. The player stops firing when all monsters are gone.
    wall.Destroy();
    ASSERT_TRUE(PlayUntil([&] { return Target() == hidden.Get(); }, 0.5f));
    for (GameEntity* monster : Monsters()) monster->Destroy();
    EXPECT_TRUE(PlayUntil([] { return !PlayerFires(); }, 0.5f));
}

TEST_F(MonsterDeathTest, MonsterReusingEntityOfNearestTargetIsNotShot) {
    ASSERT_TRUE(EnterEmptyCave());
    PlacePlayer({8, 0, -6});
    Play(0.5f);
    const EntityRef nearest = SpawnStanding({8, 0, 0}), next = SpawnStanding({8, 0, 1});
    Play(0.2f);
    LetPlayerFire();
    // Wait for the search for a target, which starts with the next fixed step and takes another frame.
    for (const double step = Time::FixedNow(); Time::FixedNow() == step;) Play(1.0f / 30);
    ASSERT_EQ(Target(), nullptr) << "the search should still be running";

    // Destroy the nearest monster during the search. A new one behind the player reuses its entity.
    nearest->Destroy();
    const EntityRef successor = SpawnStanding({8, 0, -7});
    ASSERT_TRUE(PlayUntil([] { return Target() != nullptr; }, 1));
    EXPECT_EQ(Target(), next.Get());
    ASSERT_TRUE(PlayUntil([] { return !Target() && !PlayerFires(); }, 4));
    EXPECT_FALSE(HasState(*successor, State::Dead));
}

}  // namespace Quillory
