#include "ui/framework/animations/AnimationPlayers.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"

namespace Quillory {

void AnimationHelper::PlayAnimation(std::string name) {
    // The first clip in the queue is the one that is playing. If it loops, it would never end.
    if (m_IsLoopAnim && !m_AnimationQueue.empty()) m_AnimationQueue.pop_front();
    m_IsLoopAnim = false;
    m_AnimationQueue.push_back(std::move(name));
    PlayFirstInQueue();
}

void AnimationHelper::PlayFirstInQueue() {
    auto* animation = GetComponent<Animation>();
    if (!animation || !animation->Enabled() || m_AnimationQueue.empty()) return;
    animation->Play(m_AnimationQueue.front());
    const AnimationState* state = animation->State(m_AnimationQueue.front());
    m_IsPlaying = true;
    m_IsLoopAnim = state && state->Loops();
}

void AnimationHelper::OnEnable() {
    if (auto* animation = GetComponent<Animation>()) animation->SetEnabled(true);
    PlayFirstInQueue();
}

void AnimationHelper::OnDisable() {
    auto* animation = GetComponent<Animation>();
    if (!animation) return;
    animation->Stop();
    animation->SetEnabled(false);
}

/// When the current clip has ended, plays the next one.
void AnimationHelper::Update() {
    if (!m_IsPlaying || m_IsLoopAnim || m_AnimationQueue.empty()) return;
    if (auto* animation = GetComponent<Animation>(); animation && animation->IsPlaying()) return;
    m_AnimationQueue.pop_front();
    PlayFirstInQueue();
}

/// Stops the animation from playing on its own, and checks that its clip calls `OnStartChangeText`.
void AnimationText::Awake() {
    auto* animation = GetComponent<Animation>();
    if (animation) {
        animation->playAutomatically = false;
        animation->Rewind();
    }
    const AnimationClip* clip = animation ? animation->GetClip() : nullptr;
    if (!clip) return Debug::LogError("AnimationText Error, Animation is Null. {0}", Object().Name());
    if (std::ranges::count(clip->events, "OnStartChangeText", &AnimationEvent::call) > 0) return;
    Debug::LogError("AnimationText Error, Animation Event (OnStartChangeText) is not found. {0}", Object().Name());
}

void AnimationText::PlayByName(const std::string& text, const std::string& name) {
    if (m_TextStr == text) return;
    m_TextStr = text;
    // An inactive label can't play the animation. `OnEnable` shows the new text later.
    if (!IsActiveAndEnabled()) return;
    if (auto* animation = GetComponent<Animation>()) animation->Play(name);
    OnStartChangeText();
}

void AnimationText::OnStartChangeText() {
    if (auto* label = GetComponent<Label>()) label->SetText(m_TextStr);
}

void ButtonAnimation::OnPointerDown(PointerEventData&) {
    auto* animator = GetComponent<Animator>();
    if (!animator) return;
    animator->SetBool("IsPressed", true);
    animator->SetTrigger("Pressed");
}

void ButtonAnimation::OnMove() {
    if (auto* animator = GetComponent<Animator>()) animator->SetBool("IsPressed", false);
}

void ButtonAnimation::Selected(bool selected) {
    // Jump to the opposite state first. `Update` then starts the transition.
    RefreshState(!selected);
    mPendingSelection = selected;
}

/// Carries out the calls of `RefreshState`, which only needs step 1, and of `Selected`. Takes one step per frame, so
/// that the animator can react to it:
/// 1. Jump to the end of the state `m_SelectStateName`, until the animator has arrived there.
/// 2. Set "IsSelected" to the pending selection, which starts the transition.
/// 3. Clear "IsPressed", as if the button had been released.
void ButtonAnimation::Update() {
    const bool hasStateToJumpTo = !m_SelectStateName.empty();
    if (!hasStateToJumpTo && !mPendingSelection) return;
    auto* animator = GetComponent<Animator>();
    if (!animator) return;

    if (hasStateToJumpTo) {
        // Set the parameter first: otherwise, the animator might return to the previous state right after the jump.
        animator->SetBool("IsSelected", m_SelectStateName == "Selected");
        const bool hasArrived = animator->GetCurrentAnimatorStateInfo(0).IsName(m_SelectStateName);
        if (!hasArrived) return animator->Play(m_SelectStateName, /*layer=*/0, /*normalizedTime=*/1);
        m_SelectStateName = {};
    }

    if (!mPendingSelection) return;
    const bool selected = *mPendingSelection;
    if (animator->GetBool("IsSelected") != selected) return animator->SetBool("IsSelected", selected);

    animator->SetBool("IsPressed", false);
    mPendingSelection.reset();
}

void AnimationController::RecordChildren() {
    mChildren.clear();
    for (Transform* child : GetTransform().Children()) {
        mChildren.emplace_back(child->Object().Name() == "Black" ? nullptr : child, child->LocalScale());
    }
}

void AnimationController::Apply(float factor) const {
    for (const auto& [child, recorded] : mChildren) {
        if (child) child->SetLocalScale(recorded * factor);
    }
}

void AnimationController::SetScale(float value) {
    if (mChildren.empty()) RecordChildren();
    scale = value;
    lastScale = value;
    Apply(value);
}

void AnimationController::Reset() {
    Apply(1);
    RecordChildren();
}

/// Applies the scale if an animation clip has changed it.
void AnimationController::LateUpdate() {
    scale = Clamp01(scale);
    if (scale != lastScale) SetScale(scale);
}

REGISTER_COMPONENT(AnimationHelper)
REGISTER_COMPONENT(AnimationText)
REGISTER_COMPONENT(ButtonAnimation)
REGISTER_COMPONENT(AnimationController)

SCRIPT_CLASS(AnimationHelper) {
    exports.Function<&AnimationHelper::PlayAnimation>();
}

SCRIPT_CLASS(ButtonAnimation) {
    // Scripts have no `PointerEventData` to pass. The functions don't use it.
    exports.Function<[](ButtonAnimation& button) {
        PointerEventData none;
        button.OnPointerDown(none);
    }>("OnPointerDown");
    exports.Function<[](ButtonAnimation& button) {
        PointerEventData none;
        button.OnPointerUp(none);
    }>("OnPointerUp");
    exports.Function<&ButtonAnimation::OnMove>();
    exports.Function<&ButtonAnimation::RefreshState>();
    exports.Function<&ButtonAnimation::Selected>();
}

}  // namespace Quillory
