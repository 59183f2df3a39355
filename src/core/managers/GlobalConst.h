#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace Quillory {

struct VersionData;

enum class QualityEnum : int32_t { NONE = 1, LOW = 2, MIDDLE = 4, HIGH = 8, ULTRA = 16 };

/// The frame rates that a player can choose, in frames per second.
enum class FPSEnum : int32_t { LOW = 30, MEDIUM = 45, STD = 60, HIGH = 90, ULTRA = 120 };

/// A stage and the class that runs it. A forced one also replaces itself.
struct StageCreateConfig {
    std::string StageName;
    std::string StageTypeName = "Common.LuaStage";
    bool isForce = false;
};

/// What the whole game shares: `Runtime::State<GlobalConst>()`. The scripts see some of it.
struct GlobalConst {
    // Keys of the player's settings.
    static constexpr const char* PLAYER_PREFS_GRAPHIC = "graphicSettingV2";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_FPS = "fpsSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_SHADOW = "shadowSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_PP = "ppSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_SSAO = "ssaoSetting";
    static constexpr const char* PLAYER_PREFS_GRAPHIC_FSR = "fsrSetting";
    /// Keys of the render scales for high, middle and low quality.
    static constexpr const char* PLAYER_PREFS_RENDERSCALE1 = "graphicRendererScale1";
    static constexpr const char* PLAYER_PREFS_RENDERSCALE2 = "graphicRendererScale2";
    static constexpr const char* PLAYER_PREFS_RENDERSCALE3 = "graphicRendererScale3";
    static constexpr const char* PLAYER_PREFS_ENABLE_SCREENSCALE = "graphicEnableScreenScale";

    /// The least and the greatest pitch of the camera, in degrees.
    static constexpr float CameraMinAngle = -30;
    static constexpr float CameraMaxAngle = 45;
    static constexpr float GrenadeCoolDown = 10;
    static constexpr bool EnableDebugGraphUpdate = true;

    bool IsShowAllMap = false;
    /// How far the dead reckoning of remote movement looks ahead, in milliseconds.
    int32_t Maxforesee = 1000;

    QualityEnum CurQuality = QualityEnum::LOW;
    FPSEnum CurFPS = FPSEnum::LOW;
    int32_t CurShadow = 0;
    int32_t CurPP = 0;
    int32_t CurSSAO = 0;
    int32_t CurFSR = 0;
    bool EnableMonsterBornEffect = true;

    std::string Language = "English";
    /// The version of the running build; none until the version check has found it.
    std::shared_ptr<const VersionData> versionData;
    std::string user = "gameCoreTest";

    StageCreateConfig StartupStage{"StartupStage"};
    StageCreateConfig LobbyStage{"MainStage"};
    StageCreateConfig BattleStage{"BattleStage"};
    StageCreateConfig LoadingStage{.StageName = "LoadingStage", .isForce = true};
    StageCreateConfig GuideStage{"GuideStage"};

    void LoadGraphicsSettingsFromPerfData();
    /// Changes the settings without saving them to their file.
    void SetGraphicsSettingsToPerfData() const;

    // The stored forms: a level from 0 to 3, and an index from 0 to 4. What is out of range is the lowest.
    static QualityEnum GetQualityEnumFromLv(int32_t level);
    /// The stored level of a quality; -1 for `NONE`.
    static int32_t GetQualityLvFromEnum(QualityEnum quality);
    static FPSEnum GetFPSEnumFromInt(int32_t index);
    static int32_t GetFPSIntFromEnum(FPSEnum fps);
};

}  // namespace Quillory
