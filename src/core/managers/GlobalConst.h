#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace Quillory {

struct VersionData;

enum class QualityEnum : int32_t { NONE = 1, LOW = 2, MIDDLE = 4, HIGH = 8, ULTRA = 16 };

/// The frame rates that a player can choose, in frames per second.
enum class FPSEnum : int32_t { LOW = 30, MEDIUM = 45, STD = 60, HIGH = 90, ULTRA = 120 };

/// Name and class of a stage. If `isForce` is true, the game switches to the stage even if it is the current one or
/// another switch is being prepared.
struct StageCreateConfig {
    std::string StageName;
    std::string StageTypeName = "Common.LuaStage";
    bool isForce = false;
};

/// Constants and settings that the whole game shares. Access the settings with `Runtime::State<GlobalConst>()`. Scripts
/// can use some of them.
struct GlobalConst {
    // Preference keys of the graphics settings.
    static constexpr const char* PLAYER_PREFS_GRAPHIC = "graphicSettingV2";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_FPS = "fpsSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_SHADOW = "shadowSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_PP = "ppSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_SSAO = "ssaoSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_FSR = "fsrSetting";
    /// Preference key of the render scale for high quality.
    static constexpr const char* PLAYER_PREFS_RENDERSCALE1 = "graphicRendererScale1";
    /// Preference key of the render scale for medium quality.
    static constexpr const char* PLAYER_PREFS_RENDERSCALE2 = "graphicRendererScale2";
    /// Preference key of the render scale for low quality.
    static constexpr const char* PLAYER_PREFS_RENDERSCALE3 = "graphicRendererScale3";
    static constexpr const char* PLAYER_PREFS_ENABLE_SCREENSCALE = "graphicEnableScreenScale";

    /// Limits for the pitch of the camera, in degrees.
    static constexpr float CameraMinAngle = -30;
    static constexpr float CameraMaxAngle = 45;
    static constexpr float GrenadeCoolDown = 10;
    static constexpr bool EnableDebugGraphUpdate = true;

    bool IsShowAllMap = false;
    /// Maximum time in milliseconds for which the movement of remote actors is extrapolated.
    int32_t Maxforesee = 1000;

    QualityEnum CurQuality = QualityEnum::LOW;
    FPSEnum CurFPS = FPSEnum::LOW;
    int32_t CurShadow = 0;
    int32_t CurPP = 0;
    int32_t CurSSAO = 0;
    int32_t CurFSR = 0;
    bool EnableMonsterBornEffect = true;

    std::string Language = "English";
    /// Version of the running build. Null until the version check has determined it.
    std::shared_ptr<const VersionData> versionData;
    std::string user = "gameCoreTest";

    StageCreateConfig StartupStage{"StartupStage"};
    StageCreateConfig LobbyStage{"MainStage"};
    StageCreateConfig BattleStage{"BattleStage"};
    StageCreateConfig LoadingStage{.StageName = "LoadingStage", .isForce = true};
    StageCreateConfig GuideStage{"GuideStage"};

    void LoadGraphicsSettingsFromPerfData();
    /// Stores the graphics settings in the preferences, without saving these to disk.
    void SetGraphicsSettingsToPerfData() const;

    // Conversions to and from the stored values: quality levels from 0 to 3, and frame rate indices from 0 to 4.
    // Invalid values become the lowest setting.
    static QualityEnum GetQualityEnumFromLv(int32_t level);
    /// Returns -1 for `NONE`.
    static int32_t GetQualityLvFromEnum(QualityEnum quality);
    static FPSEnum GetFPSEnumFromInt(int32_t index);
    static int32_t GetFPSIntFromEnum(FPSEnum fps);
};

}  // namespace Quillory
