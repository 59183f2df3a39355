#pragma once

#include "battle/weapons/aiming/ICrossHairHud.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/hud/weapon/VectorGraphCrossHair.h"

namespace Quillory {

/// The middle of the battle's screen: the weapon's cross-hair, or the bar of its reload.
class HudCrosshairMgr final : public Component, public ICrossHairHud {
public:
    Ref<SceneObject> changeClipParentNode;
    Ref<Slider> changeClipProcessBar;
    Ref<Image> cannotFireImage;
    Ref<RectTransform> crossParentNode;
    Ref<CanvasGroup> canvasGroup;
    /// Hides the cross-hair in the monster mode, and in every mode the mark that the weapon cannot fire.
    bool hidePveCrossHair = false;

    FIELDS(HudCrosshairMgr, changeClipParentNode, changeClipProcessBar, cannotFireImage, crossParentNode, canvasGroup,
           hidePveCrossHair)

    void SetCross(const std::string& crossPath, bool isVecGraph) override;
    void ClearCross() override;
    void SetCorssHairActive(bool active) override;
    void SetAcitve(bool isActive, HideCorssType hideCorssType) override;
    void ChangeClip(bool isChangeClip) override;
    void PlayChangeClip(float time) override;
    void IsShowCannotFireImage(bool isShow) override;
    void ChangeColor(const Color& color) override;
    void PlayHit() override;
    void HandleShootingStatus(bool isShooting) override;
    void HandleMovingStatus(bool isMoving) override;
    void UpdateCrossHair(float deltaTime) override;
    float GetCrossHairRadius(float distanceRatio) override;

    bool IsCrossShown() const { return currentNewCross && crossObject && crossObject->ActiveSelf(); }

protected:
    /// Goes back to the first state, since the object comes out of its pool.
    void OnEnable() override;

private:
    Routine ShowChangeClipProcess(float time);
    void PlaceAutoAimFrame() const;
    void ShowReloadBar(bool shown) const;
    void ApplyHides() const;

    HudPiece crossObject;
    Ref<VectorGraphCrossHair> currentNewCross;
    /// How many hides no show has undone yet.
    int32_t hideCnt = 0;
    std::vector<HideCorssType> hideCorssTypes;
    /// Whether the cross-hair was set ahead of the fight.
    bool mWaitsForFight = false;
};

}  // namespace Quillory
