#pragma once

#include "engine/scene/Methods.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"

namespace Quillory {

/// Where the guide's hole was last put, in the world of the canvas; scripts read it.
struct GuideTarget {
    float targetObjectPosition_X = 0, targetObjectPosition_Y = 0;
};

/// On the guide's mask: lets touches through only inside its target.
class GuidanceEventPenetrate final : public Component, public IRaycastFilter {
public:
    /// The area that lets touches through is narrower and lower than the target by `reduce`.
    void SetTargetImage(Transform* target, const Vector3& reduce);
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override;

    /// The area that lets touches through: an unseen rectangle on the mask.
    Ref<RectTransform> touchArea;

    FIELDS(GuidanceEventPenetrate, touchArea)

private:
    Ref<RectTransform> targetObject;
    Vector3 reduceSize;
};

/// Darkens the screen but for a hole, which shrinks onto a control and follows it.
class RectGuidance final : public Component {
public:
    /// Leads the player to `target`. The hole's size stands in the guide's row; without a row nothing happens.
    void Init(Transform* target, int guideID);
    void OnClickClose();
    static Vector2 WorldToCanvasPos(const Canvas& canvas, const Vector3& point);

    Ref<GuidanceEventPenetrate> eventPenetrate;
    Ref<Image> maskImage;
    Ref<Button> imageButton;
    bool isUpdate = true;
    /// Whether the hole is a rectangle; else it is an ellipse.
    bool isRect = true;
    /// Seconds in which the hole shrinks onto its target.
    float shrinkTime = 0.1f;

    FIELDS(RectGuidance, eventPenetrate, maskImage, imageButton, isUpdate, isRect, shrinkTime, material, canvas)
    METHODS(RectGuidance, OnClickClose)

private:
    struct Step {
        /// Half the hole's width and height.
        Vector2 hole;
        Vector3 reduce;
    };

    void Awake() override;
    void Update() override;
    void InitMaskCenterAndPosition(bool reset);
    void ShowSize(Vector2 half);

    AssetRef<Material> material;
    Ref<Canvas> canvas;
    Ref<RectTransform> mTarget;
    std::optional<Step> mStep;
    Vector2 mCurrent, mVelocity;
};

}  // namespace Quillory
