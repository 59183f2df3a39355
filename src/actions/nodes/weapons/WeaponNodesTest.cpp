/*
 * Runs weapon-related action nodes in a small simulated battle and checks what they do to weapons,
 * hits, bullets, effects, the camera and the reports to the server. A test defines its actions
 * from JSON, calls `Enter`, adds fighters and starts an action on one of them. It then advances
 * the battle in fixed steps, and reads components or recorded events. The tests share the table
 * rows `weaponRow`, `skinRow` and `bulletRows` with the fighters, so a row has to be filled before
 * the fighter or bullet that uses it appears. `Start` itself advances the battle by one step,
 * which the step counts below include.
 */
#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/IdComponent.h"
#include "engine/math/Numbers.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;

// The tests call the helpers that define actions before `Enter`, and those that add actors after
// it. `ThrowBall` does both, and calls `Enter` itself.
class WeaponNodesTest : public WeaponNodeTest {
protected:
    // Reduces the hits since the last call to the indices of the actors struck. Repeated hits stay
    // in the list, so a test can check the number of strikes as well as the targets.
    std::vector<int32_t> TakeHitTargets() {
        std::vector<int32_t> indices;
        for (const DamageData& hit : TakeHits()) indices.push_back(hit.desIndex);
        return indices;
    }

    // With 4 of 30 rounds used, 26 remain until a reload is complete.
    static constexpr int32_t kMagazine = 30, kUsed = 4;
    /// Adds a player who has used 4 rounds, but not reported this yet. A reload takes 0.5 s.
    GameEntity& AddPlayerWithUsedRounds() {
        GameEntity& player = AddFighter(1, ActorKind::Local);
        player.weaponReloadComponent()->CorrectConsumeBullet(kMagazine - kUsed, kMagazine);
        // These rounds are still to be reported. The report at the start of a reload is expected
        // to carry this number.
        player.weaponReloadComponent()->CostBulletCount = kUsed;
        return player;
    }
    // `ReloadNode` doesn't set the reload time or its start, but computes the time left from both.
    // They must therefore be set before the action starts: with an old start time, the node could
    // refill the magazine in its first tick.
    void StartReload(GameEntity& player, int32_t reload) {
        player.weaponReloadComponent()->SetReloadTime(0.5f);
        player.weaponReloadComponent()->SetStartReloadTime(Time::Now());
        Start(player, reload);
    }

    /// Defines an action that runs this node for 0.2 s.
    int32_t DefineNode(const std::string& name, const std::string& attribute = {}) {
        // Doubled braces stand for literal ones in the format string. `attribute` is placed inside
        // the braces of the JSON object, so callers pass its members without braces, and an empty
        // text gives an empty object.
        return Define(Format(R"({{"class": "{0}", "durationTime": 200, "attribute": {{{1}}}}})", name, attribute));
    }
    /// Adds values of the weapon to those that `Observe` returns.
    void ObserveWeapon() {
        // The `+` promotes the flag to an integer, so that it is formatted as 0 or 1, which the
        // tests compare as text.
        extraObservers["trigger"] = [](const GameEntity& actor) {
            return Format("{0}", +actor.weaponComponent()->isTrigger);
        };
        extraObservers["manual fire"] = [](const GameEntity& actor) {
            return Format("{0}", +actor.weaponComponent()->isManualFire);
        };
        extraObservers["firing"] = [](const GameEntity& actor) {
            return Format("{0}", +actor.weaponComponent()->isFiring);
        };
        extraObservers["seen"] = [](const GameEntity& actor) {
            return Format("{0}", +actor.initialWeaponComponent()->GetAppearModel());
        };
    }

    /// Defines an action that raises the limit of the weapon's heat. With `addType` 1, `skillParams` contains the
    /// increase for each weapon level. That of level 2 is invalid.
    int32_t DefineHeatRage() {
        // `addType` 1 is `AddHeatType::Skill`. "7x" isn't a number, so `SkillAmount` returns 0 for
        // that entry. `bRevert` makes `OnEnd` take the increase back.
        return Define(R"({"class": "WeaponHeatRageNode", "attribute": {"addType": 1, "bRevert": true}})",
                      R"("maxCountLow": 1, "maxCountHigh": 1)", R"("skillParams": ["5", "7x", "10"])");
    }

