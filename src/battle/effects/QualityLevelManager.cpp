#include "battle/effects/QualityLevelManager.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/match/SceneComponent.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/content/Scenes.h"
#include "engine/files/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scenery/BoneCloth.h"
#include "engine/scenery/SkyManager.h"
#include "engine/shapes/ShapePass.h"
#include "engine/time/Time.h"
#include "render/cameras/URPCamera.h"
#include "render/quality/RenderPipelineAssetRef.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory {

namespace {

/// Duration of a fixed step in seconds.
constexpr float kStep = 1.0f / 15;
constexpr int32_t kWeakDeviceHeight = 480;

/// Values of `ShaderGlobals::maximumLOD`.
constexpr int32_t kCheapShaders = 100, kFullShaders = 300;

struct LevelSettings {
    const char* name;
    /// Maximum level of detail for shaders. If this is 0, the current maximum isn't changed.
    int32_t shaderDetail = 0;
    /// How narrow the glow (bloom) of bright areas is: 0 is widest.
    int32_t bloomNarrowness = 0;
    bool fogScattering = false;
    bool weatherAndCloth = false;
};

LevelSettings SettingsOf(QualityEnum quality) {
    // Below `HIGH`, there is no post-processing, so the bloom has no effect.
    switch (quality) {
        case QualityEnum::LOW: return {.name = "LOW", .shaderDetail = kCheapShaders};
        case QualityEnum::MIDDLE:
            return {.name = "MIDDLE", .shaderDetail = kCheapShaders, .bloomNarrowness = 6, .fogScattering = true};
        case QualityEnum::HIGH:
            return {.name = "HIGH",
                    .shaderDetail = kFullShaders,
                    .bloomNarrowness = 5,
                    .fogScattering = true,
                    .weatherAndCloth = true};
        case QualityEnum::ULTRA:
            return {.name = "ULTRA",
                    .shaderDetail = kFullShaders,
                    .bloomNarrowness = 4,
                    .fogScattering = true,
                    .weatherAndCloth = true};
        default: return {.name = "NONE"};
    }
}

GlobalConst& GraphicsSettings() {
    return Runtime::State<GlobalConst>();
}

/// Disables the effects that the quality level doesn't support.
void _enforceShaderRestriction(GlobalConst& settings) {
    if (settings.CurQuality != QualityEnum::ULTRA) settings.CurFSR = settings.CurSSAO = 0;
    if (settings.CurQuality < QualityEnum::HIGH) settings.CurPP = 0;
}

void SetPostProcessing(Camera& camera, int32_t bloomNarrowness) {
    camera.postProcessing = GraphicsSettings().CurPP != 0;
    if (auto* bloom = camera.GetComponent<Bloom>()) {
        bloom->SetEnabled(camera.postProcessing);
        bloom->skipIterations = bloomNarrowness;
    }

    // FSR sharpens the image when it is scaled up: 0 is off, 1 is on. Any other value leaves the camera as it is.
    const int32_t fsr = GraphicsSettings().CurFSR;
    if (fsr == 0 || fsr == 1) {
        camera.upscaling = fsr == 1;
        ShaderGlobals::Values().SetKeyword("_AMD_FSR", camera.upscaling);
    }
}

void SetBattleScenery(bool weatherAndCloth) {
    const SceneObject* sky = SceneObject::Find("SkyManager");
    if (auto* weather = sky ? sky->GetComponent<SkyManager>() : nullptr) weather->SetEffectsAllowed(weatherAndCloth);
    if (auto* scene = GetSceneComponent<SceneComponent>()) scene->SetSceneLodGroup(GraphicsSettings().CurQuality);
    ClothManager::SetActive(weatherAndCloth);
}

}  // namespace

bool& QualityLevelManager::EnableStaticCombine() {
    return Runtime::State<Switches>().EnableStaticCombine;
}

bool QualityLevelManager::Init() {
    using enum QualityEnum;
    NativeResolution = Screen::DisplaySize();
    if (const auto* kRPAssets = SceneObject::FindObjectOfType<RenderPipelineAssetRef>()) {
        m_kRPAList = {{ULTRA, kRPAssets->RPAsset_Ultra},
                      {HIGH, kRPAssets->RPAsset_High},
                      {MIDDLE, kRPAssets->RPAsset_Med},
                      {LOW, kRPAssets->RPAsset_Low}};
        ForwardRendererData = kRPAssets->scriptableRenderer;
    }
    m_kLobbyResolutionMap = {{ULTRA, 1080}, {HIGH, 1080}, {MIDDLE, 900}, {LOW, 720}};
    m_kBattleResolutionMap = {{ULTRA, 1080}, {HIGH, 900}, {MIDDLE, 720}, {LOW, 640}};
    return true;
}

