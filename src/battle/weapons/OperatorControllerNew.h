#pragma once

#include <array>

#include "core/managers/Singleton.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// How the player's drags turn the view, and how the aim is helped. It keeps its values from battle to battle.
///
/// A scope type is 0 (none) to 3; any other is an error line and changes nothing. Speeds about x pitch the view and
/// those about y turn it, in degrees for 60 pixels of a screen 1080 high.
class OperatorControllerNew : public Singleton<OperatorControllerNew> {
public:
    static constexpr const char* PLAYER_PREFS_SENSITIVITX = "sensitivityx";
    static constexpr const char* PLAYER_PREFS_SENSITIVITY = "sensitivityy";
    static constexpr const char* PLAYER_PREFS_SENSITIVIT_SWITCH = "sensitivity_switch";
    static constexpr const char* PLAYER_PREFS_VIBRATION_SWITCH = "vibration_switch";

    /// The limits of the pitch in degrees: up, and down.
    float CameraMinAngle = -45, CameraMaxAngle = 15;
    /// How smoothly the view turns. With 0 the speed is that of the `OperatorController`.
    float _Smoothing = 0.00001f;
    /// The smallest drag that counts, in pixels, and the smallest turn, in degrees.
    float _RotInitLen = 0.1f, EPSILON = 0.0001f;

    /// The first, least and highest speeds by scope type: about x, and about y.
    std::array<int32_t, 4> horizontalValueInits{15, 10, 8, 5}, horizontalValueMin{5, 5, 5, 5},
        horizontalValueMax{30, 30, 30, 30};
    std::array<int32_t, 4> verticalValueInits{20, 15, 13, 10}, verticalValueMin{10, 0, 0, 0},
        verticalValueMax{40, 40, 40, 40};
    /// The speeds of the scope in use.
    float Camera2_InitXSpeed = 15, Camera2_MinXSpeed = 5, Camera2_MaxXSpeed = 30;
    float Camera2_InitYSpeed = 20, Camera2_MinYSpeed = 10, Camera2_MaxYSpeed = 40;
    int32_t weaponId = 0;

    /// For the older speed: a factor that skills change, and whether fast drags count more, between these factors.
    float sensitivityValue = 1;
    bool EnableSensitivity = false;
    float Mmin = 0.65f, Mmax = 2;
    /// Values that only the developer overlay shows.
    float sensitiveOffset = 0.5f, moveAccelerate = 0.5f;
    bool moveAccelerateEnabled = false;

    /// The fire mode: 0 allows auto-fire.
    int32_t autoFire = 0;
    /// Seconds for which auto-fire goes on without a target.
    float autoFireDelay = 0.1f;
    /// Within so many pixels of the centre an enemy draws the view, at degrees a second; and the weapon's own values.
    float maxDistanceAttraction = 0, attractionSpeed = 0;
    float defaultAttractionDistance = 0, defaultAttractionSpeed = 0;
    /// How near to the centre a skill aims, in pixels of a screen 1080 high; 0 while no skill aims for the player.
    float autoAimDistance = 0;

    /// How input turns the view: touches do so only in mode 1.
    int32_t mode = 1;

    /// Reads the game config and the player's settings; saves the latter.
    void Start();
    void OnDestroy();

    /// Takes the weapon's speeds, and its attraction; does nothing for none.
    void ResetWeaponBasic(const PbProtocol::WeaponInfosData* data);
    void ResetWeapon(const PbProtocol::WeaponInfosData* data);
    void SetWeaponId(int32_t id) { weaponId = id; }
    /// Loads the speeds of a scope, and stores them.
    void ResetSensitivityValue(int32_t scopeType);
    void SetSensitivityValue(int32_t scopeType);

    /// Lets a skill aim for the player, until the reset.
    void SetAutoAimAttractionParam(float distance, float speed);
    void ResetAutoAimAttractionParam();
    /// These two set a limit of the pitch, and give the value that there was.
    float SetCameraMinAngle(float value) { return std::exchange(CameraMinAngle, value); }
    float SetCameraMaxAngle(float value) { return std::exchange(CameraMaxAngle, value); }

    static void ReadSensitiveSwitch();
    static void SetSensitiveSwitch(bool re);
    static void ReadVibrationSwitch();
    static void SetVibrationSwitch(bool isOn);

    /// Turns from one angle towards another, the short way; `rSmoothing` is the part that is left after a second.
    static float SmoothDamp(float rSource, float rTarget, float rSmoothing, float rDeltaTime);
    /// Turns the entity's facing by this frame's drag, and gives the turn.
    static Vector3 ProcessViewInput(GameEntity& entity, Vector2 screenVec);
    /// Turns the `CameraComponent` by this frame's drag; on request a turn stops at an angle that it would pass.
    static Vector3 ProccessPVECameraInput(GameEntity& entity, Vector2 screenVec, bool isCorrectX, float xTarget,
                                          bool isCorrectY, float yTarget);

private:
    Vector3 SmoothTurn(const Vector3& angles, const Vector3& target, Vector2 drag) const;
    Vector3 PlainTurn(Vector2 drag) const;
    float LimitPitch(float pitch) const;
};

}  // namespace Quillory