    /// Starts a battle in which an actor throws a ball forwards, and aims at a point behind itself.
    const GameEntity& ThrowBall() {
        // Bullet 107 has the type `EBulletType_BOWLING`.
        const int32_t bowl = Define(R"({"class": "CreateBowlingBulletNode", "attribute":
            {"bulletId": 107, "throwAngle": -30, "force": 8, "isAimTarget": true, "skillId": 5, "throwOffset": [0, 1, 1]}})");
        bulletRows.infos[EBulletType_BOWLING].bullet_radius = 0.3f;
        Enter();
        Start(AddFighter(1, ActorKind::Remote), bowl, [](ActionRequestData& request) {
            request.dataMask = ActionMask::Position;
            // The point lies against the direction of the throw. This separates the direction in
            // which the ball faces from the one in which it flies.
            request.actionData.position = {0, 0, -9};
        });
        // An `ASSERT_` macro can't be used here, because it returns without a value and this
        // method has to return a reference.
        EXPECT_EQ(ActiveEntities<BulletComponent>().size(), 1u);
        return *ActiveEntities<BulletComponent>().at(0);
    }

    /// Defines a strike within 3 m.
    int32_t DefineCloseFight(const std::string& attribute) {
        // The text follows a comma in the JSON object, so it must contain at least one member.
        return Define(Format(
            R"({{"class": "CloseFightNode", "durationTime": 1, "attribute": {{"searchRange": 3, {0}}}}})", attribute));
    }
    /// The camera's usual field of view, in degrees.
    static constexpr float kNormalView = 60;

    // The friend and the summon are added with this camp, so it has to match the one that
    // `AddFighter` gives the player by default. Otherwise they would count as enemies.
    static constexpr int32_t kPlayersCamp = 2;
    static constexpr int32_t kFar = 2, kNear = 3, kFriend = 4, kDead = 5, kBehind = 6, kTooFar = 7;
    /// Adds a player whose weapon strikes in every third step, and reaches 3 m. Others stand around the player.
    GameEntity& AddPlayerAmongOthers() {
        weaponRow.shoot_range = 3;
        // The fan reaches 45 degrees to each side. `kFar` stands at 26.6 degrees and a distance of
        // 2.24 m, `kNear` at 33.7 degrees and 1.8 m, so both can be struck.
        weaponRow.fire_angle = 90;
        GameEntity& player = AddFighter(1, ActorKind::Local);
        AddFighter(kFar, ActorKind::Remote, {1, 0, 2});
        AddFighter(kNear, ActorKind::Remote, {-1, 0, 1.5f});
        // The friend and the dead actor are in front of the player and within 3 m, so only their
        // camp and state can exclude them.
        AddFighter(kFriend, ActorKind::Remote, {0, 0, 1}, kPlayersCamp);
        AddFighter(kDead, ActorKind::Remote, {0, 0, 2.4f}).stateComponent()->AddState(State::Dead);
        // At 2 m this actor is within reach, but outside a fan of 90 degrees. Only a search all
        // around finds it.
        AddFighter(kBehind, ActorKind::Remote, {0, 0, -2});
        // The distance is 4.03 m, just over the reach of 3 m, while the direction is well within
        // the fan.
        AddFighter(kTooFar, ActorKind::Remote, {0.5f, 0, 4});
        return player;
    }

    /// Defines an action that marks up to two enemies for 0.3 s, and then fires two volleys at them.
    int32_t DefineLockAndShoot() {
        // The sequence starts shooting when the lock node has ended, so the enemies marked at that
        // time become the targets.
        return Define(R"({"class": "Sequence", "children": [
            {"class": "LockEnemyNode", "durationTime": 300,
             "attribute": {"aimScreenDistance": 200, "lockDistance": 30, "lockCnt": 2, "lockEffectPath": "Test/Spark"}},
            {"class": "SkillShootNode", "attribute": {"bulletId": 105, "skillShootType": 1, "ShootCnt": 2, "shootInterval": 0.19}}]})");
    }
    /// Adds three enemies in front of the player.
    std::vector<GameEntity*> AddEnemiesToLock() {
        std::vector<GameEntity*> enemies;
        for (const int32_t index : {2, 3, 4}) {
            // The enemies stand at x = -1, 0 and 1, 15 m ahead, which is well within the
            // `lockDistance` of 30.
            enemies.push_back(&AddFighter(index, ActorKind::Remote, {index - 3.0f, 0, 15}));
            enemies.back()->AddComponent<RenderTransformComponent>();
            // The search only finds registered actors.
            GetSceneComponent<ActorGroupComponent>()->UpdateGroupData(index, /*id=*/index);
        }
        return enemies;
    }
    // Reads `isLock` without a null check, so each enemy needs the `RenderTransformComponent` that
    // `AddEnemiesToLock` adds.
    static long CountLockedRotations(const std::vector<GameEntity*>& enemies) {
        return std::ranges::count_if(enemies, [](auto* enemy) { return enemy->renderTransformComponent()->isLock; });
    }
};

