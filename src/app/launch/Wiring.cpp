#include "app/launch/Wiring.h"

#include "app/launch/AppLauncher.h"
#include "assets/AssetServices.h"
#include "assets/Assets.h"
#include "assets/Utility.h"
#include "assets/bundle/TextAsset.h"
#include "assets/update/Downloads.h"
#include "assets/update/VersionUpdateUtil.h"
#include "battle/BattleServices.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/UtilState.h"
#include "battle/actors/model/ModelLooks.h"
#include "battle/effects/EffectLevelManager.h"
#include "core/CoreServices.h"
#include "core/Settings.h"
#include "core/lua/ScriptPaths.h"
#include "core/managers/Manager.h"
#include "devtools/console/DebugConsole.h"
#include "devtools/gm/Sample.h"
#include "devtools/testtools/Hud.h"
#include "engine/application/Application.h"
#include "engine/render/Graphics.h"
#include "platform/channel/ChannelSDKClient.h"
#include "platform/channel/QuillorySDKTool.h"
#include "platform/http/WWWRequest.h"
#include "platform/store/AppOpener.h"
#include "platform/telemetry/DataPostManager.h"
#include "platform/telemetry/TelemetrySources.h"
#include "render/audio/AudioManager.h"
#include "render/audio/MusicController.h"
#include "render/cameras/URPCamera.h"
#include "script/GameFlow.h"
#include "script/ScriptServices.h"
#include "script/VersionQueries.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/texts/TMPTextProxy.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/framework/windows/WindowHelpers.h"
#include "ui/hud/IngameWindowSerializer.h"
#include "ui/hud/common/FPS.h"

namespace Quillory {

namespace {

/// Returns a copy of the asset's bytes, so that the asset can be released immediately.
std::optional<std::string> BytesOf(const std::string& path) {
    if (!Assets::IsFileExist(path)) return std::nullopt;
    std::optional<std::string> bytes;
    if (const auto* asset = Assets::Load<TextAsset>(path)) bytes = std::string(asset->Bytes());
    Assets::Release(path);
    return bytes;
}

std::string TextOf(const std::string& key, const std::string& table) {
    auto* texts = Manager::Get<LocalizationManager>();
    return texts ? texts->Get(key, table) : key;
}

/// Shows or hides the developer tools. They only exist in the developers' network (see `AppLauncher`).
void SetDebugActive(bool active) {
    const auto* launcher = SceneObject::FindObjectOfType<AppLauncher>();
    if (!launcher) return;
    Component* const tools[] = {launcher->GetComponent<DebugConsole>(), launcher->GetComponent<Sample>(),
                                launcher->GetComponent<Hud>()};
    for (Component* tool : tools) {
        if (tool) tool->SetEnabled(active);
    }
}

// The `Wire` functions set the callbacks with which a layer of the code calls functions of higher layers, whose headers
// it can't include.

void WireCore() {
    CoreServices& core = Runtime::State<CoreServices>();
    core.assetBytes = &BytesOf;
    core.localText = &TextOf;
    core.webRequest = &WWWRequest;
    core.telemetry = [](int event, const std::string& tag, const TelemetryProperties& properties) {
        EventProperties own;
        for (const auto& [key, value] : properties) own[key] = value;
        DataPostManager::sharedInstance().PostData(static_cast<FunnelDataType>(event), tag, &own);
    };
    core.loginIfInChina = [] { return SDKClientManager::GetClient<ChannelSDKClient>().CheckSDKLoginIfInChina(); };
}

void WirePlatform() {
    Runtime::State<TelemetrySources>() = {
        .uploadMask = &GetTaUpload,
        .AppVersion = [] { return VersionUpdateUtil::InstalledVersion().AppVersion; },
        .SourceVersion = [] { return VersionUpdateUtil::InstalledVersion().SourceVersion; },
        .playerId = [] { return SharedWithScripts().playerId; },
        .accountType =
            [] { return static_cast<int32_t>(SDKClientManager::GetClient<ChannelSDKClient>().GetLastLoginType()); }};
    Runtime::State<AppOpener>().installer = &QuillorySDKTool::Install;
}

/// Prevents scripts from writing to the folders from which the next start reads the code patch and the address of the
/// update server.
void ReserveFolders() {
    for (const char* folder : {Utility::AssetBundlesOutputPath, "PendingUpdate", "Version"})
        ScriptPaths::Reserve(folder);
}

void WireAssets() {
    AssetServices& assets = Runtime::State<AssetServices>();
    assets.mustIgnoreDownloads = &Downloads::MustIgnore;
    // Compile the shaders when the first battle loads. By then, the player's graphics level has been applied, which
    // some of them depend on.
    assets.warmUpShader = &Graphics::WarmUpLater;
    assets.preloadAssetsOf = [](const std::string&, const ObjectTemplate& asset) { TouchPreLoadObj(asset); };
    assets.quit = &Quit;
    assets.openAgeTip = &OpenAgeTipWindow;
    assets.clearHiddenObjects = &ClearDisableObj;
    assets.returnTexts = [](SceneObject& object) { TMPTextProxy::ReturnTextToPool(&object); };
    assets.stageName = [] {
        const auto* stages = Manager::Get<StageManager>();
        return stages ? stages->GetCurrentStageName() : std::string();
    };
}

void WireWindows() {
    UIServices& windows = Runtime::State<UIServices>();
    windows.serverTime = &TimeManager::GetServerTime;
    windows.windowMusic = [](SceneObject& root, bool visible) {
        // Despite its name, `ETT_TriggerOnDisShow` is the trigger for a window that appears.
        if (auto* music = root.GetComponent<MusicController>())
            music->DoRules(visible ? ETriggerType::ETT_TriggerOnDisShow : ETriggerType::ETT_TriggerOnDisHide);
    };
    windows.referenceSize = [] {
        const auto& values = Runtime::State<SharedValues>();
        return Vector2{float(values.OriginalResolutionWidth), float(values.OriginalResolutionHeight)};
    };
    windows.persistentBaseCamera = &URPCamera::BaseCamera;
    windows.playSound = [](int32_t clipId) {
        if (auto* audio = AudioManager::sharedInstance()) audio->Play2DVoiceByClipID(clipId);
    };
    windows.stopSound = [](uint32_t tag) {
        if (auto* audio = AudioManager::sharedInstance()) audio->StopAudioByTag(tag);
    };
    windows.setUpCamera = [](Camera& camera) {
        SetCameraRendererBySceneName(&camera);
        camera.Object().GetOrAddComponent<URPCamera>().OnStart(CameraRenderType::Overlay);
    };
}

void WireBattle() {
    BattleServices& battle = Runtime::State<BattleServices>();
    battle.addEffect = [](const std::string& path, GameEntity& owner, const Vector3& position, const Vector3& forward) {
        if (auto* effects = EffectLevelManager::sharedInstance()) effects->AddEffect(path, &owner, position, forward);
    };
    battle.onClickBack = &OnClickBack;
    battle.backToLobby = &BackToLobby;
    battle.showIngameWindow = &IngameWindowSerializer::ShowIngameWindow;
    battle.startFrameRateSampling = &FPS::BeginSample;
}

}  // namespace

void WireLayers() {
    WireCore();
    WirePlatform();
    ReserveFolders();
    WireAssets();
    WireWindows();
    WireBattle();
    Runtime::State<ScriptServices>().setDebugActive = &SetDebugActive;

    // If the setting is empty, keep the language of the system.
    const std::string language = Settings::Get("language");
    if (!language.empty()) Application::Current().language = LanguageOfLocale(language);
}

}  // namespace Quillory
