#pragma once

#include "engine/scene/Methods.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"

namespace Quillory {

/// World position of the control to which the player is guided. Only used by scripts.
struct GuideTarget {
    float targetObjectPosition_X = 0, targetObjectPosition_Y = 0;
};

/// Guides the player to a control by blocking all touches outside of it. Belongs on the dark mask that covers the
/// screen.
class GuidanceEventPenetrate final : public Component, public IRaycastFilter {
public:
    /// Sets the control to which the player is guided. Touches everywhere else are blocked. `reduce` is subtracted from
    /// the width and height of the touchable area.
    void SetTargetImage(Transform* target, const Vector3& reduce);
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override;

    /// The touchable area: an invisible rectangle on the mask.
    Ref<RectTransform> touchArea;

    FIELDS(GuidanceEventPenetrate, touchArea)

private:
    Ref<RectTransform> targetObject;
    Vector3 reduceSize;
};

/// Darkens the screen except for a hole, which shrinks onto a control and follows it.
class RectGuidance final : public Component {
public:
    /// Guides the player to `target`. Row `guideID` of the table GuideInfo defines the size of the hole in the mask.
    /// Does nothing if there is no such row.
    void Init(Transform* target, int guideID);
    void OnClickClose();
    static Vector2 WorldToCanvasPos(const Canvas& canvas, const Vector3& point);

    Ref<GuidanceEventPenetrate> eventPenetrate;
    Ref<Image> maskImage;
    Ref<Button> imageButton;
    bool isUpdate = true;
    /// True for a rectangular hole, false for an ellipse.
    bool isRect = true;
    /// Approximate time that the hole in the mask takes to shrink onto the target, in seconds.
    float shrinkTime = 0.1f;

    FIELDS(RectGuidance, eventPenetrate, maskImage, imageButton, isUpdate, isRect, shrinkTime, material, canvas)
    METHODS(RectGuidance, OnClickClose)

private:
    struct Step {
        /// Half the width and height of the hole in the mask.
        Vector2 hole;
        /// By how much the touchable area is narrower and lower than the target.
        Vector3 reduce;
    };

    void Awake() override;
    void Update() override;
    /// Moves the hole and the touchable area to the target. If `reset` is true, also enlarges the hole to the whole
    /// screen, from where it shrinks again.
    void InitMaskCenterAndPosition(bool reset);
    /// Sets half the width and height of the hole.
    void ShowSize(Vector2 half);

    AssetRef<Material> material;
    Ref<Canvas> canvas;
    Ref<RectTransform> mTarget;
    std::optional<Step> mStep;
    Vector2 mCurrent, mVelocity;
};

}  // namespace Quillory