TEST_F(WeaponNodesTest, ReloadReportsUsedRoundsFirstAndRefillsAtEnd) {
    const int32_t reload = Define(R"({"class": "ReloadNode"})");
    Enter();
    GameEntity& player = AddPlayerWithUsedRounds();
    const WeaponReloadComponent& rounds = *player.weaponReloadComponent();
    StartReload(player, reload);
    // The report must exist before `front` is called, so a failure ends the test here.
    ASSERT_EQ(reports->size(), 1u);
    EXPECT_EQ(reports->front().bulletCount, kUsed);
    EXPECT_TRUE(rounds.IsReloading());
    StepFor(0.35f);
    EXPECT_EQ(rounds.remainCount(), kMagazine - kUsed) << "a reload should take 0.5 s";
    // Now more than 0.5 s have passed since the start, so a tick has called `Reload` and `OnEnd`
    // has cleared the reloading flag.
    StepFor(0.2f);
    EXPECT_EQ(rounds.remainCount(), kMagazine);
    EXPECT_FALSE(rounds.IsReloading());
}

TEST_F(WeaponNodesTest, InterruptedReloadAddsNoRounds) {
    const int32_t reload = Define(R"({"class": "ReloadNode"})");
    // Fires a single shot (type 1).
    const int32_t once = Define(R"({"class": "ShootNode", "attribute": {"type": 1}})");
    Enter();
    GameEntity& player = AddPlayerWithUsedRounds();
    const WeaponReloadComponent& rounds = *player.weaponReloadComponent();
    StartReload(player, reload);
    player.actionV2Component()->RemoveAction(reload, EInterruptType_Force);
    // This is longer than the whole reload, so a refill that continued after the interruption
    // would show up. `OnEnd` only clears the flag, while the rounds are added in `OnTick`.
    StepFor(0.65f);
    EXPECT_FALSE(rounds.IsReloading());
    Start(player, once);
    // 30 - 4 - 1 = 25 rounds: the four used before, and the shot just fired.
    EXPECT_EQ(rounds.remainCount(), kMagazine - kUsed - 1);
    StartReload(player, reload);
    EXPECT_EQ(reports->size(), 2u) << "the rounds used before and after the first reload";
}

TEST_F(WeaponNodesTest, SkillOfBotFiresWhereBotFaces) {
    const int32_t skill =
        Define(Format(R"({{"class": "SkillShootNode", "attribute": {{"bulletId": {0}}}}})", BulletOf(EBulletType_RPG)));
    Enter();
    GameEntity& bot = AddFighter(2, ActorKind::Bot);
    // The camera of the local player looks along z.
    bot.transformComponent()->SetForward(Vector3::Right());
    Start(bot, skill);
    const auto bullets = ActiveEntities<BulletComponent>();
    ASSERT_EQ(bullets.size(), 1u);
    // The bot faces along x and the camera along z, so an x of about 1 shows that the direction
    // came from the bot.
    EXPECT_NEAR(bullets[0]->transformComponent()->GetForward().x, 1, 0.01f);
}

TEST_F(WeaponNodesTest, ForcedFireEndsWithItsNode) {
    const int32_t fire = DefineNode("ForceFireNode");
    const int32_t throwGrenade = DefineNode("ForceFireNode", R"("bGrenade": true)");
    ObserveWeapon();
    Enter();
    ExpectChangesUntilEnd(fire, ActorKind::Remote, {{"trigger", "1"}, {"manual fire", "1"}});
    // With `bGrenade`, `Hold` leaves `isManualFire` alone, so only the trigger is listed. Neither
    // run lists a lasting change, because `OnEnd` lets go of what was held.
    ExpectChangesUntilEnd(throwGrenade, ActorKind::Remote, {{"trigger", "1"}});
}

