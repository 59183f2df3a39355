#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

using namespace PbProtocol;

/// The player faces an enemy, actor 2, which stands still.
class WeaponTreesTest : public SampleBattleTest {
protected:
    /// Health of the enemy after `PlaceEnemy`.
    static constexpr int32_t kFullHealth = 100'000;

    void SetUp() override {
        server.options.puppets = 1;
        ASSERT_TRUE(EnterBattle());
        OperatorControllerNew::Instance().autoFire = OperatorControllerNew::kManualFire;
        Play(1);
    }

    static WeaponComponent& Weapon() { return *LocalPlayer().weaponComponent(); }
    int32_t EnemyHealth() { return Room().Find(2)->Property(PROPERTY_DATA_TYPE_HP); }

    void Equip(int32_t weaponId) {
        const int32_t skin = 3000001 + 100 * weaponId;
        Room().Receive(Room().players[0], MSGID_C2BATTLE_CHANGE_WEAPON_REQ,
                       Encode(C2BattleActorChangeWeaponReq{.weaponSkinId = skin}));
        ASSERT_TRUE(PlayUntil([&] { return LocalPlayer().initialWeaponComponent()->GetSkinId() == skin; }, 2));
        Play(0.3f);
    }

    /// Places the enemy under the crosshair or straight ahead. Gives it so much health that no weapon can kill it
    /// during the test.
    void PlaceEnemy(float distance, bool underCrossHair = true) {
        const Vector3 from = underCrossHair ? Weapon().shootPos : PositionOf(LocalPlayer());
        const Vector3 position = from + LocalPlayer().transformComponent()->GetForward() * distance;
        PlaceEnemyAt(position);
    }

    void PlaceEnemyAt(const Vector3& position) {
        TestServing::Actor& enemy = *Room().Find(2);
        enemy.Place({position.x, 0, position.z}, 270);
        enemy.SetProperty(PROPERTY_DATA_TYPE_HP, kFullHealth);
        Room().SendActor(enemy, EActorInfoParseType_Position);
        Play(0.2f);
    }

    static void Hold(bool held) { Weapon().isTrigger = Weapon().isManualFire = held; }

    /// Returns whether the player's client has last reported damage of this type.
    bool HasReported(EDamageType type) {
        const auto hits =
            Decode<C2BDamageInfoReq>(Room().players[0].lastMessages[MSGID_C2BATTLE_DAMAGEINFO_REQ]).damageList;
        return !hits.empty() && hits[0].damageType == type;
    }

    static bool NothingFlies() {
        for (const Matcher& kind : {Matcher::AllOf<BulletComponent>(), Matcher::AllOf<ParabolaComponent>()}) {
            for (const GameEntity& thing : Battle().world().GetGroup(kind).GetEntities()) {
                if (!thing.HasComponent<DisabledComponent>()) return false;
            }
        }
        return true;
    }
};

TEST_F(WeaponTreesTest, EachWeaponHurtsAndThenStops) {
    struct Case {
        const char* name;
        int32_t weaponId;
        /// Distance of the enemy in metres. Some weapons don't hit what is under the crosshair, but straight ahead.
        float distance;
        bool underCrossHair = true;
    };
    const Case cases[] = {{"Rifle", 1, 8},
                          {"Rocket", 2, 8},
                          {"Flamer", 3, 5},
                          {"Laser", 4, 8},
                          {"Railgun", 5, 8},
                          {"Seeker", 6, 10},
                          {"Wave", 7, 6},
                          {"Bowler", 8, 8, false},
                          {"Blade", 9, 1.3f, false},
                          {"Claws", 10, 1.3f, false},
                          {"Inker", 25, 12.5f, false}};
    for (const auto& [name, weaponId, distance, underCrossHair] : cases) {
        SCOPED_TRACE(name);
        Equip(weaponId);
        PlaceEnemy(distance, underCrossHair);
        const int sentActions = Room().players[0].messageCounts[MSGID_C2BATTLE_ACTION_REQ];
        Hold(true);
        Play(0.5f);
        Hold(false);
        EXPECT_TRUE(PlayUntil([&] { return EnemyHealth() < kFullHealth; }, 3));
        EXPECT_TRUE(PlayUntil([] { return NothingFlies() && !Weapon().isFiring; }, 6));
        EXPECT_GT(Room().players[0].messageCounts[MSGID_C2BATTLE_ACTION_REQ], sentActions);
    }
}

