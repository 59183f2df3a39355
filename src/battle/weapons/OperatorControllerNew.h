#pragma once

#include <array>

#include "core/managers/Singleton.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

/// Settings for turning the view by dragging, and for aim assistance. They are kept from one battle to the next.
///
/// Scope types are 0 (no scope) to 3. Functions log an error and do nothing if the scope type is invalid. The X
/// sensitivity is for turning the view up and down, the Y sensitivity for turning it sideways. Both are in degrees per
/// 60 pixels of drag on a screen 1080 pixels high.
class OperatorControllerNew : public Singleton<OperatorControllerNew> {
public:
    static constexpr const char* PLAYER_PREFS_SENSITIVITX = "sensitivityx";
    static constexpr const char* PLAYER_PREFS_SENSITIVITY = "sensitivityy";
    static constexpr const char* PLAYER_PREFS_SENSITIVIT_SWITCH = "sensitivity_switch";
    static constexpr const char* PLAYER_PREFS_VIBRATION_SWITCH = "vibration_switch";

    /// Limits of the pitch in degrees. Negative is up.
    float CameraMinAngle = -45, CameraMaxAngle = 15;
    /// Smoothing of the view rotation. If 0, the sensitivity settings of `OperatorController` are used instead.
    float _Smoothing = 0.00001f;
    /// `_RotInitLen`: minimum drag in pixels. `EPSILON`: minimum turn in degrees. Smaller drags and turns are ignored.
    float _RotInitLen = 0.1f, EPSILON = 0.0001f;

    /// Initial, minimum and maximum X sensitivity, by scope type.
    std::array<int32_t, 4> horizontalValueInits{15, 10, 8, 5}, horizontalValueMin{5, 5, 5, 5},
        horizontalValueMax{30, 30, 30, 30};
    /// Initial, minimum and maximum Y sensitivity, by scope type.
    std::array<int32_t, 4> verticalValueInits{20, 15, 13, 10}, verticalValueMin{10, 0, 0, 0},
        verticalValueMax{40, 40, 40, 40};
    /// Sensitivity for the current scope, and its limits.
    float Camera2_InitXSpeed = 15, Camera2_MinXSpeed = 5, Camera2_MaxXSpeed = 30;
    float Camera2_InitYSpeed = 20, Camera2_MinYSpeed = 10, Camera2_MaxYSpeed = 40;
    int32_t weaponId = 0;

    /// Multiplier for the sensitivity of `OperatorController`, changed by skills.
    float sensitivityValue = 1;
    /// Whether the sensitivity of `OperatorController` increases with the drag speed, by a factor from `Mmin` to
    /// `Mmax`.
    bool EnableSensitivity = false;
    float Mmin = 0.65f, Mmax = 2;
    /// Editable in the developer overlay, but not used.
    float sensitiveOffset = 0.5f, moveAccelerate = 0.5f;
    bool moveAccelerateEnabled = false;

    /// The player's fire mode. The preference "FireMode" has the same values.
    static constexpr int32_t kAutoFire = 0, kManualFire = 1;
    int32_t autoFire = kAutoFire;
    /// Seconds that auto-fire continues after losing its target.
    float autoFireDelay = 0.1f;
    /// If an enemy is within `maxDistanceAttraction` pixels of the screen's centre, the view turns towards it at
    /// `attractionSpeed` degrees per second.
    float maxDistanceAttraction = 0, attractionSpeed = 0;
    /// Default values of `maxDistanceAttraction` and `attractionSpeed` for the current weapon.
    float defaultAttractionDistance = 0, defaultAttractionSpeed = 0;
    /// Radius around the screen's centre within which an auto-aim skill selects its target, in pixels at a screen
    /// height of 1080. 0 if no such skill is active.
    float autoAimDistance = 0;

    /// Input mode. Touches turn the view only in mode 1.
    int32_t mode = 1;

    /// Reads the game config and the player's settings.
    void Start();
    /// Saves the player's settings.
    void OnDestroy();

    /// Sets the sensitivity from the weapon's table row. Does nothing if `data` is null.
    void ResetWeaponBasic(const PbProtocol::WeaponInfosData* data);
    /// Sets the strength of aim assistance from the weapon's table row. Does nothing if `data` is null.
    void ResetWeapon(const PbProtocol::WeaponInfosData* data);
    void SetWeaponId(int32_t id) { weaponId = id; }
    /// Loads the player's sensitivity for a scope type.
    void ResetSensitivityValue(int32_t scopeType);
    /// Stores the current sensitivity for a scope type.
    void SetSensitivityValue(int32_t scopeType);

    /// Enables a skill's auto-aim until `ResetAutoAimAttractionParam` is called.
    void SetAutoAimAttractionParam(float distance, float speed);
    void ResetAutoAimAttractionParam();
    float SetCameraMinAngle(float value) { return std::exchange(CameraMinAngle, value); }
    float SetCameraMaxAngle(float value) { return std::exchange(CameraMaxAngle, value); }

    static void ReadSensitiveSwitch();
    static void SetSensitiveSwitch(bool re);
    static void ReadVibrationSwitch();
    static void SetVibrationSwitch(bool isOn);

    /// Interpolates between two angles along the shorter arc. `rSmoothing` is the fraction of the difference that
    /// remains after one second.
    static float SmoothDamp(float rSource, float rTarget, float rSmoothing, float rDeltaTime);
    /// Rotates the entity by this frame's drag. Returns the rotation in degrees.
    static Vector3 ProcessViewInput(GameEntity& entity, Vector2 screenVec);
    /// Rotates the `CameraComponent` by this frame's drag. Returns the rotation in degrees. If `isCorrectX` or
    /// `isCorrectY` is true, the rotation about that axis stops at the target angle.
    static Vector3 ProccessPVECameraInput(GameEntity& entity, Vector2 screenVec, bool isCorrectX, float xTarget,
                                          bool isCorrectY, float yTarget);

private:
    Vector3 SmoothTurn(const Vector3& angles, const Vector3& target, Vector2 drag) const;
    Vector3 TurnAtOldSpeed(Vector2 drag) const;
    float LimitPitch(float pitch) const;
};

}  // namespace Quillory
