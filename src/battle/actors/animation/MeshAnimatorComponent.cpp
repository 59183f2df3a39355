/*
 * Drives the baked clips of one monster and pauses them together with the battle. Clip changes go
 * through a common switch that ignores the clip already current, except for a queued clip, which
 * the finish callback fades in. The finished flag and the queued name together let a falling body
 * wait for its hurt clip. The system at the end forwards the pause event to each entity that has
 * the component.
 */
#include "battle/actors/animation/MeshAnimatorComponent.h"

#include "battle/PVE2GamePlayConstant.h"
#include "core/events/Subscriptions.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/animation/MeshAnimator.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void MeshAnimatorComponent::SetAnimator(Transform* root) {
    const ProfilerSample sample("Spawn.SetAnimator");
    // Disconnect from the previous animator.
    InternalDestroy();
    actorMeshAnimator = root ? root->Object().GetComponentInChildren<MeshAnimator>(/*withInactive=*/true) : nullptr;
    if (!actorMeshAnimator) return;
    // The receiver is the root object, although the animator may sit on a child.
    actorMeshAnimator->eventReceiver = &root->Object();
    // Reset the animator: a pooled model may still be paused or run at a different speed.
    actorMeshAnimator->Resume();
    // Death scaling can leave another speed behind.
    actorMeshAnimator->speed = 1;
    actorMeshAnimator->Restart();
    Switch(PVE2GamePlayConstant::MeshAnimRun_1);
    actorMeshAnimator->AddFinished(Bind<&MeshAnimatorComponent::OnAnimationFinished>(this));
}

void MeshAnimatorComponent::OnAnimationFinished(const std::string&) {
    // Another clip may be waiting for the end of this one.
    mFinished = pendingAnimName.empty();
    // The name is emptied as it is handed over, so the end of the queued clip counts as finished
    // instead of starting it again.
    if (!mFinished) actorMeshAnimator->CrossFade(std::exchange(pendingAnimName, {}), /*seconds=*/0.1f);
}

bool MeshAnimatorComponent::IsCurrent(std::string_view name) const {
    const AnimationClip* clip = actorMeshAnimator ? actorMeshAnimator->CurrentClip() : nullptr;
    return clip && clip->name == name;
}

bool MeshAnimatorComponent::IsPlaying(std::string_view name) const {
    return IsCurrent(name) && !actorMeshAnimator->IsPaused();
}

void MeshAnimatorComponent::Switch(std::string_view name) {
    // The animator must exist here, which callers check first. The flag is reset only if the
    // animator accepts the clip, so a refused name leaves the state as it was.
    if (!IsCurrent(name) && actorMeshAnimator->Play(name)) mFinished = false;
}

void MeshAnimatorComponent::Play(std::string_view name) {
    if (!actorMeshAnimator || IsCurrent(name)) return;
    actorMeshAnimator->speed = 1;
    actorMeshAnimator->Restart();
    Switch(name);
}

void MeshAnimatorComponent::PlayDirectAnim(std::string_view name) {
    // A clip that the model lacks leaves the queued one in place.
    if (!actorMeshAnimator || !actorMeshAnimator->GetClip(name)) return;
    pendingAnimName.clear();
    Switch(name);
}

bool MeshAnimatorComponent::PlayDeadAnimDirect() {
    if (!actorMeshAnimator) return false;
    pendingAnimName.clear();
    Switch(PVE2GamePlayConstant::MeshAnimDead_1);
    return true;
}

void MeshAnimatorComponent::ScaleDeadAnimSpeed(float motionTime) {
    const auto* death = actorMeshAnimator ? actorMeshAnimator->GetClip(PVE2GamePlayConstant::MeshAnimDead_1) : nullptr;
    // A death clip of 2 s that has to last 0.5 s runs at speed 4. The speed stays in force for
    // later clips until it is set again. Zero or negative times are ignored.
    if (death && motionTime > 0) actorMeshAnimator->speed = death->length / motionTime;
}

void MeshAnimatorComponent::PlayDeadFlyAnimation() {
    // Once the hurt clip has finished its first loop, the fall starts at once. A second call while
    // waiting just stores the same name.
    if (IsInFirstLoop(PVE2GamePlayConstant::MeshAnimHurt_1)) pendingAnimName = PVE2GamePlayConstant::MeshAnimFall_1;
    else if (actorMeshAnimator) Switch(PVE2GamePlayConstant::MeshAnimFall_1);
}

void MeshAnimatorComponent::PlayDeadFallAnimation() {
    if (actorMeshAnimator) Switch(PVE2GamePlayConstant::MeshAnimFallEnd_1);
}

void MeshAnimatorComponent::PauseAnimator(bool pause) {
    if (actorMeshAnimator) pause ? actorMeshAnimator->Pause() : actorMeshAnimator->Resume();
}

void MeshAnimatorComponent::InternalDestroy() {
    // The handler must be removed before the animator is replaced, or the old model would keep
    // calling this component.
    if (actorMeshAnimator) actorMeshAnimator->RemoveFinished(Bind<&MeshAnimatorComponent::OnAnimationFinished>(this));
    pendingAnimName.clear();
}

/// Pauses crowd animations while the battle is paused.
class MeshAnimatorSystem final : public CommonSystem<GameEntity>, public ISetupSystem, public ITearDownSystem {
public:
    MeshAnimatorSystem() : CommonSystem(Matcher::AllOf<MeshAnimatorComponent>()) {}

    void SetUp() override { mEvents.Listen(Quillory_ECS_UI_FightGamePause, Bind<&MeshAnimatorSystem::OnPause>(this)); }
    void TearDown() override { mEvents.Clear(); }

private:
    void OnPause(const Event& event) {
        // An event without a parameter changes nothing.
        if (event.evtParam) PauseAll(event.evtParam->bParam);
    }

    void PauseAll(bool pause) {
        for (const GameEntity& monster : GetEntities()) monster.meshAnimatorComponent()->PauseAnimator(pause);
    }

    Subscriptions mEvents;
};

REGISTER_ENTITY_COMPONENT(MeshAnimatorComponent)
REGISTER_SYSTEM(MeshAnimatorSystem)

}  // namespace Quillory