TEST_F(WeaponTreesTest, ScopeMagnifiesUntilPlayerZoomsOut) {
    const Camera& camera = *GetSceneComponent<SceneComponent>()->mainCamera();
    const float view = camera.fieldOfView;
    LocalPlayer().weaponZoomComponent()->SetIsTriggerZoom(true);
    Play(0.5f);
    EXPECT_NEAR(camera.fieldOfView, view / 1.8f, 0.01f) << "the rifle's scope magnifies 1.8 times";
    EXPECT_TRUE(Weapon().enable);
    LocalPlayer().weaponZoomComponent()->SetIsTriggerZoom(false);
    Play(0.5f);
    EXPECT_NEAR(camera.fieldOfView, view, 0.01f);
    EXPECT_TRUE(Weapon().enable);
}

TEST_F(WeaponTreesTest, RifleReloadsAfterLastRounds) {
    WeaponReloadComponent& rounds = *LocalPlayer().weaponReloadComponent();
    rounds.CorrectConsumeBullet(/*curBulletCount=*/2, Weapon().magazine);
    Hold(true);
    ASSERT_TRUE(PlayUntil([&] { return rounds.IsReloading(); }, 2));
    Hold(false);
    ASSERT_TRUE(PlayUntil([&] { return rounds.remainCount() == Weapon().magazine; }, 4));
    EXPECT_EQ(Room().players[0].messageCounts[MSGID_C2BATTLE_CONSUMEBULLET_REQ], 1)
        << "should report both rounds together";
}

TEST_F(WeaponTreesTest, GrenadeLandsWhereAimed) {
    // When the aiming ends, the grenade is thrown to the position that was shown.
    constexpr int32_t kAim = 731;
    ActionV2Component& actions = *LocalPlayer().actionV2Component();
    actions.Add(kAim);
    Play(0.5f);
    const Vector3 landing = actions.GetRuningActionBTsByActionId(kAim)[0]->actionContext.actionPosition;
    PlaceEnemyAt(landing + Vector3::Forward());
    actions.Remove(kAim);
    EXPECT_TRUE(PlayUntil([&] { return EnemyHealth() < kFullHealth; }, 5));
    EXPECT_TRUE(NothingFlies());
}

TEST_F(WeaponTreesTest, FireOfOthersIsOnlyShown) {
    constexpr int32_t kStartFiring = 701, kStopFiring = 702;
    const auto receiveAction = [&](int32_t action) {
        Room().Receive(Room().players[1], MSGID_C2BATTLE_ACTION_REQ,
                       Encode(C2BattleActionReq{.actionTblId = action, .actorIndex = 2}));
        Play(0.5f);
    };
    PlaceEnemy(8);
    receiveAction(kStartFiring);
    EXPECT_TRUE(EntityOf(2).animatorComponent()->GetIsCurrentAnimation("atk", 1));
    receiveAction(kStopFiring);
    EXPECT_FALSE(EntityOf(2).weaponComponent()->isFiring);
    EXPECT_EQ(Room().players[0].messageCounts[MSGID_C2BATTLE_DAMAGEINFO_REQ], 0) << "should not report any damage";
}

TEST_F(WeaponTreesTest, ChargedShotAndComboHaveTheirDamageTypes) {
    constexpr int32_t kLaser = 4, kRailgun = 5;
    PlaceEnemy(8);
    // A charged shot: the player has pressed the fire button a second ago.
    Equip(kRailgun);
    Weapon().pressDownTimeStamp = TimeManager::GetServerTime();
    Play(1);
    Hold(true);
    EXPECT_TRUE(PlayUntil([&] { return HasReported(EDamageType_Charge); }, 1));

    // After 14 attacks, one every 0.14 seconds, the next one is the special hit of the combo.
    Equip(kLaser);
    Hold(true);
    Play(2.2f);
    Hold(false);
    Play(0.3f);
    Hold(true);
    EXPECT_TRUE(PlayUntil([&] { return HasReported(EDamageType_ContinueHit); }, 1));
}

}  // namespace Quillory
