#pragma once

#include "battle/weapons/aiming/ICrossHairHud.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/hud/weapon/VectorGraphCrossHair.h"

namespace Quillory {

/// Shows the weapon's crosshair at the centre of the screen, or a progress bar during a reload.
class HudCrosshairMgr final : public Component, public ICrossHairHud {
public:
    Ref<SceneObject> changeClipParentNode;
    Ref<Slider> changeClipProcessBar;
    Ref<Image> cannotFireImage;
    Ref<RectTransform> crossParentNode;
    Ref<CanvasGroup> canvasGroup;
    /// If true, hides the crosshair in the monster mode, and `cannotFireImage` in all modes.
    bool hidePveCrossHair = false;

    FIELDS(HudCrosshairMgr, changeClipParentNode, changeClipProcessBar, cannotFireImage, crossParentNode, canvasGroup,
           hidePveCrossHair)

    /// Shows the crosshair with this template, or none if the path is empty. `isVecGraph` is ignored.
    void SetCross(const std::string& crossPath, bool isVecGraph) override;
    void ClearCross() override;
    void SetCorssHairActive(bool active) override;
    void SetAcitve(bool isActive, HideCorssType hideCorssType) override;
    void ChangeClip(bool isChangeClip) override;
    void PlayChangeClip(float time) override;
    /// Shows or hides `cannotFireImage`.
    void IsShowCannotFireImage(bool isShow) override;
    void ChangeColor(const Color& color) override;
    void PlayHit() override;
    void HandleShootingStatus(bool isShooting) override;
    void HandleMovingStatus(bool isMoving) override;
    void UpdateCrossHair(float deltaTime) override;
    float GetCrossHairRadius(float distanceRatio) override;

    bool IsCrossShown() const { return currentNewCross && crossObject && crossObject->ActiveSelf(); }

protected:
    /// Resets the state, because the object is pooled.
    void OnEnable() override;

private:
    Routine ShowChangeClipProcess(float time);
    /// If the crosshair has a frame around the zone in which the weapon aims automatically, adjusts it to the weapon.
    void PlaceAutoAimFrame() const;
    /// Shows the reload progress bar in place of the crosshair, or vice versa.
    void ShowReloadBar(bool visible) const;
    void UpdateVisibility() const;

    PooledUIObject crossObject;
    Ref<VectorGraphCrossHair> currentNewCross;
    /// Number of requests to hide the crosshair that are still in effect.
    int32_t hideCnt = 0;
    /// The reasons that are in effect, except `None`.
    std::vector<HideCorssType> hideCorssTypes;
    /// Whether the crosshair was set before the fight started. If so, it stays hidden until explicitly shown.
    bool mWaitsForFight = false;
};

}  // namespace Quillory
