#pragma once

#include <string>

#include "ecs/world/GameEntity.h"
#include "engine/ragdoll/RagdollBehaviour.h"

namespace Quillory {

/// Lets a ragdoll fall: it goes limp in the pose of a fall, watches for the ground and then ends itself.
class PVEBehaviourFall final : public RagdollBehaviour {
public:
    /// The animator fades to the state in so many seconds; without any, the int parameter is set to 1.
    std::string stateName = "Falling", TriggerName = "Fall";
    float transitionDuration = 0;
    int layer = 0;
    float fixedTime = 0;
    /// The mask of the ground's layers.
    uint32_t raycastLayers = 0;
    /// The animator's parameter that goes to 1, the writhing pose, above this height or this upward speed.
    std::string blendParameter = "FallBlend";
    float writheHeight = 4, writheYVelocity = 1;
    /// How much the pose and the mapping may change in a second.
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
    Routine SmoothActivate();
    /// Metres to the ground from half a metre above the position; infinite without ground.
    float GroundHeight(const Vector3& position) const;
    void BlendPose(Ragdoll& ragdoll, float height, float seconds) const;
    void End(Ragdoll& ragdoll, bool overGround);

    float timer = 0;
    bool endTriggered = false;
    EntityRef actorEntity;
};

}  // namespace Quillory
