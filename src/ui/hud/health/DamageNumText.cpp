#include "ui/hud/health/DamageNumText.h"

#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

// Shows the number `str`, and starts its animation from the beginning.
void FloatingNumber::Begin(const Ref<Label>& text, const Ref<Animation>& animation, std::string_view str,
                           const Color& color) {
    mText = text;
    currentFrameCount = 0;
    SetEnabled(true);
    if (text) {
        HudUtil::MoveToOrigin(&text->GetTransform());
        text->SetColor(color);
        text->SetText(str);
        HudUtil::Fade(*text, 1);
    }
    if (!animation) return;
    animation->Rewind();
    animation->Play();
}

void FloatingNumber::Advance(float steps, int32_t start, int32_t stop, int32_t last) {
    currentFrameCount += steps;
    if (currentFrameCount > static_cast<float>(last)) {
        Stop();
        onFaded(*this);
    } else if (mText) {
        const double before = double(start) - 1;
        HudUtil::Fade(*mText, 1 - Clamp01(HudUtil::Ratio(currentFrameCount - before, stop - before)));
    }
}

void FloatingNumber::Stop() {
    mDrift.Kill();
    SetEnabled(false);
}

void DamageNumText::Awake() {
    if (headText) originalHeadColor = headText->GetColor();
    if (bodyText) originalBodyColor = bodyText->GetColor();
    SetEnabled(false);
}

void DamageNumText::Show(std::string_view str, bool head) {
    isHead = head;
    if (const auto& other = head ? bodyText : headText) HudUtil::MoveOffScreen(&other->GetTransform());
    if (head) Begin(headText, headAnimation, str, originalHeadColor);
    else Begin(bodyText, bodyAnimation, str, originalBodyColor);
}

void DamageNumText::Update() {
    const float frames = Time::DeltaTime() / TimeManager::kReferenceFrame;
    const int32_t last = stopHeadAlphaChangeFrameCount;
    if (isHead) Advance(frames, startHeadAlphaChangeFrameCount, last, last);
    else Advance(frames, startBodyAlphaChangeFrameCount, stopBodyAlphaChangeFrameCount, last);
}

Color32 DamageNumTextPVE::ColorOf(int32_t level) {
    const auto& colors = PVE2GamePlayConstant::Get().DamageNumColors;
    return level >= 1 && level <= std::ssize(colors) ? colors[level - 1] : Color32::Of(Color::White());
}

void DamageNumTextPVE::ShowTextCenterUI(std::string_view str, int32_t level) {
    mainCamera = nullptr;
    Begin(bodyText, bodyAnimation, str, ColorOf(level).ToColor());
}

void DamageNumTextPVE::ShowTextWorldSpace(std::string_view str, int32_t level, float scale) {
    ShowTextCenterUI(str, level);
    mainCamera = MainCamera();
    if (bodyText) bodyText->GetTransform().SetLocalScale(Vector3::One() * HudUtil::Ratio(1, scale));
    if (bodyRender) bodyRender->SetEnabled(true);
    const float aside = Random::Range(-worldSpaceTweenOffset.x, worldSpaceTweenOffset.x);
    const float up = Random::Range(0.f, worldSpaceTweenOffset.y);
    mDrift = Tween::Move(GetTransform(), GetTransform().Position() + Vector3{aside, up, 0}, worldSpaceTweenTime);
    FaceCamera();
}

void DamageNumTextPVE::FixedUpdate() {
    Advance(1, startBodyAlphaChangeFrameCount, stopBodyAlphaChangeFrameCount, stopBodyAlphaChangeFrameCount);
}

void DamageNumTextPVE::FaceCamera() {
    // Numbers closer to the camera than this, in metres, are scaled down so that they don't fill the screen.
    constexpr float kFullSizeDistance = 4;
    if (!faceToCamera || !mainCamera) return;
    const Transform& view = mainCamera->GetTransform();
    GetTransform().SetForward(view.Forward());
    const float depth = Dot(GetTransform().Position() - view.Position(), view.Forward());
    GetTransform().SetLocalScale(Vector3::One() * Clamp01(depth / kFullSizeDistance));
}

REGISTER_COMPONENT(DamageNumText)
REGISTER_COMPONENT(DamageNumTextPVE)

}  // namespace Quillory