TEST_F(WeaponNodesTest, WeaponStateIsOnlyRevertedIfConfigured) {
    const int32_t fire = DefineNode("SetWeaponFireNode");
    const int32_t disableAndHide =
        DefineNode("SetWeaponEnableNode", R"("enable": false, "appear": false, "autoRevert_enable": true)");
    ObserveWeapon();
    Enter();
    // `SetWeaponFireNode` writes the same value again in `OnEnd`, so the weapon is still marked as
    // firing afterwards.
    ExpectChangesUntilEnd(fire, ActorKind::Remote, {{"firing", "1"}}, /*lasting=*/{{"firing", "1"}});
    // `autoRevert_enable` enables the weapon again, but `autoRevert_appear` is left at its default
    // of false, so the weapon stays hidden.
    ExpectChangesUntilEnd(disableAndHide, ActorKind::Remote, {{"weapon", "0"}, {"seen", "0"}},
                          /*lasting=*/{{"seen", "0"}});
}

TEST_F(WeaponNodesTest, PlayerKilledDuringSkillStaysDisarmed) {
    const int32_t disarm = DefineNode("SetWeaponEnableNode", R"("enable": false, "autoRevert_enable": true)");
    // Also disables the weapon.
    const int32_t vanish = Define(R"({"class": "Sequence", "children": [
        {"class": "AppearNode", "attribute": {"IsAppear": false, "IsAppear_Recover": false}},
        {"class": "KeepRunningNode", "durationTime": 200},
        {"class": "AppearNode", "attribute": {"IsAppear": true, "IsAppear_Recover": false}}]})");
    Enter();
    for (const int32_t skill : {disarm, vanish}) {
        SCOPED_TRACE(skill);
        // The ID of the action also serves as the index of the actor, which gives each of the two
        // players a different one.
        GameEntity& player = AddFighter(skill, ActorKind::Local);
        player.AddComponent<RenderTransformComponent>();
        Start(player, skill);
        // The player dies after the weapon was disabled, but before the action ends.
        // `SetWeaponEnableNode::OnEnd` then asks for the weapon to be enabled without looking at
        // the state itself, so this also covers the code behind `SetEnabled`.
        player.stateComponent()->AddState(State::Dead);
        StepFor(0.4f);
        EXPECT_EQ(Running(player, skill), 0);
        EXPECT_FALSE(player.weaponComponent()->enable);
    }
}

TEST_F(WeaponNodesTest, SensitivityIsRestoredAtEndOfNode) {
    const int32_t action = DefineNode("SensitivityNode", R"("sensitivity": 0.5)");
    extraObservers["sensitivity"] = [](const GameEntity&) {
        return Format("{0}", OperatorControllerNew::Instance().sensitivityValue);
    };
    Enter();
    ExpectChangesUntilEnd(action, ActorKind::Remote, {{"sensitivity", "0.5"}});
    // The value belongs to a singleton rather than to the actor, so a changed one would outlast
    // the action and its actor.
    EXPECT_EQ(OperatorControllerNew::Instance().sensitivityValue, 1);
}

TEST_F(WeaponNodesTest, DisablingStopsFireExceptRockets) {
    const int32_t disable = Define(R"({"class": "SetWeaponEnableNode", "attribute": {"enable": false}})");
    const int32_t cease = Define(R"({"class": "KeepRunningNode"})");
    Enter();
    /// Adds an actor who is firing a weapon with this type of bullet, and disables the weapon.
    const auto disableFiringWeapon = [&](int32_t index, EBulletType type) -> GameEntity& {
        skinRow.bullet_model = BulletOf(type);  // New fighters receive a weapon with the values of this row.
        GameEntity& actor = AddFighter(index, ActorKind::Remote);
        actor.weaponComponent()->shutShootActionID = cease;  // Starts when the weapon stops firing.
        actor.weaponComponent()->isTrigger = true;
        Start(actor, disable);
        // `SetWeaponEnableNode` requests the action `cease` when it starts. The extra step leaves
        // time for that action to begin.
        Step();
        return actor;
    };
    const GameEntity& rifleman = disableFiringWeapon(1, EBulletType_RAY);
    EXPECT_FALSE(rifleman.weaponComponent()->isTrigger);
    EXPECT_EQ(Running(rifleman, cease), 1);

    const GameEntity& rocketeer = disableFiringWeapon(2, EBulletType_RPG);
    // `OnStart` returns early for bullets of type `EBulletType_RPG`, before it releases the
    // trigger or requests `cease`.
    EXPECT_TRUE(rocketeer.weaponComponent()->isTrigger);
    EXPECT_EQ(Running(rocketeer, cease), 0);
}

