#pragma once

#include <string>
#include <vector>

#include "engine/tween/Tween.h"

namespace Quillory {

class Image;
class Label;
class RectTransform;
class Scrollbar;

// Tweens for UI values. Each tween reads its start value after the delay, calls `func` only on completion, and is
// killed when its target is destroyed.

using TweenCallback = OwnedDelegate<void()>;

/// Counts from the number in the label to `endText`. Starts at 0 if the label doesn't contain a number.
Tween PlayTextTween(Label& text, int32_t endText, float delay, float duaring, TweenCallback func = {});
/// If `countermark` is true, positive numbers have a plus sign.
Tween PlayTextTweenAndCountermark(Label& text, int32_t endText, float delay, float duaring, bool countermark,
                                  TweenCallback func);
Tween PlayProgressTween(Image& image, float endValue, float delay, float duaring, TweenCallback func);
Tween PlayProgressWidthTween(RectTransform& image, float endValue, float delay, float duaring, TweenCallback func);
Tween PlayScrollBarSizeTween(Scrollbar& bar, float endValue, float delay, float duaring, TweenCallback func = {});

inline constexpr auto PlayScrollBarTween = &PlayScrollBarSizeTween, PlayScroballTween = &PlayScrollBarSizeTween;
Tween PlayTextTweenNoCB(Label& text, int32_t endText, float delay, float duaring);
Tween PlayScrollBarTweenNoCB(Scrollbar& bar, float endValue, float delay, float duaring);

Tween PlayWeaponUpgradeTextTween(Label& text, int32_t endText, float delay, float duaring);
/// Makes a label count from one amount of money to another. Don't use this for two labels at the same time, because all
/// calls share one counter. The sound with the tag `soundTag` stops when the tween ends or is killed.
Tween PlayCurrencyTextTween(Label& text, int32_t endText, int32_t startInt, float delay, float duaring,
                            uint32_t soundTag);
/// Abbreviates an amount of money: 15999 becomes "15K".
std::string GetCurrencyTextStr(int32_t value);

void PlayMoveTween(Transform& tf, const Vector3& endValue, float duaring);
/// Animates each transform to the position, rotation and scale of its counterpart in `endValue`.
void PlayMoveTweenAndEnableButton(const std::vector<Transform*>& tf, const std::vector<Transform*>& endValue,
                                  float duaring, TweenCallback func);
void PlayTransformTween(Transform& tf, const Vector3& position, const Vector3& eulerAngles, const Vector3& scale,
                        float duaring);
/// Kills all tweens of the transform's object, then starts scaling it.
void DoScaleTween(Transform& tf, const Vector3& scale, float during);
Tween RotateTo(Transform& tf, const Vector3& endRotation, float time);
/// Plays an animator state. Returns the previous state's duration; 0 if there is no animator.
float PlayUIAnim(Transform& animatorComTrans, const std::string& animStateName);

}  // namespace Quillory
