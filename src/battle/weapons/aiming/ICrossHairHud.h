#pragma once

#include <string>

#include "engine/math/Color.h"

namespace Quillory {

/// Who hides the cross-hair.
enum class HideCorssType : int32_t { None = 0, PartsWindow = 1, WeaponSelect = 2, SettingWindow = 3, MiniMap = 4 };

/// What the battle needs of the cross-hair on the screen: a component on the root of "Prefab/Game/GameHud".
class ICrossHairHud {
public:
    virtual ~ICrossHairHud() = default;

    /// Shows the template at this asset path, in place of the one that there was.
    virtual void SetCross(const std::string& crossPath, bool isVecGraph) = 0;
    virtual void ClearCross() = 0;
    /// Shows or hides the cross-hair alone; hides are counted.
    virtual void SetCorssHairActive(bool active) = 0;
    /// Shows or hides the cross-hair with all that belongs to it.
    virtual void SetAcitve(bool isActive, HideCorssType hideCorssType) = 0;

    /// Shows the bar of a reload, and lets it run in so many seconds.
    virtual void ChangeClip(bool isChangeClip) = 0;
    virtual void PlayChangeClip(float time) = 0;

    virtual void IsShowCannotFireImage(bool isShow) = 0;
    virtual void ChangeColor(const Color& color) = 0;
    virtual void PlayHit() = 0;
    virtual void HandleShootingStatus(bool isShooting) = 0;
    virtual void HandleMovingStatus(bool isMoving) = 0;
    virtual void UpdateCrossHair(float deltaTime) = 0;

    /// The radius of the cross-hair, which is the spread of the weapon.
    virtual float GetCrossHairRadius(float distanceRatio) = 0;
};

}  // namespace Quillory
