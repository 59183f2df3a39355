#pragma once

#include <vector>

#include "assets/pools/Loan.h"
#include "battle/events/WeaponEvents.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Color.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class ICrossHairHud;
struct UIChangeByActionEvent;

/// The local player's cross-hair: owns its object until the battle is decided, and passes on what the battle makes of
/// it. Without that object nothing shows, and shots have no spread.
class WeaponCrossHairComponent final : public IComponent {
public:
    static constexpr const char* gameHudPath = "Prefab/Game/GameHud";

    void SetParameter(const PbProtocol::WeaponSkinData& skin, const PbProtocol::WeaponInfosData& weapon);
    void SetCross(const std::string& path);

    /// Colour, image and movement of the cross-hair wait for the next fixed step.
    void SetCrossHairColor(const Color& color) { crossHairColor = color; }
    const Color& GetCrossHairColor() const { return crossHairColor; }
    void SetIsShowCannotFireImage(bool show) { isShowCannotFireImage = show; }
    bool GetIsShowCannotFireImage() const { return isShowCannotFireImage; }
    void SetMoving(bool moving) { isMovingDirty |= std::exchange(isMoving, moving) != moving; }

    /// These four hand on to the screen what has waited; for the fixed step.
    void HandleShootingStatus();
    void HandleMovingStatus();
    void IsShowCannotFireImage();
    void ChangeColor();

    /// The spread at the distance of what the player aims at.
    float GetCrossHairRadius() const;
    float CrossBaseDistance() const { return crossBaseDistance; }
    void UpdateCrossHair(float deltaTime);
    /// Shows the progress of a reload of so many seconds.
    void PlayChangeClip(float seconds);
    /// Shows or hides the cross-hair. Counted: each hide needs its show.
    void ShowCrossHair();
    void HideCrossHair();

    void Reactivate(Entity&) override;
    void InternalDestroy() override { ClearHUD(); }

private:
    ICrossHairHud* Hud() const { return mHudObject.Get() ? hudCrosshairMgr : nullptr; }
    void CreateHUD();
    void ClearHUD();

    void SwitchCrossHair(const Event& event);
    void OnHideCrossHair(const Event& event);
    void GameOver(const Event&) { ClearHUD(); }
    void HitTarget(const Event&);
    void Shooting(const ShootingEvent& told);
    void SetCrossShow(const UIChangeByActionEvent& told);

    LentObject mHudObject;
    ICrossHairHud* hudCrosshairMgr = nullptr;
    Subscriptions mEvents;
    /// The reasons for which events have hidden the cross-hair.
    std::vector<HideCorssType> mHideReasons;

    std::string uiPrefab, uiPrefabOpen;
    float crossBaseDistance = 0, crossDistanceRadiusMax = 0;
    Color crossHairColor = Color::White(), lastColor = Color::White();
    bool isShowCannotFireImage = false;
    bool isShooting = false, isShootingDirty = false;
    bool isMoving = false, isMovingDirty = false;
};

}  // namespace Quillory
