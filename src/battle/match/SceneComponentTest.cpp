#include "battle/match/SceneComponent.h"

#include "battle/GameLayers.h"
#include "battle/match/SceneGfxControlComponent.h"
#include "battle/match/scenery/PVE2BornPointInfo.h"
#include "battle/match/scenery/SceneItemChangeColor.h"
#include "battle/match/scenery/StaticObstacleAgent.h"
#include "battle/match/testing/MatchMessagesTest.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/physics/Collider.h"
#include "engine/scenery/MeshCombiner.h"

namespace Quillory {

using namespace PbProtocol;

class SceneComponentTest : public MatchMessagesTest {
protected:
    SceneComponent& SetScene(int32_t mode, const char* objects) {
        SetMode({.score_type = mode});
        StartManagers();
        InitConstants();
        StartBattle();
        SceneTemplate::Parse(
            std::string(R"({"objects": [{"name": "Eye", "tag": "MainCamera", "Camera": {"fieldOfView": 50}},)") +
                objects + "]}",
            "test")
            ->Instantiate();
        GetSceneComponent<SceneComponent>()->SetScene();
        return *GetSceneComponent<SceneComponent>();
    }

    SceneComponent& SetMonsterScene() {
        return SetScene(EGameModeType_PVE, R"(
        {"name": "MeshCombinerPVE", "MeshCombiner": {}},
        {"name": "MeshRender", "layer": "Ground", "BoxCollider": {"size": [100, 2.4, 100]}, "MeshRenderer": {"mesh": "Builtin/Box"}},
        {"name": "Birth", "active": false, "PVE2BornPointInfo": {}},
        {"name": "SceneInfo", "children": [{"name": "StaticObstacle", "children": [
            {"name": "Wall", "StaticObstacleAgent": {"eType": 1}},
            {"name": "Rock", "position": [1, 2, 3], "StaticObstacleAgent": {"Radius": 4}}]}]})");
    }
};

TEST_F(SceneComponentTest, SetsUpMonsterMode) {
    SceneComponent& scene = SetMonsterScene();
    // The main camera and its settings come from the test's scene (see `SetScene`).
    EXPECT_EQ(scene.initFov, 50);
    EXPECT_EQ(scene.mainCamera()->farPlane, 100);
    EXPECT_THAT(TakeWarnings(), ::testing::Contains(::testing::HasSubstr("no \"MainCamera\" with a CameraHelper")));
    EXPECT_EQ(scene.StaticObstaclePos, std::vector{Vector3(1, 2, 3)})
        << "should only contain the rock, because the wall is a line (type 1), not a sphere";
    EXPECT_EQ(scene.PVEBornPointList.size(), 1u);
}

TEST_F(SceneComponentTest, MeshesAreCombinedOnce) {
    SceneComponent& scene = SetMonsterScene();
    EXPECT_TRUE(scene.m_kMCSRootComp->IsDone());
    TakeWarnings();
    scene.CombineMesh(/*reCombined=*/false, /*bStripVertex=*/false);
    EXPECT_EQ(TakeWarnings(), std::vector<std::string>{"Scene Static Combine Skipped!!"});
}

TEST_F(SceneComponentTest, MeshesCanBeMarkedAsUnreadableToSaveMemory) {
    SetMonsterScene()._disableMeshRWFlag();
    EXPECT_FALSE(SceneObject::Find("MeshRender")->GetComponent<MeshRenderer>()->mesh->isReadable);
}

TEST_F(SceneComponentTest, SpawnEffectsAppearOnGround) {
    SetMonsterScene();
    // Only one of two monsters has a position, in centimetres.
    Battle2CPVEBornInfoNotify births{.pveBornInfo = {{.id = 1}, {.id = 2}}};
    births.pveBornInfo[1].pos.Make() = {.x = 1050, .y = 200, .z = -330};
    auto& effects = *GetSceneComponent<SceneGfxControlComponent>();
    effects.SetMonsterBornInfo(births);
    ASSERT_EQ(effects.pveBornInfos.size(), 1u);
    constexpr float kGroundHeight = 1.2f;  // The upper side of the box "MeshRender", which is 2.4 m high.
    EXPECT_LT(Distance(effects.pveBornInfos[0].position, Vector3(10.5f, kGroundHeight, -3.3f)), 0.01f);
}

TEST_F(SceneComponentTest, OwnCampIsBlue) {
    SceneComponent& scene = SetScene(EGameModeType_FootBall, R"({"name": "SceneInfo", "children": [
        {"name": "CampOneColor", "MeshRenderer": {}, "SceneItemChangeColor": {"needChangeColorMesh": ["SceneInfo/CampOneColor", null],
         "redMaterial": ["Red"], "blueMaterial": ["Blue", "Blue"]}}]})");
    EXPECT_EQ(scene.mainCamera()->farPlane, 1000);
    for (const auto& [camp, material] : {std::pair(2, "Red"), {1, "Blue"}}) {
        scene.ChangeSceneItemColor(camp);
        EXPECT_EQ(scene.campOneColor->GetComponent<MeshRenderer>()->materials.at(0).Path(), material);
    }
}

}  // namespace Quillory
