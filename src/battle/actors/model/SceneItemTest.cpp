#include "battle/BattleHelpers.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/TagSceneItemTypeComponent.h"

namespace Quillory {

using namespace PbProtocol;

using SceneItemTest = ActorTest;

TEST_F(SceneItemTest, ShowsConfiguredModelWhilePlayerIsNear) {
    constexpr int32_t kGun = 6;
    actorRows.infos.Add() = {.tblId = kGun,
                             .actor_type = EActorType_SceneItem,
                             .model_path = "Test/Spot",
                             .renderModel_path = "Test/Pedestal"};
    PickUpItemInfos items{.infos = {{.tblId = kGun,
                                     .pick_gfx_size = 3,
                                     .sceneitem_drop_type = weaponDropType,
                                     .sceneitem_Level = 2,
                                     .sceneitem_path = "Test/Gun",
                                     .sceneitem_size = 2}}};
    items.infos[0].sceneitem_offset_Pos.Make().y = 50;
    AddTable(items);
    content.Add("Test/Spot", "template", "{}")
        .Add("Test/Gun", "template", "{}")
        .Add("Test/Pedestal", "template", R"({"children": [
        {"name": "GFXNode", "children": [{"name": "Bottom"}]}, {"name": "AnimationNode", "children": [{"name": "WeaponNode"}]}]})");
    Enter();
    const SceneInfosData hidesFarItems{.scene_path = "Harbour", .trigger_visible_dis = true};
    GetSceneInfo()->sceneInfosData = &hidesFarItems;
    SpawnPlayer();
    // An actor's index is also its x coordinate. Items are hidden if they are more than 30 m from the player (at 1).
    const GameEntity &near = Spawn(30, kGun, kNoCamp), &far = Spawn(32, kGun, kNoCamp);
    StepFor(1.35f);  // The distances are checked once per second.

    const TagSceneItemTypeComponent& item = *near.tagSceneItemTypeComponent();
    const Ref<SceneObject> gun = item.modelObj();
    ASSERT_TRUE(gun);
    EXPECT_EQ(item.SceneItemLv(), 3) << "the table counts the levels of weapons from 0";
    EXPECT_EQ(item.GfxNode->LocalScale(), Vector3::One() * 3) << "the effect below the gun has its own size";
    EXPECT_EQ(gun->GetTransform().LocalPosition(), Vector3(0, 0.5f, 0)) << "the table contains centimetres";
    EXPECT_EQ(gun->GetTransform().LocalScale(), Vector3::One() * 2);
    EXPECT_EQ(gun->Layer(), BattleLayers().SceneItemLayer_);
    EXPECT_EQ(far.tagSceneItemTypeComponent()->modelObj()->Layer(), BattleLayers().PoolItemLayer_);

    const Ref<Transform> node = item.ModelNode;
    battle->DestoryAll();
    EXPECT_EQ(node->ChildCount(), 0u) << "should have removed the gun from the pooled model";
}

}  // namespace Quillory
