#include "battle/weapons/bullets/BulletPool.h"

#include "battle/BattleServices.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/movement/GameEntityMap.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/testing/BattleTest.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "ecs/world/DisabledComponent.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;

class BulletPoolTest : public BattleTest {
protected:
    void SetUp() override {
        BulletInfosData bullet{
            .tblId = kBullet, .model_path = "GFX/Bullet", .bullet_speed = kSpeed, .preload_count = kPreloaded};
        bullet.bullet_fire_gfx = "GFX/Flash";
        bullet.bullet_radius = kRadius;
        AddTable(BulletInfos{.infos = {bullet,
                                       {.tblId = kWithoutModel, .model_path = "GFX/Missing", .preload_count = 1},
                                       {.tblId = kNeverPooled, .model_path = "GFX/Bullet", .preload_count = 3}}});
        content.Bundle("gfx.vessand")
            .Add("GFX/Bullet", "template",
                 R"({"name": "Bullet", "components": [{"class": "EffectCtrl", "lifetime": 0.5}]})")
            .Add("Model/Hero", "template",
                 R"({"name": "Hero", "children": [{"name": "Middle", "position": [0, 1, 0]}]})");
        StartManagers();
        StartBattle();
        info = Manager::Get<ProfileManager>()->GetBulletInfosDataByID(kBullet);
    }

    GameEntity& AddHero(const Vector3& position) {
        GameEntity& hero = battle->world().CreateEntity();
        auto& transform = *hero.AddComponent<TransformComponent>();
        transform.SetTransform("Model/Hero");
        transform.SetPosition(position);
        return hero;
    }
    /// Returns the number of bullets, including those in the pool.
    int Bullets() { return battle->world().GetGroup(Matcher::AllOf<BulletComponent>()).count(); }

    /// Bullets with the ID 11 are only created when they are fired.
    static constexpr int32_t kBullet = 1, kWithoutModel = 2, kWithoutRow = 3, kNeverPooled = 11;
    // Values of `kBullet`.
    static constexpr int32_t kPreloaded = 3;
    static constexpr float kSpeed = 30, kRadius = 0.25f;

    /// The table row of `kBullet`.
    const BulletInfosData* info = nullptr;
};

TEST_F(BulletPoolTest, PoolCreatesBulletsInAdvance) {
    // The number of bullets comes from the table row, not from the counts in this list.
    InitBulletPool({{kBullet, 0}, {kWithoutModel, 0}, {kWithoutRow, 0}, {kNeverPooled, 0}});
    EXPECT_THAT(TakeErrors(), ElementsAre("not find :GFX/Missing", "Bullet 3 not exist!!!"));
    EXPECT_THAT(TakeWarnings(), ElementsAre("Bullet 2 , GFX/Missing not found!!!", "Bullet 2 EntityCreate Failed!!!"));
    EXPECT_EQ(Bullets(), kPreloaded);
    InitBulletPool({{kBullet, 0}});
    EXPECT_EQ(Bullets(), kPreloaded) << "a second call should only fill missing pools";

    for (int i = 0; i < kPreloaded; ++i) CreateButtle(*info, nullptr);
    EXPECT_EQ(Bullets(), kPreloaded) << "should use the bullets in the pool";
    CreateButtle(*info, nullptr);
    EXPECT_EQ(Bullets(), kPreloaded + 1);
}

TEST_F(BulletPoolTest, ReleasedBulletIsResetAndReusedOnce) {
    GameEntity &first = AddHero({}), &second = AddHero({});
    GameEntity* shot = CreateButtle(*info, &first);
    BulletComponent& bullet = *shot->bulletComponent();
    EXPECT_FALSE(shot->HasComponent<DisabledComponent>());
    EXPECT_EQ(bullet.speed, kSpeed);
    bullet.doDamageEntitiesIndex = {5};
    bullet.CreatMark = false;
    bullet.damagePart = EActorPartType_Head;

    ReleaseButtle(shot);
    ReleaseButtle(shot);
    EXPECT_TRUE(shot->HasComponent<DisabledComponent>());
    EXPECT_EQ(CreateButtle(*info, &second), shot);
    EXPECT_NE(CreateButtle(*info, &second), shot) << "a bullet that was released twice should only be reused once";
    EXPECT_THAT(bullet.doDamageEntitiesIndex, ::testing::IsEmpty());
    EXPECT_TRUE(bullet.CreatMark);
    EXPECT_EQ(bullet.damagePart, EActorPartType_None);
    EXPECT_EQ(bullet.owner, &second);
}

TEST_F(BulletPoolTest, BulletsDontOutliveTheirBattle) {
    InitBulletPool({{kBullet, 0}});
    ReleaseButtle(CreateButtle(*info, nullptr));
    battle->DestoryAll();
    StartBattle();
    EXPECT_EQ(Bullets(), 0);
    EXPECT_NE(CreateButtle(*info, nullptr), nullptr);
}