void QualityLevelManager::SetQuality(int32_t level, int32_t fpsIndex, int32_t shadow, int32_t pp, int32_t ssao,
                                     int32_t fsr) {
    Runtime::State<Switches>().IsSuperLowDevice = level == -1;
    SetQuality(GlobalConst::GetQualityEnumFromLv(level), GlobalConst::GetFPSEnumFromInt(fpsIndex), shadow, pp, ssao,
               fsr);
}

void QualityLevelManager::SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp, int32_t ssao,
                                     int32_t fsr) {
    GlobalConst& settings = GraphicsSettings();
    settings.CurQuality = quality;
    // A frame never runs more than one fixed step. On a device that is too slow for this, the game runs in slow motion.
    Time::SetFixedDeltaTime(kStep);
    Time::SetMaximumDeltaTime(kStep);
    const auto pipeline = m_kRPAList.find(quality);
    if (pipeline == m_kRPAList.end() || !pipeline->second)
        return Debug::LogError("Can't find pipeline asset for {0}", SettingsOf(quality).name);
    Quality::Current().SetPipeline(pipeline->second);

    settings.CurFPS = fps;
    settings.CurShadow = shadow;
    settings.CurPP = pp;
    settings.CurSSAO = ssao;
    settings.CurFSR = fsr;
    _enforceShaderRestriction(settings);

    // Store the settings in the player's preferences.
    settings.SetGraphicsSettingsToPerfData();
    Preferences::Save();
    settings.EnableMonsterBornEffect = quality != QualityEnum::LOW;

    Application::Current().verticalSync = 0;
    Application::Current().targetFrameRate = static_cast<int>(fps);
    UpdateSceneRelatedEffects(quality);
    Quality::Current().SetLevel(GlobalConst::GetQualityLvFromEnum(quality));
    const auto* stages = Manager::Get<StageManager>();
    SetSkinWeigth(stages ? stages->GetCurrentStageName() : settings.LobbyStage.StageName, quality);
    SetScreenResolution();
}

void QualityLevelManager::UpdateSceneRelatedEffects(QualityEnum quality) {
    const LevelSettings levelSettings = SettingsOf(quality);
    if (levelSettings.shaderDetail != 0) {
        SetGlobalShaderEffectLevel(quality >= QualityEnum::HIGH, quality == QualityEnum::MIDDLE,
                                   quality == QualityEnum::LOW);
        ShaderGlobals::Current().maximumLOD = levelSettings.shaderDetail;
    }
    const std::string scene = Scenes::Active().Name();
    const bool isLobby = scene == "Lobby" || scene == "Entry";
    // The lobby always uses the best shaders.
    if (isLobby) SetGlobalShaderEffectLevel(/*bEnableHigh=*/true, /*bEnableMed=*/false, /*bEnableLow=*/false);
    else SetBattleScenery(levelSettings.weatherAndCloth);
    // Disable multisampling. Battles with FSR keep the value of the pipeline asset.
    if (auto* pipeline = Quality::Current().Pipeline(); pipeline && (isLobby || GraphicsSettings().CurFSR == 0))
        pipeline->msaa = 1;
    if (Camera* camera = isLobby ? URPCamera::BaseCamera() : Camera::Main())
        SetPostProcessing(*camera, levelSettings.bloomNarrowness);
    _UpdateRenderFeature("FogScatteringFeature", levelSettings.fogScattering && !isLobby);
    // SSAO is never rendered, whatever the player has chosen.
    _UpdateRenderFeature("SSAO", false);
    RenderSettings::Current().fog = false;
}

void QualityLevelManager::SetGlobalShaderEffectLevel(bool bEnableHigh, bool bEnableMed, bool bEnableLow) {
    ShaderGlobals::Values().SetKeyword("G_EFFECT_HIGH", bEnableHigh);
    ShaderGlobals::Values().SetKeyword("G_EFFECT_MED", bEnableMed);
    ShaderGlobals::Values().SetKeyword("G_EFFECT_LOW", bEnableLow);
}

void QualityLevelManager::SetSkinWeigth(const std::string& curStage, QualityEnum quality) {
    const bool isInBattle = curStage == GraphicsSettings().BattleStage.StageName;
    const int bonesInBattle = quality >= QualityEnum::HIGH ? 2 : 1;
    Quality::Current().bonesPerVertex = isInBattle ? bonesInBattle : 4;
}

void QualityLevelManager::SetMaxAllowedTimestep(float seconds) {
    Time::SetMaximumDeltaTime(seconds);
}

