#include "battle/effects/OcclusionMeshRenders.h"
#include "battle/effects/QualityLevelManager.h"
#include "battle/testing/BattleTest.h"
#include "engine/application/Application.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/content/Scenes.h"
#include "engine/files/Preferences.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/time/Time.h"
#include "render/quality/DynamicCulling.h"
#include "render/quality/RenderPipelineAssetRef.h"

namespace Quillory {

class SceneQualityTest : public BattleTest {
protected:
    static SceneObject& Make(std::string_view json) { return ObjectTemplate::Parse(json, "test")->Instantiate(); }
};

TEST_F(SceneQualityTest, SettingsAreRestrictedSavedAndApplied) {
    Screen::SetSize(2400, 1080);
    StartManagers();
    QualityLevelManager quality;
    quality.Init();
    quality.SetQuality(2, 2, 1, 1, 1, 1);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("Can't find pipeline asset for HIGH"));
    EXPECT_FLOAT_EQ(Time::FixedDeltaTime(), 1.0f / 15);

    auto& assets = SceneObject::Create("assets").AddComponent<RenderPipelineAssetRef>();
    for (auto* asset : {&assets.RPAsset_Low, &assets.RPAsset_Med, &assets.RPAsset_High, &assets.RPAsset_Ultra})
        *asset = std::make_shared<RenderPipelineAsset>();
    quality.Init();
    quality.SetQuality(0, 2, 1, 1, 1, 1);
    EXPECT_TRUE(ShaderGlobals::Values().IsKeywordEnabled("G_EFFECT_HIGH"))
        << "the lobby should always use the best effects";
    EXPECT_EQ(Screen::SceneResolution().height, 720);

    Scenes::SetFinder([](const std::string& name) { return SceneTemplate::Parse(R"({"objects": []})", name); });
    const auto load = Scenes::LoadAsync("Harbour", LoadSceneMode::Additive);
    RunFrames(2);
    Scenes::SetActive(load->GetScene());
    const Camera& camera = *Make(R"({"tag": "MainCamera", "Camera": {}})").GetComponent<Camera>();
    StartBattle();
    const std::tuple<int32_t, const char*, int, int, int> levels[] = {{3, "G_EFFECT_HIGH", 1, 1, 1080},
                                                                      {2, "G_EFFECT_HIGH", 1, 0, 900},
                                                                      {1, "G_EFFECT_MED", 0, 0, 720},
                                                                      {-1, "G_EFFECT_LOW", 0, 0, 640}};
    for (const auto& [level, keyword, pp, fsr, height] : levels) {
        SCOPED_TRACE(level);
        quality.SetQuality(level, 2, 1, 1, 1, 1);
        EXPECT_TRUE(ShaderGlobals::Values().IsKeywordEnabled(keyword));
        EXPECT_TRUE(camera.postProcessing == pp && Preferences::GetInt("ppSetting", 9) == pp);
        EXPECT_TRUE(camera.upscaling == fsr && Preferences::GetInt("ssaoSetting", 9) == fsr);
        EXPECT_EQ(Screen::SceneResolution().height, height);
        EXPECT_EQ(Application::Current().targetFrameRate, 60);
    }
    Runtime::State<QualityLevelManager::Switches>().fpsSuperLowDevice = true;
    quality.SetNativeScreenResolution();
    EXPECT_EQ(Screen::SceneResolution().height, 480);
}

TEST_F(SceneQualityTest, RaysFindWhatCameraSeesEvenOnSmallScreen) {
    Screen::SetSize(800, 600);
    SceneObject& eye = Make(R"({"Camera": {}, "DynamicCulling": {"_cameras": ["."], "_objectsLifetime": 0.5}})");
    RunFrames(5);
    SceneObject& item = Make(R"({"position": [0, 0, 10], "layer": "Scene_Item", "BoxCollider": {"size": [2, 2, 2]},
        "MeshRenderer": {}, "OcclusionMeshRenders": {"meshRenderers": ["."]}})");
    const auto drawn = [&] { return item.GetComponent<MeshRenderer>()->shadowCastingMode == ShadowCastingMode::On; };
    DynamicCulling& culling = *DynamicCulling::Instance();
    culling.AddObjectForCulling(item.GetComponent<OcclusionMeshRenders>());
    EXPECT_FALSE(drawn());
    RunFrames(1);
    EXPECT_TRUE(drawn());
    for (const std::string collider : {R"("SphereCollider": {})", R"("BoxCollider": {})",
                                       R"("layer": "Scene_Item", "BoxCollider": {"enabled": false})"}) {
        SceneObject& unhit =
            Make("{" + collider + R"(, "MeshRenderer": {}, "OcclusionMeshRenders": {"meshRenderers": ["."]}})");
        culling.AddObjectForCulling(unhit.GetComponent<OcclusionMeshRenders>());
        EXPECT_EQ(unhit.GetComponent<MeshRenderer>()->shadowCastingMode, ShadowCastingMode::On) << collider;
    }

    culling.AddOccluder(
        *Make(R"({"position": [0, 0, 5], "BoxCollider": {"size": [9, 9, 1]}})").GetComponent<Collider>());
    const auto pace = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            eye.GetTransform().SetPosition({i % 2 ? 0 : 1.5f, 0, 0});
            RunFrames(1);
        }
    };
    pace(12);
    EXPECT_TRUE(drawn());
    pace(6);
    EXPECT_FALSE(drawn());
    eye.GetTransform().SetPositionAndRotation({10, 0, 10}, Quaternion::Euler(0, -90, 0));
    RunFrames(1);
    EXPECT_TRUE(drawn());

    item.Destroy();
    pace(20);
    SceneObject::DestroyImmediate(*eye.GetComponent<Camera>());
    RunFrames(1);
    EXPECT_FALSE(culling.Enabled());
}

TEST_F(SceneQualityTest, OccluderBecomesTransparentAndOpaqueAgain) {
    SceneObject& wall = Make(R"({"OcclusionMeshRenders": {"meshRenderers": ["Near", "Far_LOD1"]},
        "children": [{"name": "Near", "MeshRenderer": {}}, {"name": "Far_LOD1", "MeshRenderer": {}}]})");
    const auto stone = std::make_shared<Material>(std::string("Quillory/Lit"));
    stone->SetTexture("_BaseMap", Texture::White());
    const auto renderers = wall.GetComponentsInChildren<MeshRenderer>();
    for (MeshRenderer* renderer : renderers) renderer->SetSharedMaterial(stone);
    auto& occluder = *wall.GetComponent<OcclusionMeshRenders>();
    occluder.RefreshsharedMaterials();
    occluder.SetActive(false);
    EXPECT_EQ(renderers[0]->SharedMaterial()->GetFloat("_Alpha"), 0.3f);
    EXPECT_FALSE(renderers[1]->Enabled() || stone->Find("_Alpha"));
    occluder.SetActive(true);
    EXPECT_TRUE(renderers[0]->SharedMaterial() == stone.get() && renderers[1]->Enabled());
}

}  // namespace Quillory