TEST_F(BulletPoolTest, BulletFliesFromMuzzleToTarget) {
    GameEntity &shooter = AddHero({}), &target = AddHero({0, 0, 10});
    const BulletShot shot{.shootPos = {0, 1, 0}, .indexNum = 1, .realSerialNum = 8};
    const GameEntity& entity = *CreateBullet(*info, &shooter, target, shot);
    EXPECT_EQ(entity.transformComponent()->GetForward(), Vector3::Forward());
    EXPECT_EQ(entity.transformComponent()->GetPosition(), Vector3(0, 1, 0));
    const BulletComponent& bullet = *entity.bulletComponent();
    EXPECT_EQ(bullet.dest, &target);
    EXPECT_EQ(bullet.serialNum, 8);
    EXPECT_TRUE(bullet.active);
    EXPECT_EQ(bullet.timeMark, 0.5f) << "should be the `lifetime` of the effect on the model";
}

TEST_F(BulletPoolTest, HeightDeterminesWhichPartIsHit) {
    GameEntity &shooter = AddHero({}), &target = AddHero({0, 0, 10});
    const auto partAt = [&](float height, GameEntity* hit) {
        const BulletShot shot{.shootPos = {0, height, 0}, .indexNum = 1};
        const BulletComponent& bullet = *CreateBullet(*info, &shooter, {0, height, 10}, shot, hit)->bulletComponent();
        EXPECT_EQ(bullet.distance, 10);
        return bullet.damagePart;
    };
    EXPECT_EQ(partAt(0.5f, &target), EActorPartType_Body);
    EXPECT_EQ(partAt(0.51f, &target), EActorPartType_Head) << "the head starts 0.5 m above the feet";
    EXPECT_EQ(partAt(0.51f, nullptr), EActorPartType_None) << "without a target, there is no part to hit";
}

TEST_F(BulletPoolTest, OnlyFirstBulletOfVolleyHasMuzzleFlash) {
    std::vector<std::string> effects;
    Runtime::State<BattleServices>().addEffect = [&](const std::string& path, auto&...) { effects.push_back(path); };
    GameEntity &shooter = AddHero({}), &target = AddHero({0, 0, 10});
    CreateBullet(*info, &shooter, target, {.shootPos = {0, 1, 0}, .indexNum = 1});
    EXPECT_THAT(effects, ElementsAre("GFX/Flash"));
    CreateBullet(*info, &shooter, {0, 1, 10}, {.shootPos = {0, 1, 0}, .indexNum = 2}, &target);
    EXPECT_EQ(effects.size(), 1u);
}

TEST_F(BulletPoolTest, UpgradesOnlyChangeLocalPlayersBullets) {
    GameEntity& shooter = AddHero({});
    auto& actor = *shooter.AddComponent<ActorDataComponent>();
    // These properties are factors in ten-thousandths: 1.5 and 2.
    actor.UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_Bullet_Speed, 15000);
    actor.UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE, 20000);
    EXPECT_EQ(CreateButtle(*info, &shooter)->bulletComponent()->speed, kSpeed)
        << "upgrades should only change the local player's bullets";
    shooter.AddComponent<InputComponent>();
    const auto& bullet = *CreateButtle(*info, &shooter)->bulletComponent();
    EXPECT_EQ(bullet.speed, kSpeed * 1.5f);
    EXPECT_EQ(bullet.radius, kRadius * 2);
}

TEST_F(BulletPoolTest, InvalidPositionAndDirectionAreIgnored) {
    const Vector3 position{1, 2, 3};
    auto& transform = *AddHero(position).transformComponent();
    EXPECT_EQ(transform.MiddleNode()->Position(), position + Vector3::Up());
    transform.SetPosition({NAN, 0, 0});
    EXPECT_EQ(transform.GetPosition(), position);
    transform.SetForward({0.001f, 0, 0});
    EXPECT_EQ(transform.GetForward(), Vector3::Forward()) << "should ignore a direction that is too short";
}

TEST_F(BulletPoolTest, ModelKnowsItsEntityAndReturnsToPool) {
    GameEntity& hero = AddHero({});
    SceneObject& model = hero.transformComponent()->GetRoot()->Object();
    EXPECT_EQ(model.GetComponent<GameEntityMap>()->entity(), &hero);
    hero.Destroy();
    EXPECT_EQ(model.GetComponent<GameEntityMap>()->entity(), nullptr);
    auto& next = *AddHero({}).transformComponent();
    EXPECT_EQ(next.GetRoot(), &model.GetTransform());

    // The model also returns to the pool if it is replaced by another one.
    next.SetTransform(SceneObject::Create("Platform"));
    EXPECT_EQ(AddHero({}).transformComponent()->GetRoot(), &model.GetTransform());
}

TEST_F(BulletPoolTest, BulletWithoutShooterIsPooled) {
    GameEntity* bullet = CreateButtle(*info, nullptr);
    EXPECT_FALSE(bullet->HasComponent<DisabledComponent>());
    ReleaseButtle(bullet);
    EXPECT_EQ(CreateButtle(*info, nullptr), bullet);
}

}  // namespace Quillory
