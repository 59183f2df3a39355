#pragma once

#include <string>

#include "engine/math/Color.h"

namespace Quillory {

/// Reason for hiding the crosshair.
enum class HideCorssType : int32_t { None = 0, PartsWindow = 1, WeaponSelect = 2, SettingWindow = 3, MiniMap = 4 };

/// The crosshair on the screen. Implemented by a component on the root of "Prefab/Game/GameHud".
class ICrossHairHud {
public:
    virtual ~ICrossHairHud() = default;

    /// Replaces the crosshair with the template at this asset path.
    virtual void SetCross(const std::string& crossPath, bool isVecGraph) = 0;
    virtual void ClearCross() = 0;
    /// Shows or hides only the crosshair itself. Calls are counted: each call that hides the crosshair needs a call
    /// that shows it again.
    virtual void SetCorssHairActive(bool active) = 0;
    /// Shows or hides the crosshair and everything that belongs to it.
    virtual void SetAcitve(bool isActive, HideCorssType hideCorssType) = 0;

    /// Switches between the crosshair and the reload progress bar.
    virtual void ChangeClip(bool isChangeClip) = 0;
    /// Runs the reload progress bar for `time` seconds.
    virtual void PlayChangeClip(float time) = 0;

    virtual void IsShowCannotFireImage(bool isShow) = 0;
    virtual void ChangeColor(const Color& color) = 0;
    virtual void PlayHit() = 0;
    virtual void HandleShootingStatus(bool isShooting) = 0;
    virtual void HandleMovingStatus(bool isMoving) = 0;
    virtual void UpdateCrossHair(float deltaTime) = 0;

    /// Returns the crosshair radius, which determines the weapon's spread.
    virtual float GetCrossHairRadius(float distanceRatio) = 0;
};

}  // namespace Quillory