TEST_F(WeaponNodesTest, HeatLimitRisesByWeaponLevelUntilEndOfNode) {
    const int32_t rage = DefineHeatRage();
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    auto& heat = *actor.AddComponent<WeaponHeatComponent>();
    heat.maxHeatCnt = 100;
    // Pairs of weapon level and expected limit, starting from 100. Level 0 uses the first entry
    // (+5), level 2 has the invalid one (+0), level 3 the last (+10), and level 9, which is beyond
    // the list, also gets the last.
    for (const auto& [level, limit] : {std::pair{0, 105}, {2, 100}, {3, 110}, {9, 110}}) {
        actor.initialWeaponComponent()->level = level;
        Start(actor, rage);
        EXPECT_EQ(heat.maxHeatCnt, limit) << level;
        actor.actionV2Component()->RemoveAction(rage, EInterruptType_Force);
        EXPECT_EQ(heat.maxHeatCnt, 100);
    }
}

TEST_F(WeaponNodesTest, HeatLimitOfNewWeaponIsNotLowered) {
    const int32_t rage = DefineHeatRage();
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    auto& heat = *actor.AddComponent<WeaponHeatComponent>();
    heat.maxHeatCnt = 100;
    Start(actor, rage);
    // The new weapon brings its own limit, and `weaponSetupCount` no longer matches the one stored
    // by `RaiseLimit`. If the node still subtracted an increase of 5, the limit would become 35.
    heat.SetWeaponInfoDta({.heat_max = 40});
    actor.actionV2Component()->RemoveAction(rage, EInterruptType_Force);
    EXPECT_EQ(heat.maxHeatCnt, 40);
}

TEST_F(WeaponNodesTest, HigherBulletCostEndsWithBattle) {
    const int32_t cost = Define(R"({"class": "ChangeBulletCostNode", "attribute": {"bulletCostCnt": 3}})");
    Enter();
    Start(AddFighter(1, ActorKind::Remote), cost);
    EXPECT_EQ(BattleValues().shootCostBulletCnt, 3);
    // The node ends at once and has no `OnEnd` to undo the cost, so the value holds until the
    // battle is torn down.
    battle->DestoryAll();
    EXPECT_EQ(BattleValues().shootCostBulletCnt, 1);
}

TEST_F(WeaponNodesTest, OnlyInterruptionDropsCharge) {
    const int32_t charge = Define(R"({"class": "ClearChargeDataNode"})");
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    actor.weaponComponent()->chargeState = 2;
    Start(actor, charge);
    // `EInterruptType_None` counts as a regular end, for which `ClearChargeDataNode` returns
    // without touching the weapon.
    actor.actionV2Component()->RemoveAction(charge, EInterruptType_None);
    EXPECT_EQ(actor.weaponComponent()->chargeState, 2);
    Start(actor, charge);
    actor.actionV2Component()->RemoveAction(charge, EInterruptType_Physic);
    EXPECT_EQ(actor.weaponComponent()->chargeState, 0);
}

TEST_F(WeaponNodesTest, SwingHitsLivingEnemiesInFanAtWeaponRate) {
    const int32_t swing = Define(R"({"class": "MeleeAttackNode"})");
    Enter();
    GameEntity& player = AddPlayerAmongOthers();
    // Each press takes one step. The weapon strikes at the first and fourth press, and the next
    // strike would need a seventh.
    for (int press = 0; press < 6; ++press) Start(player, swing);
    EXPECT_THAT(TakeHitTargets(), UnorderedElementsAre(kFar, kNear, kFar, kNear)) << "should strike twice in 6 steps";
}

TEST_F(WeaponNodesTest, SingleAttackHitsNearestEnemyAtWeaponRate) {
    const int32_t nearest = DefineCloseFight(R"("searchAngle": 90, "singleAtk": true)");
    Enter();
    GameEntity& player = AddPlayerAmongOthers();
    for (int press = 0; press < 5; ++press) Start(player, nearest);
    // The friend at 1 m is nearer but spared, so `kNear` at 1.8 m is chosen over `kFar` at 2.24 m.
    // The strikes fall on presses 1 and 4.
    EXPECT_THAT(TakeHitTargets(), ElementsAre(kNear, kNear)) << "should strike twice in 5 steps";
}

