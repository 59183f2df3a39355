#pragma once

#include <map>

#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"
#include "engine/application/Screen.h"
#include "engine/render/Quality.h"

namespace Quillory {

class Camera;

/// Applies the player's choice between picture and speed, and sets the fixed step of the whole game.
class QualityLevelManager final : public IManager {
public:
    /// The switches of the picture: `Runtime::State<QualityLevelManager::Switches>()`.
    struct Switches {
        /// Whether the scripts have asked for level -1.
        bool IsSuperLowDevice = false;
        bool EnableStaticCombine = true;
        /// The frame-rate display's own flag for a very weak device: LOW is then drawn 480 pixels high at most.
        bool fpsSuperLowDevice = false;
    };

    /// Whether the meshes of a scene that never move are merged.
    static bool& EnableStaticCombine();
    /// Whether a pipeline is installed.
    static bool UsingSRP() { return Quality::Current().Pipeline() != nullptr; }

    bool Init() override;
    void Terminate() override {}

    /// Applies a choice, and saves what is left of it: below ULTRA no FSR and SSAO, below HIGH no post-processing.
    void SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);
    /// Applies a choice of the scripts: a level from 0 to 3, a frame rate from 0 to 4, not the enumerations' values.
    void SetQuality(int32_t level, int32_t fpsIndex, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);
    /// Applies what of a level depends on the scene and its camera.
    void UpdateSceneRelatedEffects(QualityEnum quality);
    void SetGlobalShaderEffectLevel(bool bEnableHigh, bool bEnableMed, bool bEnableLow);
    void SetSkinWeigth(const std::string& curStage, QualityEnum quality);
    void SetMaxAllowedTimestep(float seconds);

    /// Sets the size at which the scene is drawn: that of the battle while one runs, else that of the lobby.
    void SetScreenResolution();
    void SetScaleScreenResolution() { SetResolution(m_kBattleResolutionMap); }
    void SetNativeScreenResolution() { SetResolution(m_kLobbyResolutionMap); }
    /// Sets the height of a level's picture in pixels. It counts from the next change of the resolution on.
    void UpdateResolutionConfig(QualityEnum quality, bool bIsLobby, int32_t height);
    /// Takes the scales of the scripts, which are only stored.
    void SetRenderScale(float high, float middle, float low);
    /// Allows changes of the resolution, which need a value of 1.
    void SetEnableScreenScale(int32_t value);
    bool EnableScreenScale() const;

    void SetOutlineActive(bool bActive);
    void SetOutlineActivePVE(bool bActive);
    /// Switches the vector shapes, which are drawn only outside the lobby.
    void ConfigRenderFeature(bool bInLobby);

private:
    /// The height of the picture in pixels for each level.
    using Heights = std::map<QualityEnum, int32_t>;

    void SetResolution(const Heights& heights);
    void _UpdateRenderFeature(std::string_view name, bool active);

    Resolution NativeResolution;
    std::map<QualityEnum, AssetRef<RenderPipelineAsset>> m_kRPAList;
    AssetRef<RendererData> ForwardRendererData;
    Heights m_kLobbyResolutionMap, m_kBattleResolutionMap;
};

}  // namespace Quillory
