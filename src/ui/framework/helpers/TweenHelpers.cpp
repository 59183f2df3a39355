#include "ui/framework/helpers/TweenHelpers.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/strings/ParseNumber.h"
#include "engine/animation/Animator.h"
#include "engine/text/RichText.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Scrollbar.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

namespace {

/// The current value shared by all money tweens. Also owns callbacks that must run even if the label is destroyed.
struct CurrencyCounts : Tracked {
    int32_t currencyTemp = 0;
};

Tween WithEaseAndDelay(const Tween& tween, const Component& target, float delay, TweenCallback func = {}) {
    tween.SetEase(Ease::InOutQuad).SetDelay(delay).SetObject(target.Object());
    return func ? tween.OnComplete(std::move(func)) : tween;
}

Tween CreateCountTween(Label& text, int32_t end, float duration, bool countermark) {
    const auto read = [&text] { return ParseInteger<int32_t>(text.GetText()).value_or(0); };
    const auto write = [&text, countermark](int32_t value) {
        text.SetTextFormat(countermark && value > 0 ? "+{0}" : "{0}", value);
    };
    return Tween::Int({&text, read}, {&text, write}, end, duration);
}

void InsertPose(const Tween& sequence, Transform& tf, const Vector3& position, const Vector3& eulerAngles,
                const Vector3& scale, float duration) {
    sequence.Insert(0, Tween::Move(tf, position, duration))
        .Insert(0, Tween::Rotate(tf, eulerAngles, duration))
        .Insert(0, Tween::Scale(tf, scale, duration));
}

/// Wraps a tween function for scripts that pass a `TMPTextProxy` instead of a label.
template <auto Count>
struct OnProxy;
template <class... Arguments, Tween (*Count)(Label&, Arguments...)>
struct OnProxy<Count> {
    static Tween Play(TMPTextProxy& text, Arguments... arguments) {
        return Count(need(text.GetDynamicText(), "label of the proxy"), arguments...);
    }
};

}  // namespace

Tween PlayTextTween(Label& text, int32_t endText, float delay, float duaring, TweenCallback func) {
    return PlayTextTweenAndCountermark(text, endText, delay, duaring, false, std::move(func));
}

Tween PlayTextTweenAndCountermark(Label& text, int32_t endText, float delay, float duaring, bool countermark,
                                  TweenCallback func) {
    return WithEaseAndDelay(CreateCountTween(text, endText, duaring, countermark), text, delay, std::move(func));
}

Tween PlayProgressTween(Image& image, float endValue, float delay, float duaring, TweenCallback func) {
    const Tween fill = Tween::Float({&image, [&image] { return image.FillAmount(); }},
                                    {&image, [&image](float part) { image.SetFillAmount(part); }}, endValue, duaring);
    return WithEaseAndDelay(fill, image, delay, std::move(func));
}

Tween PlayProgressWidthTween(RectTransform& image, float endValue, float delay, float duaring, TweenCallback func) {
    const auto write = [&image](float width) { image.SetSizeDelta({width, image.SizeDelta().y}); };
    const Tween width =
        Tween::Float({&image, [&image] { return image.SizeDelta().x; }}, {&image, write}, endValue, duaring);
    return WithEaseAndDelay(width, image, delay, std::move(func));
}

Tween PlayScrollBarSizeTween(Scrollbar& bar, float endValue, float delay, float duaring, TweenCallback func) {
    const Tween size = Tween::Float({&bar, [&bar] { return bar.Size(); }},
                                    {&bar, [&bar](float part) { bar.SetSize(part); }}, endValue, duaring);
    return WithEaseAndDelay(size, bar, delay, std::move(func));
}

Tween PlayTextTweenNoCB(Label& text, int32_t endText, float delay, float duaring) {
    return PlayTextTween(text, endText, delay, duaring);
}

Tween PlayScrollBarTweenNoCB(Scrollbar& bar, float endValue, float delay, float duaring) {
    return PlayScrollBarSizeTween(bar, endValue, delay, duaring);
}

Tween PlayWeaponUpgradeTextTween(Label& text, int32_t endText, float delay, float duaring) {
    return WithEaseAndDelay(Tween::Sequence().Insert(0, CreateCountTween(text, endText, duaring, false)), text, delay);
}

