#include "ui/framework/animations/AnimationPlayers.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"

namespace Quillory {

void AnimationHelper::PlayAnimation(std::string name) {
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

void AnimationHelper::Update() {
    if (!m_IsPlaying || m_IsLoopAnim || m_AnimationQueue.empty()) return;
    if (auto* animation = GetComponent<Animation>(); animation && animation->IsPlaying()) return;
    m_AnimationQueue.pop_front();
    PlayFirstInQueue();
}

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
    if (std::exchange(m_TextStr, text) == text || !IsActiveAndEnabled()) return;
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
    RefreshState(!selected);
    mPendingSelection = selected;
}

void ButtonAnimation::Update() {
    auto* animator = m_SelectStateName.empty() && !mPendingSelection ? nullptr : GetComponent<Animator>();
    if (!animator) return;
    if (!m_SelectStateName.empty()) {
        // Set the parameter first: otherwise, the animator might return to the previous state right after the jump.
        animator->SetBool("IsSelected", m_SelectStateName == "Selected");
        if (!animator->GetCurrentAnimatorStateInfo(0).IsName(m_SelectStateName)) {
            return animator->Play(m_SelectStateName, 0, 1);
        }
        m_SelectStateName = {};
    }
    if (!mPendingSelection) return;
    if (animator->GetBool("IsSelected") != *mPendingSelection)
        return animator->SetBool("IsSelected", *mPendingSelection);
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
    Apply(lastScale = scale = value);
}

void AnimationController::Reset() {
    Apply(1);
    RecordChildren();
}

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
    // Scripts have no `PointerEventData` to pass.
    exports.Function<[](ButtonAnimation& button) {
        PointerEventData none;
        button.OnPointerDown(none);
    }>("OnPointerDown");
    exports.Function<[](ButtonAnimation& button) { button.OnMove(); }>("OnPointerUp");
    exports.Function<&ButtonAnimation::OnMove>();
    exports.Function<&ButtonAnimation::RefreshState>();
    exports.Function<&ButtonAnimation::Selected>();
}

}  // namespace Quillory