TEST_F(WeaponNodesTest, SummonStrikesWithSkillAndInNameOfItsOwner) {
    const int32_t allAround = DefineCloseFight(R"("searchAngle": 360, "bSkllAtk": true, "bControllerDamage": true)");
    Enter();
    GameEntity& player = AddPlayerAmongOthers();
    player.skillComponent()->SetNewSkillId(77, 0, ESkillSlotType_Weapon);
    GameEntity& summon = AddFighter(8, ActorKind::Bot, {}, kPlayersCamp);
    // Links the summon to the player. The expected source and skill 77 both belong to the player,
    // not to the summon that strikes.
    summon.GetComponent<IdComponent>()->ownIndex = ActorIndex(player);
    Start(summon, allAround);
    const auto hits = TakeHits();
    // The summon stands where the player does and searches all around, so it strikes `kFar`,
    // `kNear` and `kBehind`. The last one isn't the farthest: the hits follow the order in which
    // the actors were added.
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[2].srcIndex, ActorIndex(player));
    EXPECT_EQ(hits[2].desIndex, kBehind);
    EXPECT_EQ(hits[2].weaponOrSkillId, 77);
    EXPECT_EQ(hits[2].damageType, EDamageType_Collide);
}

TEST_F(WeaponNodesTest, BarrelCanBeStruckButBallCannot) {
    const int32_t nearest = DefineCloseFight(R"("searchAngle": 90, "singleAtk": true)");
    Enter();
    GameEntity& player = AddPlayerAmongOthers();
    constexpr int32_t kBall = 9, kBarrel = 10;
    const ActorInfosData ball{.actor_type = EActorType_FootBall}, barrel{.actor_type = EActorType_SceneInteractionItem};
    // The ball is the nearest of all at 1 m, and the barrel at 1.2 m is nearer than `kNear`. If
    // the ball counted as a target, it would be struck instead.
    AddFighter(kBall, ActorKind::Remote, {0, 0, 1}).actorDataComponent()->profileData = &ball;
    AddFighter(kBarrel, ActorKind::Remote, {0, 0, 1.2f}).actorDataComponent()->profileData = &barrel;
    Start(player, nearest);
    EXPECT_THAT(TakeHitTargets(), ElementsAre(kBarrel));
}

TEST_F(WeaponNodesTest, HeldAttackDoesNotCatchUpAfterPause) {
    // Both attack as long as their action runs.
    const int32_t held[] = {Define(R"({"class": "MeleeAttackNode", "attribute": {"atkType": 0}})"),
                            Define(R"({"class": "ShootNode"})")};
    Enter();
    weaponRow.shoot_range = 3;
    weaponRow.fire_angle = 90;
    GameEntity& player = AddFighter(1, ActorKind::Local);
    AddFighter(2, ActorKind::Remote, {0, 0, 2});
    for (const int32_t action : held) {
        // One hit every 0.5 s.
        player.weaponComponent()->fireRate = 0.5f;
        Start(player, action);
        StepFor(2);
        // At one hit every 0.5 s, 2 s give four or five hits, depending on how the interval falls
        // on the steps.
        EXPECT_NEAR(TakeHits().size(), 5, 1);

        TimeManager::PauseFightGameClient(true);
        // An attack that made up for the pause would add about 20 hits.
        StepFor(10);
        TimeManager::PauseFightGameClient(false);
        StepFor(2);
        EXPECT_NEAR(TakeHits().size(), 5, 1) << "the 10 s of the pause should not count";
        player.actionV2Component()->RemoveAction(action, EInterruptType_Force);
        // This exceeds the interval of 0.5 s, so the next kind of attack can strike as soon as it
        // starts.
        StepFor(1);
    }
}

