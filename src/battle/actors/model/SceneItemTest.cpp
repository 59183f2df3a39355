/*
 * Runs gun items through a whole battle and checks their look, their visibility by distance and
 * what remains after they are destroyed. The fixture's constructor must fill the tables and asset
 * templates first. Each test then calls `Enter` and creates its items with `SpawnGun`, which reads
 * those rows through the id `kGun`.
 */
#include "battle/BattleHelpers.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/TagSceneItemTypeComponent.h"

namespace Quillory {

using namespace PbProtocol;

/// Spawns items of the type `kGun`, which show a gun on a pedestal.
class SceneItemTest : public ActorTest {
protected:
    static constexpr int32_t kGun = 6, kLevelInTable = 2, kHeightInCentimetres = 50;
    // The two sizes differ from each other and from 1, so a test fails if they are swapped or
    // ignored.
    static constexpr float kGunSize = 2, kEffectSize = 3;

    SceneItemTest() {
        actorRows.infos.Add() = {.tblId = kGun,
                                 .actor_type = EActorType_SceneItem,
                                 .model_path = "Test/Spot",
                                 .renderModel_path = "Test/Pedestal"};
        PickUpItemInfos items{.infos = {{.tblId = kGun,
                                         .pick_gfx_size = kEffectSize,
                                         .sceneitem_drop_type = weaponDropType,
                                         .sceneitem_Level = kLevelInTable,
                                         .sceneitem_path = "Test/Gun",
                                         .sceneitem_size = kGunSize}}};
        items.infos[0].sceneitem_offset_Pos.Make().y = kHeightInCentimetres;
        AddTable(items);
        content.Add("Test/Spot", "template", "{}")
            .Add("Test/Gun", "template", "{}")
            .Add("Test/Pedestal", "template", R"({"children": [
                {"name": "GFXNode", "children": [{"name": "Bottom"}]},
                {"name": "AnimationNode", "children": [{"name": "WeaponNode"}]}]})");
    }

    const TagSceneItemTypeComponent& SpawnGun(int32_t index) {
        return *Spawn(index, kGun, kNoCamp).tagSceneItemTypeComponent();
    }
};

TEST_F(SceneItemTest, ShowsModelAsConfiguredInTable) {
    Enter();
    const TagSceneItemTypeComponent& item = SpawnGun(30);
    const Ref<SceneObject> gun = item.modelObj();
    ASSERT_TRUE(gun);
    EXPECT_EQ(item.SceneItemLv(), kLevelInTable + 1) << "the table counts the levels of weapons from 0";
    EXPECT_EQ(item.GfxNode->LocalScale(), Vector3::One() * kEffectSize);
    // The table stores centimetres: 50 becomes 0.5 m. This literal must change together with
    // `kHeightInCentimetres`.
    EXPECT_EQ(gun->GetTransform().LocalPosition(), Vector3(0, 0.5f, 0));
    EXPECT_EQ(gun->GetTransform().LocalScale(), Vector3::One() * kGunSize);
}

TEST_F(SceneItemTest, HidesItemsFarFromPlayer) {
    Enter();
    const SceneInfosData hidesFarItems{.scene_path = "Harbour", .trigger_visible_dis = true};
    // The scene info only gets a pointer, so `hidesFarItems` has to outlive the steps below.
    GetSceneInfo()->sceneInfosData = &hidesFarItems;
    // An actor's index is also its x coordinate. Items are hidden if they are more than 30 m from the player.
    SpawnPlayer(1);
    // With the player at x = 1, the items are 29 m and 31 m away, one on each side of the limit.
    const TagSceneItemTypeComponent &near = SpawnGun(30), &far = SpawnGun(32);
    StepFor(1.35f);  // The distances are checked once per second.
    EXPECT_EQ(near.modelObj()->Layer(), BattleLayers().SceneItemLayer_);
    EXPECT_EQ(far.modelObj()->Layer(), BattleLayers().PoolItemLayer_);
}

TEST_F(SceneItemTest, PooledPedestalKeepsNoGun) {
    Enter();
    // Keep the node itself, because the item can't be asked for it after `DestoryAll`.
    const Ref<Transform> node = SpawnGun(30).ModelNode;
    EXPECT_EQ(node->ChildCount(), 1u);
    battle->DestoryAll();
    // A gun left here would appear on the next item that takes this pedestal from the pool.
    EXPECT_EQ(node->ChildCount(), 0u);
}

}  // namespace Quillory
