#pragma once

#include <vector>

#include "assets/pools/PoolHandle.h"
#include "battle/events/WeaponEvents.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Color.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class ICrossHairHud;
struct UIChangeByActionEvent;

/// The local player's crosshair. Owns and updates the crosshair's HUD object until the battle is decided. Without the
/// HUD object, there is no crosshair and shots have no spread.
class WeaponCrossHairComponent final : public IComponent {
public:
    static constexpr const char* gameHudPath = "Prefab/Game/GameHud";

    void SetParameter(const PbProtocol::WeaponSkinData& skin, const PbProtocol::WeaponInfosData& weapon);
    void SetCross(const std::string& path);

    /// The setters take effect in the next fixed step.
    void SetCrossHairColor(const Color& color) { crossHairColor = color; }
    const Color& GetCrossHairColor() const { return crossHairColor; }
    void SetIsShowCannotFireImage(bool show) { isShowCannotFireImage = show; }
    bool GetIsShowCannotFireImage() const { return isShowCannotFireImage; }
    void SetMoving(bool moving) { isMovingDirty |= std::exchange(isMoving, moving) != moving; }

    // The next four functions update the HUD. Call them in each fixed step.
    void HandleShootingStatus();
    void HandleMovingStatus();
    void IsShowCannotFireImage();
    void ChangeColor();

    /// Returns the crosshair radius, scaled by the distance to the object under the crosshair.
    float GetCrossHairRadius() const;
    float CrossBaseDistance() const { return crossBaseDistance; }
    void UpdateCrossHair(float deltaTime);
    /// Runs the reload progress bar for the given time.
    void PlayChangeClip(float seconds);
    /// To show the crosshair again, call `ShowCrossHair` once for each earlier call of `HideCrossHair`.
    void ShowCrossHair();
    void HideCrossHair();

    void Reactivate(Entity&) override;
    void InternalDestroy() override { ClearHUD(); }

private:
    ICrossHairHud* Hud() const { return mHudObject.Get() ? hudCrosshairMgr : nullptr; }
    void CreateHUD();
    void ClearHUD();

    void SwitchCrossHair(const Event& event);
    /// Hides or shows the crosshair. It stays hidden until each reason for hiding it has ended.
    void OnHideCrossHair(const Event& event);
    void GameOver(const Event&) { ClearHUD(); }
    void HitTarget(const Event&);
    void Shooting(const ShootingEvent& record);
    void SetCrossShow(const UIChangeByActionEvent& record);

    PooledObject mHudObject;
    ICrossHairHud* hudCrosshairMgr = nullptr;
    Subscriptions mEvents;
    /// Reasons for hiding the crosshair that currently apply, as set by events.
    std::vector<HideCorssType> mHideReasons;

    std::string uiPrefab, uiPrefabOpen;
    float crossBaseDistance = 0, crossDistanceRadiusMax = 0;
    Color crossHairColor = Color::White(), lastColor = Color::White();
    bool isShowCannotFireImage = false;
    bool isShooting = false, isShootingDirty = false;
    bool isMoving = false, isMovingDirty = false;
};

}  // namespace Quillory