void QualityLevelManager::SetScreenResolution() {
    const FightGame* battle = GetFightGame();
    SetResolution(battle && battle->isRuning() ? m_kBattleResolutionMap : m_kLobbyResolutionMap);
}

void QualityLevelManager::SetResolution(const Heights& heights) {
    TimeManager::ChangeLogicFrameTime(TimeManager::NewSyncFixedUpdateMode::NormalMode);
    const QualityEnum quality = GraphicsSettings().CurQuality;
    int32_t height = heights.contains(quality) ? std::min(NativeResolution.height, heights.at(quality)) : 0;
    if (quality == QualityEnum::LOW && Runtime::State<Switches>().fpsSuperLowDevice)
        height = std::min(height, kWeakDeviceHeight);
    if (height > 0 && EnableScreenScale())
        Screen::SetResolution(NativeResolution.width * height / NativeResolution.height, height);
    BattleValues().ScreenCenter = Vector2(Screen::Width(), Screen::Height()) / 2;
}

void QualityLevelManager::UpdateResolutionConfig(QualityEnum quality, bool bIsLobby, int32_t height) {
    (bIsLobby ? m_kLobbyResolutionMap : m_kBattleResolutionMap)[quality] = height;
}

void QualityLevelManager::SetRenderScale(float high, float middle, float low) {
    Preferences::SetFloat(GlobalConst::PLAYER_PREFS_RENDERSCALE1, high);
    Preferences::SetFloat(GlobalConst::PLAYER_PREFS_RENDERSCALE2, middle);
    Preferences::SetFloat(GlobalConst::PLAYER_PREFS_RENDERSCALE3, low);
}

void QualityLevelManager::SetEnableScreenScale(int32_t value) {
    Preferences::SetInt(GlobalConst::PLAYER_PREFS_ENABLE_SCREENSCALE, value);
}

bool QualityLevelManager::EnableScreenScale() const {
    return Preferences::GetInt(GlobalConst::PLAYER_PREFS_ENABLE_SCREENSCALE, 1) == 1;
}

void QualityLevelManager::_UpdateRenderFeature(std::string_view name, bool active) {
    RenderFeature* feature = ForwardRendererData ? ForwardRendererData->Find(name) : nullptr;
    if (!feature) return;
    feature->active = active;
    if (active && name == "SSAO") feature->downsample = GraphicsSettings().CurSSAO == 1;
}

void QualityLevelManager::SetOutlineActive(bool bActive) {
    if (!ForwardRendererData) return;
    for (const char* name : {"OutlineEnemyMask", "OutlineEnemy", "OutlineFriendMask", "OutlineFriend"})
        _UpdateRenderFeature(name, bActive);
    Debug::LogWarning("Set Outline Active to {0}", bActive ? "True" : "False");
}

void QualityLevelManager::SetOutlineActivePVE(bool bActive) {
    if (!ForwardRendererData) return;
    const bool enemies = bActive && !PVE2GamePlayConstant::Get().MonsterUseShaderAnimator;
    for (const char* name : {"OutlineEnemyMask", "OutlineEnemy"}) _UpdateRenderFeature(name, enemies);
    for (const char* name : {"OutlineFriendMask", "OutlineFriend", "OutlineMineMask", "OutlineMine"})
        _UpdateRenderFeature(name, bActive);
    Debug::LogWarning("PVE Set Outline Active to {0}", bActive ? "True" : "False");
}

void QualityLevelManager::ConfigRenderFeature(bool bInLobby) {
    if (bInLobby) SetGlobalShaderEffectLevel(/*bEnableHigh=*/true, /*bEnableMed=*/false, /*bEnableLow=*/false);
    if (!ForwardRendererData) return Debug::LogError("ForwardRendererData is null");
    _UpdateRenderFeature(ShapePass::kFeature, !bInLobby);
}

REGISTER_COMPONENT(RenderPipelineAssetRef)

SCRIPT_CLASS(QualityLevelManager) {
    exports.Function<Overload<void(int32_t, int32_t, int32_t, int32_t, int32_t, int32_t)>(
        &QualityLevelManager::SetQuality)>("SetQuality");
    exports.Function<&QualityLevelManager::SetRenderScale>();
    exports.Function<&QualityLevelManager::SetEnableScreenScale>();
    exports.Function<&QualityLevelManager::UpdateResolutionConfig>();
    exports.Function<&QualityLevelManager::SetSkinWeigth>();
    exports.Function<&QualityLevelManager::SetMaxAllowedTimestep>();
    exports.Function<&QualityLevelManager::SetOutlineActive>();
    exports.Function<&QualityLevelManager::ConfigRenderFeature>();
    exports.GameStateProperty<&QualityLevelManager::Switches::IsSuperLowDevice>();
}

}  // namespace Quillory
