#include "battle/actors/model/SpecilContainerComponent.h"

#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

void ReturnEffectToPool(const std::string& path, SceneObject* effect) {
    auto* effects = EffectLevelManager::sharedInstance();
    if (effect && effects) effects->RemoveEffect(path, effect);
}

}  // namespace

EffectCtrl* SpecilContainerComponent::AddSingleEffect(const std::string& effectPath, GameEntity& entity) {
    if (const auto found = m_kSingleEffectMap.find(effectPath); found != m_kSingleEffectMap.end())
        return found->second.Get();
    const auto* visual = entity.renderTransformComponent();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!visual || !effects) return nullptr;
    SceneObject* object = effects->AddEffect(effectPath, &entity, visual->GetPosition(), false, -1, false, 1, true);
    auto* effect = object ? object->GetComponent<EffectCtrl>() : nullptr;
    if (!effect) {
        ReturnEffectToPool(effectPath, object);
        return nullptr;
    }
    effect->followTransform = visual->GetRoot();
    effect->followPosition = true;
    m_kSingleEffectMap.emplace(effectPath, effect);
    return effect;
}

void SpecilContainerComponent::RemoveSingleEffect(const std::string& effectPath) {
    const auto entry = m_kSingleEffectMap.extract(effectPath);
    if (entry && entry.mapped()) ReturnEffectToPool(entry.key(), &entry.mapped()->Object());
}

void SpecilContainerComponent::InternalDestroy() {
    for (const auto& [path, records] : std::exchange(SpecilContainer, {})) {
        for (const SpecilData& record : records) ReturnEffectToPool(path, record.gameObject.Get());
    }
    while (!m_kSingleEffectMap.empty()) RemoveSingleEffect(m_kSingleEffectMap.begin()->first);
    addCommands.clear();
}

/// Starts queued effects, moves effects that follow an object, and removes expired ones.
class SpecilContainerSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    SpecilContainerSystem() : CommonSystem(Matcher::AllOf<SpecilContainerComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            SpecilContainerComponent& container = *entity.specilContainerComponent();
            for (; !container.addCommands.empty(); container.addCommands.pop_front()) {
                HandleAddCommand(entity, container, container.addCommands.front());
            }
            for (auto& [path, records] : container.SpecilContainer) std::erase_if(records, &HandleTime);
        }
    }

private:
    static void HandleAddCommand(GameEntity& entity, SpecilContainerComponent& container, SpecilData& record) {
        if (record.path.empty()) return;
        record.endTime = Time::Now() + record.lifeTime;
        std::vector<SpecilData>& records = container.SpecilContainer[record.path];
        if (record.MaxCount > 0 && std::ssize(records) >= record.MaxCount) {
            record.gameObject = records.back().gameObject;
            records.back() = std::move(record);
        } else if (StartSpecilData(entity, record)) {
            records.push_back(std::move(record));
        }
    }

    static bool StartSpecilData(GameEntity& entity, SpecilData& record) {
        auto* effects = EffectLevelManager::sharedInstance();
        if (effects) record.gameObject = effects->AddEffect(record.path, &entity, Vector3(), Vector3::One(), false);
        if (!record.gameObject) return false;
        record.gameObject->GetTransform().SetPosition(record.position + record.posoffset);
        record.gameObject->GetTransform().SetForward(record.forward);
        if (auto* effect = record.gameObject->GetComponent<EffectCtrl>()) {
            // Disable the effect's own timer, because this system removes the effect.
            effect->lifetime = 0;
            effect->Init(record.path, true);
        }
        return true;
    }

    /// Updates an effect. If the effect has expired, removes it and returns true.
    static bool HandleTime(const SpecilData& record) {
        constexpr float kParked = -1000;
        const Transform* followed = record.isFollow ? record.parent.Get() : nullptr;
        if (Time::Now() > record.endTime || !record.gameObject || (followed && followed->Position().x < kParked)) {
            ReturnEffectToPool(record.path, record.gameObject.Get());
            return true;
        }
        if (followed) record.gameObject->GetTransform().SetPosition(followed->Position());
        return false;
    }
};

REGISTER_ENTITY_COMPONENT(SpecilContainerComponent)
REGISTER_SYSTEM(SpecilContainerSystem)

}  // namespace Quillory
