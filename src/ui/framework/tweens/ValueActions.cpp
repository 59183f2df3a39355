/*
 * Implements actions that change a colour, alpha or position over time. The colour and alpha
 * actions only supply `Write`, and the base template computes the values. `CCUIMove` adds up steps
 * instead, and `CCJump` computes each position from the origin it stored when it got its target.
 */
#include "ui/framework/tweens/ValueActions.h"

#include "engine/render/Renderer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

void CCColor::Write(const Color& value) {
    auto* renderer = Target().Object().GetComponent<Renderer>();
    // A target without a renderer or material is left unchanged.
    if (Material* material = renderer ? renderer->GetMaterial() : nullptr) material->SetColor("_Color", value);
}

void CCUIAlpha::Write(const float& value) {
    Target().Object().GetOrAddComponent<CanvasGroup>().SetAlpha(value);
}

std::shared_ptr<CCUIMove> CCUIMove::Create(Vector2 start, Vector2 end, float time) {
    return std::make_shared<CCUIMove>(start, end, time);
}

void CCUIMove::StartRun() {
    if (RectTransform* rect = RectTransform::Of(Target())) rect->SetAnchoredPosition(StartPos);
}

void CCUIMove::OnUpdate(float dt) {
    RectTransform* rect = RectTransform::Of(Target());
    if (!rect || !(mDuration > 0)) return;
    // `dt` is a time step here, not a ratio. Moving from 0 to 100 in 2 seconds, a step of 0.1
    // seconds adds 5.
    rect->SetAnchoredPosition(rect->AnchoredPosition() + (EndPos - StartPos) / mDuration * dt);
}

void CCUIMove::EndRun() {
    if (RectTransform* rect = RectTransform::Of(Target())) rect->SetAnchoredPosition(EndPos);
}

std::shared_ptr<CCJump> CCJump::Create(float duration, Vector2 delta, float height, int jumps) {
    return std::make_shared<CCJump>(duration, delta, height, jumps);
}

void CCJump::SetTarget(Transform* target) {
    Rewind(target);
    // The origin is read here, not when the movement starts, so moving the target in between has
    // no effect on the path.
    if (target) mOrigin = target->Position();
}

void CCJump::OnUpdate(float ratio) {
    // Each jump is one half-wave of the sine. With height 3 and 2 jumps, the dip is 3 at ratio
    // 0.25 and about 0 at 0.5. At ratio 1 it is set to exactly 0, because the sine of a rounded
    // multiple of pi isn't.
    const float dip = ratio == 1 ? 0 : mHeight * std::abs(std::sin(ratio * 3.1415927f * static_cast<float>(mJumps)));
    Target().SetPosition({mOrigin.x + mDelta.x * ratio, mOrigin.y + mDelta.y * ratio - dip, mOrigin.z});
}

}  // namespace Quillory
