/*
 * Runs one showing of a pooled text label. Show sets the scale, text and lifetime, then Update
 * raises the label until the time is up and returns the object to the pool under kPath. Both share
 * _enable, so Update does nothing before Show or after the return.
 */
#include "battle/actors/views/FloatTextView.h"

#include "assets/pools/AssetPool.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/movement/TransformComponent.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

void FloatTextView::Show(const std::string& str, float time, bool head) {
    CalculateScaleByDistance();

    // Show the label for this kind of hit, and move the other one out of sight.
    constexpr size_t kHeadshotLabel = 0, kOtherLabel = 1;
    const size_t shownLabel = head ? kHeadshotLabel : kOtherLabel;
    for (size_t i = 0; i < textView.size(); ++i) {
        if (!textView[i]) continue;
        const bool isActive = i == shownLabel;
        textView[i]->GetTransform().SetLocalPosition(isActive ? Vector3() : AssetPool::OutScreenPosition);
        textView[i]->SetText(str);
        if (auto* animation = isActive ? textView[i]->GetComponent<Animation>() : nullptr) {
            animation->Rewind();
            animation->Play();
        }
    }

    _lifetime = time;
    _elapsedTime = 0;
    _enable = true;
}

void FloatTextView::CalculateScaleByDistance() {
    const GameEntity* player = LocalPlayer();
    if (!player || !player->transformComponent()) return;
    const float distance = Distance(player->transformComponent()->GetPosition(), GetTransform().Position());
    // With the default limits and a scaleRate of 0.05, the scale is 1.5 at 10 metres and stays at
    // 2 from 20 metres on.
    const float scale = std::min(std::max(baseScale + distance * scaleRate, minScale), maxScale);
    GetTransform().SetLocalScale({scale, scale, 1});
}

void FloatTextView::Update() {
    // At 60 frames per second, a label rises about 3 units in one second.
    constexpr Vector3 kRisePerFrame{0, 0.05f, 0};
    if (!_enable) return;
    _elapsedTime += Time::DeltaTime();
    if (_elapsedTime <= _lifetime)
        return GetTransform().SetLocalPosition(GetTransform().LocalPosition() + kRisePerFrame);
    // Cleared first, so the object stays idle until the next Show.
    _enable = false;
    GetTransform().SetParent(nullptr);
    DeallocatedGameObject(kPath, &Object());
}

REGISTER_COMPONENT(FloatTextView)

}  // namespace Quillory
