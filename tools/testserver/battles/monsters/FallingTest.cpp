#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "engine/animation/MeshAnimator.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

class FallingTest : public MonsterBattleTest {
protected:
    /// Adds a ledge four metres above the ground, and next to it the area in which monsters fall.
    static void AddLedge() {
        for (const auto& [layer, centre] :
             {std::pair{"Ground", Vector3{0, 3.5f, -19}}, {"SceneFallingArea", Vector3{0, 3.5f, -17}}}) {
            SceneObject& box = SceneObject::Create("Ledge");
            box.SetLayer(Layers::NameToLayer(layer));
            box.AddComponent<BoxCollider>().SetBox(centre, {4, 1, 4});
        }
    }
    static MonsterFallingStatus StatusOf(const GameEntity& monster) {
        const PVE2MonsterFallingComponent* falling = monster.monsterFallingComponent();
        return falling ? falling->Status : MonsterFallingStatus::None;
    }
    /// Returns the damage that a hit by another monster would do.
    static auto DamageOfHit(const GameEntity& monster) {
        return PVE2GamePlayUtils::ComputeWeaponDamage(/*source=*/SpawnMonster({-5000, 0, 0}), monster,
                                                      /*weaponOrSkillId=*/0,
                                                      /*part=*/0, /*bCollisionDamage=*/false);
    }
};

TEST_F(FallingTest, MonsterFallsOffMarkedEdgeGetsUpAndFollowsAgain) {
    using enum MonsterFallingStatus;
    ASSERT_TRUE(EnterEmptyCave());
    PVE2GamePlayConstant::Get().MonsterUseShaderAnimator = true;
    AddLedge();
    const GameEntity& monster = SpawnMonster({0, 4, -20});
    ASSERT_TRUE(PlayUntil([&] { return StatusOf(monster) == Start; }, 5));
    EXPECT_GT(DamageOfHit(monster), 0) << "should still be walking towards the edge";

    // From the fall until it has got up, the monster can't be hurt.
    for (const auto& [next, clip] :
         {std::pair{FakeFalling, "Falling"}, {FallEnd, "FallingDown"}, {Lying, "FallingDownLoop"}, {GetUp, "GetUp1"}}) {
        ASSERT_TRUE(PlayUntil([&] { return StatusOf(monster) == next; }, 3)) << clip;
        Play(0.2f);
        EXPECT_TRUE(monster.meshAnimatorComponent()->IsPlaying(clip)) << clip;
        EXPECT_EQ(DamageOfHit(monster), 0);
    }

    // The monster is on the ground, and follows the player again.
    ASSERT_TRUE(PlayUntil([&] { return StatusOf(monster) == None; }, 2));
    EXPECT_NEAR(PositionOf(monster).y, 0, 0.4f);
    const auto distanceToPlayer = [&] {
        return Distance(monster.renderTransformComponent()->GetPosition(), PositionOf(LocalPlayer()));
    };
    EXPECT_TRUE(PlayUntil([&] { return distanceToPlayer() < 1; }, 10));
}

TEST_F(FallingTest, GroundStopsMonstersAtHighFrameRate) {
    ASSERT_TRUE(EnterEmptyCave());
    PVE2GamePlayConstant::Get().MonsterUseShaderAnimator = true;
    AddLedge();
    // Five monsters start on the ledge, one after the other. After seven more seconds, all of them have fallen.
    constexpr int kFramesPerSecond = 120;
    // Not a whole number of fixed steps, so that each monster starts in a different phase of a step.
    constexpr int kFramesBetweenMonsters = 53;
    std::vector<EntityRef> monsters;
    for (int i = 0; i < 5; ++i) {
        monsters.push_back(&SpawnMonster({-0.8f + 0.4f * i, 4, -20}));
        RunFrames(kFramesBetweenMonsters, 1.0f / kFramesPerSecond);
    }
    RunFrames(7 * kFramesPerSecond, 1.0f / kFramesPerSecond);
    for (const EntityRef& monster : monsters)
        EXPECT_NEAR(PositionOf(*monster).y, 0, 0.5f) << "should lie or walk on the ground, not below it";
}

TEST_F(FallingTest, DeathClipsWaitForFlinchAndFitTheirTime) {
    ASSERT_TRUE(EnterEmptyCave());
    GameEntity& monster = SpawnMonster({-5000, 0, 0});
    Play(0.2f);
    MeshAnimatorComponent& clips = *monster.meshAnimatorComponent();
    const MeshAnimator& player = *monster.renderTransformComponent()->actorModel->GetComponent<MeshAnimator>();
    // The monster dies while it is flinching. An unknown clip is ignored.
    clips.Play("Hurt1");
    clips.PlayDeadFlyAnimation();
    clips.PlayDirectAnim("Unknown");
    EXPECT_TRUE(clips.IsPlaying("Hurt1"));
    Play(0.4f);
    EXPECT_TRUE(clips.IsPlaying("Falling"));

    ASSERT_TRUE(clips.PlayDeadAnimDirect());
    // The clip "Dead1" takes 0.7 seconds at its usual speed, so it must be played twice as fast to fit into half of
    // this time.
    clips.ScaleDeadAnimSpeed(0.35f);
    clips.Play("Dead1");
    EXPECT_FLOAT_EQ(player.speed, 2);
    clips.Play("Run1");
    EXPECT_EQ(player.speed, 1) << "other clips should have their usual speed";
}

}  // namespace Quillory
