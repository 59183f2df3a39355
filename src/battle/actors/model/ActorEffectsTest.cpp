#include "battle/UtilState.h"
#include "battle/actors/model/OcclusionCullingComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/model/SpecilContainerComponent.h"
#include "battle/actors/model/XRayList.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/effects/OcclusionMeshRenders.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "protocol/messages/TablesAToF.h"
#include "render/cameras/XRayRendererCollecion.h"

namespace Quillory {

class ActorEffectsTest : public ActorTest {
protected:
    ActorEffectsTest() { content.Add("Test/Spark", "template", R"({"EffectCtrl": {"lifetime": 0.1}})"); }

    static size_t Sparks() { return EffectLevelManager::sharedInstance()->LiveCount("Test/Spark"); }
    /// Adds a wall at z = -4. Returns its portal, which is only open while the wall is see-through.
    static Ref<OcclusionPortal> AddWall() {
        SceneObject& wall = SceneObject::Create("Wall");
        wall.SetLayer(Layers::NameToLayer("Decorate"));
        wall.AddComponent<BoxCollider>().SetBox({0, 0, -4}, {8, 40, 1});
        auto& portal = wall.AddComponent<OcclusionPortal>();
        portal.open = false;
        wall.AddComponent<OcclusionMeshRenders>().occlusionPortal.emplace_back(&portal);
        return &portal;
    }
};

TEST_F(ActorEffectsTest, NewestEffectIsExtendedAtMaximumCount) {
    Enter();
    SpecilContainerComponent& effects = *Spawn(2, kHero, kEnemyCamp).specilContainerComponent();
    // The third effect would exceed the maximum, so the second one lasts for two seconds instead.
    for (const float seconds : {1.0f, 1.0f, 2.0f}) {
        SpecilData& spark = effects.AddSpecilData("Test/Spark");
        spark.position = {seconds, 0, 0};
        spark.lifeTime = seconds;
        spark.MaxCount = 2;
    }
    // These don't exist, and are ignored.
    effects.AddSpecilData("");
    effects.AddSpecilData("Test/Unknown");

    StepFor(0.65f);
    EXPECT_EQ(Sparks(), 2u);
    StepFor(0.65f);
    ASSERT_EQ(Sparks(), 1u) << "only the first spark should have ended";
    EXPECT_EQ(effects.SpecilContainer["Test/Spark"][0].gameObject->GetTransform().Position().x, 1)
        << "the second spark should stay where it is";
    StepFor(1);
    EXPECT_EQ(Sparks(), 0u);
}

TEST_F(ActorEffectsTest, EffectsEndWithTheirActorOrFollowedObject) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, kEnemyCamp);
    GameEntity& other = Spawn(3, kHero, kEnemyCamp);
    // Both effects belong to the hero, but the first one follows the other actor.
    SpecilContainerComponent& effects = *hero.specilContainerComponent();
    SpecilData& spark = effects.AddSpecilData("Test/Spark");
    spark.isFollow = true;
    spark.parent = other.renderTransformComponent()->GetRoot();
    spark.lifeTime = 9;
    EffectCtrl* single = effects.AddSingleEffect("Test/Spark", hero);
    EXPECT_TRUE(single && single == effects.AddSingleEffect("Test/Spark", hero)) << "should only be added once";
    Step(5);
    ASSERT_EQ(Sparks(), 2u);
    EXPECT_NEAR(effects.SpecilContainer["Test/Spark"][0].gameObject->GetTransform().Position().x, 3, 0.01f)
        << "should be at the other actor";
    other.Destroy();
    Step();
    EXPECT_EQ(Sparks(), 1u);
    hero.Destroy();
    EXPECT_EQ(Sparks(), 0u);
}

TEST_F(ActorEffectsTest, EffectOfTwoBuffsStaysUntilBothHaveEnded) {
    PbProtocol::BuffInfos table;
    for (const int32_t id : {1, 2}) table.infos.Add({.tblId = id, .effect_path = "Test/Spark"}).buff_params.Make();
    AddTable(table);
    Enter();
    // This client only shows the effects of buffs for monsters that it controls itself. They have such high indices.
    GameEntity& monster = Spawn(100'000, kHero, kEnemyCamp);
    BuffComponent& buffs = *monster.buffComponent();
    for (const int32_t id : {1, 2}) buffs.AddBuff(id, /*endTimeStamp=*/-1, /*inflictionIndex=*/1, /*level=*/1);
    Step();
    EXPECT_EQ(Sparks(), 1u);
    buffs.AddRemoveBuff(1, 1);
    Step();
    EXPECT_EQ(Sparks(), 1u);
    buffs.AddRemoveBuff(2, 1);
    Step();
    EXPECT_EQ(Sparks(), 0u);
}

TEST_F(ActorEffectsTest, WallIsSeeThroughWhileItHidesPlayer) {
    Enter();
    SceneObject& eye = SceneObject::Create("Camera");
    eye.SetTag(Camera::kMainTag);
    const Camera& camera = eye.AddComponent<Camera>();
    eye.GetTransform().SetPosition({1, 1, -8});
    const Ref<OcclusionPortal> portal = AddWall();
    GameEntity& player = SpawnPlayer();
    Step(4);
    // Walls are always opaque until `openOcclusionCulling` is set.
    EXPECT_FALSE(portal->open);

    // While the wall is see-through, the camera must also draw what is behind it, so it doesn't use occlusion culling.
    SharedWithScripts().openOcclusionCulling = true;
    for (const auto& [cameraZ, isPlayerHidden] : {std::pair{-8.0f, true}, {8.0f, false}, {-8.0f, true}}) {
        eye.GetTransform().SetPosition({1, 1, cameraZ});
        Step(4);
        EXPECT_EQ(portal->open, isPlayerHidden) << cameraZ;
        EXPECT_EQ(camera.useOcclusionCulling, !isPlayerHidden) << cameraZ;
    }
    player.Destroy();
    EXPECT_FALSE(portal->open);
}

TEST_F(ActorEffectsTest, OnlyEnemiesShowThroughWalls) {
    Enter();
    const GameEntity &enemy = Spawn(2, kHero, kEnemyCamp), &ally = Spawn(3, kHero, kOwnCamp);
    Renderer& skin = *enemy.renderTransformComponent()->actorRendererList.at(0);
    AddRenderToXRayList(enemy, skin);
    AddRenderToXRayList(ally, *ally.renderTransformComponent()->actorRendererList.at(0));
    EXPECT_EQ(XRayRendererCollecion::RendererList(), std::vector{Ref(&skin)});
    RemoveRenderFromXRayList(enemy, skin);
    EXPECT_TRUE(XRayRendererCollecion::RendererList().empty());
}

}  // namespace Quillory
