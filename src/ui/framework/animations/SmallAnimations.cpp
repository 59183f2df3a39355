#include "core/lua/binding/ScriptExport.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Methods.h"
#include "engine/time/Time.h"
#include "engine/tween/TweenAnimation.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

namespace {

/// Repeatedly slides this object from its start position to `PosTo`.
class UI_PosMoveAnim final : public UIBehaviour {
public:
    FIELDS(UI_PosMoveAnim, PosTo, AnimSpeed)

private:
    void Start() override { PosStart = Rectangle().AnchoredPosition(); }
    void Update() override {
        Rectangle().SetAnchoredPosition(Lerp(PosStart, PosTo, t));
        t += AnimSpeed * Time::DeltaTime();
        t -= std::floor(t);
    }

    Vector2 PosStart, PosTo;
    /// Speed of the movement: 1 divided by its duration in seconds.
    float AnimSpeed = 0.1f;
    float t = 0;
};

/// Shows the first frame of the clip "Pressed", and plays the clip when the object is pressed.
class PressDown final : public Component, public IPointerDownHandler {
public:
    FIELDS(PressDown, m_Aniamtor)

private:
    void OnEnable() override {
        AnimationState* pressed = m_Aniamtor ? m_Aniamtor->State("Pressed") : nullptr;
        if (!pressed) return;
        pressed->time = 0;
        m_Aniamtor->Play("Pressed");
        m_Aniamtor->Sample();
        m_Aniamtor->Stop();
    }
    void OnPointerDown(PointerEventData&) override {
        if (m_Aniamtor) m_Aniamtor->Play("Pressed");
    }

    Ref<Animation> m_Aniamtor;
};

/// Hides its object when `PlayAnimation` is called. Despite the function's name, no animation is played.
class UpgradeTips final : public Component {
public:
    FIELDS(UpgradeTips, m_Animation)
    METHODS(UpgradeTips, PlayAnimation)

    void PlayAnimation() { Object().SetActive(false); }

private:
    Ref<Animation> m_Animation;
};

}  // namespace

/// Makes coins fly to the coin counter, after an optional opening animation. Each coin has its own `TweenAnimation`.
class CurrencyCollectAnim final : public Component {
public:
    FIELDS(CurrencyCollectAnim, m_OpenAnimation, m_Currencys)
    METHODS(CurrencyCollectAnim, Play, OnComplete)

    void Play() {
        Object().SetActive(true);
        for (const Ref<Transform>& icon : m_Currencys) {
            if (icon) icon->Object().SetActive(true);
        }
        if (!m_OpenAnimation) return StartMoves();

        // From the next frame on, `Update` checks whether this animation has ended, and then calls `StartMoves`.
        m_OpenAnimation->Play();
        m_OpenAnimationAnimFrame = Time::FrameCount();
    }
    /// The coins' tweens call this function at the end.
    void OnComplete(SceneObject& icon) { icon.SetActive(false); }

private:
    void Update() override {
        if (!m_OpenAnimationAnimFrame) return;
        const bool hasStartedInThisFrame = Time::FrameCount() <= *m_OpenAnimationAnimFrame;
        if (hasStartedInThisFrame || !m_OpenAnimation || m_OpenAnimation->IsPlaying()) return;
        m_OpenAnimationAnimFrame.reset();
        StartMoves();
    }

    /// Makes all coins fly from their original positions to the coin counter, even if they have already done so.
    void StartMoves() const {
        for (const Ref<Transform>& icon : m_Currencys) {
            auto* tween = icon ? icon->Object().GetComponent<TweenAnimation>() : nullptr;
            if (!tween) continue;
            // Move the coin back to its start. Then create a new tween, because the counter may have moved since the
            // last one was created.
            tween->Rewind();
            tween->CreateTween();
            tween->Restart();
        }
    }

    Ref<Animation> m_OpenAnimation;
    std::vector<Ref<Transform>> m_Currencys;
    /// The frame in which the opening animation was started. Empty if `Update` isn't waiting for its end.
    std::optional<uint64_t> m_OpenAnimationAnimFrame;
};

REGISTER_COMPONENT(UI_PosMoveAnim)
REGISTER_COMPONENT(PressDown)
REGISTER_COMPONENT(UpgradeTips)
REGISTER_COMPONENT(CurrencyCollectAnim)

SCRIPT_CLASS(CurrencyCollectAnim) {
    exports.Function<&CurrencyCollectAnim::Play>();
}

}  // namespace Quillory
