#pragma once

#include <map>

#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"
#include "engine/application/Screen.h"
#include "engine/render/Quality.h"

namespace Quillory {

class Camera;

/// Applies the player's graphics settings, and sets the game's fixed time step.
class QualityLevelManager final : public IManager {
public:
    /// Graphics flags. Access them with `Runtime::State<QualityLevelManager::Switches>()`.
    struct Switches {
        /// Whether scripts have called `SetQuality` with the level -1, for very weak devices.
        bool IsSuperLowDevice = false;
        bool EnableStaticCombine = true;
        /// Whether to limit the height of the rendered image to 480 pixels at the level `LOW`. Currently, nothing sets
        /// this.
        bool fpsSuperLowDevice = false;
    };

    /// Whether to combine the static meshes of a scene into larger ones.
    static bool& EnableStaticCombine();
    /// Returns whether a scriptable render pipeline (SRP) is in use.
    static bool UsingSRP() { return Quality::Current().Pipeline() != nullptr; }

    bool Init() override;
    void Terminate() override {}

    /// Applies and saves the settings. FSR and SSAO require the level `ULTRA`, post-processing at least `HIGH`.
    void SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);
    /// Called by scripts. `level` is from 0 to 3, or -1 for a very weak device. `fpsIndex` is from 0 to 4.
    void SetQuality(int32_t level, int32_t fpsIndex, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);
    /// Applies a quality level's settings for the scene and its camera.
    void UpdateSceneRelatedEffects(QualityEnum quality);
    void SetGlobalShaderEffectLevel(bool bEnableHigh, bool bEnableMed, bool bEnableLow);
    void SetSkinWeigth(const std::string& curStage, QualityEnum quality);
    void SetMaxAllowedTimestep(float seconds);

    /// Applies the battle resolution during a battle, otherwise the lobby resolution.
    void SetScreenResolution();
    void SetScaleScreenResolution() { SetResolution(m_kBattleResolutionMap); }
    void SetNativeScreenResolution() { SetResolution(m_kLobbyResolutionMap); }
    /// Sets a quality level's vertical resolution in pixels. Takes effect with the next change of the resolution.
    void UpdateResolutionConfig(QualityEnum quality, bool bIsLobby, int32_t height);
    /// Stores three render scales in the preferences. Only scripts use these values.
    void SetRenderScale(float high, float middle, float low);
    /// If `value` isn't 1, the quality settings no longer change the screen resolution.
    void SetEnableScreenScale(int32_t value);
    bool EnableScreenScale() const;

    void SetOutlineActive(bool bActive);
    void SetOutlineActivePVE(bool bActive);
    /// Disables vector shapes in the lobby, and enables them everywhere else.
    void ConfigRenderFeature(bool bInLobby);

private:
    /// Vertical resolution of each quality level, in pixels.
    using Heights = std::map<QualityEnum, int32_t>;

    void SetResolution(const Heights& heights);
    void _UpdateRenderFeature(std::string_view name, bool active);

    Resolution NativeResolution;
    std::map<QualityEnum, AssetRef<RenderPipelineAsset>> m_kRPAList;
    AssetRef<RendererData> ForwardRendererData;
    Heights m_kLobbyResolutionMap, m_kBattleResolutionMap;
};

}  // namespace Quillory