Tween PlayCurrencyTextTween(Label& text, int32_t endText, int32_t startInt, float delay, float duaring,
                            uint32_t soundTag) {
    auto& counts = Runtime::State<CurrencyCounts>();
    counts.currencyTemp = startInt;
    const auto write = [&](int32_t value) { text.SetText(GetCurrencyTextStr(counts.currencyTemp = value)); };
    const Tween count =
        Tween::Int({&counts, [&counts] { return counts.currencyTemp; }}, {&text, write}, endText, duaring);
    const auto silence = [soundTag] { Runtime::State<UIServices>().stopSound(soundTag); };
    return WithEaseAndDelay(Tween::Sequence().Insert(0, count), text, delay).OnKill({&counts, silence});
}

std::string GetCurrencyTextStr(int32_t value) {
    if (value >= 1'000'000'000) return Format("{0}B", value / 1'000'000'000);
    if (value >= 1'000'000) return Format("{0}M", value / 1'000'000);
    return value >= 10'000 ? Format("{0}K", value / 1000) : Format("{0}", value);
}

void PlayMoveTween(Transform& tf, const Vector3& endValue, float duaring) {
    Tween::Move(tf, endValue, duaring);
}

void PlayMoveTweenAndEnableButton(const std::vector<Transform*>& tf, const std::vector<Transform*>& endValue,
                                  float duaring, TweenCallback func) {
    const Tween sequence = Tween::Sequence();
    for (size_t i = 0; i < std::min(tf.size(), endValue.size()); ++i) {
        const Transform* partner = endValue[i];
        if (!tf[i] || !partner) continue;
        InsertPose(sequence, *tf[i], partner->Position(), partner->EulerAngles(), partner->LocalScale(), duaring);
    }
    if (func) sequence.OnComplete(std::move(func));
}

void PlayTransformTween(Transform& tf, const Vector3& position, const Vector3& eulerAngles, const Vector3& scale,
                        float duaring) {
    InsertPose(Tween::Sequence(), tf, position, eulerAngles, scale, duaring);
}

void DoScaleTween(Transform& tf, const Vector3& scale, float during) {
    Tween::KillAll(tf.Object());
    Tween::Scale(tf, scale, during);
}

Tween RotateTo(Transform& tf, const Vector3& endRotation, float time) {
    return Tween::LocalRotate(tf, endRotation, time);
}

float PlayUIAnim(Transform& animatorComTrans, const std::string& animStateName) {
    auto* animator = animatorComTrans.Object().GetComponent<Animator>();
    if (!animator) return 0;
    animator->SetEnabled(true);
    const AnimatorStateInfo before = animator->GetCurrentAnimatorStateInfo(0);
    animator->Play(animStateName);
    return before.length * before.speed;
}

SCRIPT_TABLE(Util) {
    // Scripts can pass a label or a `TMPTextProxy`, which stands for a label from the pool. `OnProxy` handles the
    // latter.
    exports.Function<&PlayTextTween>();
    exports.Function<&OnProxy<&PlayTextTween>::Play>("PlayTextTween");
    exports.Function<&PlayTextTweenAndCountermark>();
    exports.Function<&OnProxy<&PlayTextTweenAndCountermark>::Play>("PlayTextTweenAndCountermark");
    exports.Function<&PlayWeaponUpgradeTextTween>();
    exports.Function<&OnProxy<&PlayWeaponUpgradeTextTween>::Play>("PlayWeaponUpgradeTextTween");
    exports.Function<&PlayCurrencyTextTween>();
    exports.Function<&OnProxy<&PlayCurrencyTextTween>::Play>("PlayCurrencyTextTween");
    exports.Function<&PlayProgressTween>();
    exports.Function<&PlayProgressWidthTween>();
    exports.Function<&PlayScrollBarSizeTween>();
    exports.Function<&GetCurrencyTextStr>();
    exports.GameStateProperty<&CurrencyCounts::currencyTemp>();
    exports.Function<&PlayMoveTween>();
    exports.Function<&PlayMoveTweenAndEnableButton>();
    exports.Function<&PlayTransformTween>();
    exports.Function<&DoScaleTween>();
    exports.Function<&RotateTo>();
    exports.Function<[](std::optional<Tween> tween) { tween.value_or(Tween()).Kill(); }>("StopTween");
    exports.Function<[](std::optional<Tween> tween) { return tween && tween->IsPlaying(); }>("IsTweenPlaying");
    exports.Function<&PlayUIAnim>();
}

}  // namespace Quillory
