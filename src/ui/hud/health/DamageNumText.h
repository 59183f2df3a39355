#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Renderer.h"
#include "engine/text/Label.h"
#include "engine/tween/Tween.h"

namespace Quillory {

class Camera;

/// Base of the floating numbers. One runs from its show until it has faded, and then tells its owner.
class FloatingNumber : public Component {
public:
    OwnedDelegate<void(FloatingNumber&)> onFaded;

    /// Ends the drift and the count, for the number's way back to the pool.
    void Stop();

protected:
    void Begin(const Ref<Label>& text, const Ref<Animation>& animation, std::string_view str, const Color& color);
    /// Takes the number so many steps on: it fades over those from `start` to `stop`, and ends after `last`.
    void Count(float steps, int32_t start, int32_t stop, int32_t last);

    Tween mDrift;

private:
    Ref<Label> mText;
    float currentFrameCount = 0;
};

/// The number of a hit, in the style of the head or of the body. It counts frames of the length that
/// `TimeManager::kTunedFrame` tells.
class DamageNumText final : public FloatingNumber {
public:
    Ref<Label> headText, bodyText;
    Ref<Animation> headAnimation, bodyAnimation;
    /// The frames from which and to which each style fades. Both styles end with the head's stop.
    int32_t startHeadAlphaChangeFrameCount = 0, stopHeadAlphaChangeFrameCount = 0;
    int32_t startBodyAlphaChangeFrameCount = 0, stopBodyAlphaChangeFrameCount = 0;

    FIELDS(DamageNumText, headText, bodyText, headAnimation, bodyAnimation, startHeadAlphaChangeFrameCount,
           stopHeadAlphaChangeFrameCount, startBodyAlphaChangeFrameCount, stopBodyAlphaChangeFrameCount)

    void Show(std::string_view str, bool head);

protected:
    void Awake() override;
    void Update() override;

private:
    bool isHead = false;
    Color originalHeadColor, originalBodyColor;
};

/// A number of the monster mode, on the HUD or in the scene. It counts fixed steps.
class DamageNumTextPVE final : public FloatingNumber {
public:
    Ref<Label> bodyText;
    Ref<Renderer> bodyRender;
    Ref<Animation> bodyAnimation;
    int32_t startBodyAlphaChangeFrameCount = 0, stopBodyAlphaChangeFrameCount = 0;
    bool faceToCamera = false;
    /// How many metres the number drifts at most, to either side and up, and in how many seconds.
    Vector3 worldSpaceTweenOffset;
    float worldSpaceTweenTime = 0.5f;

    FIELDS(DamageNumTextPVE, bodyText, bodyRender, bodyAnimation, startBodyAlphaChangeFrameCount,
           stopBodyAlphaChangeFrameCount, faceToCamera, worldSpaceTweenOffset, worldSpaceTweenTime)

    /// The colour of a damage level, from 1; white for a number without a level.
    static Color32 ColorOf(int32_t level);

    /// Shows the number in the scene, with a text `scale` times smaller than its size says.
    void ShowTextWorldSpace(std::string_view str, int32_t level, float scale);
    void ShowTextCenterUI(std::string_view str, int32_t level);

protected:
    void Awake() override { SetEnabled(false); }
    void FixedUpdate() override;
    /// Turns the number to the camera in each frame, or a fast turn would show it from behind.
    void LateUpdate() override { FaceCamera(); }

private:
    void FaceCamera();

    Ref<Camera> mainCamera;
};

}  // namespace Quillory
