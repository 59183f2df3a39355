/*
 * Shows two kinds of effects on an entity. Timed effects wait in `addCommands` until
 * `SpecilContainerSystem` starts them and moves them to `SpecilContainer`, where they are checked
 * in each `Execute` until they expire. Single effects bypass the queue and the system: they start
 * at once, follow the model by themselves and stay until they are removed. Both kinds are
 * requested with `autoDeallocate = false`, so this code has to return them to their pools.
 */
#include "battle/actors/model/SpecilContainerComponent.h"

#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

// Does nothing for a null effect or without a manager, so callers can pass an object that may
// already be gone.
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
    SceneObject* object = effects->AddEffect(effectPath, &entity, visual->GetPosition(), {.autoDeallocate = false});
    auto* effect = object ? object->GetComponent<EffectCtrl>() : nullptr;
    if (!effect) {
        // Without an `EffectCtrl`, the object can't follow the model or be stored in the map, so
        // give it back right away.
        ReturnEffectToPool(effectPath, object);
        return nullptr;
    }
    // From here, the effect follows the outer model by itself. No code in `SpecilContainerSystem`
    // updates it.
    effect->followTransform = visual->GetRoot();
    effect->followPosition = true;
    m_kSingleEffectMap.emplace(effectPath, effect);
    return effect;
}

void SpecilContainerComponent::RemoveSingleEffect(const std::string& effectPath) {
    // `InternalDestroy` passes the key of the entry itself. `extract` keeps that key alive in
    // `entry`, while erasing the entry first would leave `effectPath` dangling.
    const auto entry = m_kSingleEffectMap.extract(effectPath);
    if (entry && entry.mapped()) ReturnEffectToPool(entry.key(), &entry.mapped()->Object());
}

void SpecilContainerComponent::InternalDestroy() {
    for (const auto& [path, records] : std::exchange(SpecilContainer, {})) {
        for (const SpecilData& record : records) ReturnEffectToPool(path, record.gameObject.Get());
    }
    while (!m_kSingleEffectMap.empty()) RemoveSingleEffect(m_kSingleEffectMap.begin()->first);
    // Queued effects have no object yet, so there is nothing to return to a pool.
    addCommands.clear();
}

/// Starts queued effects, moves effects that follow an object, and removes expired ones.
class SpecilContainerSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    SpecilContainerSystem() : CommonSystem(Matcher::AllOf<SpecilContainerComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            SpecilContainerComponent& container = *entity.specilContainerComponent();
            while (!container.addCommands.empty()) {
                HandleAddCommand(entity, container, container.addCommands.front());
                // Remove the command only now, because `HandleAddCommand` works on the queue's own
                // element and may move from it.
                container.addCommands.pop_front();
            }
            // Update the running effects. `HandleTime` returns true for those that have ended.
            for (auto& [path, running] : container.SpecilContainer) std::erase_if(running, &HandleTime);
        }
    }

private:
    static void HandleAddCommand(GameEntity& entity, SpecilContainerComponent& container, SpecilData& effect) {
        if (effect.path.empty()) return;
        // The time starts when the effect leaves the queue, not when it was requested. If it
        // starts at 10 s with a `lifeTime` of 2, it ends after 12 s.
        effect.endTime = Time::Now() + effect.lifeTime;
        std::vector<SpecilData>& running = container.SpecilContainer[effect.path];
        // The limit comes from the new command, not from the running ones. With a `MaxCount` of 2,
        // the third effect takes over the object of the second. As a positive limit has been
        // reached, `running` can't be empty below.
        const bool isFull = effect.MaxCount > 0 && std::ssize(running) >= effect.MaxCount;
        if (isFull) {
            // Let the newest effect last longer instead.
            effect.gameObject = running.back().gameObject;
            running.back() = std::move(effect);
        } else if (StartSpecilData(entity, effect)) {
            running.push_back(std::move(effect));
        }
    }

    static bool StartSpecilData(GameEntity& entity, SpecilData& record) {
        auto* effects = EffectLevelManager::sharedInstance();
        if (effects)
            record.gameObject =
                effects->AddEffect(record.path, &entity, Vector3(), Vector3::One(), {.autoDeallocate = false});
        // The caller then drops the record, so a failed effect is never tracked.
        if (!record.gameObject) return false;
        record.gameObject->GetTransform().SetPosition(record.position + record.posoffset);
        record.gameObject->GetTransform().SetForward(record.forward);
        if (auto* effect = record.gameObject->GetComponent<EffectCtrl>()) {
            // Disable the effect's own timer, because this system removes the effect.
            effect->lifetime = 0;
            effect->Init(record.path, /*bAddUpdate=*/true);
        }
        return true;
    }

    /// Moves an effect that follows an object. If the effect has ended, returns it to its pool, and returns true.
    static bool HandleTime(const SpecilData& record) {
        // Hidden models and models in a pool are moved to x = -5000.
        constexpr float kHiddenX = -1000;
        // If the followed node no longer exists, the effect stays at its last position until its
        // time is up.
        const Transform* followed = record.isFollow ? record.parent.Get() : nullptr;
        // End the effect along with its model. A node at x = -5000 is below the limit, while one
        // at x = -200 still counts as visible.
        const bool isFollowedHidden = followed && followed->Position().x < kHiddenX;
        if (Time::Now() > record.endTime || !record.gameObject || isFollowedHidden) {
            ReturnEffectToPool(record.path, record.gameObject.Get());
            return true;
        }
        // Replaces the position from `StartSpecilData` in the same `Execute`. The direction
        // remains as it was set at the start.
        if (followed) record.gameObject->GetTransform().SetPosition(followed->Position());
        return false;
    }
};

REGISTER_ENTITY_COMPONENT(SpecilContainerComponent)
REGISTER_SYSTEM(SpecilContainerSystem)

}  // namespace Quillory
