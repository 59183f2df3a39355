#include "actions/nodes/testing/WeaponNodeTest.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponChargeComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "battle/weapons/WeaponMeleeComponent.h"
#include "battle/weapons/WeaponModels.h"
#include "core/events/EventDefine.h"
#include "engine/render/materials/Material.h"
#include "engine/time/Time.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

namespace {

class WeaponFeaturesTest : public WeaponNodeTest {
protected:
    /// Actions that run until they are stopped. The end of a charge always starts the action `kChargeEnd`.
    static constexpr int32_t kPlain = 900, kSpecial = 901, kChargeEnd = 151;

    void SetUp() override {
        for (const int32_t id : {kPlain, kSpecial, kChargeEnd})
            DefineAs(id, R"({"class": "KeepRunningNode", "durationTime": 60000})");
        Enter();
        player = &AddFighter(1, ActorKind::Local);
        player->AddComponent<ForwardComponent>();
        weapon = player->weaponComponent();
        weapon->shootActionID = kPlain;
    }

    GameEntity* player = nullptr;
    WeaponComponent* weapon = nullptr;
};

TEST_F(WeaponFeaturesTest, FullyChargedBlowRunsSpecialAction) {
    weapon->chargeShootActionID = kSpecial;
    weapon->chargeTimeMax = 0.5f;
    WeaponMeleeComponent& melee = *player->AddComponent<WeaponMeleeComponent>();
    const auto& events = Watch(Quillory_ECS_UI_MeleeCharge);
    for (const auto& [held, action] : {std::pair{0.1, kPlain}, {0.6, kSpecial}}) {
        melee.isCharge = true;
        melee.pressDown = Time::Now() - held;
        melee.pressUp = Time::Now();
        EXPECT_EQ(Running(*player, action), 0);
        Step(5);
        EXPECT_EQ(Running(*player, action), 1);
    }
    EXPECT_EQ(Running(*player, kChargeEnd), 1);
    EXPECT_EQ(events.size(), 2u) << "each blow should end its charge";
}

TEST_F(WeaponFeaturesTest, ChargeActionRunsUntilRelease) {
    WeaponChargeComponent& charge = *player->AddComponent<WeaponChargeComponent>();
    charge.SetChargeActionID(kSpecial);
    charge.SetChargeTime(1);
    charge.SetIsTriggerCharging(true);
    Step(3);
    EXPECT_EQ(Running(*player, kSpecial), 1);
    charge.SetIsTriggerCharging(false);
    Step();
    EXPECT_EQ(Running(*player, kSpecial), 0);
}

TEST_F(WeaponFeaturesTest, SpecialHitIsReadyForOneAttackAfterThree) {
    WeaponContinueHitComponent& combo = *player->weaponContinueHitComponent();
    combo.continueHitCnt = 3;
    combo.hitEffectActionId = kSpecial;
    std::vector<int32_t> due;
    for (int attack = 0; attack < 7; ++attack) {
        combo.AddShootCnt();
        Step(2);
        due.push_back(Running(*player, kSpecial));
    }
    // After three attacks, the special hit is ready. The fourth attack uses it, and three more are needed for the next.
    EXPECT_THAT(due, ::testing::ElementsAre(0, 0, 1, 0, 0, 0, 1));
}

TEST_F(WeaponFeaturesTest, EndOfHeatLockDoesNotArmDeadActor) {
    auto& heat = *player->AddComponent<WeaponHeatComponent>();
    for (const bool dies : {false, true}) {
        // The weapon is too hot, and therefore disabled for a second (15 steps).
        heat.needCal = heat.bOverHeat = true;
        heat.dizzyTime = 1;
        weapon->enable = false;
        if (dies) player->stateComponent()->AddState(State::Dead);
        Step(20);
        EXPECT_FALSE(heat.bOverHeat);
        EXPECT_EQ(weapon->enable, !dies);
    }
}

TEST_F(WeaponFeaturesTest, UnknownSkinKeepsOldWeapon) {
    constexpr int32_t kUnknownSkin = 7, kInvalidFlag = 9, kDefaultFlag = 1;
    InitialWeaponComponent& loadout = *player->initialWeaponComponent();
    loadout.SetData({.weaponSkinId = kUnknownSkin, .weaponFlag = kInvalidFlag});
    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(loadout.GetWeaponInfosData(), &weaponRow);
    EXPECT_EQ(loadout.GetFlag(), kDefaultFlag);
    EXPECT_FALSE(loadout.GetIsWeaponChange());
}

TEST_F(WeaponFeaturesTest, DamageOfSkillIsLoggedOnce) {
    InitialWeaponComponent& loadout = *player->initialWeaponComponent();
    loadout.AddSkillDamageStat(/*id=*/5, /*damage=*/30);
    TakeLog();
    loadout.PrintSkillDPSStat(/*elapsedTime=*/2);
    loadout.PrintSkillDPSStat(/*elapsedTime=*/2);
    EXPECT_THAT(TakeLog(), ::testing::ElementsAre("DPS 5: 15.0"));
}

TEST_F(WeaponFeaturesTest, LowDetailAppliesToAllMaterialsOfShader) {
    const Material one(std::string("Quillory/Lit")), other(std::string("Quillory/Lit"));
    SetShaderLOD(nullptr);
    SetShaderLOD(&one);
    // Reset `maximumLOD`, because all tests share the built-in shaders.
    EXPECT_EQ(std::exchange(other.GetShader()->maximumLOD, Shader::kAnyDetail), 100);
}

}  // namespace

}  // namespace Quillory
