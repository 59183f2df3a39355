#pragma once

#include <string>

#include "ecs/world/GameEntity.h"
#include "engine/ragdoll/RagdollBehaviour.h"

namespace Quillory {

/// Controls a falling ragdoll: makes it go limp, blends between falling poses, and ends the fall on the ground.
class PVEBehaviourFall final : public RagdollBehaviour {
public:
    /// At the start of the fall, the animator cross-fades to the state `stateName` within `transitionDuration` seconds.
    /// If the duration is 0, the animator's int parameter `TriggerName` is set to 1 instead.
    std::string stateName = "Falling", TriggerName = "Fall";
    float transitionDuration = 0;
    int layer = 0;
    float fixedTime = 0;
    /// Layer mask for finding the ground.
    uint32_t raycastLayers = 0;
    /// Name of the animator parameter that blends between two falling poses. It changes to 1 (writhing) while the body
    /// is more than `writheHeight` metres above the ground, or rises faster than `writheYVelocity`.
    std::string blendParameter = "FallBlend";
    float writheHeight = 4, writheYVelocity = 1;
    /// `blendSpeed` limits how much `blendParameter` changes per second. `blendMappingSpeed` is how fast the physics
    /// simulation takes control of the visible model at the start of the fall: with 1, it takes one second.
    float blendSpeed = 3, blendMappingSpeed = 1;
    bool canEnd = false;
    float minTime = 1.5f, maxEndVelocity = 0.5f;
    RagdollEvent onEnd;

    FIELDS(PVEBehaviourFall, stateName, TriggerName, transitionDuration, layer, fixedTime, raycastLayers,
           blendParameter, writheHeight, writheYVelocity, blendSpeed, blendMappingSpeed, canEnd, minTime,
           maxEndVelocity, onEnd)

    std::string_view GetTypeSpring() const override { return "PVEBehaviourFall"; }
    void SetActorEntity(GameEntity* entity) { actorEntity = entity; }
    bool HasEnded() const { return endTriggered; }

protected:
    void OnActivate() override;
    void OnDeactivate() override { forceActive = false; }
    void OnReactivate() override;
    void OnFixedUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;
    void OnResurrect() override;
    void OnMuscleReconnected(Muscle& muscle) override;

private:
    /// The ray that measures the height above the ground starts this many metres above the body, in case the body is
    /// already in the ground.
    static constexpr float kRayRise = 0.5f;

    /// Makes the body go limp, and lets the physics simulation gradually take control of the visible model.
    Routine SmoothActivate();
    /// Returns the height of `position` above the ground, plus `kRayRise`. Infinite if there is no ground.
    float GroundHeight(const Vector3& position) const;
    void BlendPose(Ragdoll& ragdoll, float height, float seconds) const;
    /// Ends the fall. If `hasGround` is false, the body has fallen through the ground, and is put back on it.
    void End(Ragdoll& ragdoll, bool hasGround);

    float timer = 0;
    bool endTriggered = false;
    EntityRef actorEntity;
};

}  // namespace Quillory