TEST_F(WeaponNodesTest, StopCancelsDelayedEffectOfSwing) {
    const int32_t swing = Define(R"({"class": "MeleeAttackNode", "attribute": {"effectDelayTime": 300}})");
    bulletRows.infos[0].bullet_fire_gfx = kEffect;
    skinRow.closefight_model = 100;
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    actor.AddComponent<RenderTransformComponent>();
    // 300 ms (`effectDelayTime`), rounded up to whole steps.
    constexpr int kStepsUntilEffect = 5;
    // The weapon can strike once per second, which is longer than the delay of the effect.
    actor.weaponComponent()->fireRate = 1;
    Start(actor, swing);
    actor.actionV2Component()->RemoveAction(swing, EInterruptType_Force);
    // Goes one step beyond the time at which the effect of the stopped swing would have appeared.
    Step(kStepsUntilEffect + 1);
    // The weapon can't strike again yet, so this action ends without an effect.
    Start(actor, swing);
    // Five steps cover 300 ms, so a step takes at least 60 ms. The last swing comes 18 steps after
    // the first, at least 1.08 s later, so the weapon can strike again.
    Step(10);
    Start(actor, swing);
    Step(kStepsUntilEffect - 1);
    EXPECT_EQ(LiveEffects(), 0u) << "only the last swing should have an effect";
    Step();
    EXPECT_EQ(LiveEffects(), 1u);
    EXPECT_EQ(Running(actor, swing), 0);
}

