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

/// Sets quality levels with 60 frames per second and all effects switched on, as far as the level allows it.
class QualityLevelTest : public SceneQualityTest {
protected:
    void SetUp() override {
        Screen::SetSize(2400, 1080);
        StartManagers();
        quality.Init();
    }
    void SetLevel(int32_t level) {
        quality.SetQuality(level, /*fpsIndex=*/2, /*shadow=*/1, /*pp=*/1, /*ssao=*/1, /*fsr=*/1);
    }
    void AddPipelineAssets() {
        auto& assets = SceneObject::Create("assets").AddComponent<RenderPipelineAssetRef>();
        for (auto* asset : {&assets.RPAsset_Low, &assets.RPAsset_Med, &assets.RPAsset_High, &assets.RPAsset_Ultra})
            *asset = std::make_shared<RenderPipelineAsset>();
        quality.Init();
    }
    void StartBattleInHarbour() {
        Scenes::SetFinder([](const std::string& name) { return SceneTemplate::Parse(R"({"objects": []})", name); });
        const auto load = Scenes::LoadAsync("Harbour", LoadSceneMode::Additive);
        RunFrames(2);
        Scenes::SetActive(load->GetScene());
        StartBattle();
    }

    QualityLevelManager quality;
};

TEST_F(QualityLevelTest, MissingPipelineAssetIsReported) {
    SetLevel(2);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("Can't find pipeline asset for HIGH"));
    EXPECT_FLOAT_EQ(Time::FixedDeltaTime(), 1.0f / 15);
}

TEST_F(QualityLevelTest, LobbyAlwaysUsesBestEffects) {
    AddPipelineAssets();
    SetLevel(0);
    EXPECT_TRUE(ShaderGlobals::Values().IsKeywordEnabled("G_EFFECT_HIGH"));
    EXPECT_EQ(Screen::SceneResolution().height, 720);
}

TEST_F(QualityLevelTest, LevelRestrictsSettingsInBattle) {
    AddPipelineAssets();
    StartBattleInHarbour();
    const Camera& camera = *Make(R"({"tag": "MainCamera", "Camera": {}})").GetComponent<Camera>();
    constexpr int32_t kVeryWeakDevice = -1;
    const struct {
        int32_t level;
        const char* keyword;
        bool postProcessing, upscalingAndSsao;
        int height;
    } levels[] = {{3, "G_EFFECT_HIGH", true, true, 1080},
                  {2, "G_EFFECT_HIGH", true, false, 900},
                  {1, "G_EFFECT_MED", false, false, 720},
                  {kVeryWeakDevice, "G_EFFECT_LOW", false, false, 640}};
    for (const auto& expected : levels) {
        SCOPED_TRACE(expected.level);
        SetLevel(expected.level);
        EXPECT_TRUE(ShaderGlobals::Values().IsKeywordEnabled(expected.keyword));
        EXPECT_EQ(camera.postProcessing, expected.postProcessing);
        EXPECT_EQ(Preferences::GetInt("ppSetting", 9), expected.postProcessing);
        EXPECT_EQ(camera.upscaling, expected.upscalingAndSsao);
        EXPECT_EQ(Preferences::GetInt("ssaoSetting", 9), expected.upscalingAndSsao);
        EXPECT_EQ(Screen::SceneResolution().height, expected.height);
        EXPECT_EQ(Application::Current().targetFrameRate, 60);
    }
}

TEST_F(QualityLevelTest, SlowVeryWeakDeviceHasLowestResolution) {
    AddPipelineAssets();
    constexpr int32_t kVeryWeakDevice = -1;
    SetLevel(kVeryWeakDevice);
    Runtime::State<QualityLevelManager::Switches>().fpsSuperLowDevice = true;
    quality.SetNativeScreenResolution();
    EXPECT_EQ(Screen::SceneResolution().height, 480);
}

