#include "battle/movement/VelocityComponent.h"

#include "battle/SyncRounding.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"

namespace Quillory {

VelocityComponent::VelocityComponent() = default;
VelocityComponent::~VelocityComponent() = default;

void VelocityComponent::SetBase_velocity(const Vector3& direction) {
    SetPart(_base_velocity, RoundOffFoward(direction));
}

void VelocityComponent::SetPart(Vector3& part, const Vector3& value) {
    part = value;
    MathVelocity();
}

void VelocityComponent::MathVelocity() {
    const Vector3 steered = Scale(_multiply_velocity + _skill_velocity, _base_velocity);
    _velocity = RoundOffVelocity(_add_velocity + steered);
}

/// Called in every step in which the entity walks backwards. As soon as it stops, `RemoveBackEffect` is called.
void VelocityComponent::AddBackEffect() {
    const bool isAlreadyShown = backEffect && *backEffect;
    if (isAlreadyShown) return;
    const GameEntity& entity = *GetEntity();
    const auto* transform = entity.transformComponent();
    const auto* visibleModel = entity.renderTransformComponent();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!transform || !visibleModel || !effects) return;

    static const std::string path = backEffectPath;
    SceneObject* effect = effects->AddEffect(path, &entity, transform->GetPosition());
    // The quality settings may not allow the effect. In this case, the next step tries again.
    if (!effect) return;
    backEffect = std::make_unique<EffectHandle>(path, effect);

    // The effect follows the visible model, slightly below its origin.
    if (EffectCtrl* control = backEffect->Ctrl()) {
        control->SetFollowing({.followTransform = visibleModel->GetRoot(), .offset = {0, -0.1f, 0}});
    }
}

void VelocityComponent::RemoveBackEffect() {
    if (const auto effect = std::move(backEffect)) effect->Remove();
}

REGISTER_ENTITY_COMPONENT(VelocityComponent)

}  // namespace Quillory
