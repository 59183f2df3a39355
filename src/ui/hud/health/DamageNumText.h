#pragma once

#include "engine/animation/Animation.h"
#include "engine/render/Renderer.h"
#include "engine/text/Label.h"
#include "engine/tween/Tween.h"

namespace Quillory {

class Camera;

/// Base class for floating damage numbers. A number is enabled until it has faded out; it then calls `onFaded`.
class FloatingNumber : public Component {
public:
    OwnedDelegate<void(FloatingNumber&)> onFaded;

    /// Stops the movement and the fading. Must be called before the number is returned to its pool.
    void Stop();

protected:
    void Begin(const Ref<Label>& text, const Ref<Animation>& animation, std::string_view str, const Color& color);
    /// Advances the animation of the number by `steps`. The number fades out between the steps `start` and `stop`, and
    /// is removed after step `last`.
    void Advance(float steps, int32_t start, int32_t stop, int32_t last);

    Tween mDrift;

private:
    Ref<Label> mText;
    float currentFrameCount = 0;
};

/// Damage number of a hit, with separate styles for the head and the body. Times are counted in frames of length
/// `TimeManager::kReferenceFrame`.
class DamageNumText final : public FloatingNumber {
public:
    Ref<Label> headText, bodyText;
    Ref<Animation> headAnimation, bodyAnimation;
    /// The frames in which a number starts and stops fading out, separately for hits on the head and on the body. All
    /// numbers are removed after `stopHeadAlphaChangeFrameCount`.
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

/// A damage number in the monster mode, either on the HUD or in the scene. Times are counted in fixed steps.
class DamageNumTextPVE final : public FloatingNumber {
public:
    Ref<Label> bodyText;
    Ref<Renderer> bodyRender;
    Ref<Animation> bodyAnimation;
    int32_t startBodyAlphaChangeFrameCount = 0, stopBodyAlphaChangeFrameCount = 0;
    bool faceToCamera = false;
    /// In the scene, the number drifts in a random direction. Maximum distance in metres: `x` to either side, `y`
    /// upwards.
    Vector3 worldSpaceTweenOffset;
    /// How long the number drifts in the scene, in seconds.
    float worldSpaceTweenTime = 0.5f;

    FIELDS(DamageNumTextPVE, bodyText, bodyRender, bodyAnimation, startBodyAlphaChangeFrameCount,
           stopBodyAlphaChangeFrameCount, faceToCamera, worldSpaceTweenOffset, worldSpaceTweenTime)

    /// Returns the colour for a damage level, starting at 1. Returns white for any other value.
    static Color32 ColorOf(int32_t level);

    /// Shows the number in the scene. The text is scaled down by the factor `scale`.
    void ShowTextWorldSpace(std::string_view str, int32_t level, float scale);
    void ShowTextCenterUI(std::string_view str, int32_t level);

protected:
    void Awake() override { SetEnabled(false); }
    void FixedUpdate() override;
    /// Turns the number towards the camera in every frame. Otherwise, the player could see it from behind after turning
    /// quickly.
    void LateUpdate() override { FaceCamera(); }

private:
    void FaceCamera();

    Ref<Camera> mainCamera;
};

}  // namespace Quillory