TEST_F(WeaponNodesTest, ZoomBlocksFireUntilCompleteAndCanBeUndoneAtAnyTime) {
    const int32_t zoom =
        Define(R"({"class": "ZoomNode", "attribute": {"power": 2, "animationTime": 0.3, "cameraDis": 1.5}})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    const CameraHelper& rig = *camera->GetComponent<CameraHelper>();
    // Ends the zoom and checks that the weapon is enabled at once, without waiting for a step. The
    // view needs up to 0.3 s to return, so it is checked after 0.4 s. The exact comparison
    // requires the animation to end on its target value.
    const auto undoZoom = [&] {
        player.actionV2Component()->RemoveAction(zoom, EInterruptType_None);
        EXPECT_TRUE(player.weaponComponent()->enable);
        StepFor(0.4f);
        EXPECT_EQ(camera->fieldOfView, kNormalView);
        EXPECT_EQ(rig.cameraDist, 3) << "the camera should be at its usual distance";
    };

    // End the zoom when it has just begun.
    Start(player, zoom);
    StepFor(0.05f);
    // The camera distance changes at once, while the field of view is still on its way.
    EXPECT_EQ(rig.cameraDist, 1.5f);
    EXPECT_FALSE(player.weaponComponent()->enable);
    EXPECT_NE(camera->fieldOfView, kNormalView / 2);
    undoZoom();

    // End it when it is complete.
    Start(player, zoom);
    StepFor(0.4f);
    EXPECT_EQ(rig.cameraDist, 1.5f);
    EXPECT_TRUE(player.weaponComponent()->enable);
    // A `power` of 2 halves the field of view, from 60 to 30 degrees.
    EXPECT_EQ(camera->fieldOfView, kNormalView / 2);
    undoZoom();
}

TEST_F(WeaponNodesTest, ZoomOfBotOrWithoutPowerLeavesViewAlone) {
    const int32_t zoom = Define(R"({"class": "ZoomNode", "attribute": {"power": 2, "animationTime": 0.3}})");
    const int32_t powerless = Define(R"({"class": "ZoomNode", "attribute": {"cameraDis": 1}})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    // The bot's zoom has a valid `power`, so only the kind of actor can keep it from changing the
    // view.
    Start(AddFighter(2, ActorKind::Bot, {5, 0, 0}), zoom);
    Start(player, powerless);
    StepFor(0.4f);
    EXPECT_EQ(camera->fieldOfView, kNormalView);
}

TEST_F(WeaponNodesTest, StoppedLockReleasesEnemies) {
    const int32_t hunt = DefineLockAndShoot();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    const auto enemies = AddEnemiesToLock();
    Start(player, hunt);
    EXPECT_EQ(LiveEffects(), 2u) << "only two enemies should be marked (`lockCnt`)";
    EXPECT_EQ(CountLockedRotations(enemies), 3) << "the rotation of each enemy in range should be locked";
    player.actionV2Component()->RemoveAction(hunt, EInterruptType_Force);
    // No step lies between the interruption and these checks, so the node has to remove the marks
    // and locks as it ends.
    EXPECT_EQ(LiveEffects(), 0u);
    EXPECT_EQ(CountLockedRotations(enemies), 0);
}

TEST_F(WeaponNodesTest, LockedEnemiesBecomeTargetsOfVolleys) {
    const int32_t hunt = DefineLockAndShoot();
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    const auto enemies = AddEnemiesToLock();
    // Recording must begin before the action starts. `shots` is a reference, so it also shows the
    // events that follow.
    const auto& shots = Watch(Quillory_ECS_GamePlay_Shooting);
    Start(player, hunt);
    // The first enemy leaves the screen, so the other two become the targets.
    enemies[0]->transformComponent()->SetPosition({-20, 0, 15});
    Step();
    EXPECT_EQ(LiveEffects(), 2u);
    EXPECT_EQ(CountLockedRotations(enemies), 2);
    // Six steps have now passed. The lock lasts five, so the first volley is in the air, but not
    // yet the second.
    Step(4);
    std::vector<GameEntity*> targets;
    for (const GameEntity* missile : ActiveEntities<BulletComponent>())
        targets.push_back(missile->bulletComponent()->dest.Get());
    EXPECT_THAT(targets, UnorderedElementsAre(enemies[1], enemies[2]));

    // Two volleys (`ShootCnt`) with one shot per target, and the end of the shooting. A shot at a target starts 0.8 m
    // above the shooter. At first, it intentionally flies along the x axis, and then it follows its target.
    Step(3);
    ASSERT_EQ(shots.size(), 2u * 2 + 1);
    // `shots[3]` is the second shot of the second volley. `enemies[2]` stands at x = 1, which
    // gives (1, 0.8, 0).
    EXPECT_EQ(shots[3].position, Vector3(PositionOf(*enemies[2]).x, 0.8f, 0));
    EXPECT_FALSE(shots[4].bParam);
}

TEST_F(WeaponNodesTest, BallIsThrownAtConfiguredAngle) {
    const GameEntity& ball = ThrowBall();
    const Vector3 velocity = ball.transformComponent()->GetRoot()->Object().GetComponent<Rigidbody>()->Velocity();
    // The ball starts at 8 m/s, 30 degrees upwards. Gravity has already slowed it down.
    constexpr float kAngle = 30 * kDegreesToRadians;
    // 8 m/s at 30 degrees give about 6.93 m/s forwards, which gravity doesn't change, and 4 m/s
    // upwards, which it does. Hence the wider tolerance for y.
    EXPECT_NEAR(velocity.z, 8 * std::cos(kAngle), 0.01f);
    EXPECT_NEAR(velocity.y, 8 * std::sin(kAngle), 0.7f);
    EXPECT_EQ(ball.bulletComponent()->nPVELocalBulletSkillId, 5);
}

TEST_F(WeaponNodesTest, BallRollsForwardAlthoughItFacesBackwards) {
    const GameEntity& ball = ThrowBall();
    // `isAimTarget` turns the ball towards the aim point at z = -9, although it was thrown along
    // z.
    EXPECT_EQ(ball.transformComponent()->GetForward(), Vector3::Back());
    Step(60);
    // At its initial 6.93 m/s the ball would need about 2.9 s for 20 m. The 60 steps last at least
    // 3.6 s, so it may lose some speed, but not stop early.
    EXPECT_GT(PositionOf(ball).z, 20) << "the ball should roll on instead of sliding to a halt";
}

TEST_F(WeaponNodesTest, BarrageIntervalOnlyCountsTicksWithoutBullet) {
    const int32_t barrage = Define(R"({"class": "BOSSCreateBarrageBulletNode", "attribute":
        {"bulletId": 102, "fireCnt": 3, "interval": 0.2, "forwardOffset": [90, 0], "posOffset": [0, 2, 0]}})");
    Enter();
    GameEntity& boss = AddFighter(1, ActorKind::Remote);
    // `Add` is used instead of `Start`, which would advance a step before the loop can check it.
    boss.actionV2Component()->Add(barrage);
    // The interval of 0.2 s is 3 steps long. The step that fires a bullet isn't part of it.
    constexpr int kStepsPerBullet = 1 + 3;
    for (int step = 0; step < 9; ++step) {
        Step();
        // Bullets appear in steps 0, 4 and 8: for example, step 7 gives 1 + 7 / 4 = 2 and step 8
        // gives 3. The loop therefore ends with the step that fires the last one, and the action
        // ends in that step too.
        ASSERT_EQ(ActiveEntities<BulletComponent>().size(), 1u + step / kStepsPerBullet) << step;
    }
    EXPECT_EQ(ActiveEntities<BulletComponent>()[2]->transformComponent()->GetForward(), Vector3::Right())
        << "should fly at 90 degrees to the right (`forwardOffset`)";
    EXPECT_EQ(Running(boss, barrage), 0);
}

}  // namespace Quillory
