#include "ui/hud/health/DamageNumbers.h"

#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/movement/TransformComponent.h"
#include "engine/base/Debug.h"
#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/health/DamageNumText.h"

namespace Quillory {

Vector3 DamageNumbers::NextOffset() {
    const bool sameFrame = std::exchange(_damageFrameCount, Time::FrameCount()) == Time::FrameCount();
    _damageFrameOffset = sameFrame ? _damageFrameOffset + damageScatterOffset : 0;
    const float x = Random::Range(-(damageOffsetLeft + _damageFrameOffset), _damageFrameOffset + damageOffsetRight);
    return {x, Random::Range(0.f, damageOffsetBottom) + 0.2f, 0};
}

template <class Number>
Number* DamageNumbers::TakeFromPool(const char* path, Transform* parent, const Vector3& position) {
    PooledUIObject piece(path, parent);
    auto* number = piece.GetComponent<Number>();
    if (!number) return nullptr;
    piece->GetTransform().SetLocalPosition(position);
    number->onFaded = Bind<&DamageNumbers::ReturnToPool>(this);
    mLive.push_back(std::move(piece));
    return number;
}

void DamageNumbers::ReturnToPool(FloatingNumber& number) {
    std::erase_if(mLive,
                  [object = &number.Object()](const PooledUIObject& piece) { return !piece || piece.Get() == object; });
}

void DamageNumbers::Clear() {
    for (const PooledUIObject& piece : mLive) {
        if (auto* number = piece.GetComponent<FloatingNumber>()) number->Stop();
    }
    mLive.clear();
    damageTextCache.clear();
}

const std::string& DamageNumbers::SpritesOf(int32_t damage, int32_t level) {
    if (damageTextCache.size() >= kMaxCachedTexts) damageTextCache.clear();
    std::string& text = damageTextCache[{damage, level}];
    if (text.empty()) text = StrToSprite(std::to_string(-int64_t(damage)), DamageNumTextPVE::ColorOf(level));
    return text;
}

void DamageNumbers::DamageTips(Transform* root, int32_t damage, bool head) {
    if (auto* number = TakeFromPool<DamageNumText>("Prefab/UI/Ingame/DamageNumText", root, NextOffset()))
        number->Show(Format("-{0}", damage), head);
}

void DamageNumbers::DamageTipsPVE(Transform* root, int32_t damage, int32_t level) {
    if (auto* number =
            TakeFromPool<DamageNumTextPVE>(PVE2GamePlayConstant::DamageTextResPathPlayer, root, NextOffset()))
        number->ShowTextCenterUI(SpritesOf(damage, level), level);
}

void DamageNumbers::ShowOver(GameEntity& target, int32_t damage, int32_t level) {
    constexpr float kUnitsPerMetre = 180;
    auto* visual = target.GetComponent<RenderTransformComponent>();
    if (!visual || !target.HasComponent<TransformComponent>()) return;
    const Transform* anchor = visual->GetDamageTipsRoot();
    if (!anchor) return Debug::LogWarning("ActorView DamageTipsRoot is null!!!");
    auto* number = TakeFromPool<DamageNumTextPVE>(PVE2GamePlayConstant::DamageTextResPath, nullptr, anchor->Position());
    if (!number) return;
    number->GetTransform().SetRotation(anchor->Rotation());
    number->ShowTextWorldSpace(SpritesOf(damage, level), level, kUnitsPerMetre);
}

}  // namespace Quillory
