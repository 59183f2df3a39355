#include "battle/ActorHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "ecs/world/WorldModule.h"
#include "engine/jobs/Jobs.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

class SamplePartsTest : public MonsterBattleTest {
protected:
    /// IDs of the first and the last part in the sample's tables. Parts are the skills that players collect in the
    /// monster mode.
    static constexpr int32_t kFirstPart = 550001, kAura = 550010;

    static int64_t HealthOfCrowd() {
        int64_t health = 0;
        for (const GameEntity* monster : Monsters())
            health += monster->actorDataComponent()->GetNowProperty(PROPERTY_DATA_TYPE_HP);
        return health;
    }

    /// Gives the player a part at its maximum level, for an unlimited time.
    static void AddPart(int32_t part) {
        constexpr int32_t kUnlimited = -1, kFromPlayer = 1, kMaxLevel = 5;
        LocalPlayer().buffComponent()->AddBuff(part, kUnlimited, kFromPlayer, kMaxLevel);
    }

    /// Adds monsters in a ring around the player.
    static void Surround(int count, float radius) {
        for (int i = 0; i < count; ++i) {
            const float angle = 2 * kPi * static_cast<float>(i) / static_cast<float>(count);
            SpawnMonster(kPlace + Vector3{std::sin(angle), 0, std::cos(angle)} * radius);
        }
    }

    static size_t BulletsInFlight() {
        return Crowd::World().GetGroup(Matcher::AllOf<BulletDamagedRecordComponent>()).count();
    }

    static constexpr Vector3 kPlace{0, 0, -10};
};

TEST_F(SamplePartsTest, EachPartHurtsCrowdAndEndsWithItsBuff) {
    ASSERT_TRUE(EnterEmptyCave());
    for (int32_t part = kFirstPart; part <= kAura; ++part) {
        SCOPED_TRACE(part);
        PlacePlayer(kPlace);
        Surround(/*count=*/14, /*radius=*/4);
        const int64_t health = HealthOfCrowd();
        const Vector3 view = LocalPlayer().forwardComponent()->GetEulerAngle();
        AddPart(part);
        EXPECT_TRUE(PlayUntil([&] { return HealthOfCrowd() < health; }, 3));
        EXPECT_EQ(LocalPlayer().forwardComponent()->GetEulerAngle(), view) << "should not turn the player";

        // Nothing of the part must remain. One hit test always exists: that for monsters that touch the player.
        LocalPlayer().buffComponent()->AddRemoveBuff(part, 1);
        Play(0.3f);
        EXPECT_EQ(BulletsInFlight(), 0);
        EXPECT_EQ(LocalPlayer().actorLocalSkillEffectComponent()->TargetFilters().size(), 1);
        for (GameEntity* monster : Monsters()) monster->Destroy();
    }
}

TEST_F(SamplePartsTest, MonstersHurtOnTouchAndPartsKillThemWithAndWithoutThreads) {
    for (const bool threads : {false, true}) {
        ASSERT_TRUE(EnterEmptyCave());
        Jobs::UseThreads(threads);
        PlacePlayer(kPlace);
        const int32_t health = LocalPlayer().actorDataComponent()->curHp;
        Surround(/*count=*/2, /*radius=*/1.5f);
        EXPECT_TRUE(PlayUntil([&] { return LocalPlayer().actorDataComponent()->curHp < health; }, 5));
        Surround(/*count=*/30, /*radius=*/7);
        for (int32_t part = kFirstPart; part <= kAura; ++part) AddPart(part);
        EXPECT_TRUE(PlayUntil([] { return Monsters().empty(); }, 15));
        EXPECT_GT(BulletsInFlight(), 0) << "the end of the battle should also be tested with bullets in flight";
        ASSERT_TRUE(LeaveBattle());
    }
}

TEST_F(SamplePartsTest, PartsOfTeammateOnlyWorkForTeammate) {
    server.options.puppets = 1;
    constexpr int32_t kTeammate = 2, kMagnet = 550012, kLevel = 1;
    ASSERT_TRUE(EnterEmptyCave());
    PlacePlayer(kPlace);
    // An orb that the player is too far away to collect.
    GameEntity& monster = SpawnMonster({0, 0, 15});
    monster.actorDataComponent()->actorExp = 1;
    PVE2GamePlayUtils::CreateMonsterDropItemItemDirect(monster, &LocalPlayer(), /*posOffset=*/{}, /*scale=*/1,
                                                       /*targetHeight=*/0, /*midWayHeight=*/0.5f, /*midWayLerp=*/0.2f,
                                                       /*flySpeed=*/10);
    for (int32_t part = kFirstPart; part <= kMagnet; ++part)
        Room().AddBuff(*Room().Find(kTeammate), part, /*milliseconds=*/std::nullopt, kLevel);
    Play(4);
    EXPECT_EQ(CollectableItemManager::Instance()->LyingCount(), 1u) << "the teammate's Magnet should not take the orb";
    EXPECT_EQ(BulletsInFlight(), 0);
    for (const GameEntity& actor : Crowd::World().GetGroup(Matcher::AllOf<RenderTransformComponent>()).GetEntities()) {
        EXPECT_TRUE(actor.isLocalPlayer() || Distance(PositionOf(actor), kPlace) > 4) << "the pet should not be here";
    }
    EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
}

}  // namespace

}  // namespace Quillory