/// A small screen, and a camera that searches for visible objects with rays. An object is drawn for half a second
/// (15 frames) after a ray has hit it.
class DynamicCullingTest : public SceneQualityTest {
protected:
    void SetUp() override {
        Screen::SetSize(800, 600);
        eye = &Make(R"({"Camera": {}, "DynamicCulling": {"_cameras": ["."], "_objectsLifetime": 0.5}})");
        RunFrames(5);
        culling = DynamicCulling::Instance();
    }
    /// Adds an object with these members (JSON).
    SceneObject& Add(const std::string& members) {
        SceneObject& object =
            Make("{" + members + R"(, "MeshRenderer": {}, "OcclusionMeshRenders": {"meshRenderers": ["."]}})");
        culling->AddObjectForCulling(object.GetComponent<OcclusionMeshRenders>());
        return object;
    }
    SceneObject& AddItemInFrontOfCamera() {
        return Add(R"("position": [0, 0, 10], "layer": "Scene_Item", "BoxCollider": {"size": [2, 2, 2]})");
    }
    static bool IsDrawn(const SceneObject& object) {
        return object.GetComponent<MeshRenderer>()->shadowCastingMode == ShadowCastingMode::On;
    }
    /// Moves the camera back and forth.
    void Pace(int frames) {
        for (int i = 0; i < frames; ++i) {
            eye->GetTransform().SetPosition({i % 2 ? 0 : 1.5f, 0, 0});
            RunFrames(1);
        }
    }

    SceneObject* eye = nullptr;
    DynamicCulling* culling = nullptr;
};

TEST_F(DynamicCullingTest, ObjectIsHiddenUntilRayHitsIt) {
    const SceneObject& item = AddItemInFrontOfCamera();
    EXPECT_FALSE(IsDrawn(item));
    RunFrames(1);
    EXPECT_TRUE(IsDrawn(item));
}

TEST_F(DynamicCullingTest, ObjectsThatRaysCannotHitAreAlwaysDrawn) {
    EXPECT_TRUE(IsDrawn(Add(R"("SphereCollider": {})"))) << "the collider has the wrong type";
    EXPECT_TRUE(IsDrawn(Add(R"("BoxCollider": {})"))) << "the object has the wrong layer";
    EXPECT_TRUE(IsDrawn(Add(R"("layer": "Scene_Item", "BoxCollider": {"enabled": false})")));
}

TEST_F(DynamicCullingTest, WallHidesObjectAfterAWhile) {
    const SceneObject& item = AddItemInFrontOfCamera();
    RunFrames(1);
    culling->AddOccluder(
        *Make(R"({"position": [0, 0, 5], "BoxCollider": {"size": [9, 9, 1]}})").GetComponent<Collider>());
    Pace(12);
    EXPECT_TRUE(IsDrawn(item));
    Pace(6);
    EXPECT_FALSE(IsDrawn(item));

    // Look at it from the side.
    eye->GetTransform().SetPositionAndRotation({10, 0, 10}, Quaternion::Euler(0, -90, 0));
    RunFrames(1);
    EXPECT_TRUE(IsDrawn(item));
}

TEST_F(DynamicCullingTest, ObjectAndCameraCanBeDestroyed) {
    SceneObject& item = AddItemInFrontOfCamera();
    RunFrames(1);
    item.Destroy();
    Pace(20);
    SceneObject::DestroyImmediate(*eye->GetComponent<Camera>());
    RunFrames(1);
    EXPECT_FALSE(culling->Enabled());
}

TEST_F(SceneQualityTest, OccluderBecomesTransparentAndOpaqueAgain) {
    SceneObject& wall = Make(R"({"OcclusionMeshRenders": {"meshRenderers": ["Near", "Far_LOD1"]},
        "children": [{"name": "Near", "MeshRenderer": {}}, {"name": "Far_LOD1", "MeshRenderer": {}}]})");
    // Both levels of detail share a material, which must not change.
    const auto stone = std::make_shared<Material>(std::string("Quillory/Lit"));
    stone->SetTexture("_BaseMap", Texture::White());
    const auto renderers = wall.GetComponentsInChildren<MeshRenderer>();
    for (MeshRenderer* renderer : renderers) renderer->SetSharedMaterial(stone);
    auto& occluder = *wall.GetComponent<OcclusionMeshRenders>();
    occluder.RefreshsharedMaterials();

    // The occluder becomes transparent: the first renderer receives a copy of the material, and the one for far away is
    // hidden.
    occluder.SetActive(false);
    EXPECT_EQ(renderers[0]->SharedMaterial()->GetFloat("_Alpha"), 0.3f);
    EXPECT_FALSE(renderers[1]->Enabled());
    EXPECT_FALSE(stone->Find("_Alpha"));

    occluder.SetActive(true);
    EXPECT_TRUE(renderers[0]->SharedMaterial() == stone.get() && renderers[1]->Enabled());
}

}  // namespace Quillory
