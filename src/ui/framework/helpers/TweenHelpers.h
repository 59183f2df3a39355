#pragma once

#include <string>
#include <vector>

#include "engine/tween/Tween.h"

namespace Quillory {

class Image;
class Label;
class RectTransform;
class Scrollbar;

// Tweens of values on the screen. Each reads its start after the delay, calls `func` only at its natural end, and is
// killed with its target.

using TweenEnd = OwnedDelegate<void()>;

/// A text that is no number counts as 0. With `countermark`, numbers above 0 get a plus sign.
Tween PlayTextTween(Label& text, int32_t endText, float delay, float duaring, TweenEnd func = {});
Tween PlayTextTweenAndCountermark(Label& text, int32_t endText, float delay, float duaring, bool countermark,
                                  TweenEnd func);
Tween PlayProgressTween(Image& image, float endValue, float delay, float duaring, TweenEnd func);
Tween PlayProgressWidthTween(RectTransform& image, float endValue, float delay, float duaring, TweenEnd func);
Tween PlayScrollBarSizeTween(Scrollbar& bar, float endValue, float delay, float duaring, TweenEnd func = {});

inline constexpr auto PlayScrollBarTween = &PlayScrollBarSizeTween, PlayScroballTween = &PlayScrollBarSizeTween;
Tween PlayTextTweenNoCB(Label& text, int32_t endText, float delay, float duaring);
Tween PlayScrollBarTweenNoCB(Scrollbar& bar, float endValue, float delay, float duaring);

Tween PlayWeaponUpgradeTextTween(Label& text, int32_t endText, float delay, float duaring);
/// Counts an amount of money up or down. All such counts share their value. The sound stops however the count ends.
Tween PlayCurrencyTextTween(Label& text, int32_t endText, int32_t startInt, float delay, float duaring,
                            uint32_t soundTag);
/// An amount of money in short: 15999 is "15K".
std::string GetCurrencyTextStr(int32_t value);

void PlayMoveTween(Transform& tf, const Vector3& endValue, float duaring);
/// Takes each transform that has a partner to the partner's place, turn and scale.
void PlayMoveTweenAndEnableButton(const std::vector<Transform*>& tf, const std::vector<Transform*>& endValue,
                                  float duaring, TweenEnd func);
void PlayTransformTween(Transform& tf, const Vector3& position, const Vector3& eulerAngles, const Vector3& scale,
                        float duaring);
/// Scales a transform, and first kills every tween of it.
void DoScaleTween(Transform& tf, const Vector3& scale, float during);
Tween RotateTo(Transform& tf, const Vector3& endRotation, float time);
/// Plays a state of an animator. Gives the length of the state that was shown before; 0 without an animator.
float PlayUIAnim(Transform& animatorComTrans, const std::string& animStateName);

}  // namespace Quillory
