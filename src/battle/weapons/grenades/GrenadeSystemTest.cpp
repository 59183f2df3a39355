#include "battle/ActorHelpers.h"
#include "battle/GameLayers.h"
#include "battle/TimeManager.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "engine/physics/Collider.h"
#include "engine/time/Time.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

/// The player stands at x = 1 and an enemy at x = 10, on a floor.
class GrenadeSystemTest : public ActorTest {
protected:
    /// ID of the enemy.
    static constexpr int kEnemy = 10;

    void SetUp() override {
        content.Add("Test/Spark", "template", R"({"name": "Spark", "EffectCtrl": {}})");
        Enter();
        SceneObject& floor = SceneObject::Create("Floor");
        floor.SetLayer(BattleLayers()._groundLayer);
        floor.AddComponent<BoxCollider>().SetBox({0, -0.5f, 0}, {99, 1, 99});
        player = &SpawnPlayer();
        enemy = &Spawn(kEnemy, kHero, 1);
        mDamage = &Listen<C2BDamageInfoReq>(MSGID_C2BATTLE_DAMAGEINFO_REQ);
    }

    /// Throws a grenade that flies to `to` in a straight line within one second. `fuse` is in seconds.
    GrenadeComponent& Throw(const Vector3& to, float fuse) {
        GameEntity& entity = battle->world().CreateEntity();
        entity.AddComponent<TransformComponent>()->SetTransform("Test/Stand");
        const Vector4 path[] = {{2, 1.5f, 0, 0}, {to.x, to.y, to.z, 1}};
        entity.transformComponent()->SetPosition(path[0].Xyz());
        entity.AddComponent<ParabolaComponent>()->SetCurve(path, 1, 1);
        GrenadeComponent& grenade = *entity.AddComponent<GrenadeComponent>();
        grenade.SetInfoData({.bullet_radius = 3, .damage_inner_radius = 3, .explosion_effect = "Test/Spark"});
        grenade.owner = player;
        grenade.active = true;
        grenade.delayBoomTime = fuse;
        return grenade;
    }

    /// Returns the number of grenades that haven't exploded yet.
    int Left() const { return battle->world().GetGroup(Matcher::AllOf<GrenadeComponent>()).count(); }

    /// Makes another step, and returns the indices of the actors that were hurt since the last call.
    std::vector<int> Hurt() {
        Step();
        std::vector<int> hurt;
        for (const auto& request : std::exchange(*mDamage, {})) {
            for (const DamageData& hit : request.damageList) hurt.push_back(hit.desIndex);
        }
        return hurt;
    }

    /// Returns the positions of the visible explosions.
    static std::vector<Vector3> Blasts() {
        std::vector<Vector3> positions;
        for (const auto* effect : SceneObject::FindObjectsOfType<EffectCtrl>(false))
            positions.push_back(effect->GetTransform().Position());
        return positions;
    }

    GameEntity *player = nullptr, *enemy = nullptr;
    std::vector<C2BDamageInfoReq>* mDamage = nullptr;
};

TEST_F(GrenadeSystemTest, GrenadeExplodesWhenFuseEndsAfterLanding) {
    // The grenade flies for a second (15 steps), and explodes a second after landing. A pause doesn't count.
    Throw({8, 0.1f, 0}, /*fuse=*/1);
    Step(10);
    TimeManager::PauseFightGameClient(true);
    Step(30);
    TimeManager::PauseFightGameClient(false);
    Step(15);
    EXPECT_EQ(Left(), 1);
    EXPECT_THAT(Hurt(), IsEmpty());
    Step(6);
    EXPECT_EQ(Left(), 0);
    EXPECT_THAT(Hurt(), ElementsAre(kEnemy));
    ASSERT_EQ(Blasts().size(), 1u);
    EXPECT_LT(Distance(Blasts()[0], {8, 0, 0}), 0.6f);
}

TEST_F(GrenadeSystemTest, FullDamageUpToInnerPlusNormalRadius) {
    // The enemy, at x = 10, is 2.5 m away from the explosion: outside of the inner radius, but within the sum of both.
    GrenadeComponent& grenade = Throw({7.5f, 0.1f, 0}, /*fuse=*/0.5f);
    grenade.radius = 4;
    grenade.innerRadius = grenade.normalRadius = 1.75f;
    grenade.damageRatio = 0.5f;
    Step(30);
    ASSERT_EQ(mDamage->size(), 1u);
    const DamageData& hit = mDamage->front().damageList[0];
    EXPECT_EQ(hit.part, EActorPartType_Body);
    EXPECT_EQ(hit.powerRatio, 1);
}

TEST_F(GrenadeSystemTest, GrenadeExplodesAtEnemyOrSticksToIt) {
    // The enemy, at x = 10, is in the way of both grenades.
    const Vector3 behindEnemy{14, 1, 0};
    Throw(behindEnemy, /*fuse=*/5);
    Step(12);
    EXPECT_THAT(Hurt(), ElementsAre(kEnemy)) << "should explode immediately";

    GrenadeComponent& sticky = Throw(behindEnemy, /*fuse=*/1);
    sticky.bOnlyTime2Boom = true;
    Step(12);
    EXPECT_EQ(sticky.stickTarget.Get(), enemy);

    // When the fuse ends, the grenade explodes where the enemy is now.
    enemy->transformComponent()->SetPosition({30, 0.2f, 0});
    Step(15);
    EXPECT_EQ(Left(), 0);
    EXPECT_THAT(Hurt(), ElementsAre(kEnemy));
    EXPECT_THAT(Blasts(), ::testing::Contains(::testing::Field(&Vector3::x, ::testing::FloatNear(30, 0.1f))));
}

TEST_F(GrenadeSystemTest, ReloadTriggersGrenadesOneByOne) {
    // After a reload, the first grenade explodes immediately, and another one every half second (7.5 steps).
    WeaponReloadComponent& reload = *player->weaponReloadComponent();
    reload.SetWeaponFlagDatas(/*flag=*/1, /*weaponSkinId=*/0, /*magazine=*/5, /*bResetMagazine=*/true,
                              /*reloadTrigerInterval=*/0.5f);
    for (int32_t serial = 1; serial <= 3; ++serial)
        reload.AddReloadTriggerBullet(serial, *Throw({8, 0.1f, 1}, /*fuse=*/99).GetEntity());
    Step(30);
    reload.TriggerReloadBullets();
    Step(2);
    EXPECT_EQ(Left(), 2);
    Step(4);
    EXPECT_EQ(Left(), 2);
    Step(4);
    EXPECT_EQ(Left(), 1);
    Step(4);
    EXPECT_EQ(Left(), 1);
    Step(4);
    EXPECT_EQ(Left(), 0);
    EXPECT_THAT(Hurt(), ElementsAre(kEnemy, kEnemy, kEnemy));
}

TEST_F(GrenadeSystemTest, GrenadeWithoutOwnerVanishesWithoutExplosion) {
    Throw({8, 0.1f, 0}, 1).owner = nullptr;
    Step();
    EXPECT_EQ(Left(), 0);
    EXPECT_THAT(Hurt(), IsEmpty());
    EXPECT_THAT(Blasts(), IsEmpty());
}

}  // namespace

}  // namespace Quillory
